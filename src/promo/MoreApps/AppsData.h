#pragma once

namespace Velm::Quibbo::MoreApps
{

/// The hub's list of the maker's other games. It is never loaded.
class AppsData
{
public:
    static inline int new_app_day = 0;     // the weekday on which new games come, 0 is Sunday
    static inline int current_version = 0; // of the hub, and the newest one there is
    static inline int latest_version = 0;
};

} // namespace Velm::Quibbo::MoreApps
