#pragma once

#include "runtime/base/Signal.h"

namespace Runtime
{
class Request;
}

namespace Velm
{

/// Finds out whether the device can fetch a page from the internet now.
class ConnectionChecker : public Runtime::Object
{
public:
    /// Makes one check and calls either `success` or `error`.
    void Check(const Runtime::Callback<>& success, const Runtime::Callback<>& error);

    Runtime::Callback<> successEvent;
    Runtime::Callback<> errorEvent;

private:
    void OnComplete(Runtime::Request&);
    void OnError(Runtime::Request&);
};

} // namespace Velm
