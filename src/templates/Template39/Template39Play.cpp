/*
 * Runs a scene with one button that plays a rewarded video. A tap starts the ad and pauses the
 * music; Update then watches the shared state of AdServices until it leaves STAT_SHOWING_AD, and
 * sets the scene going again. The scene's own state keeps a second video from starting meanwhile.
 * A completed video that ran long enough is cheered with a sound and an effect.
 */
#include "templates/Template39/Template39Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Translations.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Fields.h"
#include "core/UI/GlobalMessage.h"
#include "framework/GamePlay/SoundtrackList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template39Play> REGISTERED(39);

constexpr double SHORTEST_CHEERED_VIDEO = 3; // seconds

} // namespace

Template39Play::Template39Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_play(RequiredChild<PlayButton>("btn_play"))
    , collectSound(Make<VelmSound>(Sound::Named("SoundCheering")))
{
    can_show_banner_ad = false;
}

void Template39Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    effect = settings->Get("visual_effect");
    FlurryAnalytics::TrackEvent("Opened Movie Theater");
}

void Template39Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    const bool is_tapped = btn_play->Clicked(); // a tap during a video is dropped
    if (state == STAT_ENABLED && is_tapped)
        ShowVideo();
    else if (state == STAT_SHOWING_AD && AdServices::state != AdServices::STAT_SHOWING_AD)
        VideoEnded();
}

void Template39Play::ShowVideo()
{
    FlurryAnalytics::TrackEvent("Clicked To Play Rewarded Video Ad");
    // Without an ad the state stays STAT_ENABLED, so the button can be tried again.
    if (!AdServices::ShowAd(AdLocation::KEYWORD_MOVIE_THEATER))
        return GlobalMessage::Show(Translations::Get("template_39_no_movies"));
    state = STAT_SHOWING_AD;
    video_time = Clock::Milliseconds();
    soundtracksList->Pause();
}

void Template39Play::VideoEnded()
{
    ErrorLog::Trace("Template39Play video ad closed with status: " + FieldText(AdServices::ad_completed) +
                        ", reward: " + Numbers::ToText(AdServices::video_reward),
                    ErrorLog::INFORMATION);
    // The flag is shared and is cleared as it is read, so one completed video can't be rewarded
    // again when a later one is broken off.
    if (std::exchange(AdServices::ad_completed, false))
        GiveReward();
    soundtracksList->Resume();
    state = STAT_ENABLED;
}

void Template39Play::GiveReward()
{
    // Milliseconds become seconds: a start at 20000 and an end at 35000 give 15. At exactly 3
    // seconds there is still no cheering.
    const double seconds = (Clock::Milliseconds() - video_time) / 1000;
    ErrorLog::Trace("Adding reward video_time: " + Numbers::ToText(seconds), ErrorLog::INFORMATION);
    if (seconds <= SHORTEST_CHEERED_VIDEO)
        return;
    collectSound->Play();
    if (HasEffect(effect))
        effects->PlayEffect(effect);
}

void Template39Play::Stop()
{
    collectSound->Stop();
    TemplatePlay::Stop();
}

} // namespace Velm::Kivoro
