/*
 * A play button that turns a click into the SHOW_AD state, and passes the end of a touch on only
 * while an ad can be shown for its location.
 */
#include "framework/TemplateBase/WatchAdButtonPlay.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"

namespace Velm::Kivoro
{

WatchAdButtonPlay::WatchAdButtonPlay()
    : PlayButton(Runtime::Symbol::Named("Velm.Kivoro.TemplateBase.WatchAdButtonPlay"))
{
    name = "btn_show_ad";
}

void WatchAdButtonPlay::Update(double dt)
{
    PlayButton::Update(dt);
    if (Clicked())
        state = SHOW_AD;
}

void WatchAdButtonPlay::TouchStateUp()
{
    if (AdServices::CanShowAd(AdLocation::KEYWORD_WATCH_AD_BUTTON))
        PlayButton::TouchStateUp();
}

} // namespace Velm::Kivoro
