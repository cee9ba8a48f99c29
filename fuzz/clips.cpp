// Reads any bytes as a branch's clip, plays what comes out of it, and draws it.

#include "runtime/display/Clip.h"
#include "runtime/picture/Picture.h"

using namespace Runtime;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const bool quiet = (SetLogHook([](std::string_view) {}), true);
    (void)quiet;
    try {
        const auto library = ClipLibrary::Read(Bytes(data, data + size));
        const auto clip = library->Root().New();
        for (int beat = 0; beat < 20; beat++)
            Clip::AdvanceAll();
        clip->GoToAndPlay(clip->TotalFrames());
        Clip::AdvanceAll();
        Make<Picture>(64, 64)->Draw(*clip);
    } catch (const Error&) {
        // What the caller catches.
    }
    DisplayObject::FreeReleased();
    return 0;
}
