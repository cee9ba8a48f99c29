#pragma once

#include "runtime/base/Ref.h"

namespace Velm::Kivoro
{

class GamePlay;
class TemplatePlay;

/// Holds the game still while the application is in the background or the pause screen is up.
class WindowFocus
{
public:
    explicit WindowFocus(GamePlay& window);

    void Deactivate();
    void Activate(); // under the pause screen the game stays paused
    void ShowPause();
    bool StaysPaused(); // every frame; the pause screen's button ends it

    void SetSoundsPaused(bool pause); // the music, the scene's and its objects'

    bool paused = false;

private:
    void ResumeFromPause();
    void ResumeSoundtracks();

    GamePlay& window;
    Runtime::Weak<TemplatePlay> deactivated; // the scene or the overlay
};

} // namespace Velm::Kivoro
