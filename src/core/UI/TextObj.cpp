/*
 * Binds a clip to a text field and an optional hint among its children; setting the text or moving
 * the focus then decides whether the hint shows.
 */
#include "core/UI/TextObj.h"

namespace Velm
{

using namespace Runtime;

namespace
{

const ClipClass<TextObj> REGISTERED("Velm.TextObj");

Ref<TextField> FindText(const Container& clip)
{
    if (auto named = clip.Child<TextField>("t_text"))
        return named;
    for (const Ref<DisplayObject>& child : clip.Children())
        if (auto text = child.As<TextField>())
            return text;
    return nullptr;
}

} // namespace

TextObj::TextObj(const Symbol& art)
    : Clip(art)
    , t_text(FindText(*this))
    , t_hint(Child<TextField>("t_hint"))
    , gui_coin(Child("gui_coin"))
{
    // The focus handlers use these fields without testing them, so they are attached only when
    // both exist.
    if (!t_text || !t_hint)
        return;
    t_text->on_focus_in.Add(this, &TextObj::OnFocusIn);
    t_text->on_focus_out.Add(this, &TextObj::OnFocusOut);
}

void TextObj::Show(const std::string& text)
{
    t_text->SetText(text);
    if (t_hint)
        t_hint->SetVisible(text.empty());
}

void TextObj::SetCoinImage()
{
    if (gui_coin)
        gui_coin = Symbol::Named("Velm.Coin").New();
}

void TextObj::OnFocusIn()
{
    t_hint->SetVisible(false);
}

void TextObj::OnFocusOut()
{
    if (t_text->Text().empty())
        t_hint->SetVisible(true);
}

} // namespace Velm
