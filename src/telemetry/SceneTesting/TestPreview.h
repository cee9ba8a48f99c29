#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/base/Value.h"
#include "runtime/display/Container.h"

#include <string>

namespace Velm::Kivoro::SceneTesting
{

class LivePreview;
class MovementsHeatmap;
class PlayerPreview;
class PreviewView;
class TouchDownload;
class TouchesHeatmap;

/// Shows over one scene the touches that players made in it. It downloads them and builds the view that the
/// tester has picked on the panel (`PreviewControl`). While a player is replayed, `SceneTester` reads its
/// fields to lead from scene to scene.
class TestPreview : public Runtime::Container
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING,
        STAT_SHOWING
    };

    TestPreview();

    /// Starts the downloads. When the panel holds a player's records already, this steps on to the record of
    /// this scene and seeds the random generator with that record's seed.
    void Init(const std::string& bundle_id, int scene_id, const std::string& app_title);
    void Update(double dt);
    /// Returns true when the tap heat map takes the touch.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Call this when the scene ends. It cancels the downloads and releases the replayed fingers.
    void Stop();
    /// The same, and turns preview mode off.
    void EndPreview();

    int state = STAT_EMPTY;
    int bg_width = 0;
    std::string points_data; // all players' touches in this scene

    // At most one of the views exists at a time.
    Runtime::Ref<LivePreview> live_preview;
    Runtime::Ref<TouchesHeatmap> touches_heatmap;
    Runtime::Ref<MovementsHeatmap> movements_heatmap;
    Runtime::Ref<PlayerPreview> player_preview;

    // The replayed player
    int first_tracked_scene_id = 0;
    int next_scene_id = 0;     // 0 after the last record
    double scene_duration = 0; // of the current record, in seconds; 0 without one
    double scene_time = 0;
    bool saved_data_replaced = false; // by the player's; the game window then shows the new coins
    bool user_data_end = false;       // set by the scene when it would end after the last record

    // What the tester asks of the scene
    bool next_user_clicked = false;
    bool next_user_arrived = false; // the records that "Next Player" asked for are there
    bool show_longest_scene = false;
    bool restart_level = false;

protected:
    ~TestPreview() override;

private:
    void OnAllPlayers(const Runtime::Value& document);
    void OnOnePlayer(const Runtime::Value& document);
    void RequestPlayer();
    void AskForAnotherPlayer();
    void StepToNextRecord();
    void PickRecord(int from);
    void TakeRecord(int index);

    void UpdateMode(double dt);
    void BuildView(int mode);
    void BuildPlayerView();
    void UpdateView(PreviewView& view, double dt);
    void JumpToLongestRecord();
    void ObeyPanel();
    Runtime::Ref<PreviewView> ViewOf(int mode) const;
    void HideViews();
    void DeleteViews();

    std::string bundle_id;
    int scene_id = 0;
    int scene_points_count = 0;      // records in the answer about all players
    bool show_one_user_data = false; // the panel's choice when the view was built
    bool scene_data_empty = false;   // the player has no record of this scene
    bool restarts_on_answer = false; // the tester has asked for the player who is being downloaded
    int fruitless_requests = 0;      // in a row, for a player who has played this scene
    Runtime::Ref<TouchDownload> all_players_download, one_player_download; // null unless under way
};

} // namespace Velm::Kivoro::SceneTesting
