#pragma once

#include "runtime/device/Device.h"
#include "runtime/display/Symbol.h"

namespace Velm
{

/// Loads the hub's own clips for the lifetime of this object.
struct Art
{
    Art()
    {
        using namespace Runtime;
        ClipLibrary::SetApplication(
            ClipLibrary::ReadOwn(Files::Read(Files::Join(Device::ProgramFolder(), "app/clips.pack"))));
    }
    ~Art() { Runtime::ClipLibrary::SetApplication(nullptr); }
};

} // namespace Velm
