#pragma once

#include <string>

namespace Velm::Quibbo
{

/// Times a download for analytics, and warns the player once when it makes no progress.
class DownloadWatch
{
public:
    /// Events are named `event_prefix` and an outcome. `log_name` begins the log line of a stall.
    DownloadWatch(std::string event_prefix, std::string log_name);

    void Start(const std::string& description); // of what is being downloaded
    void Update(double percent, double dt);
    void Track(const std::string& outcome) const; // sends the event with the seconds so far

private:
    const std::string event_prefix;
    const std::string log_name;
    std::string description;
    double download_started_time = 0; // milliseconds
    double current_progress = 0;
    double progress_time = 0; // seconds without a change
    bool has_warned = false;
};

} // namespace Velm::Quibbo
