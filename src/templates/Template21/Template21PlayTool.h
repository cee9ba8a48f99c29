#pragma once

#include "framework/ObjectKinds/PlayTool.h"

namespace Velm::Kivoro
{

/// The tool that the child drags over the cards of `Template21Play`. It may have to pick up a part first, as
/// a sponge needs soap.
class Template21PlayTool : public PlayTool
{
public:
    explicit Template21PlayTool(int scene_id) { SetToolIDs(scene_id, 0); }

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    /// Makes the part follow the working point for the rest of the scene.
    void PickUp(const Runtime::Ref<PlayObj>& part);

    Runtime::Ref<PlayObj> picked_obj; // the part that it carries, or null

private:
    Runtime::Ref<PlaySound> snap_snd;
};

} // namespace Velm::Kivoro
