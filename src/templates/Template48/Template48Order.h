#pragma once

#include "templates/Template48/Template48PlayClient.h"
#include "templates/Template48/Template48PlayFood.h"
#include "templates/Template48/Template48Props.h"

namespace Velm::Kivoro
{

class Template48Play;

/// What the current client wants, and the card that shows it.
class Template48Order
{
public:
    explicit Template48Order(Template48Play& scene);

    /// Draws an order with the seeded random generator, and shows it on a new card beside the client.
    void MakeOrder(const Template48PlayClient& client);
    /// Call every frame. Plays the call sounds of the items, one after another.
    void CallItems();
    /// Removes the order's items, and hides the card or starts its disappear animation. A later call removes
    /// a card whose animation is over.
    void DestroyOrderCard();
    /// Removes the card at once.
    void HideOrder();

    bool IsScaled() const { return order_card && order_card->scaled_game; }

    Runtime::Xml order_card_xml;
    Runtime::Ref<Template48PlayOrderCard> order_card; // null between orders
    Foods order_foods; // the foods from the bottom up, then the decorations; empty between orders

private:
    struct Size
    {
        int foods;
        int decorations;
    };

    void ShowOrder(const Template48PlayClient& client);
    Size DrawSize() const;
    /// Returns the row of the food at `index` in an order of `count` foods.
    int DrawRow(int index, int count, int single_row) const;
    void DrawDecorations(int count);
    void AddOneOf(const Foods& menu_items);
    void AddItem(const Template48PlayFood& menu_item);
    void LayOut();
    void SetFoodScale();

    Template48Play& scene;
    const Runtime::Ref<Runtime::Container> food_container; // holds the items, inside the card
};

} // namespace Velm::Kivoro
