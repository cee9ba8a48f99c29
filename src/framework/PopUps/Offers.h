#pragma once

#include <string>

/// Helpers for the pop-ups that offer something for coins or a video.
namespace Velm::Kivoro::Offers
{

void Track(const std::string& event); // sends an analytics event, except in debug mode
bool IsVideoShowing();
/// Returns true once after a video has been watched to its end.
bool TakeWatchedVideo();

} // namespace Velm::Kivoro::Offers
