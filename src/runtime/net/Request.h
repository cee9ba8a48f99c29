#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Runtime
{

/// One HTTP request and its answer. Also reads local files by their "file://" address.
///
///     auto request = Make<Request>("https://example.org/list.xml");
///     request->on_complete = {this, &BranchList::OnList};
///     request->on_error = {this, &BranchList::OnFailed};
///     request->Start();
///
/// The runtime holds a started request, and the objects of its callbacks, until it has completed or failed.
/// Every report comes between frames, never from inside `Start`. A callback that was taken off is not called
/// any more. An answer may have 512 MB; redirections lead to other http and https addresses alone.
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
    double seconds_without_progress = 30; // then it fails

    /// In this order: the status, progress as it comes, then one of the last two. A status of 400 or more
    /// fails.
    Callback<Request&> on_status;
    Callback<Request&> on_progress;
    Callback<Request&> on_complete;
    Callback<Request&> on_error;

    /// Throws when the address cannot be asked at all and while the request is under way. An empty address
    /// fails in a later frame without touching the network.
    void Start();
    /// Ends it without a report.
    void Cancel();

    int Status() const { return status; } // 0 before an answer and for files
    uint64_t Loaded() const { return loaded; }
    uint64_t Total() const { return total; } // 0 when unknown
    const Bytes& Answer() const { return answer; }
    Bytes TakeAnswer() { return std::move(answer); } // without a copy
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

/// All requests under way, on one curl multi handle and no thread of its own.
class Transfers
{
public:
    static void Update(); // moves and reports; the beat calls it
    static bool IsIdle();
    /// For the simulated clock: waits for the answers, for each until that many real seconds after its start,
    /// and reports nothing.
    static void Wait(double seconds);
    static void Reset();

private:
    friend class Request;
    struct Transfer;
    class Network;

    static std::vector<std::shared_ptr<Transfer>>& UnderWay();
};

} // namespace Runtime
