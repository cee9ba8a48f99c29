#pragma once

#include <string>

namespace Velm::DebugCommands
{

/// Runs the first command whose name begins the line. The rest of the line is its parameter.
void Run(const std::string& line);

} // namespace Velm::DebugCommands
