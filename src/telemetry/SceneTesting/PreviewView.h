#pragma once

#include "runtime/display/Container.h"

namespace Velm::Kivoro::SceneTesting
{

/// One way of showing recorded touches over a scene. It is showing from its construction on.
class PreviewView : public Runtime::Container
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_SHOWING
    };

    virtual void Update(double dt) = 0;
    /// Hides the view. It keeps its time, and goes on when it is shown and updated again.
    virtual void Hide() { SetVisible(false); }
    /// Hides the view permanently.
    void EndPreview()
    {
        if (std::exchange(state, STAT_EMPTY) != STAT_EMPTY)
            Hide();
    }

    int state = STAT_SHOWING;
};

} // namespace Velm::Kivoro::SceneTesting
