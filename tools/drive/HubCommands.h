#pragma once

#include "drive/Script.h"

namespace Drive
{

/// Returns the commands that need the hub on the stage: "open", "close" and "measure".
Commands HubCommands();

} // namespace Drive
