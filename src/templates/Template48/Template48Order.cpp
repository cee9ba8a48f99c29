/*
 * Turns the menu into a random order and shows it on a card beside a client. MakeOrder runs in a
 * fixed sequence: the card comes first, then the foods from the bottom up, then the decorations,
 * and only then positions and scale, which depend on the finished list. Each item is a fresh copy
 * of a menu item, held at once by the card's container, the scene's objects and order_foods.
 * Nothing here empties order_foods except DestroyOrderCard, so it must run between two orders.
 */
#include "templates/Template48/Template48Order.h"

#include "core/Math/XorRandom.h"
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

constexpr int BOTTOM = Food::FOOD_SUBTYPE_BOT, MIDDLE = Food::FOOD_SUBTYPE_MID, TOP = Food::FOOD_SUBTYPE_TOP;
constexpr int MAX_DECORATIONS_ON_BASE = 2; // in the decorating variant: one of each row
constexpr double SCALE_TOLERANCE = 0.01;

/// Returns true for a vector clip whose first child is a clip with a scale of its own.
bool InvalidSwf(const PlayObj& object)
{
    const Ref<Clip> image = object.is_type_swf ? object.image_obj.As<Clip>() : nullptr;
    const Ref<Clip> child = image ? image->First().As<Clip>() : nullptr;
    // A scale of 1.005 still counts as unscaled, while 1.02 does not. A missing image or child
    // gives false.
    return child && std::max(std::abs(child->ScaleX() - 1), std::abs(child->ScaleY() - 1)) > SCALE_TOLERANCE;
}

} // namespace

// Only stores the reference. The scene builds this object as one of its own members, before its
// stack, bin and service exist, so nothing of the scene may be used here.
Template48Order::Template48Order(Template48Play& scene)
    : scene(scene)
    , food_container(Make<Container>())
{
}

// Drawing the order

void Template48Order::MakeOrder(const Template48PlayClient& client)
{
    // Drawn for every order, though DrawRow uses it just for a single food. Each draw advances the
    // seeded generator, so moving or skipping one changes the orders that follow from a seed.
    const int single_row = XorRandom::Range(BOTTOM, TOP);
    ShowOrder(client);
    const Size size = DrawSize();
    for (int i = 0; i < size.foods; i++)
        AddOneOf(scene.menu.foods.at(DrawRow(i, size.foods, single_row)));
    DrawDecorations(size.decorations);
    LayOut();
    SetFoodScale();
}

// Returns at least one food, which LayOut and SetFoodScale need because they read the first item.
// The total may come out smaller than drawn when MAX_FOODS or a menu without upper rows cuts the
// foods.
Template48Order::Size Template48Order::DrawSize() const
{
    const Template48Options& options = scene.options;
    const int on_menu = int(scene.menu.decorations.size());
    Size size = {1, 0};
    if (options.decorate_template) {
        // The base takes one place of the order, hence the "- 1". With sizes 3 to 5 and six
        // decorations on the menu both bounds are 2. With one on the menu both are 1.
        size.decorations =
            XorRandom::Range(std::min(options.min_ingredients - 1, on_menu),
                             std::min({options.max_ingredients - 1, on_menu, MAX_DECORATIONS_ON_BASE}));
    } else {
        const int total = XorRandom::Range(options.min_ingredients, options.max_ingredients);
        size.decorations = XorRandom::Range(0, std::min(options.max_dec_items, on_menu));
        // Keeps room for a food. A total of 3 with 3 decorations becomes 1 decoration and 2 foods,
        // and a total of 1 becomes a lone food.
        if (size.decorations >= total)
            size.decorations = total > 1 ? 1 : 0;
        size.foods = std::min(total - size.decorations, Template48Stack::MAX_FOODS);
    }
    // With nothing to stack on the bottom food, a taller order could not be filled.
    if (scene.menu.foods[MIDDLE].empty() && scene.menu.foods[TOP].empty())
        size.foods = 1;
    return size;
}

// With all rows on the menu, four foods become bottom, middle, middle, top. Two become a bottom
// and either of the others. Without a bottom row, each food is drawn from middle or top. If just
// one of those two rows has food, it supplies everything above the bottom.
int Template48Order::DrawRow(int index, int count, int single_row) const
{
    const auto has = [&](int row) { return !scene.menu.foods[row].empty(); };
    if (has(BOTTOM) && has(MIDDLE) && has(TOP) && count == 1)
        return single_row;
    if (has(BOTTOM) && index == 0)
        return BOTTOM;
    if (!has(MIDDLE) || !has(TOP))
        return has(MIDDLE) ? MIDDLE : TOP;
    if (!has(BOTTOM) || count == 2)
        return std::min(XorRandom::Range(MIDDLE, TOP), TOP);
    return index == count - 1 ? TOP : MIDDLE;
}

void Template48Order::DrawDecorations(int count)
{
    const Foods& decorations = scene.menu.decorations;
    if (scene.options.decorate_template && count >= MAX_DECORATIONS_ON_BASE) {
        for (const int row : {TOP, MIDDLE}) {
            // A copy, because the filter below must not remove items from the menu. A row without
            // decorations leaves an empty list, and AddOneOf then adds nothing.
            Foods of_row = decorations;
            std::erase_if(of_row, [row](const Ref<Food>& item) { return item->food_subtype != row; });
            AddOneOf(of_row);
        }
        return;
    }
    std::vector<bool> is_used(decorations.size());
    for (int i = 0; i < std::min(count, int(decorations.size())); i++) {
        size_t index = XorRandom::Index(decorations.size());
        // No decoration appears twice: a repeated draw takes the first unused one. After index 2,
        // a second draw of 2 gives 0. The loop's limit guarantees that an unused one is left.
        if (is_used[index])
            index = size_t(std::find(is_used.begin(), is_used.end(), false) - is_used.begin());
        is_used[index] = true;
        AddItem(*decorations[index]);
    }
}

void Template48Order::AddOneOf(const Foods& menu_items)
{
    if (!menu_items.empty())
        AddItem(*menu_items[XorRandom::Index(menu_items.size())]);
}

void Template48Order::AddItem(const Food& menu_item)
{
    const auto item = Make<Food>(true);
    item->Init(menu_item.data);
    // The copy takes the id and row of its menu item, the keys that DishOf collects for grading.
    item->SetFoodParam(menu_item.food_id, menu_item.food_subtype, item->depth_index);
    if (item->indicator_res)
        item->SetImage(item->indicator_res);
    food_container->Add(item);
    scene.objects.push_back(item);
    order_foods.push_back(item);
}

// Showing it

void Template48Order::ShowOrder(const Template48PlayClient& client)
{
    HideOrder();
    order_card = scene.AddObject<Template48PlayOrderCard>(order_card_xml);
    // IsScaled reads the card, so this test works only after the card has been created.
    if (IsScaled() && InvalidSwf(client))
        order_card->area_pos = order_card->area_pos * 0.5;
    order_card->Add(food_container);
    const Point place = client.area_pos * (IsScaled() && !client.is_type_swf ? 2 : 1);
    order_card->transf->SetPos(place.x, place.y);
}

void Template48Order::LayOut()
{
    order_foods.front()->MoveTo({});
    for (size_t i = 1; i < order_foods.size(); i++) {
        Food& item = *order_foods[i];
        // A food rests on the item before it, which works because decorations come after all
        // foods. Decorations are placed relative to the first food, at the origin.
        item.MoveTo(Truncated(item.decorate_type ? item.DecorationPlace({}, IsScaled())
                                                 : item.PlaceOn(*order_foods[i - 1])));
    }
    if (!scene.options.decorate_template)
        return;
    // Sorts a copy, so that order_foods keeps the base in front. Items of equal z_index stay in
    // the order in which they were drawn.
    Foods layered = order_foods;
    std::ranges::stable_sort(layered, {}, [](const Ref<Food>& item) { return item->z_index; });
    for (const Ref<Food>& item : layered)
        food_container->Add(item);
}

/// Shrinks the order to fit the card, and keeps it upright however the card is turned. Items and card are
/// measured at rest, because their appear animations have begun.
void Template48Order::SetFoodScale()
{
    for (const Ref<Food>& item : order_foods) {
        item->motion.PauseMovements();
        item->SetScale(item->transf->scale_x, item->start_scale.y);
    }
    const Rect box = food_container->Bounds();
    const double longer = std::max(box.width, box.height);
    // Only ever shrinks: an area height of 120 and a longer side of 240 give 0.5, while a smaller
    // order keeps 1.
    const double scale = longer > 0 ? std::min(order_card->area_height / longer, 1.0) : 1;
    const double overhang = (IsScaled() ? box.height : order_foods.front()->Height()) / 2;
    for (const Ref<Food>& item : order_foods) {
        item->StartMovements(SettingDataList::APPEAR_ANI);
        item->motion.ApplyAnimatorValues();
    }

    const TouchTransform& card = *order_card->transf;
    // Undoes the card's own scale and rotation, so that the shrink factor alone remains visible.
    Matrix matrix = Matrix().Scale(card.scale_x, card.scale_y).Rotate(ToRadians(card.rotation)).Inverted();
    matrix.Scale(scale, scale);
    const bool is_centred = order_foods.size() == 1 || (scene.options.decorate_template && IsScaled());
    matrix.tx = order_card->area_pos.x;
    // With an area at 40, a scale of 0.5 and an overhang of 60, the origin lands at 10.
    matrix.ty = is_centred ? 0 : order_card->area_pos.y - scale * overhang;
    food_container->SetMatrix(matrix);
}

// Starts at most one sound per call. The flag is set when a sound starts, so the check for a
// playing sound must come first to keep the next item waiting.
void Template48Order::CallItems()
{
    for (const Ref<Food>& item : order_foods) {
        if (item->IsPlayingOrderCallSound())
            return;
        if (!item->order_call_ended)
            return item->PlayOrderCallSound();
    }
}

// Removing it

void Template48Order::DestroyOrderCard()
{
    // The list is emptied by the exchange, so repeated calls during the card's animation find no
    // items left to remove.
    for (const Ref<Food>& item : std::exchange(order_foods, {}))
        scene.RemoveObject(item);
    if (!order_card)
        return;
    if (order_card->has_disappear_anim && !std::exchange(order_card->disappearing, true))
        order_card->StartMovements(SettingDataList::DISAPPEAR_ANI);
    else if (SceneEnding::IsOver(*order_card, SettingDataList::DISAPPEAR_ANI))
        HideOrder();
}

void Template48Order::HideOrder()
{
    // Detached before the card goes, because the same container is put on the next card.
    food_container->RemoveFromParent();
    if (order_card)
        scene.RemoveObject(std::exchange(order_card, nullptr));
}

} // namespace Velm::Kivoro
