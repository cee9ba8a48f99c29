#pragma once

#include "runtime/data/Xml.h"

#include <string>

namespace Velm
{

/// An XML document of the application folder. Absent, and an error in the log, when it can't be read.
Runtime::Xml ReadApplicationFile(const std::string& name);

} // namespace Velm
