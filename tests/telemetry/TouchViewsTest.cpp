/*
 * Checks how recorded touches are parsed, drawn as tap and movement maps, shown live and replayed
 * as input, and how the panel that switches between these modes behaves. Touch and Taps build the
 * recordings as text, a view is made from them, and the tests step frames and read back pixels,
 * child counts or the fingers put down. PreviewPanel extends TouchViews and works the panel by
 * tapping its fields. Mode, cell size and messages are static in the panel, so the fixture resets
 * them when it is destroyed.
 */
#include "Kept.h"
#include "core/Hand.h"
#include "core/UI/Art.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/SceneTesting/Heatmaps.h"
#include "telemetry/SceneTesting/PreviewControl.h"
#include "telemetry/SceneTesting/ReplayViews.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Json.h"
#include "runtime/display/TextField.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro::SceneTesting;
using Panel = PreviewControl;

namespace
{

// Writes a record as x;y;time triples, a start at 0.00 and an end at 1.00. The second semicolon
// closes the record, which leaves an empty piece after the last one: two taps read back as three
// records.
std::string Touch(Point from, Point to, int times = 1)
{
    const auto text = [](Point at) { return Numbers::ToText(at.x) + ";" + Numbers::ToText(at.y); };
    std::string data;
    for (int i = 0; i < times; i++)
        data += text(from) + ";0.00;" + text(to) + ";1.00;;";
    return data;
}

std::string Taps(Point at, int times)
{
    return Touch(at, at, times);
}

struct TouchViews : Art, Hand, testing::Test
{
    ~TouchViews() override { Panel::Reset(); }

    // Sets the handler before the view exists, so that no finger goes unrecorded. The data is
    // pasted into the JSON unescaped and must hold no quotes or backslashes.
    Ref<PlayerPreview> Replay(const std::string& data)
    {
        offer = [this](const Ref<InputPoint>& touch) { fingers.push_back(touch); };
        return Make<PlayerPreview>(Json::Read(R"({"touch_data": ")" + data + "\"}"));
    }
    // Advances the input first and the view second, in steps of a sixtieth: 60 frames are one
    // second of the recording.
    void Run(PreviewView& view, int frames)
    {
        for (int i = 0; i < frames; i++) {
            Frame();
            view.Update(1.0 / 60);
        }
    }

    std::vector<Ref<InputPoint>> fingers;
};

struct PreviewPanel : TouchViews
{
    PreviewPanel()
    {
        stage->Add(panel);
        offer = [this](const Ref<InputPoint>& touch) { panel->CheckTouch(touch); };
    }

    void Frames(int count)
    {
        for (int i = 0; i < count; i++) {
            Frame();
            panel->Update(1.0 / 60);
        }
    }
    Ref<TextField> Field(const char* name) const { return panel->Child<TextField>(name); }
    // Presses, slips and lifts over several frames. The position is looked up at each call because
    // a slip can drag the whole panel elsewhere.
    void Tap(const char* name, Point slip = {})
    {
        const Point at = Field(name)->BoundsIn(nullptr).Centre();
        Press(at);
        Frames(2);
        Move(at + slip);
        Frames(1);
        Lift(at + slip);
        Frames(6);
    }

    // One test writes this switch itself and the replay mode turns it off, so its value is held
    // here for the life of the fixture.
    Kept<bool> ads{Kivoro::IAPList::ads_enabled};
    const Ref<Panel> panel = Make<Panel>();
};

} // namespace

TEST(TouchRecord, ReadsSamplesAndTheLengthOfThePath)
{
    const struct
    {
        const char* text;
        size_t samples;
        // The sum of the horizontal and vertical parts of each step: from -5, 0 to 5, 10 it is 10
        // + 10 = 20, not the straight 14. Below two samples it is -1.
        int distance;
    } cases[] = {{"", 0, -1},
                 {"1;2;0.5;7;8", 1, -1},
                 {"-5.0;0;0;5.0;10;1", 2, 20},
                 {"0;0;0;0.9;0;1;1.8;0;2;2.7;0;3", 4, 0}, // cut after each step
                 {"0;0;0;x;1;1;1e999;1;1;1;1e300;1;1;1;NaN;3;4;2", 2, 7}};
    // In the last case only the first and final triples hold nothing but usable numbers. The four
    // between are skipped, and the path is 3 + 4 = 7.
    for (const auto& [text, samples, distance] : cases) {
        EXPECT_EQ(TouchRecord(text).points.size(), samples) << text;
        EXPECT_EQ(TouchRecord(text).distance, distance) << text;
    }
    EXPECT_EQ(TouchRecord::ReadAll(Taps({1, 1}, 2)).size(), 3u);
    // Split at every pair, these semicolons would make 150,001 empty records, so the cap is what
    // ends the reading.
    EXPECT_EQ(TouchRecord::ReadAll(std::string(300'000, ';')).size(), TouchRecord::MOST_RECORDS);

    // Bars separate the sections, and a third one is ignored. Only the first colon splits a name
    // from its value, so 1:2 stays whole.
    const SavedDataSnapshot snapshot("coins:5;at:1:2;|name:x;|ignored:1");
    EXPECT_EQ(snapshot.per_app, (std::vector<SavedDataParam>{{"coins", "5"}, {"at", "1:2"}}));
    EXPECT_EQ(snapshot.global, (std::vector<SavedDataParam>{{"name", "x"}}));
}

// With 17 units to a cell, x = 170 * i + 40 falls in column 10 * i + 2, and y = 40 in row 2.
// Measured against the busiest cell's 20, the counts are 100, 60, 45, 25 and 5 percent.
TEST_F(TouchViews, TheTapMapColoursCellsInFourBandsAndReadsThemBack)
{
    const struct
    {
        int count;
        uint32_t argb;
    } cells[] = {{20, 0xF5FF0000}, {12, 0xF5FF6600}, {9, 0xDCBFFF00}, {5, 0xBE00FF5F}, {1, 0x96003FFF}};
    // A path of 20 is already too long for a tap, so the total stays 20 + 12 + 9 + 5 + 1 = 47.
    std::string data = Touch({0, 0}, {20, 0}) + Touch({0, 0}, {90, 0}); // no taps
    for (int i = 0; i < 5; i++)
        data += Taps({170.0 * i + 40, 40}, cells[i].count);
    const auto map = Make<TouchesHeatmap>(data, 800);
    EXPECT_EQ(map->touches_count, 47);
    EXPECT_EQ(Panel::info, "Max touches: 20");
    EXPECT_EQ(map->grid->Bounds(), (Rect{0, 0, 60, 45}));
    for (int i = 0; i < 5; i++) {
        EXPECT_EQ(map->grid->Pixel(10 * i + 2, 2), cells[i].argb) << i;
        EXPECT_TRUE(map->CheckTouch(Make<InputPoint>(Point{170.0 * i + 40, 40})));
        EXPECT_EQ(Panel::info, "Touches count: " + std::to_string(cells[i].count));
    }
    // 720 / 17 and 722 / 17 both give column 42, the cell chosen last. A second touch there drops
    // the choice and brings the maximum back.
    EXPECT_FALSE(map->CheckTouch(Make<InputPoint>(Point{722, 42}))); // the same place again
    EXPECT_EQ(Panel::info, "Max touches: 20");

    // Update has to notice the new cell size: 40 / 32 puts the busiest taps in cell 1, 1. The
    // count of 1 shows that the new grid replaces the old one instead of covering it.
    Panel::pixel_scale = 32;
    map->Update(0);
    EXPECT_EQ(map->grid->Pixel(1, 1), 0xF5FF0000);
    EXPECT_EQ(map->Count(), 1);
}

TEST_F(TouchViews, AWideTapMapFollowsTheScrolledScene)
{
    const auto map = Make<TouchesHeatmap>(Taps({-400, 100}, 3) + Taps({-5000, 100}, 9), 2048);
    EXPECT_EQ(map->X(), -768);
    EXPECT_EQ(map->max_value, 3); // taps outside the grid count as one
    // The scroll offset is taken off the touch before the lookup: 100 - 500 = -400, where the
    // three taps are.
    map->map_x = 500;
    EXPECT_TRUE(map->CheckTouch(Make<InputPoint>(Point{100, 100})));
    EXPECT_EQ(Panel::info, "Touches count: 3");

    // At 2 units to a cell this width would ask for a billion columns, so the grid can't be sized
    // straight from it.
    Panel::pixel_scale = 2;
    EXPECT_EQ(Make<TouchesHeatmap>("", 2'000'000'000)->max_value, 0);
}

// Cells are 5 units wide here, so 100, 200 and 300 become 20, 40 and 60. Starts are blue from 255
// and ends red from 170, each repeat taking off 85 down to a floor of 85. The path of 20 is too
// short to be a movement.
TEST_F(TouchViews, TheMovementMapDarkensBusyCellsAndDrawsAtMost75)
{
    const auto map = Make<MovementsHeatmap>(
        Touch({100, 100}, {300, 100}, 3) + Touch({300, 200}, {100, 200}) + Touch({0, 0}, {20, 0}), 1024);
    EXPECT_EQ(map->movements.size(), 4u);
    EXPECT_EQ(map->grid->Pixel(20, 20), 0xFF000055u); // 255, 170, 85
    EXPECT_EQ(map->grid->Pixel(60, 20), 0xFF550000u); // 170, 85, and no lower
    EXPECT_EQ(map->grid->Pixel(60, 40), 0xFF0000FFu);
    EXPECT_EQ(map->grid->Pixel(20, 40), 0xFFAA0000u);
    const auto picture = Make<Picture>(400, 300);
    picture->Draw(*map);
    EXPECT_GT(picture->Pixel(200, 100) >> 16 & 255, 250u); // to the right
    EXPECT_EQ(picture->Pixel(200, 200) & 0xFFFFFF, TestPoint::COLOR_BLUE);

    std::string many;
    for (int i = 0; i < 150; i++)
        many += Touch({5.0 * i, 0}, {5.0 * i, 100});
    const auto crowded = Make<MovementsHeatmap>(many, 1024);
    EXPECT_EQ(crowded->movements.size(), 150u);
    // The paths lie 5 units apart, one column each, so the width of the coloured area is the
    // number drawn.
    EXPECT_EQ(crowded->grid->Find(0xFF000000, 0, false).width, 75);
}

TEST_F(TouchViews, TheLiveViewDrawsTrailsAndDotsAndLetsThemFade)
{
    const auto view =
        Make<LivePreview>(Touch({20, 20}, {220, 20}) + Taps({50, 80}, 1) + Touch({150, 80}, {170, 80}));
    Run(*view, 60);
    const auto picture = Make<Picture>(300, 100);
    picture->Draw(*view);
    // A trail is blue near its start and red near its end.
    EXPECT_GT(picture->Pixel(24, 20) & 255, 230u);
    EXPECT_GT(picture->Pixel(212, 20) >> 16 & 255, 230u);
    EXPECT_EQ(picture->Pixel(50, 80), 0xFF000000 | TestPoint::COLOR_GREEN);
    // Too long for a dot and too short for a trail, it draws nothing.
    EXPECT_EQ(picture->Pixel(150, 80), 0u); // a path of exactly 20

    Run(*view, 65);
    EXPECT_EQ(view->Count(), 0);
    EXPECT_EQ(view->points.size(), 1u); // the empty last piece
}

TEST_F(TouchViews, TheLiveViewShowsAtMost400AndTheOthersLater)
{
    const auto view = Make<LivePreview>(Taps({5, 5}, 400) + "9;9;0;9;9;5");
    // The 401st record has to wait for room. It spans five seconds where the taps span one, so it
    // alone is left after three more seconds.
    view->Update(0.1);
    EXPECT_EQ(view->Count(), 400);
    for (int i = 0; i < 3; i++)
        view->Update(1);
    EXPECT_EQ(view->Count(), 1);
    for (int i = 0; i < 4; i++)
        view->Update(1);
    EXPECT_EQ(view->state, LivePreview::STAT_EMPTY);
}

TEST_F(TouchViews, ReplayedFingersMoveLikeRealOnesAndTapsFollowTheBackground)
{
    // Two samples share the time 0.5, a step without duration that must not upset the sums below.
    // The second record moves only 20 and is shifted by bg_x: 10 - 300 = -290.
    const auto view = Replay("0;0;0;100;0;0.5;100;0;0.5;100;50;1;;" + Touch({10, 10}, {30, 10}));
    view->bg_x = -300;
    Panel::hidden = true;
    Run(*view, 2);
    ASSERT_EQ(fingers.size(), 2u);
    EXPECT_EQ(fingers[0]->id, InputPoint::FAKE_TOUCH_ID);
    EXPECT_EQ(fingers[1]->Position(), (Point{-290, 10}));

    // dx and dy hold a single frame's movement, so they are added right after Frame, before Update
    // moves the finger on. The limit of 70 ends the loop even if the finger never lifts.
    Point moved = {fingers[0]->dx, fingers[0]->dy};
    for (int i = 0; i < 70 && !fingers[0]->deleted; i++) {
        Frame();
        moved = moved + Point{fingers[0]->dx, fingers[0]->dy};
        view->Update(1.0 / 60);
    }
    EXPECT_NEAR(moved.x, 100, 1e-6);
    EXPECT_NEAR(moved.y, 50, 1e-6);
    EXPECT_TRUE(fingers[0]->deleted && fingers[1]->deleted);
    EXPECT_FALSE(view->At(0)->IsVisible() || view->At(1)->IsVisible());
}

TEST_F(TouchViews, NoFingerStaysDownWhenItsViewIsHiddenOrGone)
{
    // Either way the view goes five frames into a touch of one second, with the finger still down.
    // The frames that follow let the release pass through the input.
    for (const bool is_hidden : {true, false}) {
        Ref<PlayerPreview> view = Replay(Touch({0, 0}, {100, 0}));
        Run(*view, 5);
        ASSERT_EQ(MultitouchInput::points.size(), 1u);
        if (is_hidden)
            view->Hide();
        else
            view = nullptr;
        Frame(6);
        EXPECT_TRUE(MultitouchInput::points.empty());
    }
}

TEST_F(PreviewPanel, SwitchesModesAndCellSizes)
{
    Tap("increase_scale_field");
    EXPECT_EQ(Panel::pixel_scale, 17); // only for the heat map
    Tap("touches_hetamap_field");
    EXPECT_EQ(Field("touches_hetamap_field")->BackgroundColour(), Panel::COLOR_SELECTED);
    // Steps are 5 and both ends hold: 17 goes down to 2 and stays, then up to 32 and stays.
    for (const int size : {12, 7, 2, 2}) {
        Tap("decrease_scale_field");
        EXPECT_EQ(Panel::pixel_scale, size);
    }
    for (const int size : {7, 12, 17, 22, 27, 32, 32}) {
        Tap("increase_scale_field");
        EXPECT_EQ(Panel::pixel_scale, size);
    }
    Tap("touches_hetamap_field");
    EXPECT_EQ(Panel::tracking_mode, Panel::TRACK_NONE);

    const Point place = panel->Position();
    // A press that slips drags the panel by the same distance and must not count as a tap on the
    // field where it began.
    Tap("live_preview_field", {-200, 30});
    EXPECT_EQ(panel->Position(), (place + Point{-200, 30}));
    EXPECT_EQ(Panel::tracking_mode, Panel::TRACK_NONE);
    Tap("close_panel");
    EXPECT_TRUE(Panel::hidden);
}

TEST_F(PreviewPanel, ThePlayerReplayLeavesTheSwitchesAsItFoundThem)
{
    // Both starting values matter: a way out that simply turned ads on would pass with true and
    // fail with false. The ways out are the same field again and a direct change to another mode.
    for (const bool had_ads : {true, false}) {
        for (const char* way_out : {"player_preview_field", "movements_heatmap_field"}) {
            Kivoro::IAPList::ads_enabled = had_ads;
            Tap("player_preview_field");
            EXPECT_TRUE(Panel::auto_buy_item && Panel::show_one_user_data && !Kivoro::IAPList::ads_enabled);
            Tap(way_out);
            EXPECT_EQ(Kivoro::IAPList::ads_enabled, had_ads);
            EXPECT_FALSE(Panel::auto_buy_item);
        }
        EXPECT_EQ(Field("one_player_field")->Text(), "All Players Data");
    }
}

TEST_F(PreviewPanel, MovesThroughAPlayersRecordsAndShowsTheirTimes)
{
    // Ids and durations come as text and as numbers and must read alike. Together 3600.2 + 124.5 =
    // 3724.7 seconds, shown as 1:02:05.
    Panel::json = Json::Read(R"({"data": [{"scene_id": "7", "scene_duration": "3600.2"},
                                          {"scene_id": 8, "scene_duration": 124.5}]})");
    Panel::data_id = 1;
    Tap("player_preview_field");
    Panel::SetCurrentSceneText(1);
    Panel::scene_time = 76;
    // The time counts down: 76 - 0.5 = 75.5, or 1:15.50. The later step of 80 would pass zero, and
    // then the last text stays.
    panel->Update(0.5);
    EXPECT_EQ(Field("info_field")->Text(), "Duration 1:15.50");
    EXPECT_EQ(Field("info_field2")->Text(), "Current scene: 2/2");
    EXPECT_EQ(Field("info_field3")->Text(), "Total play time: 1:02:05");
    panel->Update(80);
    EXPECT_EQ(Field("info_field")->Text(), "Duration 1:15.50");

    Tap("select_next_scene");
    EXPECT_FALSE(Panel::next_scene_clicked); // there is none
    Tap("select_previous_scene");
    EXPECT_TRUE(Panel::previous_scene_clicked && Panel::first_scene);
    EXPECT_EQ(Panel::previous_scene_id, 7);
    Tap("select_next_scene");
    Tap("one_player_field");
    EXPECT_TRUE(Panel::next_scene_clicked && Panel::show_longest_scene);

    Tap("select_next_player");
    // Reads the flag and clears it, so that the next check sees only what the second tap does.
    EXPECT_TRUE(std::exchange(Panel::next_user_clicked, false));
    Tap("select_next_player");
    EXPECT_FALSE(Panel::next_user_clicked); // it is still dimmed
}
