#pragma once

#include <string>

/// What the pop-ups share that offer something for coins or a video.
namespace Velm::Kivoro::Offers
{

void Track(const std::string& event); // not while debugging
bool IsVideoShowing();
bool TakeWatchedVideo(); // true once for a video that is over and was watched to its end

} // namespace Velm::Kivoro::Offers
