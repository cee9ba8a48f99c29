#pragma once

namespace Velm::Kivoro
{

/// Whether items of the dress-up and decorating games may be locked behind a rewarded video. While it is
/// false, their setting "lock_with_video" locks nothing.
constexpr bool ITEM_VIDEO_LOCKS = false;

} // namespace Velm::Kivoro
