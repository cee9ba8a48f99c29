#pragma once

#include "runtime/base/Ref.h"

namespace Velm::Kivoro
{

class GamePlay;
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

    bool paused = false;

private:
    void ResumeFromPause();
    void ResumeSoundtracks();

    GamePlay& window;
    Runtime::Weak<TemplatePlay> deactivated; // the scene or overlay that was paused
};

} // namespace Velm::Kivoro
