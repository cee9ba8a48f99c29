#pragma once

namespace Velm::Kivoro
{
class GamePlay;
}

/// Runs what the game window holds or drives, whatever its state: the scene, pop-ups, coins, status bars,
/// loaders and trackers.
namespace Velm::Kivoro::WindowParts
{

/// Advances them all by `dt` seconds. The scene stands still while an overlay covers it.
void Update(GamePlay& window, double dt);

/// Stops them all before the window is destroyed, and saves the player's data.
void StopAndSave(GamePlay& window);

} // namespace Velm::Kivoro::WindowParts
