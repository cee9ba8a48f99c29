#pragma once

#include <string>

namespace Velm::Quibbo::MoreApps
{

/// Tells the list's tracker which variant of an icon or a banner was seen or tapped, so that variants can be
/// compared. Nothing is sent until the list has named an http or https address.
class StatsTracker
{
public:
    static constexpr const char* TYPE_ICON = "i";
    static constexpr const char* TYPE_BANNER = "b";

    static void TrackPromoItemView(int target_id, int data_id, const std::string& type);
    static void TrackPromoItemClick(int target_id, int data_id, const std::string& type);

    static inline std::string tracker_url;
    static inline std::string platform;
};

} // namespace Velm::Quibbo::MoreApps
