#pragma once

#include "runtime/display/Container.h"

#include <string>

namespace Velm
{

/// The testers' hidden console. Seven taps into the top left corner open a line for the access code, and
/// after that each line is a command; "show commands" lists them.
class DebugConsole
{
public:
    enum
    {
        STAT_INACTIVE,
        STAT_WAITING, // for the taps
        STAT_CODE_INPUT,
        STAT_ACTIVE
    };

    /// Once the log and the screen's measures stand. The console shows on top of the container.
    static void Init(const Runtime::Ref<Runtime::Container>& container);

    static inline int state = STAT_INACTIVE;
    static inline int add_coins = 0; // as the command of that name was told
};

} // namespace Velm
