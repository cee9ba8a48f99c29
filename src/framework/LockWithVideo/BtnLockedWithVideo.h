#pragma once

#include "core/UI/Button.h"
#include "core/UI/TextObj.h"
#include "core/VelmSound.h"

namespace Velm::Kivoro
{

/// A badge that counts the videos needed to unlock something, and keeps the number that is left in the saved
/// data. It is hidden before `Init` and when no videos are left.
///
/// Its clip is "Velm.Kivoro.BtnLockedWithVideo". The two subclasses below have their own.
class BtnLockedWithVideo : public Button
{
public:
    enum // `state`; only the subclasses change it
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_UNLOCKING,
        STAT_UNLOCKED
    };

    explicit BtnLockedWithVideo(const Runtime::Symbol& art);

    /// Reads the count saved under `key`; an empty key saves nothing. If ads are disabled, the count is set
    /// to 0 and saved, which unlocks permanently.
    void Init(const std::string& key, int video_count = 1);
    /// Reads the count again, since another badge may use the same key.
    void ReadSavedData();
    void SetVideosLeft(int left);
    /// Counts one watched video.
    void SetAdShown(bool animate = true);
    /// Shows "0/price" without changing the count.
    void SetAdsValue(int price);
    bool IsLocked() const { return state == STAT_ENABLED; }

    int state = STAT_DISABLED;
    const Runtime::Ref<TextObj> t_status; // shows "2/5"; may be null
    bool locked = false;                  // true while videos are left
    int total_video_count = 1;
    int videos_left = 1;
    bool initialised = false;
    std::string key;
    bool showing_anim = false; // keeps it visible although no videos are left
    Runtime::Ref<VelmSound> ad_shown_sound;

protected:
    void StartLeaving();
    void UpdateLeaving();

private:
    void Refresh();
};

/// The badge for a single video. It has no press animation, so `Clicked` never returns true.
class BtnLockedWithVideoSimple : public BtnLockedWithVideo
{
public:
    explicit BtnLockedWithVideoSimple(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.BtnLockedWithVideoSimple"));

    void AnimateOut() { StartLeaving(); }
    void Update(double) override { UpdateLeaving(); }
};

/// The badge for several videos.
class BtnLockedWithVideoSmall : public BtnLockedWithVideo
{
public:
    explicit BtnLockedWithVideoSmall(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.BtnLockedWithVideoSmall"));

    void AdCompleted(); // plays the rising "+1"
    void AnimateOut();
    void Update(double dt) override;

    const Runtime::Ref<Runtime::Clip> plus_one;
};

} // namespace Velm::Kivoro
