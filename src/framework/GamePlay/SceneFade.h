#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The curtain shown at each change of scene. Its clip covers the screen from "anim_in" to "in", where it
/// stops, and uncovers it from "anim_out" to the next label.
class SceneFade : public Runtime::Clip
{
public:
    using Clip::Clip;

    void Cover() { Run("anim_in"); }
    void Uncover() { Run("anim_out"); }
    bool IsCovering() const { return CurrentLabel() == "in"; } // completely
    bool IsUncovering() const { return CurrentLabel() == "anim_out"; }
    /// Returns true if nothing shows through, which is still so in the first frame of uncovering.
    bool IsOpaque() const { return IsVisible() && (IsCovering() || FrameLabel() == "anim_out"); }

private:
    void Run(const std::string& label)
    {
        GoToAndPlay(label);
        SetVisible(true);
    }
};

} // namespace Velm::Kivoro
