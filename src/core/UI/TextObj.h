#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <string>

namespace Velm
{

/// A clip that wraps a text field: a title, a price, or an input field with a hint that shows while it is
/// empty.
class TextObj : public Runtime::Clip
{
public:
    explicit TextObj(const Runtime::Symbol& art);

    void Show(const std::string& text = "");
    void SetCoinImage();

    const Runtime::Ref<Runtime::TextField> t_text; // the child "t_text", or else the first text field
    const Runtime::Ref<Runtime::TextField> t_hint; // may be null
    Runtime::Ref<Runtime::DisplayObject> gui_coin; // may be null

private:
    void OnFocusIn();
    void OnFocusOut();
};

} // namespace Velm
