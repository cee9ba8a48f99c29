#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Where the objects of a scene lead: to one another, to other scenes, and to addresses.
class SceneLinks
{
public:
    explicit SceneLinks(TemplatePlay& scene)
        : scene(scene)
    {
    }

    // Ids that name no object are left out
    void FindTouchPartners(PlayObj& object);
    void FindSkeletonPartners(PlayObj& object);

    /// The object keeps its `goto_link`, and asks again in the next frame, until its animations have ended.
    void OpenSceneLink(PlayObj& object);
    void LeaveFor(int scene_id); // wherever the scene would have led
    /// A scene may lead elsewhere once certain others have been completed; the latest one counts.
    void RedirectByCompletedScenes();

    void OpenLink(const std::string& link, bool in_web_view);

private:
    bool UnlocksOnTheSpot(const PlayObj& object) const;

    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
