#pragma once

#include "runtime/base/Geometry.h"

#include <optional>

namespace Velm::Kivoro
{

class GamePlay;
struct PostedReward;

/// Pays the coins, experience and status that scenes post.
class PayOut
{
public:
    explicit PayOut(GamePlay& window);

    /// Pays all that the scene has posted. The window calls it right after each step of the scene, whatever
    /// its own state, so nothing is lost when the scene ends, restarts or is left in that frame.
    void PayPosted();
    /// Adds to the status bars what the scene gives for being completed.
    void PayCompletion();
    /// Charges the price that the player has accepted in the status pop-up.
    void SettleStatusPrice();
    /// Adds coins that fly from `from`. Does nothing in a branch without coins.
    void AddCoins(int coins, std::optional<Runtime::Point> from);

private:
    void Pay(const PostedReward& posted);
    void PlayClickSound(bool is_last);

    GamePlay& window;
};

} // namespace Velm::Kivoro
