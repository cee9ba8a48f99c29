/*
 * Holds helpers for pictures, requests, screenshot addresses and scrolling. Loaders made here draw
 * on one common allowance, and requests made by Fetch first pass their address through WebOnly.
 */
#include "promo/Common.h"

#include "core/Configuration/Config.h"
#include "core/Input/InputPoint.h"
#include "core/Loading/ImageLoader.h"
#include "core/Loading/PictureAllowance.h"
#include "core/UI/ButtonBase.h"

#include "runtime/base/Text.h"
#include "runtime/net/Request.h"

#include <cmath>

namespace Velm::Promo
{

using namespace Runtime;

PictureAllowance picture_allowance(256 << 20);

Ref<ImageLoader> NewPictureLoader()
{
    const auto loader = Make<ImageLoader>();
    // The loader gets a pointer, so the allowance has to outlive it, which a global does.
    loader->allowance = &picture_allowance;
    return loader;
}

Ref<ImageLoader> NewIconLoader()
{
    constexpr int ICON_SIZE = 128;
    const Ref<ImageLoader> loader = NewPictureLoader();
    loader->enough = 2 * ICON_SIZE;
    return loader;
}

void FitPicture(DisplayObject& picture, double box_width, double box_height)
{
    const Rect own = picture.Bounds();
    // A picture without a size keeps its scale, which also avoids a division by zero. One of 200
    // by 100 in a box of 100 by 100 gets the smaller of 0.5 and 1.
    if (own.width > 0 && own.height > 0)
        picture.SetScale(std::min(box_width / own.width, box_height / own.height));
}

std::string WebOnly(const std::string& address)
{
    return Text::IsWebAddress(address) ? address : "";
}

Ref<Request> Fetch(const std::string& address, const Callback<Request&>& on_complete,
                   const Callback<Request&>& on_error)
{
    auto request = Make<Request>(WebOnly(address));
    request->on_complete = on_complete;
    request->on_error = on_error;
    // Started only once both callbacks are set, so that neither outcome can be missed.
    request->Start();
    return request;
}

bool RunsInWebPage()
{
    return Config::app_type == Config::APP_TYPE_REMOTE;
}

std::string StoreScreenshot(std::string address, const std::string& size_name, const std::string& base_url)
{
    constexpr std::string_view SMALL = "480x480";
    // An address without this size, or a size name other than these two, leaves the address as it
    // is.
    if (const size_t at = address.find(SMALL); at != std::string::npos) {
        if (size_name == "large")
            address.replace(at, SMALL.size(), "960x960");
        else if (size_name == "huge")
            address.replace(at, SMALL.size(), "1536x1536");
    }
    // Escaped so that an "&" in the screenshot's address doesn't end the API's url parameter.
    return RunsInWebPage() ? base_url + "get_url&url=" + Text::Escape(address) : address;
}

double ScrollStep(Ref<InputPoint>& touch, double& speed, double dt)
{
    constexpr double SPEED_SMOOTHING = 0.9; // share of the old speed while a finger drags
    constexpr double COASTING = 0.94;       // share of the speed that is left after a frame
    constexpr double RESTING_SPEED = 0.01;

    if (touch) {
        // Read before the touch is dropped, so that its last movement still scrolls the list.
        const double step = touch->dy;
        // From rest, a step of 6 units in 0.02 seconds gives a speed of 30, a tenth of the
        // finger's 300. dt must not be zero.
        speed = SPEED_SMOOTHING * speed + (1 - SPEED_SMOOTHING) * step / dt;
        if (touch->deleted)
            touch = nullptr;
        return step;
    }
    // The threshold ends the coasting, which would otherwise only get ever slower: a speed of 100
    // is down to about 2.4 after 60 frames.
    if (std::fabs(speed) > RESTING_SPEED) {
        speed *= COASTING;
        return speed * dt;
    }
    return 0;
}

void PlayClickSound()
{
    if (ButtonBase::sound_click)
        ButtonBase::sound_click->Play();
}

} // namespace Velm::Promo
