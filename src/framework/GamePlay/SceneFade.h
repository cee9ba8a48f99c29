#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The curtain over every change of scene. Its art covers the screen from "anim_in" to "in", where it holds,
/// and uncovers it from "anim_out" to its next label.
class SceneFade : public Runtime::Clip
{
public:
    using Clip::Clip;

    void Cover() { Run("anim_in"); }
    void Uncover() { Run("anim_out"); }
    bool IsCovering() const { return CurrentLabel() == "in"; } // wholly
    bool IsUncovering() const { return CurrentLabel() == "anim_out"; }

private:
    void Run(const std::string& label)
    {
        GoToAndPlay(label);
        SetVisible(true);
    }
};

} // namespace Velm::Kivoro
