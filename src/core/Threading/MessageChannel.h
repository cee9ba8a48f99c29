#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>

namespace Velm
{

/// A one-way queue between two threads. Messages are plain data and are moved, not shared.
template <class Message>
class MessageChannel
{
public:
    void Send(Message message)
    {
        {
            const std::lock_guard lock(mutex);
            messages.push_back(std::move(message));
        }
        came.notify_one();
    }

    std::optional<Message> Receive() // returns nullopt if the queue is empty
    {
        const std::lock_guard lock(mutex);
        if (messages.empty())
            return {};
        std::optional<Message> first = std::move(messages.front());
        messages.pop_front();
        return first;
    }

    void Wait()
    {
        std::unique_lock lock(mutex);
        came.wait(lock, [this] { return !messages.empty(); });
    }

private:
    std::mutex mutex;
    std::condition_variable came;
    std::deque<Message> messages;
};

} // namespace Velm
