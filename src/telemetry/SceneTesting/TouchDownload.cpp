/*
 * Fetches recorded touches over the network and hands the parsed JSON to one callback. The
 * constructor builds the address and starts the request, whose own callbacks then lead to
 * `OnProgress`, `OnComplete` or `OnError`. An oversized answer takes the error path from either of
 * the first two. `request` is emptied before `done` is called, so the callback finds this download
 * already ended.
 */
#include "telemetry/SceneTesting/TouchDownload.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "telemetry/QueryValue.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/data/Json.h"
#include "runtime/net/Request.h"

#include <cctype>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

TouchDownload::TouchDownload(const std::string& bundle_id, int scene_id, bool one_player,
                             const Callback<const Value&>& done)
    : done(done)
{
    const std::string address = Config::base_url + "get/scene_testing?bundle_id=" + QueryValue(bundle_id) +
                                "&scene_id=" + Numbers::ToText(scene_id) +
                                (one_player ? "&player_preview=1" : "") +
                                "&rand=" + Numbers::ToText(Random::Next());
    request = Make<Request>(MakerSettings::Askable(address));
    request->on_progress = {this, &TouchDownload::OnProgress};
    request->on_complete = {this, &TouchDownload::OnComplete};
    request->on_error = {this, &TouchDownload::OnError};
    request->Start();
}

TouchDownload::~TouchDownload() = default;

void TouchDownload::Cancel()
{
    // The member is emptied first, so a nested call finds nothing left to cancel, while the local
    // reference keeps the request alive.
    if (const Ref<Request> running = std::exchange(request, nullptr))
        running->Cancel();
}

void TouchDownload::OnProgress(Request& answer)
{
    // The announced total counts too, so a huge answer is stopped early. Exactly 8,388,608 bytes
    // still pass.
    if (std::max(answer.Loaded(), answer.Total()) > LARGEST_ANSWER)
        OnError(answer);
}

void TouchDownload::OnComplete(Request& answer)
{
    if (answer.Answer().size() > LARGEST_ANSWER)
        return OnError(answer);
    // Copy the text before letting go of the request, because `answer` may not outlive it.
    std::string text = answer.AnswerText();
    request = nullptr;
    // This strips whitespace inside JSON strings as well. The unsigned parameter keeps
    // `std::isspace` defined for bytes above 127.
    std::erase_if(text, [](unsigned char c) { return std::isspace(c); });
    Value document;
    try {
        document = Json::Read(text);
    } catch (const Error& error) {
        ErrorLog::Trace("TestPreview: the touch data is broken: " + error.Message());
    }
    // Broken JSON arrives here as an absent value. The call stands outside the `try`, so an error
    // thrown by the callback is not mistaken for bad data.
    done(document);
}

void TouchDownload::OnError(Request&)
{
    Cancel();
    GlobalMessage::Show("Error loading touch data");
    done(Value());
}

} // namespace Velm::Kivoro::SceneTesting
