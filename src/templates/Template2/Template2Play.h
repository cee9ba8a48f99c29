#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The about screen of a branch, behind a button of its start screen.
class Template2Play : public TemplatePlay
{
public:
    explicit Template2Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void Update(double dt) override;

    const Runtime::Ref<PlayButton> btn_back;
};

} // namespace Velm::Kivoro
