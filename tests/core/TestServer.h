#pragma once

#include <cstdlib>
#include <httplib.h>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

struct TestAnswer
{
    static constexpr int BREAKS_OFF = 0; // closes the connection in the middle of the response
    static constexpr int STALLS = -1;    // hangs in the middle of the response
    int status = 200;
    std::string body = "";
    size_t claimed_size = 0; // a false size to announce for the body
    std::string type = "text/plain";
};

/// A real server on the loopback address. It sends its answers in order, repeats the last one, and records
/// the requests.
struct TestServer
{
    explicit TestServer(std::vector<TestAnswer> answers = {TestAnswer()})
        : answers(std::move(answers))
    {
        setenv("no_proxy", "*", 1);
        server.set_keep_alive_max_count(1); // else it would take seconds to stop
        // Hide the content type to keep bodies raw. Otherwise the library parses forms and rejects ours.
        server.set_pre_routing_handler([](const httplib::Request& request, httplib::Response&) {
            httplib::Headers& headers = const_cast<httplib::Request&>(request).headers;
            if (auto type = headers.extract("Content-Type")) {
                type.key() = "Form";
                headers.insert(std::move(type));
            }
            return httplib::Server::HandlerResponse::Unhandled;
        });
        const auto handler = [this](const httplib::Request& request, httplib::Response& response) {
            Serve(request, response);
        };
        server.Get(".*", handler);
        server.Post(".*", handler);
        address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/";
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running())
            std::this_thread::yield();
    }
    TestServer(const TestServer&) = delete;
    ~TestServer()
    {
        server.stop();
        thread.join();
    }

    std::vector<httplib::Request> Requests()
    {
        const std::lock_guard lock(mutex);
        return requests;
    }
    size_t Count() { return Requests().size(); }

    std::string address; // ends in "/"

private:
    void Serve(const httplib::Request& request, httplib::Response& response)
    {
        const std::lock_guard lock(mutex);
        const TestAnswer& answer = answers[std::min(requests.size(), answers.size() - 1)];
        requests.push_back(request);
        if (answer.status <= 0) {
            const bool stalls = answer.status == TestAnswer::STALLS;
            response.set_content_provider(100, "text/plain", [stalls](size_t, size_t, httplib::DataSink&) {
                std::this_thread::sleep_for(std::chrono::milliseconds(stalls ? 10 : 0));
                return stalls;
            });
            return;
        }
        response.status = answer.status;
        if (answer.claimed_size) {
            const std::string sent = answer.body.substr(0, answer.claimed_size);
            response.set_content_provider(answer.claimed_size, "text/plain",
                                          [sent](size_t offset, size_t, httplib::DataSink& sink) {
                                              return offset == 0 && sink.write(sent.data(), sent.size());
                                          });
            return;
        }
        response.set_content(answer.body, answer.type);
    }

    std::vector<TestAnswer> answers;
    std::vector<httplib::Request> requests;
    std::mutex mutex;
    httplib::Server server;
    std::thread thread;
};
