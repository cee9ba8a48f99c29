#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Who in a scene gets a new touch: the one that it hits best, and among equal hits a button, else the
/// topmost object.
class SceneTouch
{
public:
    explicit SceneTouch(TemplatePlay& scene)
        : scene(scene)
    {
    }

    bool HasToolToPick() const; // exactly one, which may come to a touch on nothing
    Runtime::Ref<PlayObj> Route(const Runtime::Ref<InputPoint>& touch);
    void OpenAddressOnTap(const PlayObj& object);

private:
    Runtime::Ref<PlayObj> BestHit(const Runtime::Ref<InputPoint>& touch) const;
    Runtime::Ref<PlayObj> PickTool(const Runtime::Ref<InputPoint>& touch) const;

    TemplatePlay& scene;
    Runtime::Ref<InputPoint> address_touch; // the last one that opened one; it is up for two frames
};

} // namespace Velm::Kivoro
