#pragma once

#include "data/AppData/TemplateData.h"

namespace Velm::Kivoro
{

/// The conditions of a promo scene: what unlocks the part of the branch behind it.
class PromoTemplateData : public Runtime::Object
{
public:
    static constexpr const char* SETTING_PURCHASE_TITLE = "purchase_title";
    static constexpr const char* SETTING_UNLOCK_WITH_COINS = "unlock_with_coins";
    static constexpr const char* SETTING_PRICE_COINS = "price_coins";
    static constexpr const char* SETTING_UNLOCK_WITH_ADS = "unlock_with_ads";
    static constexpr const char* SETTING_PRICE_ADS = "price_ads";
    static constexpr const char* SETTING_DO_NOT_SHOW_PROMO = "do_not_show_promo";
    static constexpr const char* SETTING_SHOW_LOCK = "show_lock";
    static constexpr const char* SETTING_LOCK_WITH_TIME = "lock_with_time";
    static constexpr const char* SETTING_LOCK_AFTER_PLAYING = "lock_after_playing";
    static constexpr const char* SETTING_LOCK_WITH_LEVEL = "lock_with_level";
    static constexpr const char* SETTING_UNLOCK_TIME = "unlock_time";
    static constexpr const char* SETTING_WAIT_FOR_LOCK_ANIMATION = "wait_for_lock_animation";
    static constexpr const char* SETTING_PROMO_IS_ACTIVE = "promo_is_active";
    static constexpr const char* SETTING_PURCHASE_IMAGE = "purchase_image";

    explicit PromoTemplateData(const Runtime::Ref<TemplateData>& scene);

    // The keys of this offer, shared by locks, the promo scene and the shop
    std::string ProductId() const;     // its id in `IAPList`
    std::string VideosLeftKey() const; // see `BtnLockedWithVideo`
    std::string WaitKey() const;       // saved key: when the wait began

    int purchase_id = 0;
    std::string purchase_title;
    bool unlock_with_coins = false;
    int price_coins = 0;
    bool unlock_with_video_ads = false;
    int price_ads = 0;              // number of videos
    bool do_not_show_promo = false; // a tap on the link unlocks directly, without the promo scene
    bool show_lock = false;
    bool locked_with_time = false;
    double unlock_time = 0;              // seconds
    bool locked_after_playing = false;   // the unlocking is not saved
    int locked_with_level = 0;           // the required level
    bool wait_for_lock_animation = true; // the link stays locked until the opening has played
    bool promo_is_active = true;
    std::string purchase_resource_id; // the offer's picture
    Runtime::Ref<Resource> purchase_resource;
    int next_scene_id = 0;

protected:
    ~PromoTemplateData() override;

private:
    void ReadSettings(const SettingDataList& settings, bool coins_enabled);
};

} // namespace Velm::Kivoro
