/*
 * Shows a hand that swipes over a column and then taps one of its visible cards, after each quiet
 * interval. `Update` drives it from waiting to swipe to tap and back; `Reset` removes the hand and
 * restarts the wait. The swipe remembers its column so that the tap lands in the same one.
 */
#include "templates/Template45/PanelHints.h"

#include "core/Configuration/Config.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "templates/Template45/PlayCategories.h"

#include "runtime/base/Random.h"

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

int RandomBetween(int first, int last)
{
    // Both ends can come up: for 0 and 1, a random 0.7 gives int(0.7 * 2) = 1.
    return first + int(Random::Next() * (last - first + 1));
}

} // namespace

bool PanelHints::IsActive() const
{
    // Before a category is chosen this is false, so hints may run then too.
    const bool is_empty = panel.m_active_category && panel.m_active_category->items.empty();
    return Config::hints_enabled && !is_empty && !panel.gui_coins->pop_up_get_coins->isActive();
}

void PanelHints::Update(double dt)
{
    // The timer stands still as well, so the wait goes on from where it stopped.
    if (!IsActive())
        return;
    hint_timer -= dt;
    if (state == HINT_STATIC && hint_timer < 0)
        StartSwipe();
    else if (state == HINT_SWIPE)
        StepSwipe();
    else if (state == HINT_TAP && hint_active->IsOnLastFrame())
        Reset();
}

void PanelHints::Reset()
{
    hint_timer = INTERVAL;
    state = HINT_STATIC;
    if (const Ref<Clip> hand = std::exchange(hint_active, nullptr))
        hand->RemoveFromParent();
}

Ref<ContainerPlay> PanelHints::ChooseColumn() const
{
    if (panel.one_category_mode || !panel.categories_holder->IsScrollableSize())
        return panel.items_holder;
    // If both columns scroll, chance picks one; if only the categories do, they get the hint.
    const bool takes_items = panel.items_holder->IsScrollableSize() && RandomBetween(0, 1) == 0;
    return takes_items ? panel.items_holder : panel.categories_holder;
}

/// Over a column that can't scroll the swipe runs unseen, so that the tap still follows.
void PanelHints::StartSwipe()
{
    state = HINT_SWIPE;
    hint_active = Symbol::Named(panel.horizontal_mode ? "swipe_horizHint" : "swipe_vertHint").New();
    hint_active->name = panel.horizontal_mode ? "horizontal_swipe" : "vertical_swipe";
    hint_active->Stop();
    hint_active_holder = ChooseColumn();
    const ContainerPlay& column = *hint_active_holder;
    if (!column.IsScrollableSize())
        return;
    runs_forward = column.SwipeTowardsStart();
    // The same animation serves both directions: backwards it starts on the last frame and ends on
    // frame 1.
    hint_active->GoToAndStop(runs_forward ? 1 : hint_active->TotalFrames());
    Show(panel.Position() + column.Position() + column.GetTotalSize() * 0.5);
}

void PanelHints::StepSwipe()
{
    if (runs_forward ? hint_active->IsOnLastFrame() : hint_active->CurrentFrame() == 1) {
        // This must come first, as it would otherwise remove the tap's hand and state.
        // `hint_active_holder` survives it for `StartTap`.
        Reset();
        StartTap();
    } else if (runs_forward) {
        hint_active->NextFrame();
    } else {
        hint_active->PreviousFrame();
    }
}

void PanelHints::StartTap()
{
    const ContainerPlay& column = *hint_active_holder;
    const int first = column.GetMinVisibleCardIndex(), last = column.GetMaxVisibleCardIndex();
    // With no card to tap, the state stays as `Reset` left it and the next swipe comes after a
    // full interval.
    if (first < 0 || last < first)
        return;
    state = HINT_TAP;
    hint_active = Symbol::Named("clickHint").New();
    // The hand is added to the panel's parent, so the card's middle is taken in that parent's
    // coordinates.
    Show(column.cards[RandomBetween(first, last)]->BoundsIn(panel.Parent().Get()).Centre());
}

void PanelHints::Show(Point place)
{
    hint_active->SetPosition(place);
    // The hand lies over the cards and must not catch the touches meant for them.
    hint_active->SetTouchable(false);
    panel.Parent()->Add(hint_active);
}

} // namespace Velm::Kivoro::Template45
