#pragma once

#include "runtime/base/Ref.h"

#include <string>

namespace Runtime
{
class Request;
}

namespace Velm::Quibbo
{

/// Finds out whether the device can reach the internet: it asks for the probe page three times, then twice
/// for the maker's web site. When all five fail it shows a toast. The owner polls `state`.
class CheckInternet : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_CONNECTED,
        STAT_ERROR
    };

    void Check(); // starts over when a check is under way

    int state = STAT_EMPTY;

private:
    void Try();
    void OnComplete(Runtime::Request&);
    void OnError(Runtime::Request& failed);

    Runtime::Weak<Runtime::Request> request;
    int repeats_left = 0;
};

} // namespace Velm::Quibbo
