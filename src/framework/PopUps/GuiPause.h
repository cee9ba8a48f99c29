#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// Covers the game while it is paused.
class GuiPause : public Runtime::Clip
{
public:
    explicit GuiPause(const Runtime::Symbol& art);

    void Show();
    void Hide();

    const Runtime::Ref<Button> btn_continue;
};

} // namespace Velm::Kivoro
