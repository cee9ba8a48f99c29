#pragma once

#include "data/AppData/TemplateData.h"

#include "runtime/base/Signal.h"
#include "runtime/base/Value.h"

namespace Runtime
{
class Container;
}

namespace Velm::Kivoro
{

class PlayableAdData;

/// Plays ads that are games: a few scenes of another game take the place of the branch's own, under a frame
/// with a countdown. Afterwards the branch goes on at the scene from which the ad was started. The hub has no
/// such ads.
///
///     PlayableAdController::Init(stage);
///     PlayableAdController::Register(ad); // whose resources are loaded
///     PlayableAdController::Show();
class PlayableAdController
{
public:
    static constexpr const char* ANALYTICS_CANCELED_ACTION = "canceled";

    // Called by its owner
    /// Puts the frame on the stage and takes the play time from `Config`.
    static void Init(const Runtime::Ref<Runtime::Container>& stage);
    /// Takes a map with "id", "file" and "click". Returns true if that ad is registered; otherwise it asks a
    /// loader for it.
    static bool Load(const Runtime::Value& request);
    static void Register(const Runtime::Ref<PlayableAdData>& ad); // under its `game_ad_id`
    static bool HasAd();                                          // true if `Load` has found an ad
    /// Starts an ad, or the least shown one when the id is "" or "no_key". Returns false if that fails; the
    /// branch then goes on as before.
    static bool Show(const std::string& id = "", const Runtime::Ref<TemplateData>& entry_scene = nullptr);
    static void Reset(); // restores the initial state

    // For the game window
    static void Update();
    /// Returns the scene that follows the one just completed. That is the entry scene when the ad is over,
    /// and `playing` is false from then on.
    static Runtime::Ref<TemplateData> ProcessSequence();
    static bool CoversScene(); // true while the countdown shows and the scene gets no touches
    static void Abandon();     // call it when the window is closing

    // The ways in which an ad ends
    static void ForceEnd(); // jumps to its end scene
    static void NavigateToDownload();
    static void CompleteAd();
    static void CancelAd();
    static void CloseAd();

    static inline bool playing = false;
    static inline double MAX_PLAY_TIME = 20; // seconds

    // Each callback receives the ad's id.
    static inline Runtime::Callback<const std::string&> callback_completed; // it has reached its end scene
    static inline Runtime::Callback<const std::string&> callback_clicked;   // downloaded or played through
    static inline Runtime::Callback<const std::string&> callback_closed;    // cancelled
    static inline Runtime::Callback<const std::string&> callback_unpacked;  // never called
    /// Also receives the error.
    static inline Runtime::Callback<const std::string&, const std::string&> callback_error;
};

} // namespace Velm::Kivoro
