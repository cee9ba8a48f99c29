// The ways to open a promo. Only their clips name these classes.

#include "ads/Ads/AdLocation.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "templates/Template3/Template3BtnBuy.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

/// One video.
class BtnBuyWithAdsOnce : public Template3BtnBuy
{
public:
    using Template3BtnBuy::Template3BtnBuy;

protected:
    // Only starts the video. The promo opens later, when the inherited VideoWatched() calls
    // Open().
    void Tapped() override { ShowVideo(AdLocation::KEYWORD_PURCHASE_BRANCH); }
};

/// Several videos, counted across visits.
class BtnBuyWithAds : public BtnBuyWithAdsOnce
{
public:
    using BtnBuyWithAdsOnce::BtnBuyWithAdsOnce;

protected:
    void Idle() override
    {
        // The count is shared, so the lock can be found open here without a tap on this button.
        if (!obj->locked)
            state = STAT_PURCHASED;
    }
    void VideoWatched() override
    {
        // Counted first, so that the check below already takes this video into account. Without a
        // product Open() is skipped, and the next Idle() marks the button purchased.
        CountVideo();
        if (!obj->locked && offer.iap_data)
            Open();
    }
    // Clips of this kind, and of the kind derived from it, must hold a counter: Idle() reads `obj`
    // in every frame without a tap.
    virtual void CountVideo() { obj->SetAdShown(); }
};

/// Several videos, or waiting.
class BtnBuyAdsMultipleTime : public BtnBuyWithAds
{
public:
    using BtnBuyWithAds::BtnBuyWithAds;

protected:
    void Idle() override
    {
        if (!obj->locked || !IsWaiting())
            Open();
    }
    // Replaces only the counting; the inherited VideoWatched() still checks the lock afterwards.
    void CountVideo() override
    {
        obj->SetAdShown(false);
        GoToAndPlay("anim_counter");
    }
};

/// One video, or waiting.
class BtnBuyWithTime : public Template3BtnBuy
{
public:
    using Template3BtnBuy::Template3BtnBuy;

protected:
    void Tapped() override { ShowVideo(AdLocation::KEYWORD_PURCHASE_TIME_LIMIT); }
    void Idle() override
    {
        if (!IsWaiting())
            Open();
    }
};

/// Coins, paid again on every visit.
class BtnBuyWithCoins : public Template3BtnBuy
{
public:
    using Template3BtnBuy::Template3BtnBuy;

protected:
    void Tapped() override
    {
        // Too few coins leave the button in STAT_ENABLED, so it can be tapped again.
        if (!CanPay())
            return offer.gui_coins->NotEnoughCoins();
        // Set before the save below, so that the mark is stored along with the payment.
        SavedData::Set(std::to_string(Data::current_app->id) + std::to_string(offer.promo_data->purchase_id),
                       1);
        offer.gui_coins->AddCoins(-offer.promo_data->price_coins);
        SavedData::Save();
        offer.gui_coins->Init();
        state = STAT_PURCHASED;
    }
    void Idle() override { ShowWhetherAffordable(); }
};

/// Coins, or waiting.
class BtnBuyWithCoinsTime : public Template3BtnBuy
{
public:
    using Template3BtnBuy::Template3BtnBuy;

    void Init(const Offer& new_offer) override
    {
        Template3BtnBuy::Init(new_offer);
        // If the wait was over on arrival, the base class has set STAT_PURCHASED already, and
        // Idle() runs only in STAT_ENABLED. So the wait is cleared and saved here instead of in
        // OpenAndSave().
        if (state == STAT_PURCHASED) {
            ForgetWait();
            SavedData::Save();
        }
    }

protected:
    void Tapped() override
    {
        if (!CanPay())
            return;
        // Must come before OpenAndSave(), or the payment would miss that save.
        offer.gui_coins->AddCoins(-offer.promo_data->price_coins);
        OpenAndSave();
    }
    void Idle() override
    {
        // Repeated in each frame without a tap, so the button's look follows the balance.
        ShowWhetherAffordable();
        if (!IsWaiting())
            OpenAndSave();
    }

private:
    /// One save holds both the payment and what it has bought.
    void OpenAndSave()
    {
        Open();
        SavedData::Save();
    }
};

/// No terms select this kind.
class BtnBuyWithFBLike : public Template3BtnBuy
{
public:
    using Template3BtnBuy::Template3BtnBuy;
};

// A clip finds its class by this string alone, as the class itself is hidden in an unnamed
// namespace. The string must therefore match the name in the clip.
const ClipClass<BtnBuyWithAdsOnce> REGISTERED_ONCE("Velm.Kivoro.Template3.BtnBuyWithAdsOnce");
const ClipClass<BtnBuyWithAds> REGISTERED_ADS("Velm.Kivoro.Template3.BtnBuyWithAds");
const ClipClass<BtnBuyAdsMultipleTime> REGISTERED_ADS_TIME("Velm.Kivoro.Template3.BtnBuyAdsMultipleTime");
const ClipClass<BtnBuyWithTime> REGISTERED_TIME("Velm.Kivoro.Template3.BtnBuyWithTime");
const ClipClass<BtnBuyWithCoins> REGISTERED_COINS("Velm.Kivoro.Template3.BtnBuyWithCoins");
const ClipClass<BtnBuyWithCoinsTime> REGISTERED_COINS_TIME("Velm.Kivoro.Template3.BtnBuyWithCoinsTime");
const ClipClass<BtnBuyWithFBLike> REGISTERED_LIKE("Velm.Kivoro.Template3.BtnBuyWithFBLike");

} // namespace
} // namespace Velm::Kivoro
