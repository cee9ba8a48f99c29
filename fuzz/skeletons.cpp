// Reads any text as a skeleton and as its texture atlas, and plays what comes out of it.

#include "runtime/skeleton/Armature.h"
#include "runtime/skeleton/Skeleton.h"

using namespace Runtime;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    // A static initialiser runs once, so the hook is set on the first input only.
    static const bool quiet = (SetLogHook([](std::string_view) {}), true);
    (void)quiet;
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    const auto sheet = Make<Picture>(64, 64, 0xFFFFCC00), paper = Make<Picture>(32, 32);
    // One text serves as both skeleton and atlas. Nothing is caught here, so any exception that
    // escapes counts as a finding.
    const auto skeleton = Make<Skeleton>(text, text, sheet);
    for (const ArmatureData& kind : skeleton->Armatures()) {
        const auto armature = skeleton->Build(kind.name);
        for (const std::string& name : armature->Player().Names()) {
            armature->Player().FadeIn(name, 0.1);
            // The steps end at 0.01, 0.11 and 3.11 seconds: within the fade of 0.1, just past it,
            // and long after.
            for (const double seconds : {0.01, 0.1, 3.0})
                armature->Advance(seconds);
        }
        armature->HitsShape(armature->Bounds().Centre());
        paper->Draw(*armature);
        for (const std::unique_ptr<Slot>& slot : armature->Slots())
            slot->SetDisplay(slot->Display());
        paper->Draw(*armature);
    }
    DisplayObject::FreeReleased();
    return 0;
}
