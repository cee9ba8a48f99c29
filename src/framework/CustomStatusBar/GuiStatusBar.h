#pragma once

#include "framework/CustomStatusBar/PlayStatusBar.h"

namespace Velm::Kivoro
{

/// Displays the status bars above a branch's scenes. It holds the set of bars that the last map built, and
/// keeps it from scene to scene. The game window owns the only instance; creating one resets the static
/// state.
///
///     GuiStatusBar::current_map_id = scene_id; // a map builds its set
///     GuiStatusBar::AddStatusBar(bar);
///     GuiStatusBar::Finalize();
class GuiStatusBar : public Runtime::Clip
{
public:
    enum
    {
        STATE_ENABLED,
        STATE_DISABLED
    };

    explicit GuiStatusBar(const Runtime::Symbol& art = {});

    // Called by the game window
    static void Display(bool value);
    static void Update(double dt);
    static bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// The application leaves the foreground. The caller saves what this stores.
    static void Deactivate();
    static void Activate();
    static void ResetContainer();
    static void ResetValues();

    // Called by a map. When the same map is entered again its bars are kept, except those with
    // `force_update`.
    static void AddStatusBar(const Runtime::Ref<PlayStatusBar>& bar);
    static void AddStatusBarBackground(const Runtime::Ref<DisplayObject>& background);
    static void Finalize();
    template <class Player>
    static void SetPlayer(const Runtime::Ref<Player>& character)
    {
        player = {character, &Player::PlayCustomAnimation};
    }
    static void ResetPlayer() { player = nullptr; }
    static void PlayNotEnoughPlayerAnimation(const std::string& id);

    // Access by a bar's id
    static Runtime::Ref<PlayStatusBar> GetStatusBarByID(const std::string& id);
    static int GetStatusState(const std::string& id); // returns -1 if there is no such bar
    /// Adds `amount` to a bar. If `pos` (in stage coordinates) is given, an icon flies from there and the
    /// amount is added when it lands.
    static void AddStatus(int amount, const std::string& id, const std::optional<Runtime::Point>& pos = {});
    static void SetStatus(int amount, const std::string& id);
    /// Adds `amount` at once, and saves.
    static void ShowStatusAnim(int amount, const std::string& id);

    // Saving. A bar's saved value includes amounts that are still flying to it, since the player may have
    // paid for them.
    static void SaveStatus(const Runtime::Ref<PlayStatusBar>& bar);
    static void SaveAll();
    static void SaveAllWithForceUpdate();
    /// Writes the value to `SavedData` without saving to the device.
    static void StoreStatus(const PlayStatusBar& bar);
    /// Returns the amount that has been granted to a bar but has not reached it yet.
    static double OnItsWay(const std::string& id);

    static inline Runtime::Weak<GuiStatusBar> obj;
    static inline int state = STATE_DISABLED;
    static inline int current_map_id = 0;       // the map that is being built or shown
    static inline int map_id = -1;              // the map that the current bars belong to
    static inline bool initialised = false;     // the current set is complete
    static inline bool new_set_of_bars = false; // a new set is being built
    static inline bool status_feedback = false; // a bar has changed its state; the scene clears it
    static inline std::vector<Runtime::Ref<PlayStatusBar>> status_bars;
    static inline std::vector<Runtime::Ref<PlayStatusBar::PlayIcon>> status_icons; // the icons in flight

protected:
    ~GuiStatusBar() override;

private:
    static void Forget();
    static void BeginNewSet();
    static void StoreBars(bool only_forced);
    static void RemoveStatusBar(const Runtime::Ref<PlayStatusBar>& bar);
    void StartFeedback(int amount, const PlayStatusBar& bar, Runtime::Point pos);

    /// Plays an animation of the map's character. The arguments are the label, the frame and whether to loop.
    static inline Runtime::Callback<const std::string&, int, bool> player;
};

} // namespace Velm::Kivoro
