#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// Holds one scrolling column of cards.
class Template31Placeholder : public Runtime::Clip
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template31.Template31Placeholder";

    explicit Template31Placeholder(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL))
        : Clip(art)
        , bg(RequiredChild<Clip>("bg"))
        , items_holder(RequiredChild<Clip>("items_holder"))
    {
    }

    const Runtime::Ref<Clip> bg;           // is never shown; it gives the column its size
    const Runtime::Ref<Clip> items_holder; // the cards are its children
};

} // namespace Velm::Kivoro
