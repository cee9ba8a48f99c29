/*
 * Runs an HTTP server on a thread of its own and answers with routes, sample files or empty
 * answers. `Serve` takes a request through one locked stretch, in which it picks the fault, stores
 * a body, asks `AnswerTo` and records the request; `Send` then spoils and delivers the answer with
 * the mutex released. Routes, faults, requests and uploads share that mutex, while the time is
 * atomic. The folders and the address are fixed before the thread starts, so they are read without
 * a lock.
 */
#include "showroom/Server.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/files/Files.h"

#include <atomic>
#include <ctime>
#include <httplib.h>
#include <mutex>
#include <thread>
#include <utility>

namespace Showroom
{

namespace Files = Runtime::Files;
namespace Numbers = Runtime::Numbers;
namespace Text = Runtime::Text;

namespace
{

constexpr const char* HOST = "127.0.0.1";
constexpr double SECONDS_A_DAY = 86400;
constexpr std::chrono::seconds SLOW_ANSWER(3);

/// These accept whatever they are told.
constexpr const char* SILENT_SERVERS[] = {"/tracker/", "/batched_tracker/", "/analytics/", "/api/", "/probe"};

const std::map<std::string, std::string> TYPES = {
    {"xml", "text/xml"},  {"json", "application/json"}, {"html", "text/html"}, {"txt", "text/plain"},
    {"png", "image/png"}, {"jpg", "image/jpeg"},        {"mp4", "video/mp4"}};

// The day in UTC, without the fraction of a second: 86400.9 gives "1970-01-02". The text stays
// empty when `gmtime_r` fails.
std::string DateOf(double unix_seconds)
{
    const std::time_t time = std::time_t(unix_seconds);
    std::tm parts{};
    char text[32] = "";
    if (gmtime_r(&time, &parts))
        std::strftime(text, sizeof(text), "%Y-%m-%d", &parts);
    return text;
}

/// Keeps the library from reading forms itself, so that bodies arrive as they were sent.
httplib::Server::HandlerResponse HideContentType(const httplib::Request& request, httplib::Response&)
{
    const_cast<httplib::Request&>(request).headers.erase("Content-Type");
    return httplib::Server::HandlerResponse::Unhandled;
}

// Announces the full length but supplies half, so the client waits for the rest. Of 10 bytes, the
// call at offset 0 writes 5; later calls come with offset 5, pause for 10 ms and go on until the
// client has left.
void SendHalfAndStall(const Server::Answer& answer, httplib::Response& response)
{
    const auto provide = [half = answer.body.substr(0, answer.body.size() / 2)](size_t offset, size_t,
                                                                                auto& sink) {
        if (offset < half.size())
            return sink.write(half.data(), half.size());
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return sink.is_writable();
    };
    response.set_content_provider(answer.body.size(), answer.type, provide);
}

// GARBLE keeps the length and maps equal bytes to equal bytes: 'A' is 65, 65 * 31 + 7 is 2022, and
// the low eight bits of that are 230.
void Send(Server::Answer answer, Server::Fault fault, httplib::Response& response)
{
    using Fault = Server::Fault;
    if (fault == Fault::DROP)
        return response.set_content_provider(1, "text/plain", [](size_t, size_t, auto&) { return false; });
    if (fault == Fault::STALL)
        return SendHalfAndStall(answer, response);
    if (fault == Fault::FAIL)
        answer = {.status = 500};
    else if (fault == Fault::CUT)
        answer.body.resize(answer.body.size() / 2);
    else if (fault == Fault::GARBLE)
        for (char& byte : answer.body)
            byte = char(byte * 31 + 7);
    else if (fault == Fault::SLOW)
        std::this_thread::sleep_for(SLOW_ANSWER);
    response.status = answer.status;
    response.set_content(answer.body, answer.type);
}

} // namespace

struct Server::State
{
    void Listen();
    void Serve(const Server& server, const httplib::Request& sent, httplib::Response& response);
    Answer AnswerTo(const Server& server, const Request& request) const;
    void Keep(const Request& upload) const;

    std::vector<std::string> sample_folders;
    std::string own_folder;
    std::string address;
    std::atomic<double> now = 0;

    // Recursive, because a route runs with it locked and may call `Uploads`, which locks it again.
    std::recursive_mutex mutex; // for the three lists and the folder of uploads
    std::vector<std::pair<std::string, Route>> routes;
    std::map<std::string, Fault> faults;
    std::vector<Request> requests;

    httplib::Server http;
    std::thread thread;
};

Server::Server(std::vector<std::string> sample_folders, std::string own_folder)
    : state(std::make_unique<State>())
{
    state->sample_folders = std::move(sample_folders);
    state->own_folder = std::move(own_folder);
    const auto serve = [this](const httplib::Request& request, httplib::Response& response) {
        state->Serve(*this, request, response);
    };
    state->http.set_keep_alive_max_count(1); // otherwise it takes seconds to stop
    state->http.set_pre_routing_handler(HideContentType);
    state->http.Get(".*", serve);
    state->http.Post(".*", serve);
    // Comes last, because requests can arrive as soon as this returns, and the handlers must stand
    // by then.
    state->Listen();
}

Server::~Server()
{
    // Makes `listen_after_bind` return, so that the join can end. Both must happen before `state`
    // goes, since the handlers use it.
    state->http.stop();
    state->thread.join();
}

void Server::State::Listen()
{
    // The library's own options would let two showrooms share one port.
    http.set_socket_options([](int socket) {
        const int on = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
    });
    const std::string port_file = Files::Join(own_folder, "port");
    // No file gives 0. That, or a stored port that is taken, leads to a free port of the system's
    // choice, which is then stored for the next run.
    int port = Files::Exists(port_file) ? Numbers::Integer(Files::ReadText(port_file)) : 0;
    if (port <= 0 || !http.bind_to_port(HOST, port))
        port = http.bind_to_any_port(HOST);
    if (port <= 0)
        throw Runtime::Error("the server has found no free port");
    Files::WriteText(port_file, Numbers::ToText(port));
    address.assign("http://").append(HOST).append(":").append(Numbers::ToText(port));
    thread = std::thread([this] { http.listen_after_bind(); });
    // Waits until requests are accepted, so that callers can use the address at once and `stop`
    // finds a running server.
    while (!http.is_running())
        std::this_thread::yield();
}

void Server::State::Serve(const Server& server, const httplib::Request& sent, httplib::Response& response)
{
    const Request request{
        sent.method, sent.path, sent.target, {sent.params.begin(), sent.params.end()}, sent.body};
    std::unique_lock lock(mutex);
    Fault fault = Fault::NONE;
    // Parts are tried in alphabetical order and the last match wins. With "/api/" set to FAIL and
    // "/api/list" to SLOW, a request for "/api/list" is slow.
    for (const auto& [part, kind] : faults)
        if (request.target.find(part) != std::string::npos)
            fault = kind;
    // Stored before the route runs, so that its call of `Uploads` includes this request. A failed
    // or dropped upload leaves no file, though it is still listed in `requests`.
    if (!request.body.empty() && fault != Fault::FAIL && fault != Fault::DROP)
        Keep(request);
    const Answer answer = AnswerTo(server, request);
    requests.push_back(request);
    // `Send` sleeps for SLOW; with the mutex held, the other requests and the frame loop would
    // wait as well.
    lock.unlock();
    Send(answer, fault, response);
}

Server::Answer Server::State::AnswerTo(const Server& server, const Request& request) const
{
    // Newest first whatever the length: a later "/a" hides an earlier "/a/b".
    for (auto route = routes.rbegin(); route != routes.rend(); ++route)
        if (request.path.starts_with(route->first))
            return route->second(request);
    if (const std::optional<Answer> sample = server.Sample(request.path))
        return *sample;
    for (const char* prefix : SILENT_SERVERS)
        if (request.path.starts_with(prefix))
            return {};
    return {.status = 404};
}

/// An upload is a file with its target on the first line. The numbers in the names sort by age.
void Server::State::Keep(const Request& upload) const
{
    // With three files there, the next is 1000003. Equal length makes the order of the names that
    // of the numbers. The count gives the name, so removing a single file would let a later upload
    // overwrite another.
    constexpr size_t FIRST_NUMBER = 1'000'000;
    const std::string folder = Files::Join(own_folder, "uploads");
    Files::WriteText(Files::Join(folder, std::to_string(FIRST_NUMBER + Files::List(folder).size())),
                     upload.target + "\n" + upload.body);
}

const std::string& Server::Address() const
{
    return state->address;
}

void Server::AddRoute(const std::string& prefix, Route route)
{
    const std::lock_guard lock(state->mutex);
    state->routes.emplace_back(prefix, std::move(route));
}

void Server::SetFault(const std::string& part, Fault fault)
{
    const std::lock_guard lock(state->mutex);
    state->faults[part] = fault;
}

void Server::ClearFaults()
{
    const std::lock_guard lock(state->mutex);
    state->faults.clear();
}

std::optional<Server::Answer> Server::Sample(const std::string& path) const
{
    const std::string name = path.starts_with("/") ? path.substr(1) : path;
    if (name.empty() || !Files::IsInside(name))
        return {};
    for (const std::string& folder : state->sample_folders) {
        const std::string file = Files::Join(folder, name);
        if (!Files::Exists(file) || Files::IsFolder(file))
            continue;
        // Without a dot, `rfind` gives npos, which wraps to 0 when 1 is added, so the whole name
        // is looked up.
        const auto known = TYPES.find(name.substr(name.rfind('.') + 1));
        const std::string type = known == TYPES.end() ? "application/octet-stream" : known->second;
        const bool is_text = type.starts_with("text/") || type.ends_with("/json");
        const Runtime::Bytes bytes = Files::Read(file);
        const std::string body(bytes.begin(), bytes.end());
        return Answer{is_text ? Fill(body) : body, type};
    }
    return {};
}

std::string Server::Fill(std::string text) const
{
    constexpr size_t WORD = 4; // the length of "date" and of "unix"
    text = Text::Replace(std::move(text), "{{server}}", state->address);
    // Moves on by one character, not past the braces, so "{{{date-3}}" still matches at its second
    // brace. Unknown words stay as they are.
    for (size_t start = text.find("{{"); start != std::string::npos; start = text.find("{{", start + 1)) {
        const size_t end = text.find("}}", start);
        if (end == std::string::npos)
            break;
        const std::string inner = text.substr(start + 2, end - start - 2);
        const bool is_date = inner.starts_with("date");
        if (!is_date && !inner.starts_with("unix"))
            continue;
        // At 1700000000, "date-3" gives 1700000000 - 3 * 86400 = 1699740800, which is 2023-11-11;
        // "unix+1" gives 1700086400.
        const double moment = state->now + Numbers::Integer(inner.substr(WORD)) * SECONDS_A_DAY;
        text.replace(start, end + 2 - start, is_date ? DateOf(moment) : Numbers::ToText(int64_t(moment)));
    }
    return text;
}

void Server::SetTime(double unix_seconds)
{
    state->now = unix_seconds;
}

std::vector<Server::Request> Server::Uploads(const std::string& prefix) const
{
    const std::lock_guard lock(state->mutex);
    std::vector<Request> uploads;
    const std::string folder = Files::Join(state->own_folder, "uploads");
    for (const Files::Entry& entry : Files::List(folder)) {
        const std::string text = Files::ReadText(Files::Join(folder, entry.name));
        if (!text.starts_with(prefix))
            continue;
        // The first line break ends the target; later ones belong to the body.
        const size_t end = text.find('\n');
        Request& upload = uploads.emplace_back();
        upload.target = text.substr(0, end);
        upload.body = text.substr(end + 1);
    }
    return uploads;
}

std::vector<Server::Request> Server::TakeRequests()
{
    const std::lock_guard lock(state->mutex);
    return std::exchange(state->requests, {});
}

} // namespace Showroom
