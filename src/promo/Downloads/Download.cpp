/*
 * Takes one download through its request, the repeated attempts and the handling of failures, and
 * leaves the bytes to a subclass. Fetch sends the request, OnError restarts it while attempts are
 * left, and OnComplete passes the answer to Received, from where the subclass can go on with
 * InBackground. Final failures meet in Fail. Close sets STAT_EMPTY, which tells background work
 * that finishes later to go no further.
 */
#include "promo/Downloads/Download.h"

#include "core/Debugging/ErrorLog.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/loop/Background.h"
#include "runtime/net/Request.h"

#include <optional>

namespace Velm::Quibbo
{

using namespace Runtime;

Download::Download(const char* log_name)
    : log_name(log_name)
{
}

Download::~Download() = default;

void Download::Close()
{
    if (const Ref<Request> running = request.Lock())
        running->Cancel();
    state = STAT_EMPTY;
}

std::string Download::WithRandom(const std::string& address) const
{
    // Appended with "&", so the address must already have a query.
    return rand ? address + "&rand=" + Numbers::ToText(Runtime::Random::Next()) : address;
}

void Download::Fetch(const std::string& address)
{
    const auto attempt = Make<Request>(Promo::WebOnly(address));
    attempt->seconds_without_progress = seconds_without_progress;
    attempt->on_progress = {this, &Download::OnProgress};
    attempt->on_complete = {this, &Download::OnComplete};
    attempt->on_error = {this, &Download::OnError};
    // A weak reference is enough for Close to cancel a running request, and it doesn't keep a
    // finished one alive.
    request = attempt;
    Try(*attempt);
}

void Download::Try(Request& attempt)
{
    // Counted before the start: three attempts leave 2, 1 and 0, and the failure at 0 is final.
    repeats_left--;
    attempt.Start();
}

void Download::OnProgress(Request& attempt)
{
    // Without a known total there is no share to report. The limit of 1 covers an answer longer
    // than announced.
    if (attempt.Total() > 0)
        Progressed(std::min(1.0, double(attempt.Loaded()) / double(attempt.Total())));
}

void Download::OnComplete(Request& attempt)
{
    // Set before Received, so that a state the subclass sets there isn't overwritten.
    state = STAT_LOADED;
    ErrorLog::Trace(log_name + ": data loaded");
    // An empty answer fails at once; only OnError makes further attempts.
    if (attempt.Answer().empty())
        return FailWith(Error("the answer is empty"));
    try {
        Received(attempt.TakeAnswer());
    } catch (const Error& error) {
        FailWith(error);
    }
}

void Download::OnError(Request& attempt)
{
    ErrorLog::Report(log_name + " load error: " + attempt.ErrorText() + ", url: " + attempt.address);
    // The same request starts again, so it keeps its address, including any random number.
    repeats_left > 0 ? Try(attempt) : Fail(Promo::TEXT_WENT_WRONG);
}

void Download::InBackground(std::function<void()> work, std::function<void()> next)
{
    // Shared by both functions: the work stores its error here, and the continuation reads it
    // afterwards.
    const auto failure = std::make_shared<std::optional<Error>>();
    // Catches errors where they occur, on the background thread, and leaves the toast and the
    // callback to the continuation.
    const auto guarded_work = [failure, work = std::move(work)] {
        try {
            work();
        } catch (const Error& error) {
            failure->emplace(error);
        } catch (const std::exception& error) {
            failure->emplace(error.what());
        }
    };
    const auto done = [this, failure, next = std::move(next)] {
        // After Close the result is dropped, an error included, so the owner hears nothing more.
        if (state != STAT_EMPTY)
            *failure ? FailWith(**failure) : next();
    };
    Background::Run(guarded_work, done, this);
}

uint64_t Download::FreeSpace()
{
    try {
        return Files::FreeSpace(Files::StorageFolder());
    } catch (const Error&) {
        return 0;
    }
}

void Download::FailForSpace()
{
    ErrorLog::Trace(log_name + ". " + SavingStep() + ". Not enough space in device storage");
    Fail("Sorry, not enough space in device storage.");
}

void Download::FailWith(const Error& error)
{
    // The text depends on the state, so it is logged before Fail overwrites that.
    ErrorLog::Trace(log_name + (state == STAT_EXTRACTING ? "::UnzipPart() Error: " : ": Error ") +
                    error.Message());
    error.Id() == Files::NO_SPACE ? FailForSpace() : Fail(Promo::TEXT_WENT_WRONG);
}

void Download::Fail(const std::string& toast)
{
    const Ref<Download> held = this; // the owner lets go of it in its callback
    // Set before the callback, so that the owner already finds the error state there.
    state = STAT_ERROR;
    GlobalMessage::Show(toast);
    CallbackError();
}

} // namespace Velm::Quibbo
