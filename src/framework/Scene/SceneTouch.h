#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Decides which object of a scene gets a new touch: the one that it hits best. Among equal hits a button
/// wins, and then the topmost object. While a finger drags something, other fingers reach no button, so that
/// the palm of a busy hand doesn't leave the scene. A finger that only rests holds nothing up.
class SceneTouch
{
public:
    explicit SceneTouch(TemplatePlay& scene)
        : scene(scene)
    {
    }

    /// Returns true if the scene has exactly one tool and that tool has `auto_pick`.
    bool HasToolToPick() const;
    /// Gives the touch to an object and returns that object, or null. If the touch hits nothing, the scene's
    /// only tool jumps to it, provided that the tool has a lock and the lock is open.
    Runtime::Ref<PlayObj> Route(const Runtime::Ref<InputPoint>& touch);
    void OpenAddressOnTap(const PlayObj& object);

private:
    Runtime::Ref<PlayObj> BestHit(const Runtime::Ref<InputPoint>& touch) const;
    Runtime::Ref<PlayObj> PickTool(const Runtime::Ref<InputPoint>& touch) const;

    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
