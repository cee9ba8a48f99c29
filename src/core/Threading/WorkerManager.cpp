/*
 * Hands file loads to one background worker and brings its answers back to the callers' callbacks.
 * AssignWorker records the callbacks under the job's id, then sends the job, or queues it until
 * the worker reports that it has started. TakeAnswers runs on the frame signal, finds the entry by
 * id and calls one of its two callbacks. Update empties the queue. Init must succeed first,
 * because jobs are refused until then.
 */
#include "core/Threading/WorkerManager.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Threading/FileLoadWorker.h"

#include "runtime/loop/Application.h"

#include <algorithm>

namespace Velm
{

using namespace Runtime;

namespace
{

/// A job that the worker has not answered yet.
struct WorkerData
{
    int id = 0;
    Callback<const Bytes&> completed;
    Callback<const std::string&> failed;
    Ref<Object> completed_owner, failed_owner; // kept alive until the answer
};

std::vector<WorkerData> worker_data_list;
std::unique_ptr<FileLoadWorker> worker; // started by the first job
bool is_started = false;
std::deque<FileLoadWorker::Job> message_queue; // until the worker has started

void Warn(const std::string& message)
{
    ErrorLog::Trace(message, ErrorLog::WARNING);
}

// Returns end() for an unknown id. The iterator is valid only until the list changes.
std::vector<WorkerData>::iterator FindData(int id)
{
    return std::find_if(worker_data_list.begin(), worker_data_list.end(),
                        [id](const WorkerData& data) { return data.id == id; });
}

void TakeAnswer(const FileLoadWorker::Answer& answer)
{
    // This status reports on the worker itself, not on a job, so it is handled before the lookup
    // by id.
    if (answer.status == FileLoadWorker::STAT_STARTED) {
        Log("FileLoadWorker: Initialized successfuly!");
        is_started = true;
        return;
    }
    const std::string header = FileLoadWorker::HEADER;
    const auto found = FindData(answer.id);
    if (found == worker_data_list.end()) {
        Warn("WorkerManager:  WorkerData {type=" + header + ", id=" + std::to_string(answer.id) +
             "} is not assigned!");
        return;
    }
    // The entry is copied and erased before its callback runs. The callback may assign new jobs,
    // which can move the list's elements, or use the same id again.
    const WorkerData data = *found;
    worker_data_list.erase(found);
    if (answer.status == FileLoadWorker::STAT_COMPLETED)
        data.completed(answer.bytes);
    else
        data.failed(header + ": " + answer.status + " - " + answer.text);
}

void TakeAnswers(double)
{
    // The worker is tested on each pass: it is null before the first job, and again if a callback
    // calls Init.
    while (const auto answer = worker ? worker->outbound.Receive() : std::nullopt)
        Guarded([&] { TakeAnswer(*answer); });
}

} // namespace

void WorkerManager::Init()
{
    if (!supported) {
        Warn("WorkerManager: workers are not supported on this platform!");
        return;
    }
    worker = nullptr;
    is_started = false;
    worker_data_list.clear();
    message_queue.clear();
    Application::Current()->on_frame.Add(&TakeAnswers);
    initialized = true;
}

void WorkerManager::AssignWorker(const std::string& type, int id, const std::string& data,
                                 const Callback<const Bytes&>& completed,
                                 const Callback<const std::string&>& failed, bool forced)
{
    if (!initialized) {
        Warn("WorkerManager: not initialized!");
        return;
    }
    if (type != WORKER_FILE_LOAD) {
        Warn("WorkerManager.AssignWorker: worker url not found for - " + type);
        return;
    }
    try {
        if (!worker) {
            Log("FileLoadWorker: Initializing...");
            worker = std::make_unique<FileLoadWorker>();
        }
    } catch (const std::exception& error) { // no thread could be created
        // Nothing has been recorded for this job yet, so the caller hears of the failure here and
        // no entry stays behind.
        Config::workers_enabled = false;
        failed(std::string("WorkerManager.AssignWorker: ") + error.what());
        return;
    }
    const bool is_pending = FindData(id) != worker_data_list.end();
    if (is_pending && !forced)
        return;
    // A forced repeat is sent again under the same id but adds no second entry, so the callbacks
    // given first receive the answer.
    if (!is_pending)
        worker_data_list.push_back({id, completed, failed, completed.Owner(), failed.Owner()});
    const FileLoadWorker::Job job = {FileLoadWorker::Job::LOAD, id, data, forced};
    if (is_started)
        worker->inbound.Send(job);
    else
        message_queue.push_back(job);
}

void WorkerManager::Update()
{
    if (!is_started || message_queue.empty())
        return;
    // One job goes out per call, so three queued jobs need three calls. A job assigned meanwhile
    // is sent directly and can overtake them.
    worker->inbound.Send(message_queue.front());
    message_queue.pop_front();
}

} // namespace Velm
