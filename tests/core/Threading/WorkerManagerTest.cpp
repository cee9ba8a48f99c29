/*
 * Runs file loads through a worker and checks who is answered, how often, and what happens when a
 * server stays silent. The manager tests go through `AssignWorker` and then drive `Update` and the
 * application until an answer comes. The last test talks to a `FileLoadWorker` directly through
 * its inbound and outbound queues. `FileLoadWorker::TIMEOUT` is static, so a test that changes it
 * has to restore it for those that follow.
 */
#include "core/Threading/WorkerManager.h"

#include "Kept.h"
#include "core/Threading/FileLoadWorker.h"

#include "runtime/TestApplication.h"

#include <future>
#include <gtest/gtest.h>
#include <httplib.h>
#include <thread>

using namespace Runtime;
using namespace Velm;

namespace
{

class WorkerManagerTest : public testing::Test
{
protected:
    WorkerManagerTest()
    {
        WorkerManager::supported = true;
        WorkerManager::Init();
    }
    ~WorkerManagerTest() override
    {
        WorkerManager::Init();
        WorkerManager::supported = WorkerManager::initialized = false;
    }

    // `answers` counts successes and failures alike, so a second answer of either kind shows.
    struct Load : Object
    {
        void Loaded(const Bytes& bytes) { text.assign(bytes.begin(), bytes.end()), answers++; }
        void Failed(const std::string& error) { text = error, answers++; }
        std::string text;
        int answers = 0;
    };

    Ref<Load> Start(int id, const std::string& address, bool forced = false)
    {
        const auto load = Make<Load>();
        WorkerManager::AssignWorker(WorkerManager::WORKER_FILE_LOAD, id, address, {load, &Load::Loaded},
                                    {load, &Load::Failed}, forced);
        return load;
    }
    void WaitFor(const Ref<Load>& load)
    {
        // Ends after 10,000 rounds, at least 50 seconds, so that a lost answer fails the test
        // instead of hanging it.
        for (int i = 0; i < 10000 && !load->answers; i++) {
            WorkerManager::Update();
            test.Beat();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }

    TestApplication test;
};

/// Takes requests and answers none of them until it is let go.
struct SilentServer
{
    SilentServer()
    {
        // The future is shared because several requests may wait for it at once, each on its own
        // thread.
        server.Get("/", [ended = end.get_future().share()](const auto&, auto&) { ended.wait(); });
        address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/";
        serving = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running())
            std::this_thread::yield();
    }
    ~SilentServer()
    {
        // Has to come before the join, since the server cannot finish while its handlers still
        // wait.
        end.set_value();
        server.stop();
        serving.join();
    }

    std::promise<void> end;
    httplib::Server server;
    std::string address;
    std::thread serving;
};

} // namespace

TEST_F(WorkerManagerTest, LoadsManyFilesAndAnswersEachOnce)
{
    std::vector<Ref<Load>> loads;
    const auto path = [this](int i) { return test.folder + "/a file " + std::to_string(i); };
    for (int i = 0; i < 40; i++) {
        Files::WriteText(path(i), std::to_string(i));
        loads.push_back(Start(i, Files::ToAddress(path(i))));
    }
    // Ids 39 and 38 have already been asked for, so these two requests get no answer of their own,
    // whether the address differs or the request is forced.
    const auto again = Start(39, "file:///nowhere");
    const auto urgent = Start(38, Files::ToAddress(path(38)), true);
    const auto missing = Start(40, "file:///nowhere");
    for (size_t i = 0; i < loads.size(); i++) {
        WaitFor(loads[i]);
        EXPECT_EQ(loads[i]->text, std::to_string(i));
        EXPECT_EQ(loads[i]->answers, 1);
    }
    WaitFor(missing);
    EXPECT_EQ(missing->text.find("FileLoadWorker: ERROR - "), 0u) << missing->text;
    EXPECT_EQ(again->answers + urgent->answers, 0) << "the first who asked is told";
}

TEST_F(WorkerManagerTest, GivesUpOnAServerThatDoesNotAnswer)
{
    const SilentServer server;
    FileLoadWorker::TIMEOUT = 100;
    const auto load = Start(1, server.address);
    WaitFor(load);
    FileLoadWorker::TIMEOUT = 5000;
    EXPECT_EQ(load->text.find("FileLoadWorker: TIMEOUT - Timeout reached! "), 0u) << load->text;
}

TEST(FileLoadWorkerTest, RunsSixteenLoadsAtATime)
{
    using Job = FileLoadWorker::Job;
    const SilentServer server;
    const Kept timeout(FileLoadWorker::TIMEOUT);
    // Long enough that no load times out during the test and puts an answer in the queue that
    // `status` would take for its own.
    FileLoadWorker::TIMEOUT = 600'000;
    FileLoadWorker worker;
    const auto next = [&] {
        worker.outbound.Wait();
        return *worker.outbound.Receive();
    };
    const auto status = [&] {
        worker.inbound.Send({Job::STATUS_CHECK});
        const FileLoadWorker::Answer answer = next();
        return answer.status + " " + answer.text;
    };
    EXPECT_EQ(next().status, "STARTED");
    // The text is empty when idle, which leaves only the space that `status` puts in between.
    EXPECT_EQ(status(), "IDLE ");

    // One load more than can run at a time, so the seventeenth has to wait its turn.
    for (int id = 0; id < 17; id++)
        worker.inbound.Send({Job::LOAD, id, server.address});
    // The loads are not all under way at once, so the status is asked again until the count is
    // reached or 1,000 tries are used up.
    for (int i = 0; i < 1000 && status() != "LOADING 16 loaders."; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(status(), "LOADING 16 loaders.");
}
