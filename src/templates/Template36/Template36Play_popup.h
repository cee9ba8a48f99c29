#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// Shown over a finished maze: go on, or play it again.
class Template36Play_popup : public Runtime::Clip
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template36.Template36Play_popup";

    /// It is hidden until `Show` is called.
    explicit Template36Play_popup(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    void Show();

    const Runtime::Ref<Button> next_btn;
    const Runtime::Ref<Button> restart_btn;
};

} // namespace Velm::Kivoro
