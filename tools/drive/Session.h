#pragma once

#include "drive/Figures.h"

#include <deque>
#include <functional>
#include <string>

namespace Drive
{

/// The application that a script drives, from its start to its end or its restart. Commands let time pass
/// through this class, so that every beat is counted in the figures.
class Session
{
public:
    static constexpr double BEAT = 1.0 / 60;

    /// Makes an application with an empty stage.
    Session(const Runtime::ApplicationSettings& settings, const std::string& out);
    ~Session();

    /// Throws if the application has closed itself or the program was interrupted.
    void Beat(double seconds = BEAT);
    void Pass(double seconds);
    /// Runs beats until the condition is true. Returns false if it is still false after that many seconds.
    bool Await(const std::function<bool()>& condition, double seconds);
    /// Advances the date. Timers, sounds and the time since the start are not affected.
    static void SkipDate(double seconds);

    /// A command that acts like a user calls this first, so that "until" sees only what the action causes.
    void ForgetLog() { unread_log.clear(); }
    /// Reads the unread lines of the log, and returns true as soon as one contains the text.
    bool ReadLogUpTo(const std::string& text);

    Runtime::Ref<Runtime::Application> application;
    const std::string out; // the folder for pictures and trees
    bool draws_all = false;
    /// Beats from one drawing to the next, unless all are drawn. Drawing takes most of the time.
    size_t drawing_period = 6;
    Figures figures;
    int errors = 0; // lines of the log that report one

private:
    std::deque<std::string> unread_log;
};

} // namespace Drive
