#pragma once

#include "drive/Script.h"

namespace Drive
{

/// Returns the commands that work whatever is on the stage: time, fingers, keys, pictures and checks.
Commands BasicCommands();

} // namespace Drive
