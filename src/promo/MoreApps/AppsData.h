#pragma once

namespace Velm::Quibbo::MoreApps
{

/// The hub's list of the maker's other games. It is never loaded.
class AppsData
{
public:
    static inline int new_app_day = 0; // the weekday on which new games come, 0 is Sunday
};

} // namespace Velm::Quibbo::MoreApps
