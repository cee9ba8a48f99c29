/*
 * Lets the tool carry a part along and ties its sounds to the touch: they start with a touch that
 * the tool has taken and stop in the update in which it is lost.
 */
#include "templates/Template21/Template21PlayTool.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template21PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    startPos = transf->initial_pos;
    if (!click_sound)
        click_sound = AddSound("click_sound", SettingData::DEFAULT_SND_CLICK, false);
    snap_snd = AddSound("snap_sound");
    StopSounds(); // the idle sound loops only while the tool is held
}

void Template21PlayTool::SetTouch(const Ref<InputPoint>& point)
{
    PlayTool::SetTouch(point);
    if (touch != point)
        return;
    if (idle_sound)
        idle_sound->Play(true);
    if (click_sound)
        click_sound->Play();
}

void Template21PlayTool::Update(double dt)
{
    // Read before the base update, which can clear `touch`; the comparison below then stops the
    // sounds once.
    const bool was_held = bool(touch);
    PlayTool::Update(dt);
    if (const Ref<Container> layer = picked_obj ? picked_obj->Parent() : nullptr) {
        // The working point is on the stage, while a position is relative to the parent, so it has
        // to be converted.
        const Point place = layer->FromStage(WorkingPoint());
        picked_obj->transf->SetPos(place.x, place.y);
    }
    if (was_held && !touch)
        StopSounds();
}

void Template21PlayTool::PickUp(const Ref<PlayObj>& part)
{
    picked_obj = part;
    part->click_through = true;
    if (snap_snd)
        snap_snd->Play();
}

} // namespace Velm::Kivoro
