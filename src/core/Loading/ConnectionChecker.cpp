/*
 * Starts one request to the probe address and forwards its outcome to one of two stored callbacks.
 * They are stored before the start because the handlers read them, and a second `Check` replaces
 * them even for a request that is still running.
 */
#include "core/Loading/ConnectionChecker.h"

#include "core/Configuration/MakerSettings.h"

#include "runtime/net/Request.h"

namespace Velm
{

using namespace Runtime;

void ConnectionChecker::Check(const Callback<>& success, const Callback<>& error)
{
    successEvent = success;
    errorEvent = error;
    const auto request = Make<Request>(MakerSettings::Askable(MakerSettings::probe_url));
    request->on_complete = {this, &ConnectionChecker::OnComplete};
    request->on_error = {this, &ConnectionChecker::OnError};
    request->Start();
}

void ConnectionChecker::OnComplete(Request&)
{
    successEvent();
}

void ConnectionChecker::OnError(Request&)
{
    errorEvent();
}

} // namespace Velm
