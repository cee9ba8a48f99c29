#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Runtime
{

/// One HTTP request and its response. It can also read a local file from a "file://" URL.
///
///     auto request = Make<Request>("https://example.org/list.xml");
///     request->on_complete = {this, &BranchList::OnList};
///     request->on_error = {this, &BranchList::OnFailed};
///     request->Start();
///
/// The runtime keeps a started request and its callbacks' objects alive until it has completed or failed.
/// Callbacks run between frames, never from inside `Start`, and one that has been cleared is no longer
/// called. A response may be up to 512 MB. Only redirects to http and https URLs are followed.
class Request : public Object
{
public:
    enum class Failure
    {
        NONE,
        IO,
        SECURITY
    };

    explicit Request(const std::string& address);

    std::string address;
    std::string method = "GET";
    std::vector<std::pair<std::string, std::string>> headers;
    Bytes body;
    /// The request fails after this long without progress. Less than a kilobyte a second is none: callers
    /// would wait for hours for what another attempt may bring at once.
    double seconds_without_progress = 30;

    /// Called in this order: `on_status`, `on_progress` any number of times, then `on_complete` or
    /// `on_error`. A status of 400 or more is an error.
    Callback<Request&> on_status;
    Callback<Request&> on_progress;
    Callback<Request&> on_complete;
    Callback<Request&> on_error;

    /// Throws only if the request is already running or a header has a line break. An address that can't be
    /// requested fails in a later frame without using the network.
    void Start();
    /// Aborts the request without calling any callback.
    void Cancel();

    int Status() const { return status; } // the HTTP status; 0 before the response and for files
    uint64_t Loaded() const { return loaded; }
    uint64_t Total() const { return total; } // 0 when unknown
    const Bytes& Answer() const { return answer; }
    Bytes TakeAnswer() { return std::move(answer); } // moves it out instead of copying
    std::string AnswerText() const { return {answer.begin(), answer.end()}; }
    Failure GetFailure() const { return failure; }
    const std::string& ErrorText() const { return error_text; }

protected:
    ~Request() override;

private:
    friend class Transfers;

    int status = 0;
    uint64_t loaded = 0;
    uint64_t total = 0;
    Bytes answer;
    Failure failure = Failure::NONE;
    std::string error_text;
};

/// Runs all active requests on one curl multi handle, on the main thread.
class Transfers
{
public:
    static void Update(); // advances the transfers and runs their callbacks; the main loop calls it
    static bool IsIdle();
    /// For the simulated clock: blocks until each request has finished or has been running for as long as
    /// `patience` says. It runs no callbacks.
    static void Wait();
    /// Returns for how many real seconds `Wait` waits for an answer from that address.
    static inline std::function<double(const std::string& address)> patience = [](const auto&) { return 2; };
    static void Reset();

private:
    friend class Request;
    struct Transfer;
    class Network;

    static std::vector<std::shared_ptr<Transfer>>& UnderWay();
};

} // namespace Runtime
