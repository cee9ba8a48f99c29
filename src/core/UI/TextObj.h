#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <string>

namespace Velm
{

/// A text in a clip of its own: a title, a price, or a field to type into with a hint that shows while it is
/// empty.
class TextObj : public Runtime::Clip
{
public:
    explicit TextObj(const Runtime::Symbol& art);

    void Show(const std::string& text = "");
    void SetCoinImage();

    const Runtime::Ref<Runtime::TextField> t_text; // of that name, or the first there is
    const Runtime::Ref<Runtime::TextField> t_hint; // optional
    Runtime::Ref<Runtime::DisplayObject> gui_coin; // optional

private:
    void OnFocusIn();
    void OnFocusOut();
};

} // namespace Velm
