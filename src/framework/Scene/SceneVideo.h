#pragma once

#include "framework/SceneButtons/WatchAdButtonPlay.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// A scene's offer of a video for a reward: its button, the wait for the video, and the pay.
class SceneVideo
{
public:
    explicit SceneVideo(TemplatePlay& scene)
        : scene(scene)
    {
    }

    void AddButton();          // hidden; before the scene lists its buttons
    void ShowOrRemoveButton(); // as the settings say
    void StartWhenAsked();
    void WaitForEnd(); // in `STAT_SHOWING_VIDEO_AD`

    Runtime::Ref<WatchAdButtonPlay> watch_ad_btn; // none in most scenes
    int next_state = 0;                           // of the scene, after the video

private:
    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
