/*
 * Translates between a notification's keyword and its number through one table, in which the
 * position of a keyword is its id.
 */
#include "ads/Notifications/NotificationUtils.h"

#include <algorithm>
#include <array>

namespace Velm::Kivoro
{

namespace
{

// Reordering the entries changes the ids, so a new keyword belongs at the end.
constexpr std::array<const char*, 4> KEYWORDS = {
    NotificationUtils::KEYWORD_NOT_DEFINED, NotificationUtils::KEYWORD_INACTIVE_24,
    NotificationUtils::KEYWORD_APP_UPDATE, NotificationUtils::KEYWORD_QUIBBO_WEEKLY}; // by their ids

} // namespace

int NotificationUtils::GetIdByKeyword(const std::string& keyword)
{
    const auto found = std::find(KEYWORDS.begin(), KEYWORDS.end(), keyword);
    return found == KEYWORDS.end() ? 0 : int(found - KEYWORDS.begin());
}

std::string NotificationUtils::GetKeywordByID(int id)
{
    return id >= 0 && id < int(KEYWORDS.size()) ? KEYWORDS[size_t(id)] : "";
}

} // namespace Velm::Kivoro
