/*
 * Runs requests against an HTTP server inside this process and compares the story that each one
 * tells. The server runs on its own thread and serves the whole suite, with a path for each kind
 * of answer or failure. A Listener turns the callbacks of a request into words. Start merely
 * begins a request; Run then updates background and transfers until nothing is under way, and the
 * callbacks come from there. Later tests cover ownership, cancelling, local files and an unknown
 * certificate.
 */
#include "runtime/net/Request.h"

#include "Kept.h"
#include "TemporaryFolder.h"

#include "runtime/loop/Background.h"

#include <gtest/gtest.h>
#include <httplib.h>
#include <openssl/x509.h>
#include <set>
#include <thread>

using namespace Runtime;

namespace
{

/// Notes what a request reports.
struct Listener : Object
{
    void OnStatus(Request& request) { story += "status " + std::to_string(request.Status()) + ", "; }
    // Intermediate steps are left out, since their number depends on how the data arrives. An
    // answer that breaks off after 5 of 100 bytes therefore tells no progress at all.
    void OnProgress(Request& request)
    {
        if (request.Loaded() == request.Total() || request.Total() == 0)
            story += "progress, ";
    }
    void OnComplete(Request& request)
    {
        story += "complete";
        // Starts the same request again from inside its own callback, as many times as repeats
        // says.
        if (repeats-- > 0)
            request.Start();
    }
    void OnError(Request&) { story += "error"; }
    void CancelIt(Request& request)
    {
        story += "cancelled";
        request.Cancel();
    }
    // Lets a test see the moment at which the last reference to the listener goes.
    ~Listener() override
    {
        if (freed)
            *freed = true;
    }

    std::string story;
    int repeats = 0;
    bool* freed = nullptr;
};

class RequestTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // Keeps a proxy set in the environment from getting between the tests and the local
        // server.
        setenv("no_proxy", "*", 1);
        server = new httplib::Server;
        // Keeps the server from closing connections early; the test that counts ports needs them
        // to stay open.
        server->set_keep_alive_max_count(1000);
        // The system picks a free port. It is bound before the thread starts, so the number is
        // known to the tests.
        port = server->bind_to_any_port("127.0.0.1");
        server->Get("/text", [](const httplib::Request& request, httplib::Response& response) {
            response.set_content(
                "hello " + request.get_param_value("name") + request.get_header_value("X-Key"), "text/plain");
        });
        // Tells the client's port. Two equal answers mean that both requests came over the same
        // connection.
        server->Get("/port", [](const httplib::Request& request, httplib::Response& response) {
            response.set_content(std::to_string(request.remote_port), "text/plain");
        });
        const auto echo = [](const httplib::Request& request, httplib::Response& response) {
            response.set_content(request.method + " " + request.get_header_value("Content-Type") + " " +
                                     request.body,
                                 "text/plain");
        };
        server->Post("/echo", echo);
        server->Put("/echo", echo);
        server->Delete("/echo", echo);
        server->Get("/nothing",
                    [](const httplib::Request&, httplib::Response& response) { response.status = 204; });
        server->Get("/gone", [](const httplib::Request&, httplib::Response& response) {
            response.status = 403;
            response.set_content("why", "text/plain");
        });
        // Promises 100 bytes, sends 5, then keeps silent for half a second before it gives up.
        // That is longer than the 0.2 seconds which the failing requests are allowed.
        server->Get("/stall", [](const httplib::Request&, httplib::Response& response) {
            response.set_content_provider(100, "text/plain",
                                          [](size_t offset, size_t, httplib::DataSink& sink) {
                                              if (offset == 0)
                                                  return sink.write("begun", 5);
                                              std::this_thread::sleep_for(std::chrono::milliseconds(500));
                                              return false;
                                          });
        });
        // Promises 100 bytes and breaks off right after the first 5.
        server->Get("/cut", [](const httplib::Request&, httplib::Response& response) {
            response.set_content_provider(100, "text/plain",
                                          [](size_t offset, size_t, httplib::DataSink& sink) {
                                              return offset == 0 && sink.write("begun", 5);
                                          });
        });
        server->Get("/endless", [](const httplib::Request&, httplib::Response& response) {
            response.set_content_provider(10'000'000'000, "a/b", [](size_t, size_t, httplib::DataSink& sink) {
                return sink.write("begun", 5);
            });
        });
        // Sends a byte every 20 ms: there is no long silence, but the 100 bytes would take about
        // two seconds.
        server->Get("/trickle", [](const httplib::Request&, httplib::Response& response) {
            response.set_content_provider(100, "a/b", [](size_t, size_t, httplib::DataSink& sink) {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                return sink.write("b", 1);
            });
        });
        server->Get("/megabytes", [](const httplib::Request&, httplib::Response& response) {
            response.set_content(std::string(20 << 20, 'm'), "a/b");
        });
        const auto redirect = [](const std::string& to) {
            // Holds its own copy of the target, because the handler is called long after this
            // function has returned.
            return [to](const httplib::Request&, httplib::Response& response) { response.set_redirect(to); };
        };
        server->Get("/moved", redirect("/text?name=you"));
        server->Get("/round", redirect("/round"));
        server->Get("/to-file", redirect("file:///etc/hostname"));
        server_thread = std::thread([] { server->listen_after_bind(); });
        while (!server->is_running())
            std::this_thread::yield();
    }
    static void TearDownTestSuite()
    {
        // Stopping makes the listening call return. Only after the join is the server unused and
        // can be deleted.
        server->stop();
        server_thread.join();
        delete server;
        Transfers::Reset();
    }

    static std::string Address(const std::string& path)
    {
        return "http://127.0.0.1:" + std::to_string(port) + path;
    }

    // Returns the request unstarted, so that a test can still set its method, headers, body or
    // callbacks.
    Ref<Request> Ask(const std::string& address)
    {
        const Ref<Request> request = Make<Request>(address);
        request->on_status = {listener, &Listener::OnStatus};
        request->on_progress = {listener, &Listener::OnProgress};
        request->on_complete = {listener, &Listener::OnComplete};
        request->on_error = {listener, &Listener::OnError};
        return request;
    }
    /// Beats until nothing is under way.
    static void Run()
    {
        while (!Transfers::IsIdle()) {
            Background::WaitUntilIdle();
            Background::Update();
            Transfers::Update();
            // Gives the server thread time to answer instead of spinning.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    std::string StoryOf(const Ref<Request>& request)
    {
        listener->story.clear();
        request->Start();
        // Start itself reports nothing, not even for an address that can't work; failures come
        // through the callbacks as well.
        EXPECT_EQ(listener->story, "");
        Run();
        return listener->story;
    }

    static httplib::Server* server;
    static std::thread server_thread;
    static int port;
    Ref<Listener> listener = Make<Listener>();
};

httplib::Server* RequestTest::server;
std::thread RequestTest::server_thread;
int RequestTest::port;

} // namespace

TEST_F(RequestTest, AnswersArriveInOrder)
{
    // The ü and the first space are written plainly, the second space is escaped already. The
    // answer shows that the former were encoded on the way and that %20 was not escaped twice.
    const Ref<Request> request = Ask(Address("/text?name=ü b%20c"));
    request->headers = {{"X-Key", "!"}};
    EXPECT_EQ(StoryOf(request), "status 200, progress, complete");
    EXPECT_EQ(request->AnswerText(), "hello ü b c!");
    EXPECT_EQ(StoryOf(Ask(Address("/nothing"))), "status 204, complete");
    // A redirect that is followed stays out of the story: the 302 is not told, just the status of
    // the final answer.
    EXPECT_EQ(StoryOf(Ask(Address("/moved"))), "status 200, progress, complete");

    const Ref<Request> gone = Ask(Address("/gone"));
    // An error status still delivers its body, but the story ends with "error" in place of
    // "complete".
    EXPECT_EQ(StoryOf(gone), "status 403, progress, error");
    EXPECT_EQ(gone->AnswerText(), "why");
    EXPECT_EQ(gone->ErrorText(), "HTTP status 403");
}

TEST_F(RequestTest, MethodsCarryTheirBody)
{
    for (const std::string method : {"POST", "PUT", "DELETE"}) {
        // The first body holds a zero byte and a byte that is no valid text, the second is empty
        // and the third has 3 MiB. DELETE is tried with the empty one alone.
        for (const Bytes& body : {Bytes{'a', 0, 0xff}, Bytes(), Bytes(3 << 20, 'b')}) {
            if (method == "DELETE" && !body.empty())
                continue;
            const Ref<Request> request = Ask(Address("/echo"));
            request->method = method;
            request->headers = {{"Content-Type", "a/b"}};
            request->body = body;
            EXPECT_EQ(StoryOf(request), "status 200, progress, complete");
            EXPECT_EQ(request->AnswerText(), method + " a/b " + std::string(body.begin(), body.end()));
        }
    }
    const Ref<Request> split = Ask(Address("/text"));
    // A line break in the value would turn one header into two, so Start throws and sends nothing.
    split->headers = {{"X-Key", "1\r\nX-Evil: 2"}};
    EXPECT_THROW(split->Start(), Error);
}

TEST_F(RequestTest, FailuresAreTold)
{
    // Takes a port and gives it back, which leaves an address where nobody listens.
    httplib::Server unheard;
    const int free_port = unheard.bind_to_any_port("127.0.0.1");
    unheard.stop();
    // A story without a status belongs to a request that got no answer. The others fail after the
    // header has come: the data breaks off, is too slow or too much, or a redirect leads round in
    // a circle or to a local file.
    const std::pair<std::string, std::string> cases[] = {
        {"http://127.0.0.1:" + std::to_string(free_port) + "/", "error"},
        {"", "error"},
        {"list.xml", "error"},
        {"ftp://a/b", "error"},
        {"javascript:alert(1)", "error"},
        {"file://host/a", "error"},
        {"http://", "error"},
        {"http://a b/", "error"},
        {Address("/cut"), "status 200, error"},
        {Address("/stall"), "status 200, error"},
        {Address("/trickle"), "status 200, error"},
        {Address("/endless"), "status 200, error"},
        {Address("/round"), "status 302, error"},
        {Address("/to-file"), "status 302, error"},
    };
    for (const auto& [address, story] : cases) {
        const Ref<Request> request = Ask(address);
        request->seconds_without_progress = 0.2;
        EXPECT_EQ(StoryOf(request), story) << address;
        EXPECT_NE(request->GetFailure(), Request::Failure::NONE);
        EXPECT_NE(request->ErrorText(), "");
        // The broken answers promise 100 bytes or more, so what was kept must be shorter than
        // that.
        EXPECT_LT(request->Answer().size(), 100u);
    }
}

TEST_F(RequestTest, LargeAnswersAndManyAtOnce)
{
    const Ref<Request> large = Ask(Address("/megabytes"));
    EXPECT_NE(StoryOf(large).find("complete"), std::string::npos);
    EXPECT_EQ(large->Answer().size(), size_t(20 << 20));
    EXPECT_EQ(large->Total(), uint64_t(20 << 20));

    // These have no callbacks and are started together, before the first update. Each must end
    // with its own number, so answers can't be mixed up.
    std::vector<Ref<Request>> requests;
    for (int i = 0; i < 100; i++) {
        requests.push_back(Make<Request>(Address("/text?name=" + std::to_string(i))));
        requests.back()->Start();
    }
    const Kept patience{Transfers::patience};
    Transfers::patience = [](const auto&) { return 20; };
    // The answers can be read right after this, before an Update has run.
    Transfers::Wait();
    for (int i = 0; i < 100; i++)
        EXPECT_EQ(requests[size_t(i)]->AnswerText(), "hello " + std::to_string(i));
    Transfers::Update();
    EXPECT_TRUE(Transfers::IsIdle());

    // Twenty requests run one after another. Without reuse there would be about as many client
    // ports as requests.
    std::set<std::string> ports;
    for (int i = 0; i < 20; i++) {
        const Ref<Request> request = Ask(Address("/port"));
        StoryOf(request);
        ports.insert(request->AnswerText());
    }
    EXPECT_LE(ports.size(), 6u); // over connections that were open
}

TEST_F(RequestTest, TheRuntimeHoldsWhatIsUnderWay)
{
    bool freed = false;
    listener->freed = &freed;
    listener->repeats = 1;
    // The test keeps no reference to the request. Transfers hold it while it is under way, and its
    // callbacks hold the listener. As repeats is 1, that has to last through a second round.
    Ask(Address("/text"))->Start();
    Weak<Listener> weak = listener;
    listener = nullptr;
    EXPECT_FALSE(freed);
    int told = 0;
    while (!Transfers::IsIdle()) {
        Transfers::Update();
        // The reference lasts for this if alone, so the test doesn't keep the listener alive
        // across the next Update.
        if (const Ref<Listener> heard = weak.Lock())
            told = int(heard->story.size());
    }
    EXPECT_GT(told, 0);
    EXPECT_TRUE(freed);
}

TEST_F(RequestTest, CancelledAndSilencedRequestsReportNothing)
{
    const Ref<Request> cancelled = Ask(Address("/text"));
    cancelled->on_status = {listener, &Listener::CancelIt};
    // Cancelling from inside a callback ends the story there: no progress, completion or error
    // follows.
    EXPECT_EQ(StoryOf(cancelled), "cancelled");

    const Ref<Request> silenced = Ask(Address("/text"));
    silenced->Start();
    EXPECT_THROW(silenced->Start(), Error);
    // The error callback stays, so a failure would still show up in the story.
    silenced->on_status = silenced->on_progress = silenced->on_complete = nullptr;
    listener->story.clear();
    Run();
    EXPECT_EQ(listener->story, "");

    // The answer to this one is still under way when Reset drops it.
    Ask(Address("/stall"))->Start();
    Transfers::Update();
    Transfers::Reset();
    EXPECT_TRUE(Transfers::IsIdle());
}

TEST_F(RequestTest, LocalFilesAnswerToo)
{
    const TemporaryFolder folder;
    Files::WriteText(folder / "ü b.txt", "local");
    // The part after the question mark must not be taken for a piece of the file name.
    const Ref<Request> request = Ask(Files::ToAddress(folder / "ü b.txt") + "?rand=0.5");
    // Local files have no HTTP status, so none is told.
    EXPECT_EQ(StoryOf(request), "progress, complete");
    EXPECT_EQ(request->AnswerText(), "local");
    EXPECT_EQ(StoryOf(Ask("file://" + folder.path + "/ü b.txt")), "progress, complete");
    EXPECT_EQ(StoryOf(Ask("file://" + folder.path + "/none")), "error");
}

TEST_F(RequestTest, AnUnknownCertificateIsRefused)
{
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_RSA_gen(2048), EVP_PKEY_free);
    const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
    // Valid from a minute ago for an hour, so the dates give no ground for refusal.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -60);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("127.0.0.1"),
                               -1, -1, 0);
    // Subject and issuer are the same and the certificate is signed with its own key: no known
    // authority vouches for it.
    X509_set_issuer_name(certificate.get(), name);
    X509_sign(certificate.get(), key.get(), EVP_sha256());

    httplib::SSLServer secure(certificate.get(), key.get());
    const int secure_port = secure.bind_to_any_port("127.0.0.1");
    std::thread thread([&] { secure.listen_after_bind(); });
    const Ref<Request> request = Ask("https://127.0.0.1:" + std::to_string(secure_port) + "/");
    // Refused before an answer could come, so there is no status.
    EXPECT_EQ(StoryOf(request), "error");
    EXPECT_EQ(request->GetFailure(), Request::Failure::SECURITY);
    secure.stop();
    thread.join();
}
