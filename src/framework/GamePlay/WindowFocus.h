#pragma once

#include "runtime/base/Ref.h"

#include <vector>

namespace Velm::Kivoro
{

class GamePlay;
class PlaySound;
class TemplatePlay;

/// Pauses the game while the application is in the background or the pause screen is shown.
class WindowFocus
{
public:
    explicit WindowFocus(GamePlay& window);

    void Deactivate();
    /// Resumes the game, unless the pause screen is shown.
    void Activate();
    void ShowPause();
    /// Call every frame. Returns true while the game is paused. Side effect: resumes it if the continue
    /// button was clicked.
    bool StaysPaused();

    /// Pauses or resumes the music and the sounds of the scene and its objects.
    void SetSoundsPaused(bool pause);
    /// Call every frame. While the scene stands still its songs and speeches are paused, so that they stay in
    /// step with it. Short effects and the branch's music play on.
    void HoldSceneSounds(bool stands_still);

    bool paused = false;

private:
    void ResumeFromPause();
    void ResumeSoundtracks();

    GamePlay& window;
    Runtime::Weak<TemplatePlay> deactivated; // the scene or overlay that was paused
    std::vector<Runtime::Weak<PlaySound>> held_sounds;
};

} // namespace Velm::Kivoro
