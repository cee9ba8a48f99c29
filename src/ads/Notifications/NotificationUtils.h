#pragma once

#include <string>

namespace Velm::Kivoro
{

/// Maps the keywords of notifications to the ids under which the device keeps them, and back.
class NotificationUtils
{
public:
    static constexpr const char* KEYWORD_NOT_DEFINED = "not_defined";
    static constexpr const char* KEYWORD_INACTIVE_24 = "inactive_24_hours";
    static constexpr const char* KEYWORD_APP_UPDATE = "app_update";       // a day after the player left
    static constexpr const char* KEYWORD_QUIBBO_WEEKLY = "quibbo_weekly"; // when new games come

    static int GetIdByKeyword(const std::string& keyword); // 0 for an unknown one
    static std::string GetKeywordByID(int id);             // "" for an unknown one
};

} // namespace Velm::Kivoro
