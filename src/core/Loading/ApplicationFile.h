#pragma once

#include "runtime/data/Xml.h"

#include <string>

namespace Velm
{

/// Reads an XML file from the application folder. On failure it logs an error and returns an absent `Xml`.
Runtime::Xml ReadApplicationFile(const std::string& name);

} // namespace Velm
