#pragma once

#include <string>

namespace Velm
{

/// Sends one request to a tracker. The response and any error are ignored.
void SendHit(const std::string& url, const std::string& method = "GET");

} // namespace Velm
