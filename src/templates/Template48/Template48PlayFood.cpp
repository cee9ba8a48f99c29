/*
 * Covers a food or decoration from its document to its resting place. Init and ReadScales derive
 * the scales and contact areas, from which PlaceOn and DecorationPlace compute positions. Update
 * moves the item by its state: it follows the finger while dragged and glides once released, until
 * Glide settles it. GoTo starts a glide from wherever the item is, and PlaceAt picks a glide or a
 * jump by the distance the touch travelled.
 */
#include "templates/Template48/Template48PlayFood.h"

#include "data/ObjectSubType.h"
#include "data/Resources/ResourceList.h"
#include "framework/Object/ElementNumbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double GLIDES_PER_SECOND = 3;
constexpr double SETTLED_DRAG_DISTANCE = 30; // more than a tap, so that it glides from then on
constexpr double HALF_AREA = 50;             // at an `area_scale` of 1
constexpr double WRONG_CLIP_SCALE = 0.25;

// For an area of 40 and both scales at 0.5, a scaled game gives 40 * 0.6 = 24, and the other rule
// gives 40 / (4 * 0.5) = 20.
double DecorationOffset(double area, double own_scale, double decoration_scale, bool scaled_game)
{
    // The second rule would divide by zero at a scale of 1.
    return scaled_game || decoration_scale == 1 ? area * (own_scale + 0.1)
                                                : area / (4 * (1 - decoration_scale));
}

} // namespace

// Foods keep their order and carry their row, because an id is unique only within its row.
// Decorations are identified by id alone.
Dish DishOf(const Foods& items)
{
    Dish dish;
    for (const auto& item : items)
        if (item->decorate_type)
            dish.decorations.push_back(item->food_id);
        else
            dish.foods.push_back({item->food_subtype, item->food_id});
    return dish;
}

Point Truncated(Point point)
{
    return {std::trunc(point.x), std::trunc(point.y)};
}

Template48PlayFood::Template48PlayFood(bool spawned_food)
    : spawned_food(spawned_food)
{
    state = STAT_DISABLED;
}

void Template48PlayFood::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Kept so that copies can be built from the same document, as the order does.
    data = xml;
    ReadScales(xml);
    area_scale = RealIn(xml, "area_scale");
    // A bottom food is never a decoration, even if its setting is on.
    decorate_type = settings->IsOn("decorate_item") && subtype != ObjectSubType::TYPE_BOT_FOOD_STUFF;
    enabled_x_axis = settings->IsOn("enabled_x_axis");
    tap_through = click_through;
    order_call_sound = AddSound("order_call_sound");
    motion.PreheatAnimations();
    wrong_effect = Make<SettingData>(
        "wrong_effect", SettingData::GetDefaultsForEffect(VisualEffects::EFFECT_WRONG, this),
        SettingData::GROUP_EFFECT, SettingData::TYPE_EFFECT, std::nullopt, "template_48_wrong_effect");
    indicator_res = ResourceList::GetResource(settings->GetValue("indicator_image", "value", "-1"));
}

/// A "scaled" item is one whose document counts in half sizes, which shows in an `x_scale` below its scale.
void Template48PlayFood::ReadScales(const Xml& xml)
{
    const bool scaled_food = xml.Child("x_scale") && RealIn(xml, "x_scale") < RealIn(xml, "scale_x");
    area_pos = PointIn(xml, "area");
    // Reads the scale that transf already holds, so PlayObj::Init must come first. A scaled item
    // at 1 gets a start_scale of 0.5, while transf itself stays at 1.
    start_scale = decoration_scale = Point{transf->scale_x, transf->scale_y} * (scaled_food ? 0.5 : 1);
    if (spawned_food && xml.Child("spawned_food_scale_x")) {
        // For a scaled copy, 0.4 in the document becomes 0.8. Its decoration_scale keeps the
        // halved value from above, and its area is not doubled.
        start_scale = PointIn(xml, "spawned_food_scale") * (scaled_food ? 2 : 1);
        transf->SetScale(start_scale.x, start_scale.y);
        if (!scaled_food)
            decoration_scale = start_scale;
    } else if (scaled_food) {
        area_pos = area_pos * 2;
    }
}

void Template48PlayFood::SetFoodParam(int id, int row, int z)
{
    food_id = id;
    food_subtype = row;
    z_index = z;
}

// Moving

void Template48PlayFood::SetTouch(const Ref<InputPoint>& point)
{
    PlayObj::SetTouch(point);
    food_touched = true;
    // Keeps the item from jumping under the finger. An item at (100, 50) touched at (90, 60)
    // stores (10, -10), so a finger at (120, 80) moves it to (130, 70).
    if (const Ref<Container> layer = Parent())
        click_diff = Position() - layer->FromStage(*point);
}

void Template48PlayFood::SetTouchFalse()
{
    food_touched = false;
    PlayClickEffect();
    PlayClickAnim();
}

void Template48PlayFood::Update(double dt)
{
    PlayObj::Update(dt);
    if (state == STAT_START_DRAG)
        state = STAT_DRAG;
    if (state == STAT_RELEASED) {
        Glide(dt);
    } else if (state == STAT_DRAG && touch && Parent()) {
        MoveTo(Parent()->FromStage(*touch) + click_diff);
        // Gliding begins with the next Update, which leaves time for a GoTo to set a target.
        // Without one, the item jumps to anim_end, the target of its last glide.
        if (touch->IsUp())
            state = STAT_RELEASED;
    }
}

void Template48PlayFood::GoTo(Point place)
{
    state = STAT_RELEASED;
    goto_enabled = true;
    anim_start = Position();
    anim_end = place;
    anim_timeout = 0;
}

void Template48PlayFood::PlaceAt(Point place)
{
    if (WasTapped())
        MoveTo(place);
    // Also called after a jump. That glide covers no distance, but it takes the item through
    // STAT_RELEASED to its settled state.
    GoTo(place);
}

void Template48PlayFood::Glide(double dt)
{
    if (goto_enabled) {
        anim_timeout = std::min(anim_timeout + GLIDES_PER_SECOND * dt, 1.0);
        goto_enabled = anim_timeout < 1;
        // The square root makes it fast at first and slow at the end: a quarter of the time covers
        // half the way. Settling follows one Update after the end is reached.
        return MoveTo(anim_start + (anim_end - anim_start) * std::sqrt(anim_timeout));
    }
    state = STAT_ENABLED;
    MoveTo(anim_end);
    spawned_finished = true;
    drag_distance = SETTLED_DRAG_DISTANCE;
}

Point Template48PlayFood::PlaceOn(const Template48PlayFood& below) const
{
    // Stage y grows downward. With area_pos.y at 20 and area_scale at 0.4 for both, and the lower
    // item at 0, its top edge is 10 - 20 = -10. The upper item then goes to -10 - (10 + 20) = -40,
    // so that the edges touch.
    const double top_of_below = below.Y() + below.area_pos.y / 2 - HALF_AREA * below.area_scale;
    return {below.X() + (enabled_x_axis ? area_pos.x / 2 : 0),
            top_of_below - (area_pos.y / 2 + HALF_AREA * area_scale)};
}

Point Template48PlayFood::DecorationPlace(Point base, bool scaled_game) const
{
    // Positive offsets are subtracted, which puts the decoration above and to the left of the
    // base.
    return base - Point{DecorationOffset(area_pos.x, transf->scale_x, decoration_scale.x, scaled_game),
                        DecorationOffset(area_pos.y, transf->scale_y, decoration_scale.y, scaled_game)};
}

// Sounds and effects

void Template48PlayFood::PlayOrderCallSound()
{
    // The flag is set even for an item without a sound, so that Template48Order::CallItems can
    // move on to the next.
    if (!std::exchange(order_call_ended, true) && order_call_sound)
        order_call_sound->Play();
}

bool Template48PlayFood::IsPlayingOrderCallSound() const
{
    return order_call_sound && order_call_sound->state == VelmSound::STAT_PLAYING;
}

void Template48PlayFood::PlayWrongEffect()
{
    obj_effects->PlayEffect(wrong_effect);
    // Done after the effect has started, and only if that produced a clip.
    if (obj_effects->wrongAni)
        obj_effects->wrongAni->SetScale(WRONG_CLIP_SCALE);
    animator->SetAnimByKeyword(SettingDataList::CLICK_ANI, "pulsate_click");
    PlayClickAnim();
}

} // namespace Velm::Kivoro
