/*
 * A button that takes a lifted touch only while a video can be shown, and turns a click into the
 * SHOW_AD state.
 */
#include "framework/SceneButtons/WatchAdButtonPlay.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"

namespace Velm::Kivoro
{

namespace
{

constexpr Runtime::Point DEFAULT_PLACE = {944, 200}; // for a scene that does not place it

bool HasVideo()
{
    return AdServices::CanShowAd(AdLocation::KEYWORD_WATCH_AD_BUTTON);
}

} // namespace

WatchAdButtonPlay::WatchAdButtonPlay()
    : PlayButton(Runtime::Symbol::Named("Velm.Kivoro.TemplateBase.WatchAdButtonPlay"))
{
    name = "btn_show_ad";
    SetPosition(DEFAULT_PLACE);
}

void WatchAdButtonPlay::Update(double dt)
{
    PlayButton::Update(dt);
    // Clicked comes first so that the click is used up even if the video has become unavailable
    // since the tap.
    if (Clicked() && HasVideo())
        state = SHOW_AD;
}

void WatchAdButtonPlay::TouchStateUp()
{
    if (HasVideo())
        PlayButton::TouchStateUp();
}

} // namespace Velm::Kivoro
