#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class PlayBtnRewardedAd;

/// A plain picture in a scene. It may link to another scene and show that scene's lock, toggle its own idle
/// sound, or carry a button for a rewarded video.
class PlayImage : public PlayObj
{
public:
    explicit PlayImage(const Runtime::Symbol& art = {});

    void Init(const Runtime::Xml& xml = {}) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    /// Locks the image as the next scene says, which carries it over.
    void RenewLock(const Runtime::Xml& xml, const SettingDataList& next);

    Runtime::Ref<PlaySound> correct_sound; // the scene plays this and the next
    Runtime::Ref<PlaySound> wrong_sound;
    bool is_mutable = false; // its idle sound starts muted, and each click toggles it
    bool show_lock = false;  // show a promo or level lock; a scene lock is always shown
    bool give_reward_after_ad = false;
    Runtime::Xml give_reward_after_ad_data; // the button's element
    Runtime::Ref<PlayBtnRewardedAd> btn_give_reward_after_ad;

protected:
    ~PlayImage() override;

private:
    void InitRewardButton(const Runtime::Xml& xml);
    void InitLinkLock();
    void HandleClick();
};

} // namespace Velm::Kivoro
