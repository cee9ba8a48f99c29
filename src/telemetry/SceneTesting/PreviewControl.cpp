/*
 * Builds a draggable panel of text fields that act as buttons and info lines, and keeps the state
 * that they change. CheckTouch takes hold of a touch, and Update then follows it until it ends and
 * becomes a drag or a tap. A tap changes the mode, the cell size or a request flag; it loads no
 * data itself. Update also copies the info texts and loading flags to the display. A field's
 * background colour is both its look and its state, since taps read it to see whether the field is
 * available.
 */
#include "telemetry/SceneTesting/PreviewControl.h"

#include "core/Storage/Data.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/SceneTesting/PlayerRecords.h"
#include "telemetry/SceneTesting/TestPoint.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"
#include "runtime/picture/Drawing.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

// Must be one more than the highest row given to AddField, because the background's height comes
// from it.
constexpr int ROWS = 11;
constexpr double ROW_HEIGHT = 50;
constexpr double ROW_WIDTH = 0.28 * Data::default_width;
constexpr double MARGIN = 4;
constexpr double CLOSE_WIDTH = 0.2; // fraction of a row's width
constexpr int SCALE_FONT_SIZE = PreviewControl::font_size - 3;
constexpr double SPINNER_SCALE = 0.25;
constexpr double SPINNER_INSET = 20;

constexpr double TAP_DISTANCE = 20; // a touch that travels so far drags the panel and taps nothing
constexpr double DIMMED = 0.2;
constexpr double BRIGHTENING = 2; // opacity per second
constexpr int SCALE_STEP = 5;
// From 25 a cell grows to 30 and then stops; from 10 it shrinks to 5 and then stops. So the steps
// can't bring it to 0, by which the heatmap would divide.
constexpr int SCALE_LIMIT = 30; // a cell grows only while it is smaller

void SetState(TextField& field, uint32_t rgb)
{
    // Called on every update for some fields, so it writes only when the colour changes.
    if (field.BackgroundColour() != rgb)
        field.SetBackground(true, rgb);
}

void SetAvailable(TextField& field, bool available)
{
    SetState(field, available ? PreviewControl::COLOR_DESELECTED : PreviewControl::COLOR_INACTIVE);
}

bool IsAvailable(const TextField& field)
{
    // A selected field has another colour and so doesn't count as available either.
    return field.BackgroundColour() == PreviewControl::COLOR_DESELECTED;
}

void Show(TextField& field, const std::string& text)
{
    if (field.Text() != text)
        field.SetText(text);
}

std::string TwoDigits(int64_t number)
{
    // 7 becomes "07", and 42 stays "42".
    return (number < 10 ? "0" : "") + Numbers::ToText(number);
}

} // namespace

PreviewControl::PreviewControl()
{
    name = "test_preview_control";
    Drawing& background = GetDrawing();
    background.BeginFill(COLOR_SELECTED);
    // The fill reaches beyond the rows by the margin on all four sides.
    background.Rectangle(-MARGIN, -MARGIN, ROW_WIDTH + 2 * MARGIN, ROWS * ROW_HEIGHT + 2 * MARGIN);
    background.EndFill();
    // Puts the right edge of the rows at the right edge of the visible area, border included.
    SetX(Data::default_width + Data::border_x - ROW_WIDTH);

    live_preview_field = AddField("live_preview_field", "Live Preview", 0, 0, 1 - CLOSE_WIDTH);
    close_panel = AddField("close_panel", "X", 0, 1 - CLOSE_WIDTH, CLOSE_WIDTH);
    touches_hetamap_field = AddField("touches_hetamap_field", "Heatmap", 1);
    increase_scale_field = AddField("increase_scale_field", "Scale +", 2, 0, 0.5, SCALE_FONT_SIZE);
    decrease_scale_field = AddField("decrease_scale_field", "Scale -", 2, 0.5, 0.5, SCALE_FONT_SIZE);
    movements_heatmap_field = AddField("movements_heatmap_field", "Movements", 3);
    one_player_field = AddField("one_player_field", "", 4);
    player_preview_field = AddField("player_preview_field", "Player Preview", 5);
    select_next_player = AddField("select_next_player", "Next Player", 6);
    select_previous_scene = AddField("select_previous_scene", "Past Scene", 7, 0, 0.5);
    select_next_scene = AddField("select_next_scene", "Next Scene", 7, 0.5, 0.5);
    info_field = AddField("info_field", "Info", 8);
    info_field2 = AddField("info_field2", "", 9);
    info_field3 = AddField("info_field3", "", 10);

    // Starts from the field's present format, so the size, colour and alignment are kept.
    TextFormat bold = close_panel->Format();
    bold.font = "Open Sans";
    bold.bold = true;
    close_panel->SetFormat(bold);
    for (const Field& field : {info_field, info_field2, info_field3})
        SetState(*field, COLOR_TEXT_FIELD);

    // These rows are the three modes whose spinners follow all_data_loading; the one in the "Next
    // Player" row follows player_data_loading. Spinners are added after the fields and so lie
    // above them.
    all_data_loading_anims = {AddSpinner(0, 1 - CLOSE_WIDTH), AddSpinner(1), AddSpinner(3)};
    player_data_loading_anim = AddSpinner(6);
    // Both calls go through the fields, so they have to come after all of them are made.
    ShowOneOrAll();
    MarkControls();
}

PreviewControl::~PreviewControl() = default;

/// `left` and `width` are shares of a row's width.
PreviewControl::Field PreviewControl::AddField(const char* field_name, const std::string& label, int row,
                                               double left, double width, int size)
{
    auto field = Make<TextField>();
    field->name = field_name;
    field->SetBox(width * ROW_WIDTH, ROW_HEIGHT);
    // Row 7 begins at y = 350, and a left share of 0.5 puts the field in the right half of its
    // row.
    field->SetPosition(left * ROW_WIDTH, row * ROW_HEIGHT);
    field->SetBackground(true, COLOR_DESELECTED);
    field->SetBorder(true, COLOR_SELECTED);
    SetText(*field, label, size);
    Add(field);
    return field;
}

Ref<DisplayObject> PreviewControl::AddSpinner(int row, double right)
{
    const Ref<Clip> spinner = Symbol::Named("LoaderAnimation").New();
    spinner->name = "spinner_" + Numbers::ToText(row + 1);
    spinner->SetScale(SPINNER_SCALE);
    // The half row centres it vertically, at y = 175 for row 3. It stays hidden until Update sees
    // its loading flag.
    spinner->SetPosition(right * ROW_WIDTH - SPINNER_INSET, (row + 0.5) * ROW_HEIGHT);
    spinner->SetVisible(false);
    Add(spinner);
    return spinner;
}

void PreviewControl::SetText(TextField& field, const std::string& text, int size)
{
    field.SetFormat(
        {"Open Sans Light", double(size), TestPoint::COLOR_WHITE, false, TextFormat::Align::CENTER});
    field.SetText(text);
}

// Touches

bool PreviewControl::CheckTouch(const Ref<InputPoint>& point)
{
    // True means that the panel claims the touch. Nothing is pressed yet: that waits for the touch
    // to end.
    if (!HitsBox(point->Position()))
        return false;
    touch = point;
    return true;
}

void PreviewControl::FollowTouch()
{
    if (!touch)
        return;
    // While the touch lasts, the panel moves along with it, even by distances that still count as
    // a tap.
    if (!touch->deleted)
        return SetPosition(X() + touch->dx, Y() + touch->dy);
    // Lets go of the touch before acting on it, so one touch can't tap twice. One that travelled
    // 15 is a tap, one that travelled 20 is not.
    const Ref<InputPoint> ended = std::exchange(touch, nullptr);
    if (ended->distance < TAP_DISTANCE)
        Tap(ended->Position());
}

void PreviewControl::Tap(Point at)
{
    const auto hits = [&](const Field& field) { return field->HitsBox(at); };
    // Dims the field as feedback only when the press is accepted; Update brightens it again.
    const auto presses = [&](const Field& field, bool is_possible) {
        const bool is_pressed = is_possible && hits(field) && IsAvailable(*field);
        if (is_pressed)
            field->SetAlpha(DIMMED);
        return is_pressed;
    };
    const bool is_player_mode = tracking_mode == TRACK_PLAYER_PREVIEW;

    // The first match wins. In player mode the one-or-all field is inactive, so its press fails
    // and the next branch asks for the longest scene. "Next Player" must be fully bright again to
    // be pressed: from 0.2 at 2 per second that takes 0.4 seconds, which spaces out the requests.
    if (hits(close_panel))
        SetVisible(false);
    else if (hits(live_preview_field))
        TapViewMode(TRACK_LIVE_PREVIEW);
    else if (hits(touches_hetamap_field))
        TapViewMode(TRACK_CLICKS_HEATMAP);
    else if (hits(movements_heatmap_field))
        TapViewMode(TRACK_MOVEMENTS_HEATMAP);
    else if (hits(player_preview_field))
        TapPlayerPreview();
    else if (presses(one_player_field, true))
        TapOneOrAll();
    else if (hits(one_player_field) && is_player_mode)
        show_longest_scene = true;
    else if (presses(select_next_player, select_next_player->Alpha() >= 1))
        next_user_clicked = true;
    else if (presses(decrease_scale_field, pixel_scale > SCALE_STEP))
        pixel_scale -= SCALE_STEP;
    else if (presses(increase_scale_field, pixel_scale < SCALE_LIMIT))
        pixel_scale += SCALE_STEP;
    else if (presses(select_next_scene, is_player_mode))
        next_scene_clicked = true;
    else if (presses(select_previous_scene, is_player_mode))
        TapPastScene();
}

void PreviewControl::TapViewMode(int mode)
{
    // A second tap on the active mode turns it off.
    if (tracking_mode == mode)
        return SwitchMode(TRACK_NONE);
    if (mode != TRACK_MOVEMENTS_HEATMAP)
        Show(*info_field, "Info");
    // Brings back the choice between one player and all players that a replay had overridden. It
    // comes before SwitchMode, whose MarkControls reads it.
    show_one_user_data = last_data_mode;
    ShowOneOrAll();
    SwitchMode(mode);
}

void PreviewControl::TapPlayerPreview()
{
    if (tracking_mode == TRACK_PLAYER_PREVIEW)
        return SwitchMode(TRACK_NONE);
    // Remembers the choice only when coming from another mode. After a replay is turned off,
    // show_one_user_data is still true from it, and saving that would lose the earlier choice.
    if (tracking_mode != TRACK_NONE)
        last_data_mode = show_one_user_data;
    show_one_user_data = true;
    player_preview_clicked = true;
    ShowOneOrAll();
    SwitchMode(TRACK_PLAYER_PREVIEW);
}

void PreviewControl::TapOneOrAll()
{
    // Sets both values, so the choice also survives a later replay.
    last_data_mode = show_one_user_data = !show_one_user_data;
    ShowOneOrAll();
}

void PreviewControl::TapPastScene()
{
    // 0 remains when there is no earlier record. Otherwise the index steps back first, so from 3
    // the scene of record 2 is taken.
    previous_scene_id = 0;
    if (data_id > 0) {
        previous_scene_id = PlayerRecords(json).SceneId(--data_id);
        first_scene = true;
    }
    previous_scene_clicked = true;
}

/// During a player replay no ads are shown, and pop-ups buy automatically.
void PreviewControl::SwitchMode(int mode)
{
    // Compares with the old mode, so tracking_mode may change only afterwards. Entering the replay
    // mode twice in a row would save false over the real ad setting; TapPlayerPreview avoids this
    // by leaving the mode on a second tap.
    if (mode == TRACK_PLAYER_PREVIEW)
        ads_were_enabled = std::exchange(IAPList::ads_enabled, false);
    else if (tracking_mode == TRACK_PLAYER_PREVIEW)
        IAPList::ads_enabled = ads_were_enabled;
    auto_buy_item = mode == TRACK_PLAYER_PREVIEW;
    tracking_mode = mode;
    MarkControls();
}

// Display

void PreviewControl::MarkControls()
{
    // Indexed by the mode's value, so the order must follow the TRACK_ constants, with TRACK_NONE
    // after them. In that mode no field is selected.
    const Field modes[] = {live_preview_field, touches_hetamap_field, movements_heatmap_field,
                           player_preview_field};
    for (int mode = 0; mode < TRACK_NONE; mode++)
        SetState(*modes[mode], mode == tracking_mode ? COLOR_SELECTED : COLOR_DESELECTED);

    const bool is_player_mode = tracking_mode == TRACK_PLAYER_PREVIEW;
    for (const Field& field : {increase_scale_field, decrease_scale_field})
        SetAvailable(*field, tracking_mode == TRACK_CLICKS_HEATMAP);
    // Both get the same state here; ShowPlayerMode then sets each by the records that lie before
    // and after the current one.
    for (const Field& field : {select_previous_scene, select_next_scene})
        SetAvailable(*field, is_player_mode && PlayerRecords(json).Has(data_id));
    SetAvailable(*one_player_field, !is_player_mode);
    SetAvailable(*select_next_player, show_one_user_data);
}

void PreviewControl::ShowOneOrAll()
{
    // Repeats what MarkControls does for this field, because TapOneOrAll changes the choice
    // without a change of mode.
    SetAvailable(*select_next_player, show_one_user_data);
    Show(*one_player_field, show_one_user_data ? "One Player Data" : "All Players Data");
}

void PreviewControl::Update(double dt)
{
    // Read before the touch is handled, so a tap on the close field shows in this flag at the next
    // update.
    hidden = !IsVisible();
    // A field dimmed to 0.2 is at 0.4 after a tenth of a second; the minimum stops it at 1.
    for (const Ref<DisplayObject>& control : Children())
        if (control->Alpha() < 1)
            control->SetAlpha(std::min(1.0, control->Alpha() + BRIGHTENING * dt));
    // Goes before ShowMode, so that a mode chosen by this tap is shown in the same update.
    FollowTouch();

    ShowMode(dt);
    Show(*info_field2, info2);
    Show(*info_field3, info3);
    player_data_loading_anim->SetVisible(player_data_loading);
    for (const Ref<DisplayObject>& spinner : all_data_loading_anims)
        spinner->SetVisible(all_data_loading);
}

void PreviewControl::ShowMode(double dt)
{
    switch (tracking_mode) {
    case TRACK_LIVE_PREVIEW:
        return Show(*info_field, "Touches: " + info);
    case TRACK_CLICKS_HEATMAP:
        return Show(*info_field, info);
    case TRACK_MOVEMENTS_HEATMAP:
        return Show(*info_field, "Movements: " + info);
    case TRACK_PLAYER_PREVIEW:
        return ShowPlayerMode(dt);
    default:
        // Without a mode there is no player to step through, whatever the one-or-all choice says.
        SetAvailable(*select_next_player, false);
    }
}

void PreviewControl::ShowPlayerMode(double dt)
{
    // Until records arrive, the states set by MarkControls stand. Afterwards the first record has
    // no past scene and the last has no next one.
    if (!json.IsNone()) {
        SetAvailable(*select_next_scene, PlayerRecords(json).Has(data_id + 1));
        SetAvailable(*select_previous_scene, data_id > 0);
    }
    // Counts down the time left. Once it is below 0, the field keeps the text that it had.
    scene_time -= dt;
    if (scene_time < 0)
        return;
    // Rounds once, before splitting, so that 59.999 becomes 6000 hundredths and shows as
    // "1:00.00". 75.5 gives 7550, shown as "1:15.50".
    const int64_t hundredths = std::llround(scene_time * 100);
    Show(*info_field, "Duration " + Numbers::ToText(hundredths / 6000) + ":" +
                          TwoDigits(hundredths / 100 % 60) + "." + TwoDigits(hundredths % 100));
}

// The shared state

void PreviewControl::SetCurrentSceneText(int index)
{
    const PlayerRecords records(json);
    // The index counts from 0 and the text from 1. An index past the end leaves the old text in
    // place.
    if (index < records.Count())
        info2 = "Current scene: " + Numbers::ToText(index + 1) + "/" + Numbers::ToText(records.Count());
    // 3725 seconds show as "1:02:05". The texts reach their fields at the next Update.
    const int64_t seconds = std::llround(records.TotalDuration());
    info3 = "Total play time: " + Numbers::ToText(seconds / 3600) + ":" + TwoDigits(seconds / 60 % 60) + ":" +
            TwoDigits(seconds % 60);
}

void PreviewControl::DropRecords()
{
    // The index and the request flags refer to these records, so they are cleared together with
    // them.
    json = {};
    data_id = 0;
    first_scene = next_scene_clicked = previous_scene_clicked = show_longest_scene = false;
}

void PreviewControl::Reset()
{
    DropRecords();
    tracking_mode = TRACK_NONE;
    start_scene_id = previous_scene_id = 0;
    scene_time = 0;
    pixel_scale = FIRST_PIXEL_SCALE;
    info = info2 = info3 = "";
    show_one_user_data = auto_buy_item = hidden = all_data_loading = player_data_loading = false;
    next_user_clicked = player_preview_clicked = false;
    // Also affects the movement map, which draws its paths half as wide as this size.
    TestPoint::point_size = TestPoint::LARGEST_SIZE;
}

} // namespace Velm::Kivoro::SceneTesting
