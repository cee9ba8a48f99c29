#pragma once

#include "runtime/base/Ref.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// One thing that the player's character needs, as food or sleep.
class PlayStatusBar : public Runtime::Object
{
public:
    enum
    {
        STAT_FULL,
        STAT_MEDIUM,
        STAT_NOT_ENOUGH
    };

    std::string id;
    int status_state = STAT_FULL;
};

/// The status bars over the scenes of a branch.
class GuiStatusBar
{
public:
    static int GetStatusState(const std::string& id); // -1 when there is no such bar

    static inline std::vector<Runtime::Ref<PlayStatusBar>> status_bars;
};

} // namespace Velm::Kivoro
