#pragma once

#include "runtime/base/Error.h"

/// Keeps a test's log lines off the screen while it lives.
struct QuietLog
{
    QuietLog()
    {
        Runtime::SetLogHook([](std::string_view) {});
    }
    ~QuietLog() { Runtime::SetLogHook(nullptr); }
};
