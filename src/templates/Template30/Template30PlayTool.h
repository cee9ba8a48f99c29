#pragma once

#include "framework/ObjectKinds/PlayTool.h"
#include "framework/ObjectKinds/ToolReminder.h"

namespace Velm::Kivoro
{

class Template30PlayCard;

/// A hook, a magnet or a pair of tongs. It carries one object at a time, which hangs at its pick point.
class Template30PlayTool : public PlayTool
{
public:
    Template30PlayTool();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Picks the tool up. It plays its click animation, and none of the usual reactions to a touch.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    bool IsHeld() const { return touch && !touch->IsUp() && !touch->IsGone(); }
    /// Returns the point with which it picks, on the stage.
    Runtime::Point PickPoint() const { return ToStage(areaPos); }
    void Take(const Runtime::Ref<Template30PlayCard>& card);

    /// The object that it carries or has just dropped. It takes no other until this is null.
    Runtime::Ref<Template30PlayCard> pickedObj;

protected:
    ~Template30PlayTool() override;

private:
    Runtime::Point areaPos; // the pick point in the tool's own coordinates
    Runtime::Ref<PlaySound> snap_snd;
    Runtime::Ref<PlaySound> sound_pick_up;
    bool notify = true; // true until the child first takes the tool
    ToolReminder reminder;
};

} // namespace Velm::Kivoro
