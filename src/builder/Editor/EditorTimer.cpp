/*
 * Shows a scene's countdown in the builder, standing still. The constructor finds the four parts
 * in the timer's art by name and keeps them; `SetTime` writes to the text field inside one of
 * them, and `Delete` takes those still held off the object.
 */
#include "builder/Editor/EditorTimer.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/ObjectKinds/PlayTimer.h"

#include "runtime/display/TextField.h"

namespace Velm::Builder
{

using namespace Runtime;
using namespace Kivoro;

namespace
{

constexpr Point FIRST_PLACE = {676, 8};

} // namespace

EditorTimer::EditorTimer()
    : EditorObj(Symbol::Named(PlayTimer::SYMBOL))
    , bar_bg(RequiredChild("bar_bg"))
    , bar_progress(RequiredChild("bar_progress"))
    , clock(RequiredChild<Clip>("clock"))
    , time_field(RequiredChild<Clip>("time_field"))
{
    type = ObjectTypes::TYPE_TIMER;
    obj_subtype = ObjectSubType::TYPE_TIMER;
    transf->pos_x = FIRST_PLACE.x;
    transf->pos_y = FIRST_PLACE.y;
    StopAllClips(clock);
}

void EditorTimer::InitWithXML(const Xml& xml)
{
    EditorObj::InitWithXML(xml);
    Init();
}

void EditorTimer::SetTime(int seconds)
{
    // Zero still writes a text; -1 leaves the last one standing.
    if (seconds >= 0)
        time_field->RequiredChild<TextField>("timer_text")->SetText(PlayTimer::TimeText(seconds));
}

void EditorTimer::Delete()
{
    // Later calls stop here, so the base's deletion runs only once.
    if (std::exchange(deleted, true))
        return;
    EditorObj::Delete();
    for (const Ref<DisplayObject>& part :
         std::initializer_list<Ref<DisplayObject>>{bar_bg, clock, bar_progress, time_field})
        if (Holds(part.Get()))
            Remove(part);
}

} // namespace Velm::Builder
