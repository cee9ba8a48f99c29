/*
 * Runs many downloads on one thread with libcurl's multi interface. Jobs arrive through `inbound`,
 * wait in a queue, become a `Loader` when one of the slots is free, and end as an answer in
 * `outbound`. `Run` repeats these steps in a loop, and the queue and the loaders belong to its
 * thread until the destructor has joined it.
 */
#include "core/Threading/FileLoadWorker.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <chrono>
#include <curl/curl.h>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr int FRAME = 16; // milliseconds
constexpr curl_off_t LARGEST_FILE = 512 << 20;

// The steady clock doesn't jump when the device's time is changed, so timeouts stay correct.
int64_t Now() // milliseconds
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

} // namespace

/// One load under way.
class FileLoadWorker::Loader
{
public:
    Loader(CURLM* network, const Job& job)
        : id(job.id)
        , network(network)
        , request(curl_easy_init())
    {
        curl_easy_setopt(request, CURLOPT_URL, Text::EncodeAddress(job.url).c_str());
        curl_easy_setopt(request, CURLOPT_PROTOCOLS_STR, "http,https,file");
        // A web address can't redirect to a local file, though a job may name one directly.
        curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
        // Makes an HTTP status of 400 or above an error, so that an error page isn't delivered as
        // the file.
        curl_easy_setopt(request, CURLOPT_FAILONERROR, 1L);
        curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(request, CURLOPT_MAXFILESIZE_LARGE, LARGEST_FILE);
        // `EndLoaders` gets from a finished request back to its loader through this pointer. The
        // loader must not move in memory, hence the `unique_ptr` in the list.
        curl_easy_setopt(request, CURLOPT_PRIVATE, this);
        curl_easy_setopt(request, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, &Take);
        curl_multi_add_handle(network, request);
    }
    ~Loader()
    {
        curl_multi_remove_handle(network, request);
        curl_easy_cleanup(request);
    }

    const int id;
    // The time limit counts from here, so time spent in the queue isn't included.
    const int64_t start_time = Now();
    Bytes bytes;
    bool has_ended = false;
    CURLcode result = CURLE_OK;

private:
    static size_t Take(const char* from, size_t size, size_t count, Loader* loader)
    {
        // Covers servers that don't announce a size in advance. The error code aborts the
        // transfer, which then ends as `STAT_ERROR`.
        if (loader->bytes.size() + size * count > size_t(LARGEST_FILE))
            return CURL_WRITEFUNC_ERROR;
        loader->bytes.insert(loader->bytes.end(), from, from + size * count);
        return size * count;
    }

    CURLM* network;
    CURL* request;
};

FileLoadWorker::FileLoadWorker()
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    network = curl_multi_init();
    // Started last, because `Run` uses `network` at once.
    thread = std::thread(&FileLoadWorker::Run, this);
}

FileLoadWorker::~FileLoadWorker()
{
    inbound.Send({Job::END});
    thread.join();
    // Loaders detach from `network` in their destructor, so they go after the thread has stopped
    // and before the cleanup below. Loads cut off here get no answer.
    loaders.clear();
    curl_multi_cleanup(network);
    curl_global_cleanup();
}

void FileLoadWorker::Run()
{
    outbound.Send({STAT_STARTED, 0, {}, ""});
    for (;;) {
        // Sleeps only when there is nothing to do. Otherwise the poll at the end of the loop waits
        // at most 16 ms, so new jobs are soon noticed.
        if (loaders.empty() && waiting.empty())
            inbound.Wait();
        while (const std::optional<Job> job = inbound.Receive()) {
            if (job->kind == Job::END)
                return;
            if (job->kind == Job::STATUS_CHECK)
                TellStatus();
            else
                Assign(*job);
        }
        StartLoaders();
        int running = 0;
        curl_multi_perform(network, &running);
        EndLoaders();
        curl_multi_poll(network, nullptr, 0, FRAME, nullptr);
    }
}

void FileLoadWorker::Assign(const Job& job)
{
    if (!job.forced) {
        waiting.push_back(job);
        return;
    }
    // With 4, 7 and 9 waiting, a forced 9 gives 9, 4, 7. If 9 is already loading, it isn't started
    // twice.
    std::erase_if(waiting, [&](const Job& other) { return other.id == job.id; });
    if (std::none_of(loaders.begin(), loaders.end(),
                     [&](const auto& loader) { return loader->id == job.id; }))
        waiting.push_front(job);
}

void FileLoadWorker::TellStatus()
{
    // Counts running loads; jobs still in the queue are left out.
    if (loaders.empty())
        outbound.Send({STAT_IDLE, 0, {}, ""});
    else
        outbound.Send({STAT_LOADING, 0, {}, std::to_string(loaders.size()) + " loaders."});
}

void FileLoadWorker::StartLoaders()
{
    while (!waiting.empty() && loaders.size() < MAX_LOADERS) {
        loaders.push_back(std::make_unique<Loader>(network, waiting.front()));
        waiting.pop_front();
    }
}

void FileLoadWorker::EndLoaders()
{
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(network, &left)) {
        Loader* loader = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &loader);
        // The result is copied into the loader first, because libcurl's message becomes invalid
        // once the request is removed.
        loader->has_ended = true;
        loader->result = message->data.result;
    }
    const int64_t now = Now();
    // The end is tested before the time, so a load that finishes late still counts as completed.
    // One started at 1000 ms times out from 6000 ms on, and erasing its loader cancels the
    // transfer.
    std::erase_if(loaders, [&](const std::unique_ptr<Loader>& loader) {
        if (loader->has_ended && loader->result == CURLE_OK)
            outbound.Send({STAT_COMPLETED, loader->id, std::move(loader->bytes), ""});
        else if (loader->has_ended)
            outbound.Send({STAT_ERROR, loader->id, {}, curl_easy_strerror(loader->result)});
        else if (now - loader->start_time >= TIMEOUT)
            outbound.Send(
                {STAT_TIMEOUT,
                 loader->id,
                 {},
                 "Timeout reached! " + std::to_string(now) + ", " + std::to_string(loader->start_time)});
        else
            return false;
        return true;
    });
}

} // namespace Velm
