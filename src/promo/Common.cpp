#include "promo/Common.h"

#include "core/UI/ButtonBase.h"

#include "runtime/base/Text.h"
#include "runtime/net/Request.h"

namespace Velm::Promo
{

using namespace Runtime;

void FitPicture(DisplayObject& picture, double box_width, double box_height)
{
    const Rect own = picture.Bounds();
    if (own.width > 0 && own.height > 0)
        picture.SetScale(std::min(box_width / own.width, box_height / own.height));
}

std::string WebOnly(const std::string& address)
{
    return Text::IsWebAddress(address) ? address : "";
}

void StartOrFailLater(Request& request)
{
    try {
        request.Start();
    } catch (const Error&) {
        request.address.clear();
        request.Start();
    }
}

Ref<Request> Fetch(const std::string& address, const Callback<Request&>& on_complete,
                   const Callback<Request&>& on_error)
{
    const auto request = Make<Request>(WebOnly(address));
    request->on_complete = on_complete;
    request->on_error = on_error;
    StartOrFailLater(*request);
    return request;
}

void PlayClickSound()
{
    if (ButtonBase::sound_click)
        ButtonBase::sound_click->Play();
}

} // namespace Velm::Promo
