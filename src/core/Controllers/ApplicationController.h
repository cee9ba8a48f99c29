#pragma once

#include "runtime/base/Signal.h"

#include <string>

namespace Velm
{

/// Dispatches application-wide events and shuts the application down cleanly.
class ApplicationController
{
public:
    static constexpr const char* EXITING = "exiting";

    static void AddEventListener(const std::string& type, const Runtime::Callback<>& listener);
    static void DispatchEvent(const std::string& type);
    static void RemoveAllListenersForType(const std::string& type);

    /// Dispatches `EXITING`, once, and ends the application half a second later.
    static void Exit();
};

} // namespace Velm
