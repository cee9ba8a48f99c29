/*
 * Builds a request from the address that `MakerSettings::Askable` returns, sets its method and
 * starts it without attaching callbacks.
 */
#include "telemetry/ServiceIntegrations/Hit.h"

#include "core/Configuration/MakerSettings.h"

#include "runtime/net/Request.h"

namespace Velm
{

using namespace Runtime;

void SendHit(const std::string& url, const std::string& method)
{
    const auto request = Make<Request>(MakerSettings::Askable(url));
    request->method = method;
    request->Start();
}

} // namespace Velm
