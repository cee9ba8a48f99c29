#pragma once

#include "Kept.h"
#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Error.h"

#include <string>

/// Opens the log for one test and collects its lines instead of printing them.
struct HeardLog
{
    HeardLog()
    {
        Velm::ErrorLog::fatal_error = false;
        Runtime::SetLogHook([this](std::string_view line) { text.append(line).append("\n"); });
    }
    ~HeardLog() { Runtime::SetLogHook(nullptr); }

    int Count(const std::string& part) const
    {
        int count = 0;
        for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
            count++;
        return count;
    }

    std::string text;
    Kept<bool> closed{Velm::ErrorLog::fatal_error};
};
