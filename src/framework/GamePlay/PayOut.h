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

    void PayPosted();         // for a correct action, a wrong one and a coin
    void PayCompletion();     // what the completed scene adds to the status bars
    void SettleStatusPrice(); // what the player has bought in the status pop-up
    void AddCoins(int coins, std::optional<Runtime::Point> from); // in a branch that has coins

private:
    bool PlayClickSound();
    void PayCoinsAndExperience(Runtime::Point from);
    void PayStatusOnce(Runtime::Point from);

    GamePlay& window;
};

} // namespace Velm::Kivoro
