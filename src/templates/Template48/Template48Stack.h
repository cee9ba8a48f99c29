#pragma once

#include "templates/Template48/Template48PlayFood.h"

namespace Velm::Kivoro
{

class Template48Play;

/// What the child builds: foods that rest on each other from a start point upwards, and decorations at places
/// of their own. The stack can be dragged, thrown away or served.
class Template48Stack
{
public:
    static constexpr int MAX_FOODS = 10;

    explicit Template48Stack(Template48Play& scene)
        : scene(scene)
    {
    }

    // Building
    bool IsFull() const { return std::ssize(foods) >= MAX_FOODS; }
    /// Returns false while the item that a new bottom item would replace, or rest on, is moving.
    bool IsReadyForBottomItem() const;
    /// Adds a copy of a menu item, which follows the finger until it is lifted. A bottom item replaces the
    /// one that is there, and a decoration that is there already is refused.
    void SpawnFood(const Template48PlayFood& menu_item, double drag_distance);

    // Every frame
    /// Moves the item that was just taken with the scene's touch, and handles the end of that touch.
    void OnTouchRelease();
    /// Lets go of what the scene's touch holds, because it has ended or gives way to another.
    void Release();
    /// Lets the child drag the stack or lift its top item, and keeps moving items together.
    void Update();

    // Taking it apart
    /// Removes the item in the hand, or else the last decoration, or else the top food.
    void RemoveLastFood();
    /// Moves the wrong foods apart from their neighbours, and plays the effect of wrong items.
    void ShowWrongObjects(const Template48Grading& grading);
    void FoodFadeOut();
    bool HasFaded() const;
    void DestroyFood();

    Foods Items() const; // the foods, then the decorations

    Runtime::Point food_start_point;
    Foods foods; // from the bottom up
    Foods decorate_items;
    /// The item that moves alone with the finger: just taken from the menu, or lifted off the top.
    Runtime::Ref<Template48PlayFood> last_spawned_food;

private:
    void AddDecoration(const Runtime::Ref<Template48PlayFood>& item);
    void AddFood(const Runtime::Ref<Template48PlayFood>& item);
    void Replace(Runtime::Ref<Template48PlayFood>& slot, const Runtime::Ref<Template48PlayFood>& item,
                 Runtime::Point place);
    void SwapFoodsZ(const Runtime::Ref<Template48PlayFood>& item);
    Runtime::Point DecorationPlace(const Template48PlayFood& item, Runtime::Point base) const;
    bool IsBottomItemMoving() const;

    void DragFoods(const Foods& items);
    void KeepOnBase();
    void CheckIfCorrectPos(size_t index);

    void ReleaseItem(Template48PlayFood& item, double distance);
    void PlaceItem(Template48PlayFood& item);
    void ReleaseStack(double distance);
    void OnFoodRelease(const Foods& items, double distance);
    void GoBack();

    Template48Play& scene;
};

} // namespace Velm::Kivoro
