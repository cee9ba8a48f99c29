/*
 * Loads the video library from the program's folder and gets the codec from its one exported
 * function.
 */
#include "runtime/video/VideoCodec.h"

#include "runtime/device/Device.h"
#include "runtime/files/Files.h"

#include <dlfcn.h>

namespace Runtime
{

const VideoCodec* VideoCodec::Load()
{
    // Initialised once even if several threads call. A null result is kept too, so a library
    // installed later is not found until a restart.
    static const VideoCodec* const codec = []() -> const VideoCodec* {
        void* library = dlopen(LibraryPath().c_str(), RTLD_LAZY | RTLD_LOCAL);
        void* entry = library ? dlsym(library, "GetVideoCodec") : nullptr;
        return entry ? reinterpret_cast<decltype(&GetVideoCodec)>(entry)() : nullptr;
    }();
    return codec;
}

std::string VideoCodec::LibraryPath()
{
    return Files::Join(Device::ProgramFolder(), "video_codec.so");
}

} // namespace Runtime
