/*
 * Keeps one signal per event type and shuts down in two steps: Exit dispatches the exiting event,
 * drops its listeners and starts a timer, and Quit ends the application when that timer fires.
 */
#include "core/Controllers/ApplicationController.h"

#include "runtime/loop/Application.h"
#include "runtime/loop/Timer.h"

#include <map>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr double EXIT_TIMEOUT = 500; // milliseconds for the listeners to finish their work

std::map<std::string, Signal<>> listeners;
bool exiting = false;

void Quit()
{
    // Cleared first, so that Exit can run again if the application goes on.
    exiting = false;
    if (const Ref<Application> application = Application::Current())
        application->Exit();
}

} // namespace

void ApplicationController::AddEventListener(const std::string& type, const Callback<>& listener)
{
    listeners[type].Add(listener);
}

void ApplicationController::DispatchEvent(const std::string& type)
{
    if (const auto found = listeners.find(type); found != listeners.end())
        found->second();
}

void ApplicationController::RemoveAllListenersForType(const std::string& type)
{
    listeners.erase(type);
}

void ApplicationController::Exit()
{
    // Further calls during the wait return here, so there is one event and one timer.
    if (std::exchange(exiting, true))
        return;
    DispatchEvent(EXITING);
    RemoveAllListenersForType(EXITING);
    Timers::After(EXIT_TIMEOUT, &Quit);
}

} // namespace Velm
