/*
 * Builds, drags, serves and takes apart the stack of foods and decorations. SpawnFood copies a
 * menu item into one of the two lists and keeps it as last_spawned_food; OnTouchRelease moves that
 * item with the finger, and Release then places, discards or serves it. When no item is in the
 * hand, a touch belongs to the whole stack: DragFoods passes it to the base, and KeepOnBase makes
 * the other items follow. The states of the items connect these steps, since a released item is
 * one that still glides to its place, and Update aims the gliding foods above the bottom one anew.
 */
#include "templates/Template48/Template48Stack.h"

#include "framework/Scene/SceneEnding.h"
#include "templates/Template48/Template48Play.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;
using Food = Template48PlayFood;

namespace
{

// A touch must travel farther than this to ...
constexpr double DISCARD_ITEM_DISTANCE = 10;
constexpr double DISCARD_STACK_DISTANCE = 50;
constexpr double SERVE_DISTANCE = 100;

constexpr Point DECORATION_HOP = {-10, -10}; // where a tapped decoration starts, seen from its place

// How the stack opens around a wrong food
constexpr double WRONG_FOOD_SHIFT = -20;
constexpr double SHIFT_ABOVE = -40;
constexpr double SHIFT_BELOW = 10;

bool IsBottomItem(const Ref<Food>& item)
{
    return item->food_subtype == Food::FOOD_SUBTYPE_BOT;
}

bool IsGliding(const Ref<Food>& item)
{
    return item->state == Food::STAT_RELEASED;
}

/// While a finger holds an item, the stack sets STAT_START_DRAG in every frame, and the item's own update
/// then sets STAT_DRAG.
bool IsDragged(const Ref<Food>& item)
{
    return item->state == Food::STAT_START_DRAG || item->state == Food::STAT_DRAG;
}

} // namespace

Foods Template48Stack::Items() const
{
    Foods items = foods;
    items.insert(items.end(), decorate_items.begin(), decorate_items.end());
    return items;
}

Point Template48Stack::DecorationPlace(const Food& item, Point base) const
{
    return item.DecorationPlace(base, scene.order.IsScaled());
}

// Building

bool Template48Stack::IsBottomItemMoving() const
{
    return std::ranges::any_of(foods, [](auto& food) { return IsBottomItem(food) && !food->IsSettled(); });
}

bool Template48Stack::IsReadyForBottomItem() const
{
    // Once there is a bottom item, only its own movement matters. Before that, the top food must
    // have stopped gliding, except in a decorate template, where a new food replaces the old one
    // instead of resting on it.
    if (std::ranges::any_of(foods, IsBottomItem))
        return !IsBottomItemMoving();
    return foods.empty() || scene.options.decorate_template || !IsGliding(foods.back());
}

void Template48Stack::SpawnFood(const Food& menu_item, double drag_distance)
{
    const auto item = last_spawned_food = Make<Food>(true);
    item->Init(menu_item.data);
    item->SetFoodParam(menu_item.food_id, menu_item.food_subtype, menu_item.z_index);
    item->drag_distance = drag_distance;
    item->click_sound = nullptr;
    if (item->decorate_type)
        AddDecoration(item);
    else
        AddFood(item);
    // A refused decoration was never appended and has no parent, so it has no depth to compare.
    if (scene.options.decorate_template && item->Parent())
        SwapFoodsZ(item);
}

void Template48Stack::AddDecoration(const Ref<Food>& item)
{
    for (Ref<Food>& other : decorate_items) {
        if (other->food_subtype != item->food_subtype)
            continue;
        // The refused copy enters neither list, but it remains last_spawned_food until it is let
        // go.
        if (other->food_id == item->food_id)
            return item->StopSounds();
        // In a decorate template there is one decoration per subtype, and a new one takes over the
        // slot. Elsewhere, decorations of the same subtype with different ids stand side by side.
        if (scene.options.decorate_template)
            return Replace(other, item, DecorationPlace(*item, food_start_point));
    }
    decorate_items.push_back(item);
    scene.Append(item);
}

void Template48Stack::AddFood(const Ref<Food>& item)
{
    for (Ref<Food>& other : foods) {
        // Outside a decorate template only a bottom item replaces a food, and only another bottom
        // item; any other food is added on top.
        if (!scene.options.decorate_template && !(IsBottomItem(item) && IsBottomItem(other)))
            continue;
        // The depth is read before Replace takes the old food out of the layer, so that the new
        // one can be put at the same depth afterwards.
        const int depth = scene.obj_cont->IndexOf(other.Get());
        // A gliding food is replaced at the end of its glide, not at the point it happens to be
        // passing.
        Replace(other, item, IsGliding(other) ? other->anim_end : other->Place());
        return scene.obj_cont->AddAt(item, depth);
    }
    foods.push_back(item);
    scene.Append(item);
}

void Template48Stack::Replace(Ref<Food>& slot, const Ref<Food>& item, Point place)
{
    // A tapped item goes to its place at once. A dragged food stays with the finger and finds the
    // place again through spawn_point when PlaceItem runs.
    if (item->WasTapped())
        item->MoveTo(place);
    item->spawn_point = place;
    // The slot lies inside the list, so the exchange keeps the list's size and order while the old
    // item leaves the scene.
    scene.RemoveObject(std::exchange(slot, item));
    scene.Append(item);
}

/// Moves a new item behind all that should cover it, and in front of all that it should cover.
void Template48Stack::SwapFoodsZ(const Ref<Food>& item)
{
    Container& layer = *scene.obj_cont;
    const auto depth = [&](const Ref<Food>& food) { return layer.IndexOf(food.Get()); };
    // Depths are looked up afresh for each item because every AddAt can shift them. A new item of
    // z_index 5 at depth 7 moves to depth 4 if an item of z_index 9 is there; equal z_index values
    // leave the depths alone.
    for (const Ref<Food>& other : Items())
        if (other->z_index > item->z_index ? depth(other) < depth(item)
                                           : other->z_index < item->z_index && depth(other) > depth(item))
            layer.AddAt(item, depth(other));
}

// Dragging

void Template48Stack::Update()
{
    DragFoods(foods);
    DragFoods(decorate_items);
    // The foods above are aimed from the bottom upwards, which has to wait until the bottom item
    // has settled.
    if (IsBottomItemMoving())
        return;
    for (size_t i = 1; i < foods.size(); i++)
        if (IsGliding(foods[i]))
            CheckIfCorrectPos(i);
}

void Template48Stack::DragFoods(const Foods& items)
{
    if (items.empty())
        return;
    // Touching the last of several items lifts it off: as last_spawned_food it moves alone. The
    // early return keeps its touch from being passed to the base, which would drag the whole
    // stack.
    if (items.size() > 1 && items.back()->food_touched && !scene.options.decorate_template) {
        items.back()->food_touched = false;
        last_spawned_food = items.back();
        return scene.bin.Show();
    }
    // With no food outside a decorate template there is no common base, so the decorations neither
    // share a touch nor follow one another.
    const bool has_base = !foods.empty() || scene.options.decorate_template;
    const Ref<Food>& base = foods.empty() ? items.front() : foods.front();
    for (const Ref<Food>& item : items) {
        if (!item->food_touched)
            continue;
        // Handing the touch to the base lets the child drag the stack by any of its items.
        if (has_base && item->touch && item != base)
            base->SetTouch(item->touch);
        base->food_touched = item->food_touched = false;
        scene.bin.Show();
    }

    Food& first = *items.front();
    if (first.touch)
        first.state = Food::STAT_START_DRAG;
    // A released stack has no touch but still travels home, and the other items must go on
    // following its bottom food until it is enabled again.
    const bool is_returning = &items == &foods && first.spawned_finished && first.state != Food::STAT_ENABLED;
    if (has_base && (first.touch || is_returning))
        KeepOnBase();
}

/// Without a food the first decoration is the base, and the others keep their distance from it.
void Template48Stack::KeepOnBase()
{
    // Going upwards matters, as each place is worked out from the food below, which has just been
    // moved. The item in the hand is left to the finger.
    for (size_t i = 1; i < foods.size(); i++)
        if (foods[i] != last_spawned_food)
            foods[i]->MoveTo(foods[i]->PlaceOn(*foods[i - 1]));
    // The base is worked back from the first decoration: at {130, 80}, with a place of {30, -20}
    // for a zero base, it is {100, 100}.
    const Point base = foods.empty() ? decorate_items[0]->Position() - DecorationPlace(*decorate_items[0], {})
                                     : foods[0]->Position();
    for (const Ref<Food>& item : decorate_items)
        if (item != last_spawned_food)
            item->MoveTo(DecorationPlace(*item, base));
}

/// The food below may still be moving, so a gliding food aims anew until it has arrived.
void Template48Stack::CheckIfCorrectPos(size_t index)
{
    Food& food = *foods[index];
    const Point place = Truncated(food.PlaceOn(*foods[index - 1]));
    food.spawn_point = place;
    // Rounding lets a small remainder count as arrival: a food at {100.3, 49.8} matches a target
    // of {100, 50}.
    if (place != Point{std::round(food.Place().x), std::round(food.Place().y)})
        food.GoTo(place);
    else
        food.spawned_finished = true;
}

// Releasing

void Template48Stack::OnTouchRelease()
{
    const Ref<InputPoint> touch = scene.touch;
    if (!touch || scene.service.order_state == Template48Service::STAT_PLAY_CLIENT_FEEDBACK)
        return;
    const Ref<Food> item = last_spawned_food;
    if (touch->IsGone()) {
        Release();
    } else if (item && !scene.options.disable_dragging) {
        // Leaving the released state ends the glide, so Update no longer aims the item while the
        // finger moves it.
        if (IsGliding(item))
            item->state = Food::STAT_ENABLED;
        item->MoveTo(item->Place() + Point{touch->dx, touch->dy});
        if (item->state == Food::STAT_CLICKED && !scene.bin.IsShown())
            scene.bin.Show();
    }
}

void Template48Stack::Release()
{
    const Ref<InputPoint> touch = scene.touch;
    for (const Ref<Food>& item : Items())
        if (item->touch == touch)
            item->hand.DropTouch();
    if (!last_spawned_food)
        ReleaseStack(touch->distance);
    else if (scene.options.disable_dragging)
        PlaceItem(*last_spawned_food);
    else
        ReleaseItem(*Ref(last_spawned_food), touch->distance);
    last_spawned_food = nullptr;
    scene.touch = nullptr;
    scene.bin.StartHiding();
}

void Template48Stack::ReleaseItem(Food& item, double distance)
{
    if (distance > DISCARD_ITEM_DISTANCE && (scene.bin.DropOnButton(item) || scene.bin.DropInBin(item)))
        return RemoveLastFood();
    // The stack must consist of this item alone; with a second item on it, the new one is placed
    // as usual.
    if (scene.order.order_foods.size() != 1 || Items() != Foods{last_spawned_food})
        return PlaceItem(item);
    // OnFoodRelease ignores a first item that is neither gliding nor dragged, so the state has to
    // be set before the call.
    item.state = Food::STAT_RELEASED; // an order of one item can be served straight from the menu
    ReleaseStack(distance);
}

void Template48Stack::PlaceItem(Food& item)
{
    if (item.decorate_type) {
        const Point place = DecorationPlace(item, food_start_point);
        if (item.WasTapped())
            item.MoveTo(place + DECORATION_HOP);
        item.GoTo(place);
    } else if (item.spawn_point) {
        item.GoTo(*item.spawn_point);
    } else if (foods.size() > 1) {
        // The item is already the last in foods, so the one it rests on is at size() - 2.
        item.spawn_point = Truncated(item.PlaceOn(*foods[foods.size() - 2]));
        item.PlaceAt(*item.spawn_point);
    } else {
        item.PlaceAt(food_start_point);
    }
    // Only foods count towards max_ingredients; with a limit of 4, placing the fourth food reaches
    // it, however many decorations there are.
    if (!item.decorate_type && std::ssize(foods) >= scene.options.max_ingredients)
        scene.menu.SetClickTrough(true);
}

/// A stack whose bottom food has missed gets a second chance through its first decoration.
void Template48Stack::ReleaseStack(double distance)
{
    OnFoodRelease(foods, distance);
    // If the first call has thrown away or served the stack, this list is empty by now and the
    // call returns at once.
    OnFoodRelease(decorate_items, distance);
}

void Template48Stack::OnFoodRelease(const Foods& items, double distance)
{
    if (items.empty() || !(IsGliding(items.front()) || IsDragged(items.front())))
        return;
    const Food& first = *items.front();
    const auto drop_on_button = [&](const Ref<Food>& item) { return scene.bin.DropOnButton(*item); };
    // The bin is tried before the client. After a distance of 60 the stack can be thrown away but
    // not served; past 100 both are possible.
    if (distance > DISCARD_STACK_DISTANCE &&
        (scene.bin.DropInBin(first) || std::ranges::any_of(items, drop_on_button)))
        DestroyFood();
    else if (distance > SERVE_DISTANCE && scene.service.IsOnWaitingClient(first.Place()))
        scene.service.GiveMoneyForCorrectFood();
    else if (!scene.service.IsJudging())
        GoBack();
}

void Template48Stack::GoBack()
{
    // In a larger stack only the bottom food gets a target, and KeepOnBase brings the foods above
    // along.
    if (foods.size() == 1 && decorate_items.empty())
        foods[0]->PlaceAt(food_start_point);
    else if (!foods.empty())
        foods[0]->GoTo(food_start_point);
    for (const Ref<Food>& item : decorate_items)
        item->PlaceAt(DecorationPlace(*item, food_start_point));
}

// Taking it apart

void Template48Stack::RemoveLastFood()
{
    if (scene.service.IsJudging())
        return;
    const Foods& items = decorate_items.empty() ? foods : decorate_items;
    if (last_spawned_food || !items.empty()) {
        // While the item in the hand, or else the first item, is being dragged, nothing is
        // removed.
        if ((last_spawned_food ? last_spawned_food : items.front())->state == Food::STAT_DRAG)
            return;
        const Ref<Food> item = last_spawned_food ? std::exchange(last_spawned_food, nullptr) : items.back();
        std::erase(foods, item);
        std::erase(decorate_items, item);
        scene.RemoveObject(item);
    }
    // Taking an item off can bring the stack down to the order's size, for example from 4 to 3, so
    // it may be due for judging now.
    scene.service.CheckIsCorrect();
}

void Template48Stack::ShowWrongObjects(const Template48Grading& grading)
{
    const double step = scene.order.IsScaled() ? 0.5 : 1;
    for (const size_t wrong : grading.WrongFoods()) {
        foods[wrong]->wrong_food = true;
        // With foods 0 to 3, food 2 wrong and a step of 1, foods 0 and 1 shift by 10, food 2 by
        // -20 and food 3 by -40. A wrong food 0 stays where it is, and the rest shift by -40.
        for (size_t i = wrong == 0 ? 1 : 0; i < foods.size(); i++) {
            const double shift = i == wrong ? WRONG_FOOD_SHIFT : i > wrong ? SHIFT_ABOVE : SHIFT_BELOW;
            // Starting from anim_end instead of the current height lets the shifts of several
            // wrong foods add up.
            foods[i]->GoTo({foods[i]->X(), foods[i]->anim_end.y + shift * step});
        }
    }
    for (const size_t wrong : grading.WrongDecorations())
        decorate_items[wrong]->wrong_food = true;

    if (std::ranges::none_of(foods, IsGliding))
        for (const Ref<Food>& item : Items())
            if (item->wrong_food)
                item->PlayWrongEffect();
}

void Template48Stack::FoodFadeOut()
{
    for (const Ref<Food>& item : Items())
        item->StartMovements(SettingDataList::DISAPPEAR_ANI);
}

bool Template48Stack::HasFaded() const
{
    // The bottom food stands for the whole stack, and a stack of decorations alone counts as faded
    // at once.
    return foods.empty() || SceneEnding::IsOver(*foods.front(), SettingDataList::DISAPPEAR_ANI);
}

void Template48Stack::DestroyFood()
{
    // Items returns a copy, so removing objects from the scene cannot disturb this loop.
    for (const Ref<Food>& item : Items())
        scene.RemoveObject(item);
    foods.clear();
    decorate_items.clear();
    last_spawned_food = nullptr;
}

} // namespace Velm::Kivoro
