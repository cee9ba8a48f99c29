#pragma once

#include "framework/ObjectKinds/PlayTool.h"
#include "framework/ObjectKinds/ToolReminder.h"

namespace Velm::Kivoro
{

class Template30PlayCard;

/// A hook, a magnet or a pair of tongs. It carries one object at a time, which hangs at its working point.
class Template30PlayTool : public PlayTool
{
public:
    explicit Template30PlayTool(int scene_id);

    void Init(const Runtime::Xml& xml = {}) override;
    /// Picks the tool up. It plays its click animation, and none of the usual reactions to a touch.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    bool IsHeld() const { return touch && !touch->HasEnded(); }
    void Take(const Runtime::Ref<Template30PlayCard>& card);

    /// The object that it carries or has just dropped. It takes no other until this is null.
    Runtime::Ref<Template30PlayCard> pickedObj;

protected:
    ~Template30PlayTool() override;

private:
    Runtime::Ref<PlaySound> snap_snd;
    Runtime::Ref<PlaySound> sound_pick_up;
    bool notify = true; // true until the child first takes the tool
    ToolReminder reminder;
};

} // namespace Velm::Kivoro
