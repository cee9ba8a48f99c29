#pragma once

#include "core/UI/Button.h"
#include "core/UI/TextObj.h"
#include "core/VelmSound.h"

namespace Velm::Kivoro
{

/// A badge that counts the videos that open something, and remembers under a saved key how many are left. It
/// is hidden before `Init` and when there are none to watch.
///
/// Its clips are "Velm.Kivoro.BtnLockedWithVideo" and those of the two kinds below.
class BtnLockedWithVideo : public Button
{
public:
    enum // only the kinds move it
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_UNLOCKING,
        STAT_UNLOCKED
    };

    explicit BtnLockedWithVideo(const Runtime::Symbol& art);

    /// Without ads there is nothing to watch, and that is saved for good. An empty key keeps nothing.
    void Init(const std::string& key, int video_count = 1);
    void ReadSavedData(); // others may have counted under the same key
    void SetVideosLeft(int left);
    void SetAdShown(bool animate = true); // one has been watched
    void SetAdsValue(int price);          // shows none watched of so many
    bool IsLocked() const { return state == STAT_ENABLED; }

    int state = STAT_DISABLED;
    const Runtime::Ref<TextObj> t_status; // "2/5"; optional
    bool locked = false;                  // videos are left
    int total_video_count = 1;
    int videos_left = 1;
    bool initialised = false;
    std::string key;
    bool showing_anim = false; // keeps it visible
    Runtime::Ref<VelmSound> ad_shown_sound;

protected:
    void StartLeaving();
    void UpdateLeaving();

private:
    void Refresh();
};

/// For a single video. It doesn't spring, and so is never `Clicked`.
class BtnLockedWithVideoSimple : public BtnLockedWithVideo
{
public:
    explicit BtnLockedWithVideoSimple(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.BtnLockedWithVideoSimple"));

    void AnimateOut() { StartLeaving(); }
    void Update(double) override { UpdateLeaving(); }
};

/// For several videos.
class BtnLockedWithVideoSmall : public BtnLockedWithVideo
{
public:
    explicit BtnLockedWithVideoSmall(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.BtnLockedWithVideoSmall"));

    void AdCompleted(); // a "+1" rises from it
    void AnimateOut();
    void Update(double dt) override;

    const Runtime::Ref<Runtime::Clip> plus_one;
};

} // namespace Velm::Kivoro
