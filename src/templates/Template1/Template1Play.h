#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The end screen of a branch. It shows stars and a button to continue.
class Template1Play : public TemplatePlay
{
public:
    explicit Template1Play(const Runtime::Symbol& art);

    void Update(double dt) override;

    const Runtime::Ref<PlayButton> btn_exit;
};

} // namespace Velm::Kivoro
