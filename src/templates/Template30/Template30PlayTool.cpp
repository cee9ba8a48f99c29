/*
 * Handles how the tool is gripped and how it takes a card. SetTouch() stores the finger that
 * IsHeld() asks about, and Take() links the card and the tool; the scene does the carrying and
 * clears `pickedObj`.
 */
#include "templates/Template30/Template30PlayTool.h"

#include "framework/Locks/LockController.h"
#include "templates/Template30/Template30PlayCard.h"

namespace Velm::Kivoro
{

using namespace Runtime;

Template30PlayTool::Template30PlayTool(int scene_id)
{
    SetToolIDs(scene_id, 0);
}

// Defined here, where Template30PlayCard is a complete type; the header only declares it.
Template30PlayTool::~Template30PlayTool() = default;

void Template30PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    is_movable = true;
    startPos = Point{transf->pos_x, transf->pos_y};
    snap_snd = AddSound("snap_sound", SettingData::DEFAULT_SND_SNAP, false);
    sound_pick_up = AddSound("pick_up_sound", SettingData::DEFAULT_SND_SNAP, false);
}

void Template30PlayTool::SetTouch(const Ref<InputPoint>& point)
{
    // A locked tool leaves the touch to the base class and isn't gripped.
    if (lock_controller && lock_controller->IsLocked())
        return PlayTool::SetTouch(point);
    touch = point;
    Grip(*point);
    if (sound_pick_up)
        sound_pick_up->Play();
    // Never set back, so the reminder stays off after the first grip.
    notify = false;
    PlayClickAnim();
}

void Template30PlayTool::Update(double dt)
{
    PlayTool::Update(dt);
    if (!touch && notify)
        reminder.Update(*this, dt);
}

void Template30PlayTool::Take(const Ref<Template30PlayCard>& card)
{
    pickedObj = card;
    // This state makes the scene carry the card from now on.
    card->localState = Template30PlayCard::STAT_DRAG;
    if (snap_snd)
        snap_snd->Play();
}

} // namespace Velm::Kivoro
