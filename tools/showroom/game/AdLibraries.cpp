/*
 * Replaces the factories of two native ad libraries with its own for the lifetime of the object
 * and puts the device's factories back at the end. A request from the game arrives in `Call` of
 * one of the two inner libraries, which answers loads at once and passes shows on to
 * `AdLibraries::Show`. That puts the one shared `DebugAd` on the stage and remembers the sender,
 * the key and the event script. `Update` and `Closed` later play the rest of that script back
 * through the same sender, so one ad at a time can be on the screen.
 */
#include "showroom/game/AdLibraries.h"

#include "ads/AirKivoro.h"
#include "ads/Chartboost.h"

#include "runtime/data/Json.h"
#include "runtime/loop/Application.h"

namespace Showroom
{

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr const char* IN_HOUSE_ID = "com.kivoro.ane.AirKivoro";
constexpr double BREAKDOWN = 0.5; // seconds

} // namespace

class AdLibraries::Library : public Extension
{
public:
    explicit Library(AdLibraries* owner)
        : owner(owner)
    {
    }

    // The status carries a JSON map with a single entry, the key under `RESULT_LOCATION`. Answers
    // that concern no particular place pass an empty key, so the entry is there even then.
    void Send(const std::string& code, const std::string& key)
    {
        Value level = Value::NewMap();
        level.Entries().Set(ChartboostEvents::RESULT_LOCATION, key);
        SendStatus(code, Json::Write(level));
    }

protected:
    // Weak, because the factories of these libraries capture the owner as a bare `this` and a
    // library must not keep it alive.
    const Weak<AdLibraries> owner;
};

/// It leaves notifications and all else that is no ad to the device's own library.
class AdLibraries::InHouseLibrary : public Library
{
public:
    // Makes the device's library through the factory that `Replace` handed back. The owner must
    // therefore have stored `own_in_house` before the first library of this kind is made.
    explicit InHouseLibrary(AdLibraries* owner)
        : Library(owner)
        , own(owner->own_in_house())
    {
    }

    Value Call(const std::string& function, const std::vector<Value>& arguments) override
    {
        // The function name is put together from the table: "LoadRewardedVideo" matches the third
        // row and answers "REWARDED_VIDEO_LOADED" or "REWARDED_VIDEO_ERROR". Whole names are
        // compared, so "ShowInterstitialVideo" isn't mistaken for the first row.
        for (const auto& [name, code] : {std::pair<std::string, std::string>("Interstitial", "INTERSTITIAL_"),
                                         {"InterstitialVideo", "INTERSTITIAL_VIDEO_"},
                                         {"RewardedVideo", "REWARDED_VIDEO_"}}) {
            if (function == "Load" + name) {
                // The answer goes out before `Call` returns, so the game's listener runs inside
                // its own request.
                Send(code + (owner.Lock()->ad->Load() ? "LOADED" : "ERROR"), "");
                return true;
            }
            if (function != "Show" + name)
                continue;
            Script events{{code + "OPENED"}, {code + "COMPLETED"}, {code + "CLOSED"}, {code + "ERROR"}};
            // A plain interstitial has nothing to watch to the end, so its script sends no
            // completion event, just the one for closing.
            if (name == "Interstitial")
                events.completed.clear();
            return owner.Lock()->Show(*this, name, "in-house", events);
        }
        return own->Call(function, arguments);
    }

private:
    const Ref<Extension> own;
};

class AdLibraries::ChartboostLibrary : public Library
{
public:
    using Library::Library;

    Value Call(const std::string& function, const std::vector<Value>& arguments) override
    {
        using E = ChartboostEvents;
        // The first argument is read before the function is known, so a call needs at least one,
        // even `ChartboostInit`, which doesn't use it.
        const Ref<AdLibraries> ads = owner.Lock();
        const std::string key = arguments.at(0).Text();
        if (function == "ChartboostInit")
            Send(E::DID_INITIALIZE, "");
        else if (function == "ChartboostCacheInterstitial")
            Send(ads->ad->Load() ? E::DID_CACHE_INTERSTITIAL : E::DID_FAIL_TO_LOAD_INTERSTITIAL, key);
        else if (function == "ChartboostCacheRewardedVideo")
            Send(ads->ad->Load() ? E::DID_CACHE_REWARDED_VIDEO : E::DID_FAIL_TO_LOAD_REWARDED_VIDEO, key);
        else if (function == "ChartboostShowInterstitial")
            return ads->Show(*this, "Interstitial", key,
                             {{E::WILL_DISPLAY_INTERSTITIAL, E::DID_DISPLAY_INTERSTITIAL},
                              {},
                              {E::DID_CLOSE_INTERSTITIAL, E::DID_DISMISS_INTERSTITIAL},
                              {E::DID_DESTROY_ACTIVITY}});
        else if (function == "ChartboostShowRewardedVideo")
            return ads->Show(*this, "RewardedVideo", key,
                             {{E::WILL_DISPLAY_VIDEO, E::DID_DISPLAY_REWARDED_VIDEO},
                              {E::DID_COMPLETE_REWARDED_VIDEO},
                              {E::DID_CLOSE_REWARDED_VIDEO, E::DID_DISMISS_REWARDED_VIDEO},
                              {E::DID_DESTROY_ACTIVITY}});
        else
            return {};
        return true;
    }
};

AdLibraries::AdLibraries(const Ref<Container>& stage)
    : ad(Symbol::Named("Velm.Kivoro.GamePlay.Ads.DebugAd.DebugAd").New<DebugAd>())
    , stage(stage)
{
    ad->name = "debug_ad";
    ad->Init();
    ad->end_callback = {this, &AdLibraries::Closed};
    Application::Current()->on_frame.Add(this, &AdLibraries::Update);
    // `Replace` returns the factory that was in place, which the destructor needs. Both exchanges
    // come before the resets, here and in the destructor, so that whatever is created after a
    // reset comes from the factory then in force.
    own_in_house = Extension::Replace(IN_HOUSE_ID, [this] { return Make<InHouseLibrary>(this); });
    own_chartboost =
        Extension::Replace(Chartboost::EXTENSION_ID, [this] { return Make<ChartboostLibrary>(this); });
    AirKivoro::Reset();
    Chartboost::Reset();
}

AdLibraries::~AdLibraries()
{
    // The stage may still hold the ad if it is showing, and would keep it on the screen after its
    // owner has gone.
    ad->RemoveFromParent();
    Extension::Replace(IN_HOUSE_ID, own_in_house);
    Extension::Replace(Chartboost::EXTENSION_ID, own_chartboost);
    AirKivoro::Reset();
    Chartboost::Reset();
}

void AdLibraries::SetOutcome(Outcome value)
{
    // Each call sets the three flags anew, so nothing of the previous outcome stays behind. The
    // other outcomes need no flag: `Show` and `Update` read `outcome` themselves, which means that
    // a change also reaches an ad already on the screen.
    outcome = value;
    ad->fail_on_complete = outcome == Outcome::CLOSED_EARLY;
    ad->fail_on_load = ad->fail_on_show = outcome == Outcome::FAILS_TO_LOAD;
}

// Returns whether the library accepts the ad. `NEVER_OPENS` accepts it without an event or a
// change of state. An ad that is still visible refuses the next one before `ad->Show` is reached,
// so the script in use isn't overwritten.
bool AdLibraries::Show(Library& library, const std::string& type, const std::string& key, Script events)
{
    if (outcome == Outcome::NEVER_OPENS)
        return true;
    if (ad->IsVisible() || !ad->Show(type, key))
        return false;
    stage.Lock()->Add(ad);
    // Sender, key and script must be in place before the opening events go out, since `Send` reads
    // the first two from the members.
    sender = &library;
    key_shown = key;
    script = std::move(events);
    seconds_shown = 0;
    Send(script.opened);
    return true;
}

void AdLibraries::Update(double dt)
{
    // The time also runs while no ad is up, which does no harm because `Show` sets it back to 0.
    // With frames of 0.2 seconds the sums are 0.2, 0.4 and 0.6, so the ad breaks down in the third
    // frame.
    seconds_shown += dt;
    if (outcome == Outcome::FAILS_WHILE_SHOWING && ad->IsVisible() && seconds_shown >= BREAKDOWN) {
        ad->Hide();
        Send(script.failed);
    }
}

void AdLibraries::Closed(bool is_completed)
{
    // Completion is reported before closing. A rewarded video watched to the end gives
    // "REWARDED_VIDEO_COMPLETED" and then "REWARDED_VIDEO_CLOSED"; closed early, it gives just the
    // second.
    if (is_completed)
        Send(script.completed);
    Send(script.closed);
}

void AdLibraries::Send(const std::vector<std::string>& codes)
{
    for (const std::string& code : codes)
        sender.Lock()->Send(code, key_shown);
}

} // namespace Showroom
