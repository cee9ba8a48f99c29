#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// The button on a photo that only builds with `Config::image_share` show.
class ShareButton : public Button
{
public:
    using Button::Button;

    void MarkAsNew(bool is_new) { obj->GoToAndStop(is_new ? 2 : 1); }

    const Runtime::Ref<Clip> obj = Child<Clip>("obj");
};

} // namespace Velm::Kivoro
