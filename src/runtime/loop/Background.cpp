#include "Background.h"

#include "Clock.h"

#include <SDL_thread.h>
#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

namespace Runtime::Background
{

namespace
{

/// One pending piece of work. Its functions and their captures are created and destroyed on the main thread;
/// a background thread only calls `work`.
struct Task
{
    std::function<void()> work;
    std::function<void()> done;
    Ref<Object> keep;
    std::exception_ptr failure;
    bool finished = false;
};

class Pool
{
public:
    ~Pool()
    {
        {
            const std::lock_guard lock(mutex);
            waiting.clear();
            closing = true;
        }
        work_came.notify_all();
        for (std::thread& thread : threads)
            thread.join();
    }

    void Add(std::unique_ptr<Task> task)
    {
        Task& added = *tasks.emplace_back(std::move(task)); // first, so that no thread outlives its task
        if (added.finished)
            return;
        AddThread();
        if (threads.empty()) {
            Work(added);
            added.finished = true;
            return;
        }
        const std::lock_guard lock(mutex);
        waiting.push_back(&added);
        work_came.notify_one();
    }

    /// Removes and returns the finished tasks in the order in which they were started. Under the simulated
    /// clock no task overtakes an earlier one.
    std::vector<std::unique_ptr<Task>> TakeFinished()
    {
        const std::lock_guard lock(mutex);
        const auto is_under_way = [](const auto& task) { return !task->finished; };
        const auto end =
            Clock::IsSimulated() ? std::find_if(tasks.begin(), tasks.end(), is_under_way) : tasks.end();
        const auto rest = std::stable_partition(tasks.begin(), end, is_under_way);
        std::vector<std::unique_ptr<Task>> finished(std::make_move_iterator(rest),
                                                    std::make_move_iterator(end));
        tasks.erase(rest, end);
        return finished;
    }

    void Wait()
    {
        std::unique_lock lock(mutex);
        work_ended.wait(lock, [&] {
            return std::all_of(tasks.begin(), tasks.end(), [](const auto& task) { return task->finished; });
        });
    }

    /// Discards the work that no thread has started yet.
    void Drop()
    {
        {
            const std::lock_guard lock(mutex);
            for (Task* task : waiting)
                task->finished = true;
            waiting.clear();
        }
        Wait();
        tasks.clear();
    }

    bool IsEmpty() const { return tasks.empty(); }

private:
    static constexpr unsigned MOST_THREADS = 4;

    /// The system refuses a thread when it is short of memory. Then those that exist do the work; if there is
    /// none, the caller does it.
    void AddThread()
    {
        if (threads.size() >= std::clamp(std::thread::hardware_concurrency(), 1u, MOST_THREADS))
            return;
        try {
            threads.emplace_back(&Pool::Serve, this);
        } catch (const std::system_error&) {
        }
    }

    static void Work(Task& task)
    {
        try {
            task.work();
        } catch (...) {
            task.failure = std::current_exception();
        }
    }

    void Serve()
    {
        std::unique_lock lock(mutex);
        for (;;) {
            work_came.wait(lock, [&] { return closing || !waiting.empty(); });
            if (closing)
                break;
            Task* task = waiting.front();
            waiting.pop_front();
            lock.unlock();
            Work(*task);
            lock.lock();
            task->finished = true;
            work_ended.notify_all();
        }
        SDL_TLSCleanup(); // SDL keeps the text of its last error for each thread
    }

    std::vector<std::unique_ptr<Task>> tasks; // only for the main thread, except `finished`
    std::mutex mutex;
    std::condition_variable work_came, work_ended;
    std::deque<Task*> waiting;
    std::vector<std::thread> threads;
    bool closing = false;
};

std::atomic<bool> is_ending = false;

Pool& GetPool()
{
    static Pool pool;
    return pool;
}

} // namespace

void Run(std::function<void()> work, std::function<void()> done, const Ref<Object>& keep)
{
    GetPool().Add(std::make_unique<Task>(Task{std::move(work), std::move(done), keep, nullptr, false}));
}

void Later(std::function<void()> done, const Ref<Object>& keep)
{
    GetPool().Add(std::make_unique<Task>(Task{nullptr, std::move(done), keep, nullptr, true}));
}

void Update()
{
    for (std::unique_ptr<Task>& task : GetPool().TakeFinished()) {
        if (task->failure)
            Guarded([&] { std::rethrow_exception(task->failure); });
        Guarded(task->done);
        task = nullptr; // releases its object before the next callback runs
    }
}

bool IsIdle()
{
    return GetPool().IsEmpty();
}

void WaitUntilIdle()
{
    GetPool().Wait();
}

void Reset()
{
    is_ending = true;
    GetPool().Drop();
    is_ending = false;
}

bool IsEnding()
{
    return is_ending;
}

} // namespace Runtime::Background
