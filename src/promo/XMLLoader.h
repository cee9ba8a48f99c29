#pragma once

#include "runtime/base/Signal.h"
#include "runtime/data/Xml.h"
#include "runtime/files/Files.h"

#include <optional>

namespace Runtime
{
class Request;
}

namespace Velm::Kivoro
{

/// Loads one XML document from a server or a file, in up to three attempts. An attempt that is still
/// receiving after two minutes is replaced by a new one.
class XMLLoader : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_LOADED,
        STAT_ERROR
    };

    void Load(std::string url, const std::optional<Runtime::Bytes>& body = {}); // with a body it is a POST

    bool rand = true;      // a random number at the address's end keeps old answers away
    bool full_url = false; // the address is whole; else it is a path of the hub's API
    int repeats_left = 3;
    Runtime::Callback<XMLLoader&> CallbackLoaded; // after success or the last failure

    int state = STAT_EMPTY;
    Runtime::Xml data;             // absent when the answer is no XML
    double percents_completed = 0; // from 0 to 1

private:
    void Try(Runtime::Request& request);
    void OnProgress(Runtime::Request& request);
    void OnComplete(Runtime::Request& request);
    void OnError(Runtime::Request& request);
    void Finish(int final_state);

    double last_time = 0; // when the attempt began, in milliseconds
};

} // namespace Velm::Kivoro
