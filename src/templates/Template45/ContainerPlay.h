#pragma once

#include "core/UI/ScrollPane.h"
#include "templates/Template45/CardContainer.h"
#include "templates/Template45/PlayCategory.h"

namespace Velm::Kivoro::Template45
{

/// How the columns of one panel look.
struct ColumnStyle
{
    bool is_horizontal = false; // the cards follow each other from left to right
    int item_offset = 0;        // the gap between two cards, in the panel's units
    double thumb_percent = 90;  // how much of a card its picture takes
    Runtime::Point scale = {1, 1};
    Runtime::Point mask_scale = {1, 1}; // of the window, which is 150 x 450
};

/// One column of cards behind a window. It scrolls by a finger, by a held arrow, and once by itself when the
/// scene opens. It only shows and moves; the panel decides what a touch means.
///
/// Positions and speeds are in the column's own units, along its axis. At position 0 the first card shows.
class ContainerPlay : public Runtime::Container
{
public:
    enum // `state`
    {
        STATE_STATIC = 100,
        STATE_SCROLLING = 101, // follows a finger, or glides on
        STATE_PREVIEW_SCROLL = 103,
        STATE_BTN_SCROLLING = 104,
        STATE_BTN_SCROLL_SLOWING = 105,
        STATE_BTN_SCROLL_OVERSHOOT = 106, // swings past an end
        STATE_BTN_SCROLL_END = 107        // and springs back
    };

    explicit ContainerPlay(const ColumnStyle& style);

    // Cards
    /// Appends a card. `item` is null for a category card.
    void AddCard(const Runtime::Ref<DisplayObject>& picture, int category, const PlayCategoryItem* item);
    /// Call it after the last card. It fits the position to the content and gives each card the background.
    void FinishFilling(const Runtime::Ref<Resource>& background);
    /// Removes all cards. The position stays, as far as the next cards allow.
    void ClearAll();

    // Touches
    bool IsInWindow(const InputPoint& touch) const { return mask_shape->HitsBox(touch.Position()); }
    /// Makes the card under the touch the active one. Returns false if there is none.
    bool CheckTouch(const InputPoint& touch);
    Runtime::Ref<CardContainer> ActiveCard() const; // may be null
    /// Highlights the active card and lets it pulse.
    void PlayPulsate();
    /// Takes the price tag off the active card, and checks the other prices against the coins that are left.
    void SetPurchase();

    // Scrolling
    bool IsScrollableSize() const { return ContentExtent() > WindowExtent(); }
    void StartPreview();
    /// Follows the touch if it lies inside the window.
    void StartDrag(const Runtime::Ref<InputPoint>& touch);
    /// Scrolls towards the start for +1 and towards the end for -1, faster and faster.
    void StartBtnScroll(int direction);
    void SlowBtnScroll() { state = STATE_BTN_SCROLL_SLOWING; }
    /// Returns true once after a button scroll has come to rest at an end.
    bool IsScrollFinished() { return std::exchange(is_scroll_finished, false); }
    void Update(double dt);

    // What shows
    Runtime::Point GetTotalSize() const; // of the window, in the panel's units
    /// These two return -1 if no card has its middle inside the window.
    int GetMinVisibleCardIndex() const;
    int GetMaxVisibleCardIndex() const;
    /// Returns true if the column is scrolled more than half-way to its end.
    bool SwipeTowardsStart() const;
    double ScrollPosition() const { return scroll_pane->pos.*axis; }

    int state = STATE_STATIC;
    int m_active_card_index = 0; // -1 after a touch between cards
    int m_scene_id = 0;          // for the keys of video locks
    std::vector<Runtime::Ref<CardContainer>> cards;

private:
    void SetBackgrounds(const Runtime::Ref<Resource>& background);
    double Extent(const DisplayObject& object) const;
    double ContentExtent() const { return Extent(*scrolling_mc); }
    double WindowExtent() const { return Extent(*mask_shape); }
    double CardCentre(int index) const;
    void MoveTo(double position); // as far as the content goes
    void MoveBeyondEnd(double position);

    void ScrollToPreview(double dt);
    /// Changes the acceleration by `change` and the velocity by that, and returns the position one frame on.
    double Advance(double dt, double change);
    void ScrollWhileHeld(double dt);
    void Overshoot(double dt);
    void SpringBack(double dt);

    const ColumnStyle style;
    double Runtime::Point::*const axis;
    const Runtime::Ref<Runtime::Shape> mask_shape;
    const Runtime::Ref<Container> scrolling_mc;
    const Runtime::Ref<ScrollPane> scroll_pane;

    double preview_timer = 0;
    double start_position = 0; // half of the end position
    int scroll_dir = 0;
    double velocity = 0;
    double acceleration = 0;
    bool is_scroll_finished = false;
};

} // namespace Velm::Kivoro::Template45
