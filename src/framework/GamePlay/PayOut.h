#pragma once

#include "runtime/base/Geometry.h"

#include <optional>

namespace Velm::Kivoro
{

class GamePlay;

/// Pays the coins, experience and status that scenes post.
class PayOut
{
public:
    explicit PayOut(GamePlay& window);

    /// Pays for the scene's `correct_pos`, `wrong_pos` and `coin_pos`, and clears them.
    void PayPosted();
    /// Adds to the status bars what the scene gives for being completed.
    void PayCompletion();
    /// Charges the price that the player has accepted in the status pop-up.
    void SettleStatusPrice();
    /// Adds coins that fly from `from`. Does nothing in a branch without coins.
    void AddCoins(int coins, std::optional<Runtime::Point> from);

private:
    bool PlayClickSound();
    void PayCoinsAndExperience(Runtime::Point from);
    void PayStatusOnce(Runtime::Point from);

    GamePlay& window;
};

} // namespace Velm::Kivoro
