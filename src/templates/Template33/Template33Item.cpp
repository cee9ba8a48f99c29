/*
 * Lets a sticker be dragged about, sends it out of the panel when it is dropped there, and turns
 * it into a saved entry and back. SetTouch only starts a drag; Update then drives item_state from
 * dragging to released, and through a flight if the sticker lies over the panel. FromEntry and
 * GetEntry must agree on the order of the entry's values.
 */
#include "templates/Template33/Template33Item.h"

#include "data/Resources/ResourceList.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double MIN_GRAB_SIZE = 100;
constexpr double PANEL_EDGE = 320;
constexpr Point LANDING_PLACE = {662, 384}; // the middle of what the panel leaves free
constexpr Point SCREEN_CENTRE = {512, 384}; // the distance to here sets the duration of a flight
constexpr double FLIGHT_SPEED = 500;

// The order is the saved format, so moving a name would misread existing layouts. The values
// before SETTINGS are numbers, and FromEntry relies on that when it checks them as one range.
enum // the values of a saved entry
{
    PICTURE,
    POS_X,
    POS_Y,
    SCALE_X,
    SCALE_Y,
    ROTATION,
    SETTINGS,
    ENTRY_SIZE
};

bool IsFinite(const Value& value)
{
    return value.IsNumber() && std::isfinite(value.Real());
}

} // namespace

Template33Item::Template33Item()
{
    should_draw_into_smart = true;
}

void Template33Item::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    settings->InitWithXML(xml);
    put_sound = AddSound("sound", SettingData::DEFAULT_SND_PLACE, false);
}

// Returns null for an entry of the wrong length, with a number that is not finite, or with
// unreadable settings or an unknown picture.
Ref<Template33Item> Template33Item::FromEntry(const Value& entry)
{
    const Value::List& values = entry.Items();
    if (values.size() != ENTRY_SIZE || !std::all_of(values.begin(), values.begin() + SETTINGS, IsFinite))
        return nullptr;
    const Xml saved_settings = Xml::TryRead(values[SETTINGS].Text());
    const Ref<Resource> picture = ResourceList::GetResource(Numbers::ToInt(values[PICTURE].Real()));
    if (!saved_settings || !picture)
        return nullptr;

    auto sticker = Make<Template33Item>();
    // The settings are filled before AddSound, which takes the sticker's sound from them.
    sticker->settings = Make<SettingDataList>();
    sticker->settings->InitWithXML(saved_settings);
    sticker->InitItem(picture, {values[POS_X].Real(), values[POS_Y].Real()},
                      {values[SCALE_X].Real(), values[SCALE_Y].Real()}, values[ROTATION].Real());
    sticker->put_sound = sticker->AddSound("sound", SettingData::DEFAULT_SND_PLACE, false);
    return sticker;
}

void Template33Item::InitItem(const Ref<Resource>& picture, Point place, Point scale, double rotation)
{
    // A picture that the branch no longer has is not shown, but its sticker stays in the saved layout.
    if (picture->state == Resource::STAT_LOADED && ResourceList::resources_assoc.contains(picture->id)) {
        SetImage(picture);
    } else {
        // The reference is kept because GetEntry saves its id.
        img_res = picture;
        should_draw_into_smart = false;
    }
    item_state = STAT_ENABLED;
    transf = Make<TouchTransform>(this);
    transf->SetScale(scale.x, scale.y);
    transf->SetRotation(rotation);
    MoveTo(place);
    SetHandCursor(true);
    InitMovements();
}

Value Template33Item::GetEntry() const
{
    // A sticker in flight or over the panel is saved where it would land: one at x 200 is stored
    // at 662, 384.
    const Point place = item_state == STAT_GOTO || Place().x < PANEL_EDGE ? LANDING_PLACE : Place();
    return Value::NewList({img_res->id, place.x, place.y, transf->scale_x, transf->scale_y, transf->rotation,
                           settings->GetXML(false)});
}

void Template33Item::SetTouch(const Ref<InputPoint>& point)
{
    PlayObj::SetTouch(point);
    if (item_state != STAT_ENABLED || !Parent())
        return;
    const Point offset = Place() - Parent()->FromStage(*point);
    // Small stickers get a larger grip: one 40 wide can be caught up to 50 from its middle.
    if (std::abs(offset.x) > std::max(Width(), MIN_GRAB_SIZE) / 2 ||
        std::abs(offset.y) > std::max(Height(), MIN_GRAB_SIZE) / 2)
        return;
    item_state = STAT_START_DRAG;
    // Keeps the grabbed point under the finger; without it the sticker's middle would jump there.
    click_diff = offset;
}

void Template33Item::Update(double dt)
{
    PlayObj::Update(dt);
    switch (item_state) {
    case STAT_START_DRAG:
    case STAT_DRAG:
        return Drag();
    case STAT_RELEASED:
        return PutDown();
    case STAT_GOTO:
        return Fly(dt);
    }
}

void Template33Item::Drag()
{
    item_state = STAT_DRAG;
    if (!touch) { // the system took it away, or the finger was lifted while the game was paused
        item_state = STAT_RELEASED;
        released_at.reset();
        return;
    }
    MoveTo(Parent()->FromStage(*touch) + click_diff);
    if (!touch->IsUp())
        return;
    item_state = STAT_RELEASED;
    released_at.reset();
    // A touch that moved less than a click's distance leaves released_at empty, which tells it
    // from a real drop.
    if (touch->distance >= ObjectTouch::CLICK_DISTANCE)
        released_at = touch->Position();
}

void Template33Item::PutDown()
{
    if (transf->pos_x < PANEL_EDGE)
        GoToCentre();
    else if (put_sound)
        put_sound->Play();
}

void Template33Item::GoToCentre()
{
    item_state = STAT_GOTO;
    released_at.reset();
    anim_start = Place();
    anim_time = 0;
    // This is a duration despite its name: a start 300 away from the centre gives 300 / 500 = 0.6.
    anim_speed = (SCREEN_CENTRE - anim_start).Length() / FLIGHT_SPEED;
}

void Template33Item::Fly(double dt)
{
    // A start exactly in the centre has duration 0 and lands at once instead of dividing by it.
    anim_time = anim_speed > 0 ? std::min(anim_time + dt / anim_speed, 1.0) : 1;
    // The root makes the flight fast at first and slow at the end: after a quarter of the time
    // half the way is done.
    if (anim_time < 1)
        return MoveTo(anim_start + (LANDING_PLACE - anim_start) * std::sqrt(anim_time));
    MoveTo(LANDING_PLACE);
    // The landing place lies outside the panel, so PutDown treats this as an ordinary drop and
    // plays the sound.
    item_state = STAT_RELEASED;
}

} // namespace Velm::Kivoro
