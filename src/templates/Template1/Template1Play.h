#pragma once

#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The end screen of a branch: stars come out, and a button leads on.
class Template1Play : public TemplatePlay
{
public:
    explicit Template1Play(const Runtime::Symbol& art);

    void Update(double dt) override;

    const Runtime::Ref<PlayButton> btn_exit;
};

} // namespace Velm::Kivoro
