#pragma once

#include <string>

namespace Velm
{

/// The batched event tracker. It is off: it has no server and no ids, and collects nothing.
class StatsTrackerV2
{
public:
    static constexpr const char* TRACKER_VERSION = "8";

    /// What each of its messages begins with.
    static std::string GetMessagePrefix();

    static inline std::string user_id;
    static inline std::string session_id;
    static inline std::string rand_str; // the number of its server
};

} // namespace Velm
