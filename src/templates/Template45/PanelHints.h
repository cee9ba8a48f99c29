#pragma once

#include "templates/Template45/ContainerPlay.h"

namespace Velm::Kivoro::Template45
{

class PlayCategories;

/// The wardrobe panel's own idle hint: a hand swipes over a column that can scroll, and then taps a card.
class PanelHints
{
public:
    explicit PanelHints(PlayCategories& panel)
        : panel(panel)
    {
    }

    void Update(double dt);
    /// Takes the hand away and restarts the countdown.
    void Reset();

    Runtime::Ref<Runtime::Clip> hint_active; // the hand, or null

private:
    static constexpr double INTERVAL = 4; // idle seconds before a hint
    enum State
    {
        HINT_STATIC,
        HINT_SWIPE,
        HINT_TAP
    };

    bool IsActive() const;
    Runtime::Ref<ContainerPlay> ChooseColumn() const;
    void StartSwipe();
    void StepSwipe();
    void StartTap();
    void Show(Runtime::Point place);

    PlayCategories& panel;
    State state = HINT_STATIC;
    double hint_timer = INTERVAL;
    Runtime::Ref<ContainerPlay> hint_active_holder;
    bool runs_forward = false; // the swipe's timeline
};

} // namespace Velm::Kivoro::Template45
