#pragma once

#include <string>

namespace Velm
{

/// Asks a tracker's address once. Nobody waits for the answer, and what goes wrong is nobody's concern.
void SendHit(const std::string& url, const std::string& method = "GET");

} // namespace Velm
