#pragma once

#include <algorithm>
#include <cerrno>
#include <optional>
#include <string>
#include <string_view>
#include <sys/socket.h>
#include <vector>

/// The protocol between the hub and the process that shows a web page. They talk over a socket, which is that
/// process's file descriptor 3. A message is one line: a word, a space and the argument.
namespace Runtime::WebMessages
{

constexpr int DESCRIPTOR = 3;
constexpr size_t LONGEST_LINE = 64 << 10;

/// The process's second argument, after the window id, if it is to show a local page.
constexpr std::string_view LOCAL_PAGE = "local";

// Messages to the page. The process exits when the hub closes the socket.
constexpr std::string_view PLACE = "place";   // left, top, width and height in the hub's window, in pixels
constexpr std::string_view LOAD = "load";     // an address
constexpr std::string_view SCRIPT = "script"; // to run in a local page
// Messages from the page.
constexpr std::string_view LOCATION = "location"; // an address
constexpr std::string_view COMPLETE = "complete";

struct Message
{
    std::string word;
    std::string text;
};

inline bool IsFit(std::string_view line)
{
    return line.size() <= LONGEST_LINE &&
           std::none_of(line.begin(), line.end(), [](unsigned char c) { return c < ' '; });
}

/// Never blocks. Returns false if the line fails `IsFit`, or if the other side has closed or stopped reading.
inline bool Send(int socket, std::string_view word, std::string_view text = "")
{
    std::string line = std::string(word) + " " + std::string(text);
    if (!IsFit(line))
        return false;
    line += '\n';
    return send(socket, line.data(), line.size(), MSG_DONTWAIT | MSG_NOSIGNAL) == ssize_t(line.size());
}

class Reader
{
public:
    /// Returns the messages received so far, without blocking. Returns `nullopt` if the other side has closed
    /// the socket or sent an invalid line.
    std::optional<std::vector<Message>> Read(int socket)
    {
        char part[16 << 10];
        const ssize_t count = recv(socket, part, sizeof(part), MSG_DONTWAIT);
        if (count == 0 || (count < 0 && errno != EAGAIN && errno != EINTR))
            return {};
        rest.append(part, size_t(std::max<ssize_t>(count, 0)));

        std::vector<Message> messages;
        std::string_view unread = rest;
        for (size_t end; (end = unread.find('\n')) != unread.npos; unread.remove_prefix(end + 1)) {
            const std::string_view line = unread.substr(0, end);
            if (!IsFit(line))
                return {};
            const size_t blank = std::min(line.find(' '), end);
            messages.push_back(
                {std::string(line.substr(0, blank)), std::string(line.substr(std::min(blank + 1, end)))});
        }
        rest = std::string(unread);
        if (rest.size() > LONGEST_LINE)
            return {};
        return messages;
    }

private:
    std::string rest; // the start of a line that is not yet complete
};

} // namespace Runtime::WebMessages
