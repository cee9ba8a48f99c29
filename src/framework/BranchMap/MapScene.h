#pragma once

#include "framework/BranchMap/Template25PlayButton.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The base class of a branch's map scene, with what the game window needs from it. The window copies the
/// look of its home button, and preloads the scenes that its links lead to.
class MapScene : public TemplatePlay
{
public:
    explicit MapScene(const Runtime::Symbol& art)
        : TemplatePlay(art)
        , btn_home(RequiredChild<PlayButton>("btn_home"))
    {
    }

    const Runtime::Ref<PlayButton> btn_home;
    std::vector<Runtime::Ref<Template25PlayButton>> links;
};

} // namespace Velm::Kivoro
