#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Handles the links of a scene's objects: to each other, to other scenes and to web addresses.
class SceneLinks
{
public:
    explicit SceneLinks(TemplatePlay& scene)
        : scene(scene)
    {
    }

    // These two look up the objects whose ids are in `object`'s settings. Unknown ids are ignored.
    void FindTouchPartners(PlayObj& object);
    void FindSkeletonPartners(PlayObj& object);

    /// Follows the object's `scene_link`. Until the object's appear and click animations have ended,
    /// `goto_link` stays set, so this is called again in the next frame.
    void OpenSceneLink(PlayObj& object);
    /// Makes `scene_id` the next scene, overriding any redirection. It doesn't end the current scene.
    void LeaveFor(int scene_id);
    /// Ends the scene as won, also if it has been won and waits for its next button.
    void End();
    /// Sets the scene's `redirect_to_scene` if its settings redirect after certain other scenes are
    /// completed. The most recently completed one decides.
    void RedirectByCompletedScenes();

    /// Opens a web address, or a page of the store.
    void OpenLink(const std::string& link, bool in_web_view = false);

private:
    bool UnlocksOnTheSpot(const PlayObj& object) const;

    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
