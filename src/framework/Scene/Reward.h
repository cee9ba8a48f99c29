#pragma once

#include "runtime/base/Geometry.h"

#include <string>

namespace Velm::Kivoro
{

class PlayObj;

/// What one correct move pays. A scene posts it with `TemplatePlay::PostReward`, as often as it likes, and
/// the game window pays all of it after the frame.
///
///     PostReward(Reward::Of(*card), card->Position());                       // 10 coins by default
///     PostReward(Reward::OrCoinValue(*card, LastReward()), card->Position()); // or as much as the last move
struct Reward
{
    /// Reads the object's "give_coins", "give_exp" and status bar. An amount that the object doesn't set is
    /// taken from `defaults`.
    static Reward Of(const PlayObj& object, const Reward& defaults = {10, 10, "0", 10});
    /// Like `Of`, but the older setting "coin_value" is tried for both amounts before `defaults`.
    static Reward OrCoinValue(const PlayObj& object, const Reward& defaults = {10, 10, "0", 10});
    /// What a picture made of several layers pays as a whole: the last layer's amounts. A layer that sets
    /// none takes those of the layer before it.
    template <class Layers>
    static Reward OfPicture(const Layers& layers, Reward reward)
    {
        for (const auto& layer : layers)
            reward = OrCoinValue(*layer, reward);
        return reward;
    }

    int coins;
    int experience;
    std::string status_bar_id;
    int status_amount;
};

/// A reward that the game window still has to pay.
struct PostedReward
{
    enum Kind
    {
        CORRECT, // with the scene's `click_sound`
        SILENT,
        MISTAKE // only the status, with `click_sound`
    };

    Reward reward;
    Runtime::Point place; // on the screen
    Kind kind;
};

} // namespace Velm::Kivoro
