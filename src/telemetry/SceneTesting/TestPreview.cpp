/*
 * Runs the preview of recorded touches over one scene. Init starts the download of all players'
 * touches and takes up the player's records in PreviewControl::json, or requests them if there are
 * none. Update then drives the view of the panel's current mode and answers the panel's requests.
 * PickRecord looks for a record of this scene, and asks for another player when there is none. The
 * panel's static fields outlast this object, and so carry the player and the current record from
 * one scene's preview to the next.
 */
#include "telemetry/SceneTesting/TestPreview.h"

#include "core/Configuration/Config.h"
#include "core/Math/XorRandom.h"
#include "telemetry/SceneTesting/Heatmaps.h"
#include "telemetry/SceneTesting/PlayerRecords.h"
#include "telemetry/SceneTesting/PreviewControl.h"
#include "telemetry/SceneTesting/ReplayViews.h"
#include "telemetry/SceneTesting/SceneTesting.h"
#include "telemetry/SceneTesting/TouchDownload.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;
using Panel = PreviewControl;

namespace
{

constexpr int MOST_FRUITLESS_REQUESTS = 10;
constexpr double SMALLEST_POINT = 2;
constexpr double POINT_BUDGET = 10'000; // the sizes of all records' points together

void SetPointSize(int records)
{
    // 1,000 records or fewer get the largest size 10, 2,500 get 4, and from 5,000 on it stays at
    // 2. Zero records count as one, so that the division holds.
    TestPoint::point_size =
        std::clamp(POINT_BUDGET / std::max(records, 1), SMALLEST_POINT, TestPoint::LARGEST_SIZE);
}

} // namespace

TestPreview::TestPreview()
{
    name = "scene_testing_preview";
}

TestPreview::~TestPreview() = default;

void TestPreview::Init(const std::string& app_id, int shown_scene_id, const std::string& app_title)
{
    state = STAT_LOADING;
    bundle_id = SceneTesting::PublishedId(app_id, app_title);
    scene_id = shown_scene_id;
    show_one_user_data = Panel::show_one_user_data;
    all_players_download = Make<TouchDownload>(bundle_id, scene_id, false,
                                               Callback<const Value&>(this, &TestPreview::OnAllPlayers));
    Panel::ShowLoadingAnims(true);

    // Only a preview that finds no document in the panel has to request a player; a later scene
    // goes on with the one already there. A document without records is neither replaced nor
    // stepped through here.
    if (Panel::json.IsNone()) {
        RequestPlayer();
    } else if (PlayerRecords(Panel::json).Count() > 0) {
        StepToNextRecord();
        state = STAT_SHOWING;
    }
}

void TestPreview::Stop()
{
    // The spinner flags are static and would outlast the cancelled download.
    if (const Ref<TouchDownload> download = std::exchange(all_players_download, nullptr)) {
        download->Cancel();
        Panel::ShowLoadingAnims(false);
    }
    if (const Ref<TouchDownload> download = std::exchange(one_player_download, nullptr)) {
        download->Cancel();
        Panel::player_data_loading = false;
    }
    DeleteViews();
    state = STAT_EMPTY;
}

void TestPreview::EndPreview()
{
    Stop();
    Config::scene_testing = false;
}

bool TestPreview::CheckTouch(const Ref<InputPoint>& touch)
{
    return touches_heatmap && touches_heatmap->IsVisible() && touches_heatmap->CheckTouch(touch);
}

// Downloads

void TestPreview::OnAllPlayers(const Value& document)
{
    all_players_download = nullptr;
    Panel::ShowLoadingAnims(false);
    // A failed download leaves the points and the state as they were.
    if (document.IsNone())
        return;
    PlayerRecords::Touches touches = PlayerRecords(document).Join();
    points_data = std::move(touches.data);
    scene_points_count = touches.records;
    scene_time = 0;
    state = STAT_SHOWING;
}

void TestPreview::RequestPlayer()
{
    one_player_download = Make<TouchDownload>(bundle_id, scene_id, true,
                                              Callback<const Value&>(this, &TestPreview::OnOnePlayer));
    Panel::player_data_loading = true;
}

void TestPreview::AskForAnotherPlayer()
{
    if (!one_player_download) {
        state = STAT_LOADING;
        Panel::DropRecords();
        DeleteViews();
        RequestPlayer();
    }
    if (std::exchange(Panel::next_user_clicked, false))
        next_user_clicked = true;
}

void TestPreview::OnOnePlayer(const Value& document)
{
    one_player_download = nullptr;
    Panel::player_data_loading = false;
    Panel::json = document;
    // Taken before the test for records, so an empty answer uses up the restart as well.
    const bool restarts = std::exchange(restarts_on_answer, false);
    const PlayerRecords records(document);
    if (records.Count() == 0)
        return;

    SavedDataSnapshot(records.At(0)["saved_data"].Text()).Apply(bundle_id);
    saved_data_replaced = true;
    // During a player's replay, another player starts with the scene of the first record.
    // first_scene makes the next preview stay at record 0 instead of stepping to 1.
    // next_user_arrived is set only if the request came from the panel, not from the end of the
    // last player's data.
    if (Panel::tracking_mode == Panel::TRACK_PLAYER_PREVIEW) {
        if (next_user_clicked) {
            scene_id = records.SceneId(0);
            Panel::data_id = 0;
            Panel::first_scene = true;
            next_user_arrived = restarts;
        }
        first_tracked_scene_id = scene_id;
    }
    const bool goes_on =
        !next_user_clicked && records.Has(Panel::data_id) && records.SceneId(Panel::data_id) != scene_id;
    PickRecord(goes_on ? Panel::data_id : 0);
}

// The player's records

void TestPreview::StepToNextRecord()
{
    const PlayerRecords records(Panel::json);
    // With 4 records and data_id 3, the step leads to 4, which does not exist, so it wraps to 0.
    // The caller has checked that there is a record 0.
    const int index = Panel::data_id + (std::exchange(Panel::first_scene, false) ? 0 : 1);
    TakeRecord(records.Has(index) ? index : 0);
    if (records.SceneId(Panel::data_id) != scene_id)
        PickRecord(Panel::data_id);
}

// PickRecord, AskForAnotherPlayer and OnOnePlayer form a loop across downloads, which
// fruitless_requests ends after 10 requests without a fitting record. A record that fits, or the
// tester's request for the next player, starts the count anew. An answer without records also ends
// the loop, since OnOnePlayer returns before it gets here.
void TestPreview::PickRecord(int from)
{
    const std::optional<int> index = PlayerRecords(Panel::json).Find(scene_id, from);
    scene_data_empty = !index;
    if (index) {
        fruitless_requests = 0;
        TakeRecord(*index);
        Panel::SetCurrentSceneText(*index);
    } else if (fruitless_requests < MOST_FRUITLESS_REQUESTS) {
        fruitless_requests++;
        AskForAnotherPlayer();
    }
}

void TestPreview::TakeRecord(int index)
{
    const PlayerRecords records(Panel::json);
    Panel::data_id = index;
    scene_duration = records.Duration(index);
    next_scene_id = records.SceneId(index + 1);
    // The same seed repeats the random numbers of the recorded run, so that its touches meet the
    // same scene.
    XorRandom::SetSeed(records.Seed(index));
}

/// The next scene's preview steps on by one record, and so arrives at the longest.
void TestPreview::JumpToLongestRecord()
{
    const PlayerRecords records(Panel::json);
    const int longest = records.Longest();
    next_scene_id = records.SceneId(longest);
    // If record 5 is the longest, data_id becomes 4. Record 0 has none before it, so first_scene
    // cancels the step instead.
    Panel::data_id = std::max(longest - 1, 0);
    Panel::first_scene = longest == 0;
    Panel::show_longest_scene = false;
    show_longest_scene = true;
}

// Every frame

void TestPreview::Update(double dt)
{
    if (Panel::tracking_mode != Panel::TRACK_NONE)
        scene_time += dt;
    if (state == STAT_SHOWING)
        UpdateMode(dt);
    if (state != STAT_EMPTY)
        ObeyPanel();
}

/// "Next Player" also works while nothing is shown, so that the tester can go on after a failed download.
void TestPreview::ObeyPanel()
{
    if (Panel::next_user_clicked) {
        restarts_on_answer = true;
        fruitless_requests = 0;
    }
    // The exchange stands first, so user_data_end is cleared even if the tester has asked too.
    if (std::exchange(user_data_end, false) || Panel::next_user_clicked) {
        Panel::next_user_clicked = true;
        AskForAnotherPlayer();
    }
    // The click is taken only while something is shown; until then this line leaves it set.
    if (state == STAT_SHOWING && std::exchange(Panel::player_preview_clicked, false)) {
        const PlayerRecords records(Panel::json);
        if (!scene_data_empty && records.Has(Panel::data_id) && records.SceneId(Panel::data_id) != scene_id)
            PickRecord(Panel::data_id);
    }
}

void TestPreview::UpdateMode(double dt)
{
    // Without a mode the view is hidden and kept for later. The trails and both heat maps need
    // points_data, even to show one player. A view is built in one frame and first updated in the
    // next.
    const int mode = Panel::tracking_mode;
    if (mode == Panel::TRACK_NONE)
        HideViews();
    else if (mode != Panel::TRACK_PLAYER_PREVIEW && points_data.empty())
        DeleteViews();
    else if (const Ref<PreviewView> view = ViewOf(mode))
        UpdateView(*view, dt);
    else
        BuildView(mode);
}

// Views

void TestPreview::BuildView(int mode)
{
    DeleteViews();
    show_one_user_data = Panel::show_one_user_data;
    if (mode == Panel::TRACK_PLAYER_PREVIEW)
        return BuildPlayerView();

    // Declared out here because data refers into it until the end.
    PlayerRecords::Touches one_user;
    if (show_one_user_data) {
        const PlayerRecords records(Panel::json);
        if (records.Count() == 0)
            return;
        one_user = records.Join(scene_id);
        Panel::data_id = records.Find(scene_id).value_or(Panel::data_id);
    }
    const std::string& data = show_one_user_data ? one_user.data : points_data;
    scene_time = 0;
    Panel::info2 = "";
    if (mode == Panel::TRACK_LIVE_PREVIEW) {
        Add(live_preview = Make<LivePreview>(data));
        SetPointSize(show_one_user_data ? one_user.records : scene_points_count);
        Panel::info = Numbers::ToText(int(live_preview->points.size()) - 1); // without the empty last piece
    } else if (mode == Panel::TRACK_CLICKS_HEATMAP) {
        Add(touches_heatmap = Make<TouchesHeatmap>(data, bg_width));
        Panel::info2 = "Touches count: " + Numbers::ToText(touches_heatmap->touches_count);
    } else {
        Add(movements_heatmap = Make<MovementsHeatmap>(data, bg_width));
        Panel::info = Numbers::ToText(int(movements_heatmap->movements.size()));
    }
}

void TestPreview::BuildPlayerView()
{
    const PlayerRecords records(Panel::json);
    if (!scene_data_empty && records.Has(Panel::data_id)) {
        SetPointSize(records.Count());
        Add(player_preview = Make<PlayerPreview>(records.At(Panel::data_id)));
        Panel::SetCurrentSceneText(Panel::data_id);
    }
    // This also runs when no view was built, and then again in every frame, which holds both
    // clocks at the start until there is a record to replay.
    Panel::scene_time = scene_duration;
    scene_time = 0;
}

void TestPreview::UpdateView(PreviewView& view, double dt)
{
    if (touches_heatmap)
        touches_heatmap->map_x = Numbers::ToInt(X());
    if (player_preview)
        player_preview->bg_x = X();
    view.SetVisible(true);
    view.Update(dt);

    if (show_one_user_data != Panel::show_one_user_data)
        DeleteViews(); // the next frame builds the view again, from the other data
    else if (Panel::show_longest_scene && PlayerRecords(Panel::json).Count() > 0)
        JumpToLongestRecord();
}

Ref<PreviewView> TestPreview::ViewOf(int mode) const
{
    // The order is that of the TRACK constants. TRACK_NONE is one past the end, so callers must
    // not pass it.
    const Ref<PreviewView> views[] = {live_preview, touches_heatmap, movements_heatmap, player_preview};
    return views[mode];
}

void TestPreview::HideViews()
{
    for (int mode = 0; mode < Panel::TRACK_NONE; mode++)
        if (const Ref<PreviewView> view = ViewOf(mode); view && view->IsVisible())
            view->Hide();
}

void TestPreview::DeleteViews()
{
    // Hiding comes first, because it lifts the fingers that a visible player replay holds down.
    HideViews();
    RemoveAll();
    live_preview = nullptr;
    touches_heatmap = nullptr;
    movements_heatmap = nullptr;
    player_preview = nullptr;
}

} // namespace Velm::Kivoro::SceneTesting
