#pragma once

#include <string>

namespace Velm::DebugCommands
{

/// Runs the first command with which a line of the debug console begins; the rest is its parameter.
void Run(const std::string& line);

} // namespace Velm::DebugCommands
