#pragma once

#include "core/Threading/MessageChannel.h"

#include "runtime/files/Files.h"

#include <deque>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace Velm
{

/// Loads URLs on its own thread, at most 16 at a time. Jobs and answers pass through its two channels.
class FileLoadWorker
{
public:
    static constexpr const char* HEADER = "FileLoadWorker";
    static constexpr int MAX_LOADERS = 16;
    static inline int TIMEOUT = 5000; // milliseconds per load

    struct Job
    {
        enum Kind
        {
            LOAD,
            STATUS_CHECK, // answered with "IDLE" or "LOADING"
            END           // ends the thread
        };
        Kind kind = LOAD;
        int id = 0;
        std::string url = {};
        bool forced = false; // goes ahead of all other jobs
    };
    struct Answer
    {
        std::string status;
        int id = 0;
        Runtime::Bytes bytes;
        std::string text; // the error, or the number of running loads
    };
    static constexpr const char* STAT_STARTED = "STARTED";
    static constexpr const char* STAT_IDLE = "IDLE";
    static constexpr const char* STAT_LOADING = "LOADING";
    static constexpr const char* STAT_COMPLETED = "LOAD_COMPLETED";
    static constexpr const char* STAT_TIMEOUT = "TIMEOUT";
    static constexpr const char* STAT_ERROR = "ERROR";

    FileLoadWorker();
    ~FileLoadWorker();

    MessageChannel<Job> inbound;
    MessageChannel<Answer> outbound;

private:
    class Loader;

    void Run();
    void Assign(const Job& job);
    void TellStatus();
    void StartLoaders();
    void EndLoaders();

    void* network = nullptr;                      // the loads under way
    std::vector<std::unique_ptr<Loader>> loaders; // at most 16
    std::deque<Job> waiting;
    std::thread thread;
};

} // namespace Velm
