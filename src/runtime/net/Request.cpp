/*
 * Runs HTTP requests and file reads beside the main loop, so that no frame waits for them.
 * Starting a request wraps it in a transfer and adds that to one shared list. Curl or a background
 * read then supplies the data, which is stored in the request itself. Each update first moves data
 * for a few milliseconds and then reports to the requests' callbacks, which run from there and
 * nowhere else. A transfer leaves the list when its end is reported or when it is cancelled. Both
 * set its request pointer to null, so later steps check that pointer first.
 */
#include "runtime/net/Request.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/loop/Background.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <curl/curl.h>
#include <map>

namespace Runtime
{

namespace
{

using Time = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

constexpr uint64_t LARGEST_ANSWER = 512u << 20;
constexpr long MOST_REDIRECTIONS = 5;
constexpr int MOST_FOR_SERVER = 6;   // at once; further requests wait for their turn
constexpr double LEAST_SPEED = 1000; // bytes a second; the slowest mobile network carries three times that
constexpr Seconds MOST_TIME_IN_BEAT{0.004}; // for transferring data; the rest follows in the next beat

/// Returns the address without its query, which may hold secrets.
std::string Readable(const std::string& address)
{
    return address.substr(0, address.find('?'));
}

/// The part of an address that names the server.
std::string_view ServerOf(std::string_view address)
{
    return address.substr(0, address.find_first_of("/?#", address.find("//") + 2));
}

/// Returns the address's scheme, or "" if the address can't be requested.
std::string SchemeOf(const std::string& address)
{
    const std::unique_ptr<CURLU, void (*)(CURLU*)> url(curl_url(), curl_url_cleanup);
    // The flag lets curl parse schemes that it can't transfer; the list below decides which are
    // allowed.
    const CURLUcode result = curl_url_set(url.get(), CURLUPART_URL, Text::EncodeAddress(address).c_str(),
                                          CURLU_NON_SUPPORT_SCHEME);
    char* scheme = nullptr;
    if (result == CURLUE_OK)
        curl_url_get(url.get(), CURLUPART_SCHEME, &scheme, 0);
    // Curl allocated the string, so curl has to free it. It stays null if the address couldn't be
    // parsed.
    const std::unique_ptr<char, void (*)(void*)> kept(scheme, curl_free);
    const std::string found = scheme ? scheme : "";
    const bool is_allowed =
        found == "http" || found == "https" || (found == "file" && !Files::FromAddress(address).empty());
    return is_allowed ? found : "";
}

bool IsRefusal(CURLcode code)
{
    switch (code) {
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR:
    case CURLE_SSL_INVALIDCERTSTATUS:
    case CURLE_UNSUPPORTED_PROTOCOL:
        return true; // the last case is a redirect to a forbidden protocol
    default:
        return false;
    }
}

} // namespace

/// One running request.
struct Transfers::Transfer
{
    explicit Transfer(Request* request)
        : request(request)
    {
        KeepOwners();
    }
    ~Transfer()
    {
        // The handle goes first because it still refers to the list of headers. It is already null
        // if the transfer was stopped.
        curl_easy_cleanup(easy);
        curl_slist_free_all(headers);
    }

    static void ReadFile(const std::shared_ptr<Transfer>& transfer);
    void SetUp();
    void SetUpMethod();
    // Also true while the transfer waits for its turn. A file read has no handle, so it never
    // counts as moving and stays out of all curl work.
    bool IsMoving() const { return easy && !is_finished; }
    void KeepOwners()
    {
        // Taken anew before each report, because the callbacks may have been replaced since the
        // start.
        owners = {request->on_status.Owner(), request->on_progress.Owner(), request->on_complete.Owner(),
                  request->on_error.Owner()};
    }
    void End(Request::Failure failure, const std::string& text)
    {
        // Only records the outcome; Report calls the callbacks once it finds the flag set.
        is_finished = true;
        request->failure = failure;
        request->error_text = text;
    }
    void End(CURLcode code);
    bool EndWhenStalled();
    void Report();
    void Tell(const Callback<Request&>& callback)
    {
        // An earlier callback may have cancelled the request.
        if (const Ref<Request> asked = request)
            Guarded([&] { callback(*asked); });
    }

    /// A trickle of bytes is no progress.
    void CountReceived(size_t bytes)
    {
        // The clock restarts only after a full portion. With the default of 30 seconds that is
        // 1000 * 30 = 30000 bytes; if they take longer, EndWhenStalled ends the request.
        received += bytes;
        if (double(received) < LEAST_SPEED * request->seconds_without_progress)
            return;
        received = 0;
        last_progress = Time::now();
    }
    static size_t TakeHeader(char*, size_t size, size_t count, Transfer* transfer)
    {
        // Only the first header line restarts the clock by itself; later ones count as plain
        // bytes.
        if (!std::exchange(transfer->has_answered, true))
            transfer->last_progress = Time::now(); // the server may have taken its time
        transfer->CountReceived(size * count);
        return size * count;
    }
    static size_t TakeBody(const char* bytes, size_t size, size_t count, Transfer* transfer);
    void Append(std::string_view bytes);
    static int TakeProgress(Transfer* transfer, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent);

    // Report clears it too, before it calls the last callback.
    Ref<Request> request; // null once it is cancelled
    std::array<Ref<Object>, 4> owners;
    CURL* easy = nullptr;
    curl_slist* headers = nullptr;
    // Curl reads the upload from this buffer without copying it, so it must stay unchanged while
    // the handle exists.
    Bytes body;
    std::string fault;      // an error that occurred while receiving the response
    std::string server;     // empty for files
    bool has_begun = false; // false while it waits for its turn
    bool is_finished = false;
    bool is_status_told = false;
    uint64_t told = 0; // the bytes already reported to `on_progress`
    curl_off_t sent = 0;
    Time::time_point start = Time::now();
    // Set when curl takes over the transfer, so that waiting for a turn is no stall.
    Time::time_point last_progress;
    bool has_answered = false;
    uint64_t received = 0; // bytes since `last_progress`
};

/// The curl handle that all transfers share, with its open connections.
class Transfers::Network
{
public:
    Network()
    {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
    }
    ~Network() { curl_multi_cleanup(multi); }

    static Network& Get()
    {
        static Network network;
        return network;
    }

    CURL* NewHandle() { return curl_easy_init(); } // a member, so that curl is initialised first
    void Stop(Transfer& transfer)
    {
        if (!transfer.easy)
            return;
        // A handle must leave the multi handle before it is cleaned up. The null that remains
        // makes the transfer count as no longer moving and keeps the destructor from freeing the
        // handle twice.
        curl_multi_remove_handle(multi, transfer.easy);
        curl_easy_cleanup(std::exchange(transfer.easy, nullptr));
    }
    static bool HasWork()
    {
        return std::any_of(UnderWay().begin(), UnderWay().end(), [](const auto& t) { return t->IsMoving(); });
    }
    void Move(); // transfers what is possible without blocking
    void WaitForMore(Seconds longest)
    {
        // Adding 1 rounds up, so that a tiny wait never becomes 0 and 0.1 seconds become 101 ms.
        curl_multi_poll(multi, nullptr, 0, int(longest.count() * 1000) + 1, nullptr);
    }
    bool HasMore()
    {
        int ready = 0;
        curl_multi_wait(multi, nullptr, 0, 0, &ready);
        return ready > 0;
    }

private:
    void StartNext();

    CURLM* multi = nullptr;
};

size_t Transfers::Transfer::TakeBody(const char* bytes, size_t size, size_t count, Transfer* transfer)
{
    size *= count;
    transfer->CountReceived(size);
    try {
        transfer->Append({bytes, size});
        return size;
    } catch (const std::exception& error) { // nothing may be thrown through curl
        // The error value makes curl stop the transfer, and End then prefers this text to curl's
        // general one.
        transfer->fault = error.what();
        return CURL_WRITEFUNC_ERROR;
    }
}

void Transfers::Transfer::Append(std::string_view bytes)
{
    Bytes& answer = request->answer;
    // With the first bytes of the body the headers are complete, so on_status needn't wait for the
    // end of the transfer.
    if (answer.empty()) {
        long status = 0;
        curl_off_t length = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        request->status = int(status);
        request->total = length > 0 ? uint64_t(length) : 0;
        answer.reserve(size_t(std::min(request->total, LARGEST_ANSWER)));
    }
    // The server may announce no length, so the sum is checked before the answer grows.
    if (answer.size() + bytes.size() > LARGEST_ANSWER)
        throw Error("the answer of " + server + " is too large");
    answer.insert(answer.end(), bytes.begin(), bytes.end());
    request->loaded = answer.size();
}

int Transfers::Transfer::TakeProgress(Transfer* transfer, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent)
{
    if (std::exchange(transfer->sent, sent) != sent)
        transfer->last_progress = Time::now();
    return 0;
}

void Transfers::Transfer::ReadFile(const std::shared_ptr<Transfer>& transfer)
{
    struct Reading
    {
        Bytes bytes;
        std::string fault;
    };
    // Shared by both steps: the first fills it in the background, the second moves it into the
    // request. The first has its own copy of the path and never touches the request, which may be
    // changed or cancelled meanwhile.
    const auto reading = std::make_shared<Reading>();
    const auto read = [reading, path = Files::FromAddress(transfer->request->address)] {
        try {
            reading->bytes = Files::Read(path, LARGEST_ANSWER);
        } catch (const std::exception& error) {
            reading->fault = error.what();
        }
    };
    const auto take = [reading, transfer] {
        if (!transfer->request)
            return;
        Request& request = *transfer->request;
        request.answer = std::move(reading->bytes);
        // The status stays 0, so Report skips on_status for files.
        request.loaded = request.total = request.answer.size();
        transfer->End(reading->fault.empty() ? Request::Failure::NONE : Request::Failure::IO, reading->fault);
    };
    Background::Run(read, take);
}

void Transfers::Transfer::SetUp()
{
    server = ServerOf(request->address);
    body = request->body;
    easy = Network::Get().NewHandle();
    curl_easy_setopt(easy, CURLOPT_URL, Text::EncodeAddress(request->address).c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    // Keeps a server from redirecting the request to a local file.
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, MOST_REDIRECTIONS);
    curl_easy_setopt(easy, CURLOPT_MAXFILESIZE_LARGE, curl_off_t(LARGEST_ANSWER));
    curl_easy_setopt(easy, CURLOPT_BUFFERSIZE, 16L << 10); // filled up to a hundred times per beat
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // a cancelled DNS lookup must not block the frame
    // Without this curl wouldn't call TakeProgress, and a long upload would look stalled.
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    // Move finds the transfer of a finished handle through this pointer.
    curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, &TakeProgress);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, &TakeHeader);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &TakeBody);

    // Comes before the headers are handed over, because it may put an entry of its own into the
    // list.
    SetUpMethod();
    // For curl, "Name;" sends a header without a value, whereas "Name:" would remove it.
    for (const auto& [name, value] : request->headers)
        headers = curl_slist_append(headers, (name + (value.empty() ? ";" : ": " + value)).c_str());
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
}

void Transfers::Transfer::SetUpMethod()
{
    const std::string& method = request->method;
    // A PUT takes the POST path and only has its name replaced below. A GET without a body needs
    // no option at all.
    const bool has_body = !body.empty() || (method != "GET" && method != "HEAD");
    if (has_body) {
        curl_easy_setopt(easy, CURLOPT_POST, 1L);
        // The size is given because the body may contain zero bytes, at which curl would otherwise
        // stop.
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, body.data());
        headers = curl_slist_append(headers, "Expect:"); // send large bodies without asking first
    }
    if (method == "HEAD")
        curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
    else if (method != (has_body ? "POST" : "GET"))
        curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, method.c_str());
}

void Transfers::Transfer::End(CURLcode code)
{
    // Read again, since an answer without a body never reached Append. Errors of curl go first, so
    // a transfer that breaks off after status 200 still fails. A complete answer with status 404
    // fails as IO, and its body stays in the request.
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    request->status = int(status);
    if (code != CURLE_OK)
        End(IsRefusal(code) ? Request::Failure::SECURITY : Request::Failure::IO,
            fault.empty() ? curl_easy_strerror(code) : fault);
    else if (status >= 400)
        End(Request::Failure::IO, "HTTP status " + std::to_string(status));
    else
        End(Request::Failure::NONE, "");
}

bool Transfers::Transfer::EndWhenStalled()
{
    const double limit = request->seconds_without_progress;
    if (Seconds(Time::now() - last_progress).count() <= limit)
        return false;
    End(Request::Failure::IO, "no progress for " + Numbers::ToText(limit) + " seconds");
    return true;
}

void Transfers::Transfer::Report()
{
    if (request->status != 0 && !std::exchange(is_status_told, true))
        Tell(request->on_status);
    // Asks for the request again, because on_status may have cancelled it. However many pieces
    // came in since the last report, they give a single call.
    if (request && std::exchange(told, request->loaded) != request->loaded)
        Tell(request->on_progress);
    if (!request || !is_finished)
        return;
    // From here on the request may be started again, also by its own callback.
    const Ref<Request> ended = std::exchange(request, nullptr);
    // This drops the list's reference to the transfer; the copy in Update keeps it alive until
    // this method returns.
    std::erase_if(UnderWay(), [this](const auto& transfer) { return transfer.get() == this; });
    Guarded(
        [&] { (ended->failure == Request::Failure::NONE ? ended->on_complete : ended->on_error)(*ended); });
}

void Transfers::Network::StartNext()
{
    // Counts per server, in the order of starting. Of eight requests to one server the first six
    // begin, and the other two are passed over until one of the six stops moving. The count must
    // come before the check of has_begun, or running transfers wouldn't take up a place.
    std::map<std::string_view, int> moving;
    for (const auto& transfer : UnderWay()) {
        if (!transfer->IsMoving() || ++moving[transfer->server] > MOST_FOR_SERVER || transfer->has_begun)
            continue;
        transfer->has_begun = true;
        transfer->last_progress = Time::now();
        curl_multi_add_handle(multi, transfer->easy);
    }
}

void Transfers::Network::Move()
{
    StartNext();
    int running = 0, left = 0;
    curl_multi_perform(multi, &running);
    while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
        Transfer* transfer = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        // End comes before Stop because it reads the status from the handle, and the message is no
        // longer valid once the handle is removed.
        transfer->End(message->data.result);
        Stop(*transfer);
    }
    for (const auto& transfer : UnderWay())
        if (transfer->has_begun && transfer->IsMoving() && transfer->EndWhenStalled())
            Stop(*transfer);
}

std::vector<std::shared_ptr<Transfers::Transfer>>& Transfers::UnderWay()
{
    static std::vector<std::shared_ptr<Transfer>> under_way;
    return under_way;
}

void Transfers::Update()
{
    if (UnderWay().empty())
        return;
    const Time::time_point start = Time::now();
    // Alternates between moving data and asking for more, until no socket is ready or the time is
    // used up.
    while (Network::HasWork() && Time::now() - start < MOST_TIME_IN_BEAT) {
        Network::Get().Move();
        if (!Network::Get().HasMore())
            break;
    }
    // A copy, because callbacks may start or cancel requests and Report removes finished ones. A
    // request started by a callback is first reported in a later update.
    const std::vector<std::shared_ptr<Transfer>> reporting = UnderWay();
    for (const auto& transfer : reporting) {
        if (!transfer->request)
            continue;
        transfer->KeepOwners();
        transfer->Report();
    }
}

bool Transfers::IsIdle()
{
    return UnderWay().empty();
}

void Transfers::Wait()
{
    // File reads are not awaited, as they have no handle. A transfer whose time has run out isn't
    // stopped; it just no longer holds up the loop.
    const auto is_awaited = [](const auto& transfer) {
        return transfer->IsMoving() &&
               Time::now() - transfer->start < Seconds(patience(transfer->request->address));
    };
    while (std::any_of(UnderWay().begin(), UnderWay().end(), is_awaited)) {
        Network::Get().Move();
        if (Network::HasWork())
            Network::Get().WaitForMore(Seconds(0.1));
    }
}

void Transfers::Reset()
{
    // Cancel takes the entry out of the list, so the loop ends.
    while (!UnderWay().empty())
        UnderWay().back()->request->Cancel();
}

Request::Request(const std::string& address)
    : address(address)
{
}

Request::~Request() = default;

void Request::Start()
{
    // The answer is stored in the request itself, so two transfers at once would mix their data.
    for (const auto& transfer : Transfers::UnderWay())
        if (transfer->request == this)
            throw Error("a request cannot be started while it is under way");
    for (const auto& [name, value] : headers)
        if ((name + value).find_first_of("\r\n") != std::string::npos)
            throw Error("a header of a request cannot hold a line break");

    status = 0;
    loaded = total = 0;
    answer.clear();
    failure = Failure::NONE;
    error_text.clear();

    const auto transfer = std::make_shared<Transfers::Transfer>(this);
    // An unusable address ends the transfer at once, but the transfer still joins the list, so
    // that the error arrives through on_error in an update and not inside this call.
    const std::string scheme = SchemeOf(address);
    if (address.empty())
        transfer->End(Failure::IO, "no address");
    else if (scheme.empty())
        transfer->End(Failure::SECURITY, "\"" + Readable(address) + "\" is no address that can be requested");
    else if (scheme == "file")
        Transfers::Transfer::ReadFile(transfer);
    else
        transfer->SetUp();
    Transfers::UnderWay().push_back(transfer);
}

void Request::Cancel()
{
    // The transfer may hold the last reference to this request, which must not vanish before the
    // method returns.
    const Ref<Request> held = this;
    auto& under_way = Transfers::UnderWay();
    const auto found = std::find_if(under_way.begin(), under_way.end(),
                                    [this](const auto& transfer) { return transfer->request == this; });
    if (found == under_way.end())
        return;
    const std::shared_ptr<Transfers::Transfer> transfer = *found;
    under_way.erase(found);
    Transfers::Network::Get().Stop(*transfer);
    // Tells a file read in progress, or a round of reports that is under way, that the request is
    // gone.
    transfer->request = nullptr;
}

} // namespace Runtime
