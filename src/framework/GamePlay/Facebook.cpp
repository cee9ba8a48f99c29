/*
 * Fetches a page's number of likes and either saves it and opens the page, or compares it with the
 * saved number. CheckFacebookLikes starts the request and picks Record or Compare to receive the
 * answer; both get the number through ReadCount, and Failed takes request errors. A recording call
 * must come before a comparing one, since SavedData carries the number between them. The outcome
 * is left in state and unlock_branch.
 */
#include "framework/GamePlay/Facebook.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Fields.h"
#include "core/Storage/SavedData.h"

#include "runtime/data/Json.h"
#include "runtime/device/Device.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* LIKES_KEY = "Facebook_likes";

/// Never pass a request's address or error text: they contain the token, and the log may be uploaded.
void Trace(const std::string& line)
{
    ErrorLog::Trace(line, ErrorLog::INFORMATION);
}

std::string PagePath()
{
    return Text::EncodeQuery(MakerSettings::like_page_id);
}

std::string LikeCountAddress()
{
    // Id and token are joined before encoding, so the "|" between them is encoded too.
    return MakerSettings::like_count_url + PagePath() + "/?fields=likes&access_token=" +
           Text::EncodeQuery(MakerSettings::like_app_id + "|" + MakerSettings::like_client_token);
}

} // namespace

void Facebook::CheckFacebookLikes(bool compare)
{
    state = STAT_WAITING;
    Trace("Checking For Likes");
    Trace("Compare value" + FieldText(compare));
    can_close = !compare;
    // A comparison doesn't reset the flag, so an earlier success outlasts further comparisons.
    if (!compare)
        unlock_branch = false;

    const auto request = Make<Request>(MakerSettings::Askable(LikeCountAddress()));
    // The handlers are attached before Start, so that no event of the request can come too early
    // for them.
    request->on_complete = {this, compare ? &Facebook::Compare : &Facebook::Record};
    request->on_error = {this, &Facebook::Failed};
    request->on_status = &Facebook::TraceStatus;
    request->on_progress = &Facebook::TraceProgress;
    request->Start();
}

/// Returns false, and ends the check as failed, for an answer that holds no number of likes.
bool Facebook::ReadCount(const Request& request)
{
    try {
        const std::string likes = Json::Read(request.AnswerText())["likes"].ToText();
        // NaN means that the text doesn't begin with a number, so it is tested before the
        // conversion to an integer.
        if (!std::isnan(Numbers::LeadingInteger(likes))) {
            facebook_like_count = Numbers::Integer(likes);
            return true;
        }
        Trace("Facebook: the answer holds no likes");
    } catch (const Error&) {
        Trace("Facebook: the answer is no JSON");
    }
    // Reached from both failures above. facebook_like_count keeps its earlier value, and the
    // caller must stop.
    state = STAT_COMPLETED;
    return false;
}

void Facebook::Record(Request& request)
{
    Trace("loaderCompleteEventHandler Completed: " + Numbers::ToText(request.Status()));
    if (!ReadCount(request))
        return;
    // Saved before the page opens, so that a like given there makes a later count exceed this one.
    SavedData::Set(LIKES_KEY, facebook_like_count);
    Trace("Facebook_likes: " + Numbers::ToText(facebook_like_count));
    if (can_close)
        Device::OpenAddress(MakerSettings::like_page_url + PagePath());
}

void Facebook::Compare(Request& request)
{
    Trace("CompareFacebookLikesHandler Completed: " + Numbers::ToText(request.Status()));
    if (!ReadCount(request))
        return;
    const Value& noted = SavedData::Get(LIKES_KEY);
    // With 120 saved, an answer of 121 sets unlock_branch; 120 or 119 leaves it as it was.
    const bool has_more = SavedData::GetInt(LIKES_KEY) < facebook_like_count;
    unlock_branch |= has_more;
    Trace(std::string(has_more ? "Should unlock branch." : "Did Not Liked.") +
          " Previous Likes: " + (noted.IsNone() ? "null" : noted.ToText()) + " Current Likes " +
          Numbers::ToText(facebook_like_count));
    state = STAT_COMPLETED;
}

void Facebook::Failed(Request& request)
{
    // Ends the wait for both kinds of check. The saved number and unlock_branch stay as they were.
    state = STAT_COMPLETED;
    const bool is_security = request.GetFailure() == Request::Failure::SECURITY;
    Trace((is_security ? "securityErrorHandler: status " : "ioErrorHandler: status ") +
          Numbers::ToText(request.Status()));
}

void Facebook::TraceStatus(Request& request)
{
    Trace("httpStatusHandler: status " + Numbers::ToText(request.Status()));
}

void Facebook::TraceProgress(Request& request)
{
    Trace("progressHandler loaded:" + std::to_string(request.Loaded()) +
          " total: " + std::to_string(request.Total()));
}

} // namespace Velm::Kivoro
