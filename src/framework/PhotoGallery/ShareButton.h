#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// The share button on a photo. It is shown only in builds with `Config::image_share`.
class ShareButton : public Button
{
public:
    using Button::Button;

    void MarkAsNew(bool is_new) { obj->GoToAndStop(is_new ? 2 : 1); }

    const Runtime::Ref<Clip> obj = RequiredChild<Clip>("obj");
};

} // namespace Velm::Kivoro
