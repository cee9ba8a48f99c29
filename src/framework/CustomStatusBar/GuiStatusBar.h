#pragma once

#include "framework/CustomStatusBar/PlayStatusBar.h"

namespace Velm::Kivoro
{

/// The status bars over the scenes of a branch: the set of the last map, kept from scene to scene. The game
/// window has the one clip; a new one begins with nothing.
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

    // The game window's
    static void Display(bool value);
    static void Update(double dt);
    static bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    static void Deactivate(); // the application leaves the foreground
    static void Activate();
    static void ResetContainer();
    static void ResetValues();

    // A map's. When it is entered again it keeps what it had, but for bars that force their update.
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

    // By a bar's id
    static Runtime::Ref<PlayStatusBar> GetStatusBarByID(const std::string& id);
    static int GetStatusState(const std::string& id); // -1 when there is no such bar
    /// With a place on the stage an icon flies from there, and the bar gains when it lands.
    static void AddStatus(int amount, const std::string& id, const std::optional<Runtime::Point>& pos = {});
    static void SetStatus(int amount, const std::string& id);
    static void ShowStatusAnim(int amount, const std::string& id); // the gain, at once

    // Saving. What is stored for a bar includes the gains on their way to it, which may have been paid for.
    static void SaveStatus(const Runtime::Ref<PlayStatusBar>& bar);
    static void SaveAll();
    static void SaveAllWithForceUpdate();
    static void StoreStatus(const PlayStatusBar& bar); // for the next save
    static double OnItsWay(const std::string& id);

    static inline Runtime::Weak<GuiStatusBar> obj;
    static inline int state = STATE_DISABLED;
    static inline int current_map_id = 0;       // that is being built or shown
    static inline int map_id = -1;              // whose set it holds
    static inline bool initialised = false;     // that set is complete
    static inline bool new_set_of_bars = false; // one is being built
    static inline bool status_feedback = false; // a bar has changed its state; the scene clears it
    static inline std::vector<Runtime::Ref<PlayStatusBar>> status_bars;
    static inline std::vector<Runtime::Ref<PlayStatusBar::PlayIcon>> status_icons; // in the air

protected:
    ~GuiStatusBar() override;

private:
    static void Forget();
    static void BeginNewSet();
    static void SaveBars(bool only_forced);
    static void RemoveStatusBar(const Runtime::Ref<PlayStatusBar>& bar);
    void StartFeedback(int amount, const PlayStatusBar& bar, Runtime::Point pos);

    /// The map's character plays a label, from a frame, in a loop.
    static inline Runtime::Callback<const std::string&, int, bool> player;
};

} // namespace Velm::Kivoro
