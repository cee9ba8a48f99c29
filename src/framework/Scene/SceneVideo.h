#pragma once

#include "framework/SceneButtons/WatchAdButtonPlay.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// A scene's rewarded video: it manages the button, waits for the video to end and posts the reward.
class SceneVideo
{
public:
    explicit SceneVideo(TemplatePlay& scene)
        : scene(scene)
    {
    }

    /// Adds the button, hidden. Call it before the scene collects its buttons.
    void AddButton();
    /// Shows the button if the scene's settings ask for it and ads are enabled; otherwise removes it.
    void ShowOrRemoveButton();
    void StartWhenAsked();
    void WaitForEnd(); // called every frame in `STAT_SHOWING_VIDEO_AD`

    Runtime::Ref<WatchAdButtonPlay> watch_ad_btn; // null in most scenes
    int next_state = 0;                           // the scene's state after the video

private:
    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
