/*
 * Probes the connection with requests that follow one another. Check begins a round, Try sends one
 * request, and the callbacks either settle the state or call Try again.
 */
#include "promo/CheckInternet.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"

#include "runtime/net/Request.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{
constexpr int ATTEMPTS = 5;
constexpr int SECOND_PAGE_ATTEMPTS = 2; // the last ones
} // namespace

void CheckInternet::Check()
{
    // Cancelled before the count is reset, so that the old round doesn't run on beside the new
    // one.
    if (const Ref<Request> dropped = request.Lock())
        dropped->Cancel();
    repeats_left = ATTEMPTS;
    state = STAT_LOADING;
    Try();
}

void CheckInternet::Try()
{
    // Compares the count before lowering it: 5, 4 and 3 ask for the first page, 2 and 1 for the
    // second.
    const bool asks_first_page = repeats_left-- > SECOND_PAGE_ATTEMPTS;
    request = Promo::Fetch(asks_first_page ? MakerSettings::probe_url : MakerSettings::website_url,
                           {this, &CheckInternet::OnComplete}, {this, &CheckInternet::OnError});
}

void CheckInternet::OnComplete(Request&)
{
    state = STAT_CONNECTED;
}

void CheckInternet::OnError(Request& failed)
{
    if (repeats_left > 0)
        return Try();
    GlobalMessage::Show("No internet connection");
    ErrorLog::Report("CheckInternet load error: " + failed.ErrorText() + ", url: " + failed.address);
    state = STAT_ERROR;
}

} // namespace Velm::Quibbo
