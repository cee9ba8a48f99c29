#pragma once

namespace Velm::Kivoro
{

/// Whether items of the dress-up and decorating games may be locked behind a rewarded video. While it is
/// false, their setting "lock_with_video" locks nothing. The hub never turns it on.
inline bool item_video_locks = false;

} // namespace Velm::Kivoro
