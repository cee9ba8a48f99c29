/*
 * Passes analytics calls by name to a native library. `Init` opens the library, asks whether the
 * device supports it and records the outcome in `initialized`; until that is true, events are
 * dropped silently.
 */
#include "telemetry/ServiceIntegrations/FirebaseService.h"

#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Numbers.h"

namespace Velm
{

using namespace Runtime;

void FirebaseService::Init(const std::string& key)
{
    library = Extension::Open(EXTENSION_ID);
    // An exception from "init" is logged but does not end the setup: "isSupported" decides whether
    // it goes on.
    try {
        if (library)
            library->Call("init", {key});
    } catch (const std::exception& error) {
        ErrorLog::Trace(std::string("Firebase failed to initialize with error: ") + error.what(),
                        ErrorLog::INFORMATION);
    }
    // The null test comes first because `library` may have failed to open.
    if (!library || !library->Call("isSupported").Flag())
        return ErrorLog::Trace("Firebase is not supported.", ErrorLog::INFORMATION);
    initialized = library->Call("initializeApp").Flag();
    if (!initialized)
        ErrorLog::Trace("FireBase failed to initialize with parameters: " + library->Call("options").ToText(),
                        ErrorLog::INFORMATION);
}

void FirebaseService::TrackAdFinishedEvent(int times, const std::string& ad_network,
                                           const std::string& ad_type, const std::string& ad_location)
{
    // `Init` sets this to true only with an open library, so the test also covers the pointer used
    // below.
    if (!initialized)
        return;
    Value parameters = Value::NewMap();
    parameters.Entries().Set("ad_network", ad_network);
    parameters.Entries().Set("ad_type", ad_type);
    parameters.Entries().Set("ad_location", ad_location);
    // The count is part of the event's name: `times` = 3 logs "ad_finished_3".
    library->Call("logEvent", {"ad_finished_" + Numbers::ToText(times), parameters});
}

} // namespace Velm
