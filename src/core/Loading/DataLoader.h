#pragma once

#include "runtime/base/Signal.h"
#include "runtime/data/Xml.h"
#include "runtime/files/Files.h"
#include "runtime/net/Request.h"

#include <optional>
#include <string>

namespace Velm
{

namespace HTTPStatus
{
constexpr int OK = 200;
constexpr int FORBIDDEN = 403;
constexpr int NOT_FOUND = 404;
} // namespace HTTPStatus

/// Loads a text document from a server or a file. A GET is attempted up to three times; a POST is sent once.
///
///     loader = Make<DataLoader>();
///     loader->CallbackLoaded = {this, &FeedbackDialog::OnSent};
///     loader->Load("insert/feedback", text);
///
/// Callers may poll `state` instead. A loader may be used again once its request has ended.
class DataLoader : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_LOADED,
        STAT_ERROR
    };

    // To be set before `Load`
    bool rand = true;                              // append a random number to the URL to bypass caches
    bool full_url = false;                         // true for an absolute URL, false for a path of the API
    int repeats_left = 3;                          // attempts left; not reset when the loader is reused
    double seconds_without_progress = 30;          // an attempt fails after this time
    Runtime::Callback<DataLoader&> CallbackLoaded; // called on success and on failure

    /// Starts the request. With a `body` it is a POST of one file.
    void Load(const std::string& url, const std::optional<Runtime::Bytes>& body = {});

    int state = STAT_EMPTY;
    std::string data;      // the response
    Runtime::Xml data_xml; // the parsed response; absent if it isn't XML
    double loading_progress = 0;
    int http_status = 0;

protected:
    ~DataLoader() override;

    virtual std::string AddressOf(const std::string& url) const;
    virtual void Trace(const Runtime::Request& asked) const;
    /// Starts the next attempt, and abandons one that is still running.
    virtual void LoadRequest();
    virtual void TakeProgress(const Runtime::Request& answer);
    virtual void TakeFailure(const Runtime::Request& answer);

private:
    struct Attempt;

    void TakeAnswer(const Runtime::Request& answer);

    Runtime::Ref<Runtime::Request> request;
};

} // namespace Velm
