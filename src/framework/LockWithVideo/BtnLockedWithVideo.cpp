/*
 * Counts down the videos that are left and keeps the count, the text and the visibility in step.
 * `Init` must come first, since it sets the key and the total that the other methods use. Each
 * `SetAdShown` then takes one off and can start an animation. In the subclasses, `AnimateOut`
 * starts the exit and `Update` carries `state` through to its end.
 */
#include "framework/LockWithVideo/BtnLockedWithVideo.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<BtnLockedWithVideo> REGISTERED("Velm.Kivoro.BtnLockedWithVideo");
const ClipClass<BtnLockedWithVideoSimple> REGISTERED_SIMPLE("Velm.Kivoro.BtnLockedWithVideoSimple");
const ClipClass<BtnLockedWithVideoSmall> REGISTERED_SMALL("Velm.Kivoro.BtnLockedWithVideoSmall");

constexpr const char* ANIM_COUNTER = "anim_counter";
constexpr const char* ANIM_COMPLETED = "anim_completed";

} // namespace

BtnLockedWithVideo::BtnLockedWithVideo(const Symbol& art)
    : Button(art)
    , t_status(Child<TextObj>("t_status"))
{
    cont = Make<Container>(); // an empty container, so that the art stays on its timeline
    Stop();
    SetVisible(false);
}

void BtnLockedWithVideo::Init(const std::string& saved_key, int video_count)
{
    key = saved_key;
    videos_left = total_video_count = video_count;
    if (IAPList::ads_enabled)
        ReadSavedData();
    else
        SetVideosLeft(0);
    ad_shown_sound = Make<VelmSound>(Sound::Named("SoundAdShown"));
    initialised = true;
    Refresh();
}

void BtnLockedWithVideo::ReadSavedData()
{
    if (!IAPList::ads_enabled || key.empty())
        return;
    // With nothing saved, the current count is stored. A saved count above the total is lowered:
    // if 5 is saved and the total is now 3, then 3 is stored. Other counts are taken over without
    // writing.
    if (SavedData::Get(key).IsNone())
        SetVideosLeft(videos_left);
    else if (const int saved = SavedData::GetInt(key); saved > total_video_count)
        SetVideosLeft(total_video_count);
    else
        videos_left = saved;
    Refresh();
}

void BtnLockedWithVideo::SetVideosLeft(int left)
{
    videos_left = left;
    if (!key.empty())
        SavedData::Set(key, Numbers::ToText(left));
}

void BtnLockedWithVideo::SetAdShown(bool animate)
{
    SetVideosLeft(Numbers::ToInt(videos_left - 1.0));
    if (animate) {
        // The sound belongs to a video that leaves more to watch; the last one plays only the
        // animation.
        if (videos_left > 0 && ad_shown_sound && ad_shown_sound->state != VelmSound::STAT_PLAYING)
            ad_shown_sound->Play();
        const std::string label = videos_left > 0 ? ANIM_COUNTER : ANIM_COMPLETED;
        ErrorLog::Trace("Playing anim " + label, ErrorLog::BREADCRUMB);
        GoToAndPlay(label);
        // Must be set before `Refresh`, which would otherwise hide the badge as soon as the count
        // reaches 0.
        showing_anim = true;
    }
    Refresh();
}

void BtnLockedWithVideo::SetAdsValue(int price)
{
    if (t_status)
        t_status->Show("0/" + Numbers::ToText(price));
}

void BtnLockedWithVideo::Refresh()
{
    // With a total of 5 and 3 left, the text is "2/5". The subtraction uses 64 bits, so it cannot
    // overflow an int.
    locked = videos_left > 0;
    SetVisible(locked || showing_anim);
    if (t_status)
        t_status->Show(Numbers::ToText(int64_t(total_video_count) - videos_left) + "/" +
                       Numbers::ToText(total_video_count));
}

/// Jumps over the bounce for a counted video, which comes first on the timeline and leads back to frame 1.
void BtnLockedWithVideo::StartLeaving()
{
    // An exit that `SetAdShown` has already begun goes on from its current frame. If it is already
    // on the last frame, nothing is played, and `UpdateLeaving` can finish at once.
    if (CurrentLabel() != ANIM_COMPLETED)
        GoToAndPlay(ANIM_COMPLETED);
    else if (!IsOnLastFrame())
        Play();
    state = STAT_UNLOCKING;
}

void BtnLockedWithVideo::UpdateLeaving()
{
    // Tested first, so `STAT_UNLOCKED` lasts from one update to the next and an owner can notice
    // it before it becomes `STAT_DISABLED`.
    if (state == STAT_UNLOCKED) {
        state = STAT_DISABLED;
    } else if (state == STAT_UNLOCKING && IsOnLastFrame()) {
        Stop();
        state = STAT_UNLOCKED;
    }
}

BtnLockedWithVideoSimple::BtnLockedWithVideoSimple(const Symbol& art)
    : BtnLockedWithVideo(art)
{
}

BtnLockedWithVideoSmall::BtnLockedWithVideoSmall(const Symbol& art)
    : BtnLockedWithVideo(art)
    , plus_one(RequiredChild<Clip>("plus_one"))
{
}

void BtnLockedWithVideoSmall::AdCompleted()
{
    plus_one->GoToAndPlay("amim_add_count");
}

void BtnLockedWithVideoSmall::AnimateOut()
{
    StartLeaving();
    // The badge may have been hidden by `Refresh` when the count reached 0, and the exit would
    // then play unseen.
    SetVisible(true);
}

void BtnLockedWithVideoSmall::Update(double dt)
{
    Button::Update(dt);
    UpdateLeaving();
}

} // namespace Velm::Kivoro
