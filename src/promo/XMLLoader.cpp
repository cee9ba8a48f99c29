#include "promo/XMLLoader.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/URLRequestHelper.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/loop/Clock.h"
#include "runtime/net/Request.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double LONGEST_ATTEMPT = 120'000; // milliseconds
}

void XMLLoader::Load(std::string url, const std::optional<Bytes>& body)
{
    state = STAT_LOADING;
    if (rand)
        url += "&rand=" + Numbers::ToText(Runtime::Random::Next());
    if (!full_url)
        url = QuibboConfig::base_url + url;
    ErrorLog::Trace("XMLLoader.Load URL: " + url);

    const auto request = Make<Request>(url);
    if (body) {
        request->method = "POST";
        request->body = URLRequestHelper::GetPostData("file.jpg", *body);
        request->headers = {
            {"Content-Type", "multipart/form-data; boundary=" + URLRequestHelper::GetBoundary()}};
    }
    request->on_progress = {this, &XMLLoader::OnProgress};
    request->on_complete = {this, &XMLLoader::OnComplete};
    request->on_error = {this, &XMLLoader::OnError};
    Try(*request);
}

void XMLLoader::Try(Request& request)
{
    repeats_left--;
    last_time = Clock::Milliseconds();
    Promo::StartOrFailLater(request);
}

void XMLLoader::OnProgress(Request& request)
{
    if (request.Total() > 0)
        percents_completed = double(request.Loaded()) / double(request.Total());
    if (Clock::Milliseconds() - last_time <= LONGEST_ATTEMPT)
        return;
    request.Cancel();
    Try(request);
    GlobalMessage::Show(Promo::TEXT_SLOW_LOAD);
}

void XMLLoader::OnComplete(Request& request)
{
    data = Xml::TryRead(request.AnswerText());
    Finish(STAT_LOADED);
}

void XMLLoader::OnError(Request& request)
{
    ErrorLog::Report("LoaderController load error: " + request.ErrorText() + ", url: " + request.address);
    repeats_left > 0 ? Try(request) : Finish(STAT_ERROR);
}

void XMLLoader::Finish(int final_state)
{
    state = final_state;
    CallbackLoaded(*this);
}

} // namespace Velm::Kivoro
