/*
 * Holds the menu's items and turns touches on them into food on the stack. CheckTouch hands a
 * touch to an item, and CookFoodForClient later finds the items whose touch has become a tap or a
 * drag and passes them to Take. It also switches the items' response to touches to suit the stack
 * and the service. Rows serve touches, while foods and decorations give each item its id.
 */
#include "templates/Template48/Template48Menu.h"

#include "templates/Template48/Template48Play.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;
using Food = Template48PlayFood;

namespace
{

// A finger that rests on the item without moving far hasn't taken it yet; lifting it or dragging
// it further does.
bool IsTaken(const Food& item)
{
    return item.touch && (item.touch->IsUp() || item.touch->distance > Food::TAP_DISTANCE);
}

/// Copies are built from the element, so it must name the new place too.
void MoveWithElement(Food& item, Point place)
{
    item.MoveTo(place);
    item.data = item.data.Copy();
    for (const auto& [name, value] : {std::pair{"pos_x", place.x}, std::pair{"pos_y", place.y}}) {
        item.data.Remove(item.data.Child(name));
        item.data.Add(name, Numbers::ToText(value));
    }
}

} // namespace

void Template48Menu::Add(const Xml& xml, int row)
{
    const auto item = scene.AddObject<Food>(xml);
    // Such an item stays in the scene but enters no list, so touches, orders and shuffling pass it
    // by.
    if (item->hidden_object || item->tap_through) // nobody may order what the child can't take
        return;
    Foods& kind = item->decorate_type ? decorations : foods[row];
    // The size before the item is added is its index, which keeps food_id equal to its position in
    // the list. Decorations of all rows share one list.
    item->SetFoodParam(int(kind.size()), row, scene.obj_cont->IndexOf(item.Get()));
    kind.push_back(item);
    rows[row].push_back(item);
}

void Template48Menu::Shuffle()
{
    const Foods& items = rows[Food::FOOD_SUBTYPE_MID];
    for (const Ref<Food>& item : items) {
        Food& other = *items[size_t(Random::Next() * double(items.size()))];
        // Saved first, because the next line overwrites it. Only places change; ids and list
        // positions stay.
        const Point place = item->Place();
        MoveWithElement(*item, other.Place());
        MoveWithElement(other, place);
    }
}

bool Template48Menu::HasFood() const
{
    // Decorations don't count, so a menu of decorations alone has no food.
    return !std::ranges::all_of(foods, &Foods::empty);
}

bool Template48Menu::CheckTouch(const Ref<InputPoint>& touch)
{
    for (const Foods& row : rows) {
        for (const Ref<Food>& item : row) {
            if (item->TestTouch(touch) != PlayObj::TOUCH_NO) {
                item->SetTouch(touch);
                return true;
            }
        }
    }
    return false;
}

void Template48Menu::DropTouch(const Ref<InputPoint>& touch)
{
    for (const Foods& row : rows)
        for (const Ref<Food>& item : row)
            if (item->touch == touch)
                item->hand.DropTouch();
}

void Template48Menu::CookFoodForClient()
{
    if (!scene.order.order_card)
        return;
    // Touches are left with their items while the service takes no food or the order card
    // disappears. If a bottom item has to wait, the rest of this frame's work is skipped.
    if (scene.service.TakesFood() && !scene.order.order_card->disappearing && !TakeTouchedItems())
        return;
    const bool is_judging = scene.service.IsJudging();
    SetClickTrough(is_judging || scene.stack.IsFull());
    // Runs after SetClickTrough, which has just closed all rows, and opens the bottom row again.
    if (!is_judging && scene.stack.IsFull()) // its bottom item can still be replaced
        for (const Ref<Food>& item : rows[Food::FOOD_SUBTYPE_BOT])
            item->click_through = false;
}

bool Template48Menu::TakeTouchedItems()
{
    for (const int row : {Food::FOOD_SUBTYPE_TOP, Food::FOOD_SUBTYPE_MID})
        for (const Ref<Food>& item : rows[row])
            if (IsTaken(*item) && !scene.stack.IsFull())
                Take(*item);
    for (const Ref<Food>& item : rows[Food::FOOD_SUBTYPE_BOT]) {
        if (!IsTaken(*item))
            continue;
        if (!scene.stack.IsReadyForBottomItem()) {
            // Ends the touch, so the child has to touch the bottom item again once the stack is
            // ready.
            item->touch->EndManually();
            return false;
        }
        Take(*item);
    }
    return true;
}

void Template48Menu::Take(Food& item)
{
    // Read before the touch is dropped, as SpawnFood still needs it.
    const double distance = item.touch->distance;
    item.food_touched = false;
    item.hand.DropTouch(); // first, because its touch-end animation would stop the click animation
    // With links, an item other than the first ordered food loses its touch but puts nothing on
    // the stack.
    if (scene.options.use_links && !SpawnLinkedFood(item))
        return;
    scene.stack.SpawnFood(item, distance);
    item.SetTouchFalse();
    if (scene.options.use_links)
        OpenLinkedScene(item);
}

// Only tests whether the item is the first ordered food; it creates nothing. Decorations are
// excluded because their ids count through a list of their own and could equal a food's.
bool Template48Menu::SpawnLinkedFood(const Food& item) const
{
    const Foods& ordered = scene.order.order_foods;
    return !ordered.empty() && !item.decorate_type && item.food_subtype == ordered[0]->food_subtype &&
           item.food_id == ordered[0]->food_id;
}

void Template48Menu::OpenLinkedScene(Food& item)
{
    // Once a link has set the state to finished, further links are ignored, so the first one
    // decides the next scene.
    if (item.scene_link == 0 || scene.service.order_state != Template48Service::STAT_NONE)
        return;
    scene.next_scene = item.scene_link;
    scene.service.order_state = Template48Service::STAT_FINISHED;
    item.SetTouchFalse();
}

void Template48Menu::SetClickTrough(bool on)
{
    for (const Foods& row : rows)
        for (const Ref<Food>& item : row)
            item->click_through = on || item->tap_through;
}

void Template48Menu::StayInPlace()
{
    for (const Foods& row : rows)
        for (const Ref<Food>& item : row)
            item->animator->SetAnimByKeyword(SettingDataList::DISAPPEAR_ANI, "do_nothing");
}

} // namespace Velm::Kivoro
