#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/base/Value.h"
#include "runtime/display/Container.h"

#include <string>

namespace Runtime
{
class TextField;
}

namespace Velm::Kivoro::SceneTesting
{

/// The tester's panel over the game window, which steers the preview of recorded touches. It can be dragged
/// anywhere. Its static fields are what the panel, the preview and the games tell each other; they exist
/// without a panel, and then never change.
class PreviewControl : public Runtime::Container
{
public:
    enum
    {
        TRACK_LIVE_PREVIEW,      // every recorded touch as a trail
        TRACK_CLICKS_HEATMAP,    // where players tap
        TRACK_MOVEMENTS_HEATMAP, // where they drag
        TRACK_PLAYER_PREVIEW,    // one player's touches play the game again
        TRACK_NONE
    };

    // A control's background colour is its state.
    static constexpr uint32_t COLOR_SELECTED = 0x329ABA;
    static constexpr uint32_t COLOR_DESELECTED = 0x63CBE6; // it answers taps
    static constexpr uint32_t COLOR_CLICK = COLOR_DESELECTED;
    static constexpr uint32_t COLOR_INACTIVE = 0x7CA3B0;
    static constexpr uint32_t COLOR_TEXT_FIELD = 0x5B8897;

    static constexpr int click_position =
        997; // right of it, the screen's top edge shows a hidden panel again
    static constexpr int font_size = 22;
    static constexpr int FIRST_PIXEL_SCALE = 17;

    PreviewControl();

    /// Takes a touch that lies on the panel, and returns whether it did.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    /// Runs in every frame, also while the panel is hidden.
    void Update(double dt);

    static void ShowLoadingAnims(bool show) { all_data_loading = show; }
    static void SetText(Runtime::TextField& field, const std::string& text, int size = font_size);
    /// Shows which of the player's records is the current one, and how long the player played in all.
    static void SetCurrentSceneText(int index);
    /// Forgets the player's records, and the tester's requests to move through them.
    static void DropRecords();
    /// Gives all static fields the values that they have when the program starts.
    static void Reset();

    static inline int tracking_mode = TRACK_NONE;
    static inline bool show_one_user_data = false;     // in place of all players'
    static inline Runtime::Value json;                 // that player's records, as last downloaded
    static inline int data_id = 0;                     // the index of the current record
    static inline bool first_scene = false;            // the next scene's preview keeps the current record
    static inline int start_scene_id = 0;              // of the open branch
    static inline int previous_scene_id = 0;           // where "Past Scene" leads, 0 for nowhere
    static inline double scene_time = 0;               // seconds left of the replayed record
    static inline int pixel_scale = FIRST_PIXEL_SCALE; // design units of a cell of the taps' heat map
    static inline bool auto_buy_item = false;          // on while a player is replayed
    static inline bool hidden = false;                 // the panel is not visible

    // What the panel shows from its next update on
    static inline std::string info, info2, info3; // the three rows at its bottom
    static inline bool all_data_loading = false;  // the spinners of the two downloads
    static inline bool player_data_loading = false;

    // Requests from the tester. The code that handles one clears it.
    static inline bool next_user_clicked = false;
    static inline bool next_scene_clicked = false;
    static inline bool previous_scene_clicked = false;
    static inline bool player_preview_clicked = false;
    static inline bool show_longest_scene = false;

protected:
    ~PreviewControl() override;

private:
    using Field = Runtime::Ref<Runtime::TextField>;

    Field AddField(const char* name, const std::string& label, int row, double left = 0, double width = 1,
                   int size = font_size);
    Runtime::Ref<DisplayObject> AddSpinner(int row, double right = 1);

    void FollowTouch();
    void Tap(Runtime::Point at);
    void TapViewMode(int mode);
    void TapPlayerPreview();
    void TapOneOrAll();
    void TapPastScene();
    void SwitchMode(int mode);

    void MarkControls();
    void ShowOneOrAll();
    void ShowMode(double dt);
    void ShowPlayerMode(double dt);

    Field live_preview_field, close_panel, touches_hetamap_field, increase_scale_field, decrease_scale_field,
        movements_heatmap_field, one_player_field, player_preview_field, select_next_player,
        select_previous_scene, select_next_scene, info_field, info_field2, info_field3;
    Runtime::Ref<DisplayObject> player_data_loading_anim;
    std::vector<Runtime::Ref<DisplayObject>> all_data_loading_anims;

    Runtime::Ref<InputPoint> touch;
    bool last_data_mode = show_one_user_data; // restored when the player replay is left
    bool ads_were_enabled = true;             // the state before the player replay
};

} // namespace Velm::Kivoro::SceneTesting
