#pragma once

#include "runtime/base/Signal.h"

#include <string>

namespace Velm
{

/// Listeners for what happens to the whole application, and its orderly end.
class ApplicationController
{
public:
    static constexpr const char* EXITING = "exiting";

    static void AddEventListener(const std::string& type, const Runtime::Callback<>& listener);
    static void DispatchEvent(const std::string& type);
    static void RemoveAllListenersForType(const std::string& type);

    /// Tells those who listen for `EXITING`, once, and ends the application half a second later.
    static void Exit();
};

} // namespace Velm
