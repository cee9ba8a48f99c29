#pragma once

#include "framework/BranchMap/Template25PlayButton.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// What the game window needs to know of a branch's map: it gives the home button its look, and loads the
/// scenes behind the links in advance.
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
