/*
 * Turns a path or URL into a request, runs it and hands the outcome to one callback. `Load` builds
 * the request once; `LoadRequest` then starts it with a fresh `Attempt`, whose handlers lead to
 * `TakeProgress`, `TakeAnswer` or `TakeFailure`. A failure either goes back to `LoadRequest` or
 * ends the load. `state` is settled before the callback runs, so the callback can tell success
 * from failure by it.
 */
#include "core/Loading/DataLoader.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/URLRequestHelper.h"
#include "core/Storage/Data.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"
#include "runtime/net/Request.h"

namespace Velm
{

using namespace Runtime;

namespace
{

// An address "a/b" gives "?" and "a?x=1" gives "&", so parameters can be appended in several
// steps.
const char* Separator(const std::string& address)
{
    return address.find('?', 1) == std::string::npos ? "?" : "&";
}

} // namespace

/// Listens to one attempt of a request. The runtime keeps it alive until it completes, which also keeps the
/// loader and the loader's caller alive.
struct DataLoader::Attempt : Object
{
    explicit Attempt(DataLoader* loader)
        : loader(loader)
        , caller(loader->CallbackLoaded.Owner())
    {
    }

    void OnStatus(Request& answer) { loader->http_status = answer.Status(); }
    void OnProgress(Request& answer) { loader->TakeProgress(answer); }
    void OnComplete(Request& answer)
    {
        CrashReporter::Guard([&] { loader->TakeAnswer(answer); });
    }
    void OnError(Request& answer)
    {
        CrashReporter::Guard([&] { loader->TakeFailure(answer); });
    }

    const Ref<DataLoader> loader;
    const Ref<Object> caller;
};

DataLoader::~DataLoader() = default;

std::string DataLoader::AddressOf(const std::string& url) const
{
    std::string address = full_url ? url : Config::base_url + url;
    // The token is added only to paths of the API, so an absolute URL does not carry it to another
    // server.
    if (!full_url && !Config::token.empty())
        address += Separator(address) + ("user_id=" + Numbers::ToText(Config::user_id)) +
                   "&token=" + Config::token + "&platform=" + Config::platform_name;
    if (rand)
        address += Separator(address) + ("rand=" + Numbers::ToText(Runtime::Random::Next()));
    return MakerSettings::Askable(address);
}

void DataLoader::Load(const std::string& url, const std::optional<Bytes>& body)
{
    state = STAT_LOADING;
    request = Make<Request>(AddressOf(url));
    request->seconds_without_progress = seconds_without_progress;
    if (body) {
        request->method = "POST";
        // The part has this file name whatever the body holds. The boundary announced in the
        // header below must be the one used inside the body.
        request->body = URLRequestHelper::GetPostData("file.jpg", *body);
        request->headers = {
            {"Content-Type", "multipart/form-data; boundary=" + URLRequestHelper::GetBoundary()}};
    }
    Trace(*request);
    LoadRequest();
}

void DataLoader::Trace(const Request& asked) const
{
    if (!Config::debug)
        return;
    std::string line = "DataLoader.Load URL: " + asked.address;
    // Blanks the token's value, so that it does not end up in the log.
    if (!Config::token.empty())
        line = Text::Replace(line, "token=" + Config::token, "token=");
    if (!asked.body.empty())
        line += " data length: " + std::to_string(asked.body.size());
    line += " method: " + asked.method;
    if (line.find("active_users") == std::string::npos)
        ErrorLog::Trace(line);
}

void DataLoader::LoadRequest()
{
    // Counts the attempt before it starts: 3 becomes 2, 1 and then 0, so `TakeFailure` finds
    // nothing left after the third failure.
    repeats_left--;
    const auto attempt = Make<Attempt>(this);
    request->on_status = {attempt, &Attempt::OnStatus};
    request->on_progress = {attempt, &Attempt::OnProgress};
    request->on_complete = {attempt, &Attempt::OnComplete};
    request->on_error = {attempt, &Attempt::OnError};
    request->Cancel();
    request->Start();
}

void DataLoader::TakeProgress(const Request& answer)
{
    if (answer.Loaded() > 0 && answer.Total() > 0)
        loading_progress = double(answer.Loaded()) / double(answer.Total());
}

void DataLoader::TakeAnswer(const Request& answer)
{
    state = STAT_LOADED;
    data = answer.AnswerText();
    if (const Xml xml = Xml::TryRead(data))
        data_xml = xml;
    loading_progress = 1;
    // Cleared before the callback, which may call `Load` again; clearing it afterwards would drop
    // the new request.
    request = nullptr;
    CallbackLoaded(*this);
}

void DataLoader::TakeFailure(const Request&)
{
    // Only a GET is repeated, since a POST may have taken effect on the server even though its
    // answer was lost.
    if (repeats_left > 0 && request->method == "GET")
        return LoadRequest();
    if (http_status == HTTPStatus::FORBIDDEN && !Config::demo_user)
        Data::active_sesion = false;
    state = STAT_ERROR;
    request = nullptr;
    CallbackLoaded(*this);
}

} // namespace Velm
