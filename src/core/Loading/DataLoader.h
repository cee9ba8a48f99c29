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

/// Asks a server, or a file, for a text document. A GET that fails is tried again, up to three times in all;
/// a POST is sent once.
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
    bool rand = true;                     // a random number at the address's end keeps old answers away
    bool full_url = false;                // the address is whole; else it is a path of the API
    int repeats_left = 3;                 // attempts; a loader that is used again has what is left of them
    double seconds_without_progress = 30; // then an attempt fails
    Runtime::Callback<DataLoader&> CallbackLoaded; // the request has ended, well or not

    /// With a body it is a POST of one file. Throws when the address cannot be asked at all.
    void Load(const std::string& url, const std::optional<Runtime::Bytes>& body = {});

    int state = STAT_EMPTY;
    std::string data;      // the answer
    Runtime::Xml data_xml; // the same, absent when it is no XML
    double loading_progress = 0;
    int http_status = 0;

protected:
    ~DataLoader() override;

private:
    struct Attempt;

    std::string AddressOf(const std::string& url) const;
    void LoadRequest();
    void TakeAnswer(const Runtime::Request& answer);
    void TakeFailure();

    Runtime::Ref<Runtime::Request> request;
};

} // namespace Velm
