#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Showroom
{

/// Stands in for all the maker's servers, on a loopback port. Each server of settings.xml is a folder of it:
/// the promo list, for example, is asked for at "/cross_promotion/promo.xml".
///
/// A request is answered by the newest route that matches it, else with the sample of that path, else with
/// 404. The trackers, the API and the probe page answer an empty 200 unless a route or a sample says more.
class Server
{
public:
    struct Request
    {
        std::string method;
        std::string path;                         // decoded, without the query
        std::string target;                       // path and query, as they were sent
        std::map<std::string, std::string> query; // decoded
        std::string body;                         // as it was sent, also for a form
    };
    struct Answer
    {
        std::string body = "";
        std::string type = "text/plain";
        int status = 200;
    };
    /// Runs on a thread of the server, one at a time, so it must not touch the runtime's objects.
    using Route = std::function<Answer(const Request&)>;

    enum class Fault
    {
        NONE,
        FAIL,   // status 500
        CUT,    // only the first half of the answer
        GARBLE, // bytes that mean nothing
        SLOW,   // answers after three real seconds
        STALL,  // sends the first half and then nothing, for as long as the client waits
        DROP    // the connection breaks
    };

    /// Samples are looked for in the given folders, in their order. `own_folder` outlives the run: it keeps
    /// the uploads and the port, so that stored addresses still work after a restart.
    Server(std::vector<std::string> sample_folders, std::string own_folder);
    ~Server();

    const std::string& Address() const; // "http://127.0.0.1:PORT"

    /// Answers every request whose path starts with `prefix`.
    void AddRoute(const std::string& prefix, Route route);
    /// Spoils the answers to requests whose target contains `part`; "" means all of them.
    void SetFault(const std::string& part, Fault fault);
    void ClearFaults();

    /// Returns the sample of that path with its placeholders filled in, or nothing when there is none.
    std::optional<Answer> Sample(const std::string& path) const;
    /// Replaces {{server}} by the address, and {{date-3}} and {{unix+1}} by the day that lies so many days
    /// from now, as "2023-11-11" or in seconds since 1970.
    std::string Fill(std::string text) const;
    /// Sets what "now" means for `Fill`.
    void SetTime(double unix_seconds);

    /// Returns the requests with a body whose path starts with `prefix`, oldest first, including those of
    /// earlier runs. Only `target` and `body` are filled in. A route may call it.
    std::vector<Request> Uploads(const std::string& prefix) const;
    /// Returns the requests that were answered since the last call.
    std::vector<Request> TakeRequests();

private:
    struct State;
    std::unique_ptr<State> state;
};

} // namespace Showroom
