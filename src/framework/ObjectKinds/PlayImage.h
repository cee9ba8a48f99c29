#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class PlayBtnRewardedAd;

/// A plain picture of a scene. It may be the way to another scene and wear that scene's lock, switch its own
/// idle sound, or carry a button for a rewarded video.
class PlayImage : public PlayObj
{
public:
    explicit PlayImage(const Runtime::Symbol& art = {});

    void Init(const Runtime::Xml& xml = {}) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    Runtime::Ref<PlaySound> correct_sound; // the scene plays these
    Runtime::Ref<PlaySound> wrong_sound;
    bool is_mutable = false; // its idle sound starts silent, and each click switches it
    bool show_lock = false;  // that of a promo or a level; a scene's lock is always shown
    bool give_reward_after_ad = false;
    Runtime::Xml give_reward_after_ad_data; // the element of the button
    Runtime::Ref<PlayBtnRewardedAd> btn_give_reward_after_ad;

protected:
    ~PlayImage() override;

private:
    void InitRewardButton(const Runtime::Xml& xml);
    void InitLinkLock();
    void HandleClick();
};

} // namespace Velm::Kivoro
