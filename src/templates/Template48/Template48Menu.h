#pragma once

#include "templates/Template48/Template48PlayFood.h"

#include <array>

namespace Velm::Kivoro
{

class Template48Play;

/// The fixed items from which the child takes copies, and from which orders are drawn.
class Template48Menu
{
public:
    explicit Template48Menu(Template48Play& scene)
        : scene(scene)
    {
    }

    /// Builds an item of a row, such as `FOOD_SUBTYPE_TOP`.
    void Add(const Runtime::Xml& xml, int row);
    /// Lets the middle items change places.
    void Shuffle();
    bool HasFood() const;

    /// Gives the touch to the first item that it hits. Returns false if there is none.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Takes the touch away from the item that holds it, which then isn't taken.
    void DropTouch(const Runtime::Ref<InputPoint>& touch);
    /// Call every frame. Puts a copy on the stack for each item that was tapped or dragged.
    void CookFoodForClient();
    /// True makes all items ignore touches.
    void SetClickTrough(bool on);
    /// Keeps the items in place while the scene disappears.
    void StayInPlace();

    std::array<Foods, 3> rows;  // all items by `food_subtype`, in the document's order
    std::array<Foods, 3> foods; // the same without decorations; `food_id` is the index
    Foods decorations;          // `food_id` is the index

private:
    /// Returns false if a bottom item has to wait for the stack.
    bool TakeTouchedItems();
    void Take(Template48PlayFood& item);
    bool SpawnLinkedFood(const Template48PlayFood& item) const;
    void OpenLinkedScene(Template48PlayFood& item);

    Template48Play& scene;
};

} // namespace Velm::Kivoro
