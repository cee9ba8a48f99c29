#pragma once

#include <string>

namespace Velm::Kivoro
{

class PlayObj;

/// What one correct move pays. A scene posts it with `TemplatePlay::PostReward`, and the game window pays it
/// after the frame.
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

    int coins;
    int experience;
    std::string status_bar_id;
    int status_amount;
};

} // namespace Velm::Kivoro
