/*
 * Runs a web page in a child process and talks to it in lines over a socket pair. Commands go out
 * through `Send`, and `Listen` reads the answers once a frame and turns them into callbacks.
 * `socket` doubles as the running state: `Dispose` sets it to -1, after which the other methods do
 * nothing with the process. A failed send, a closed socket and an invalid message all end in
 * `GiveUp`.
 */
#include "runtime/web/WebProcess.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/loop/Application.h"
#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"

#include <cmath>
#include <csignal>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Runtime
{

namespace
{

constexpr double BETWEEN_WAYS_OUT = 3000; // milliseconds

/// Starts the program in its own process group, with only the socket and the standard streams open. Returns 0
/// on failure.
pid_t Start(std::string program, std::string window, WebView::Source source, int socket)
{
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The copy made here stays open in the new program, although the original closes on exec.
    posix_spawn_file_actions_adddup2(&files, socket, WebMessages::DESCRIPTOR);
    posix_spawn_file_actions_addclosefrom_np(&files, WebMessages::DESCRIPTOR + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // The group id defaults to the child's own process id, which is why `Dispose` can signal the
    // whole group with `-process`.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);

    std::string local(WebMessages::LOCAL_PAGE);
    // Without a local page the first null already ends the list after the window id.
    char* const arguments[] = {program.data(), window.data(),
                               source == WebView::Source::LOCAL_PAGE ? local.data() : nullptr, nullptr};
    pid_t process = 0;
    const bool started = posix_spawn(&process, program.c_str(), &files, &attributes, arguments, environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return started ? process : 0;
}

std::string Pixels(double value)
{
    return Numbers::ToText(Numbers::ToInt(std::round(value)));
}

} // namespace

WebProcess::WebProcess(const std::string& program, unsigned long window, Source source)
    : source(source)
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throw Error("there is no socket for " + program);
    process = Start(program, std::to_string(window), source, ends[1]);
    // The hub must not keep the child's end, or reading would never report that the child has
    // closed it.
    close(ends[1]);
    if (!process) {
        // The destructor doesn't run when the constructor throws, so this end has to be closed
        // here.
        close(ends[0]);
        throw Error(program + " cannot be started");
    }
    socket = ends[0];
    Application::Current()->on_frame.Add(this, &WebProcess::Listen);
}

WebProcess::~WebProcess()
{
    WebProcess::Dispose();
}

void WebProcess::SetViewPort(const Rect& area)
{
    // Rounds to whole pixels, halves away from zero: 10.5 becomes 11.
    Send(WebMessages::PLACE,
         Text::Join({Pixels(area.x), Pixels(area.y), Pixels(area.width), Pixels(area.height)}, " "));
}

void WebProcess::Load(const std::string& address)
{
    if (source == Source::LOCAL_PAGE)
        LoadLocal(address);
    else if (Text::IsWebAddress(address))
        Send(WebMessages::LOAD, Text::EncodeAddress(address));
    else
        Log("WebView: \"" + address + "\" is no http or https address");
}

void WebProcess::LoadLocal(const std::string& address)
{
    constexpr std::string_view SCRIPT_SCHEME = "javascript:";
    // The script is sent as it is. One with a line break or over the length limit can't be sent,
    // and `Send` then ends the page.
    if (address.starts_with(SCRIPT_SCHEME))
        Send(WebMessages::SCRIPT, address.substr(SCRIPT_SCHEME.size()));
    else if (address.starts_with("file:///"))
        Send(WebMessages::LOAD, Text::EncodeAddress(address));
    else
        Log("WebView: \"" + address + "\" is no local page");
}

void WebProcess::Dispose()
{
    if (!IsRunning())
        return;
    // Marks the view as ended first, so a second call returns above.
    close(std::exchange(socket, -1));
    kill(-process, SIGKILL); // it has nothing to save, and may be too busy to exit
    // The killed child must be waited for or it stays a zombie; a background thread does it, with
    // a copy of the id because this object may be gone.
    Background::Run([gone = process] { waitpid(gone, nullptr, 0); }, [] {});
}

void WebProcess::Send(std::string_view word, const std::string& text)
{
    // A full socket also counts as failure, since the call doesn't wait for the page to read.
    if (IsRunning() && !WebMessages::Send(socket, word, text))
        GiveUp();
}

void WebProcess::Listen(double /*dt*/)
{
    if (!IsRunning())
        return;
    const auto messages = reader.Read(socket);
    if (!messages)
        return GiveUp();
    for (const WebMessages::Message& message : *messages) {
        // A callback for an earlier message may have disposed of the view, and none may follow
        // that.
        if (!IsRunning())
            return;
        if (message.word == WebMessages::COMPLETE)
            on_complete();
        else if (message.word == WebMessages::LOCATION)
            TellLocation(message.text);
        else
            GiveUp();
    }
}

/// Non-web addresses are rate-limited: each may start a program, and a page can produce hundreds from one
/// tap.
void WebProcess::TellLocation(const std::string& address)
{
    if (source == Source::NETWORK && !Text::IsWebAddress(address)) {
        // After one is let through at 10000 ms, others are dropped until 13000. Dropped ones don't
        // extend the wait.
        if (Clock::Milliseconds() < next_way_out)
            return;
        next_way_out = Clock::Milliseconds() + BETWEEN_WAYS_OUT;
    }
    on_location(address);
}

void WebProcess::GiveUp()
{
    // No callback tells the owner; `IsRunning` turns false.
    Log("WebView: the page has ended");
    Dispose();
}

} // namespace Runtime
