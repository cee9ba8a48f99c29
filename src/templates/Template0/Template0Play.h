#pragma once

#include "ads/Networks/KidozPanelWatch.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The start screen of a branch. A branch opens on the scene after it; the player sees it on the way back.
class Template0Play : public TemplatePlay
{
public:
    explicit Template0Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void Update(double dt) override;

    const Runtime::Ref<PlayButton> btn_start;
    const Runtime::Ref<PlayButton> btn_about;
    const Runtime::Ref<PlayButton> btn_rate_us;

private:
    void ReadButtons();

    KidozPanelWatch kidoz_panel;
};

} // namespace Velm::Kivoro
