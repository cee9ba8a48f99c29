/*
 * Records a scene's touches together with the random seed, and steers the scene through a replay
 * by the preview's flags. Init starts the recorder and, in player mode, the preview; otherwise
 * Update opens the preview later. Update then runs each frame and turns the tester's requests into
 * a next scene and a call to Disappear. MayDisappear has the last word on that: it picks the scene
 * that follows in the record, or refuses when the record has ended. Some request flags are read in
 * ObeyTester but cleared in MayDisappear, so the two must be changed together.
 */
#include "framework/Scene/SceneTester.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "framework/Scene/TemplatePlay.h"
#include "telemetry/SceneTesting/PreviewControl.h"
#include "telemetry/SceneTesting/ReplayViews.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;
using SceneTesting::PreviewControl;
using SceneTesting::TestPreview;

namespace
{

constexpr int LARGEST = std::numeric_limits<int>::max();
/// A replayed finger is lifted a few frames later than the recorded one, and durations are rounded. Without
/// these extra seconds a scene that ended with its winning move would be cut off before that move.
constexpr double REPLAY_LAG = 0.25;

// The fraction is cut off: a draw of 0.5 gives the seed 1073741823.
int NewSeed()
{
    return int(Random::Next() * LARGEST);
}

std::string RecordedBundleId(const AppData& app)
{
    const std::string id = app.bundle_id_android.value_or("");
    return Config::test_scenes_in_builder ? SceneTesting::SceneTesting::PublishedId(id, app.title) : id;
}

// The replay's own touches carry this id. They must not be recorded again, nor be taken by the
// preview, which would keep them from the scene.
bool IsReplayed(const InputPoint& touch)
{
    return touch.id == InputPoint::FAKE_TOUCH_ID;
}

bool IsPlayerMode()
{
    return PreviewControl::tracking_mode == PreviewControl::TRACK_PLAYER_PREVIEW;
}

} // namespace

SceneTester::SceneTester(TemplatePlay& scene)
    : scene(scene)
{
}

// Recording

/// A replayed scene gets the record's seed at the same moment as the recorded one got it: before it shuffles.
void SceneTester::Init(const Ref<TemplateData>& data)
{
    if (!data)
        return;
    if (Config::clicks_tracker_enabled) {
        recorder = Make<SceneTesting::SceneTesting>(RecordedBundleId(*data->app_data.Lock()), data->scene_id,
                                                    data->template_number);
        // The seed is kept in the recorder as well as set, since a replay can shuffle alike only
        // if it knows the seed.
        recorder->seed_value = NewSeed();
        recorder->saved_data_tracking_string = scene.saved_data_tracking_string;
        XorRandom::SetSeed(recorder->seed_value);
    }
    if (Config::scene_testing && IsPlayerMode() && !scene_testing_preview)
        OpenPreview();
}

void SceneTester::TrackUserTouch(const Ref<InputPoint>& touch)
{
    // The background's offset is passed on only if the background is at least as wide as the
    // screen. With `final_width` 1200, a width of 2000 and an X of -300 pass -300, while a width
    // of 1000 passes 0.
    if (recorder && !IsReplayed(*touch))
        recorder->SetTouch(touch, scene.bg_cont->Width() >= Data::final_width ? scene.bg_cont->X() : 0);
}

void SceneTester::EndSession()
{
    if (recorder)
        recorder->EndSession();
    if (scene_testing_preview)
        scene_testing_preview->Stop();
    // Keeps Update from opening a new preview after the session is over.
    has_ended = true;
}

// Replaying

void SceneTester::OpenPreview()
{
    const Ref<TemplateData> data = scene.template_data;
    const Ref<AppData> app = data ? data->app_data.Lock() : nullptr;
    // Returning early leaves the preview null, so Update tries again in the next frame while scene
    // testing is on.
    if (!app || !data->HasData())
        return;
    XorRandom::SetSeed(NewSeed());
    std::string bundle_id = app->bundle_id_android.value_or("");
    if (bundle_id.empty())
        return;
    // Only the first "old" is replaced, so "gameold" becomes "gamefree".
    if (const size_t at = bundle_id.find("old"); at != std::string::npos)
        bundle_id.replace(at, 3, "free");

    scene_testing_preview = Make<TestPreview>();
    scene_testing_preview->Init(bundle_id, data->scene_id, app->title);
    scene_testing_preview->SetTouchable(false);
    scene.Add(scene_testing_preview);
}

bool SceneTester::CheckTouch(const Ref<InputPoint>& touch)
{
    return scene_testing_preview && !IsReplayed(*touch) && scene_testing_preview->CheckTouch(touch);
}

void SceneTester::SetTestingPreviewBgCont()
{
    if (scene_testing_preview)
        scene_testing_preview->SetX(scene.bg_cont->X());
}

void SceneTester::Update(double dt)
{
    if (Config::scene_testing && !scene_testing_preview && !has_ended)
        OpenPreview();
    if (recorder)
        recorder->Update(dt);
    if (!scene_testing_preview)
        return;
    TestPreview& preview = *scene_testing_preview;
    preview.bg_width = Numbers::ToInt(scene.bg_cont->Width());
    preview.Update(dt);
    // The flag is cleared as it is read, so one arrival causes one change of scene. It also goes
    // before the tester's other requests, which wait for a later frame.
    if (std::exchange(preview.next_user_arrived, false))
        LeaveFor(preview.first_tracked_scene_id);
    else if (preview.player_preview)
        ObeyTester();
    scene.Add(scene_testing_preview);
}

void SceneTester::ObeyTester()
{
    TestPreview& preview = *scene_testing_preview;
    // The flag stays set here, because MayDisappear needs it to keep the scene chosen now instead
    // of taking the next one in the record.
    if (preview.next_user_clicked)
        LeaveFor(preview.first_tracked_scene_id);
    // A duration of 0 means no time limit. With a duration of 12, the scene is ended once its time
    // passes 12.25.
    if ((preview.scene_duration != 0 && preview.scene_duration + REPLAY_LAG < preview.scene_time) ||
        preview.show_longest_scene) {
        scene.Disappear();
        // Puts the time far below the limit, so that the same record doesn't end the scene again
        // in the next frames.
        preview.scene_time = -LARGEST;
        preview.show_longest_scene = false;
    }
    if (std::exchange(preview.restart_level, false))
        LeaveFor(scene.template_data->scene_id);
    if (std::exchange(PreviewControl::next_scene_clicked, false))
        scene.Disappear();
    // This flag isn't cleared here either. MayDisappear clears it and leads to the same scene.
    if (PreviewControl::previous_scene_clicked)
        LeaveFor(PreviewControl::previous_scene_id);
}

/// Overrides both the scene's own redirect and the end of its chain.
void SceneTester::LeadTo(int scene_id)
{
    scene.next_scene = scene_id;
    // With 0 there is no scene to force, so the redirect and the end of the branch keep their own
    // values.
    if (scene_id == 0)
        return;
    scene.redirect_to_scene = 0;
    scene.template_data->branch_end = false;
}

void SceneTester::LeaveFor(int scene_id)
{
    // Must be cleared before Disappear, or HoldsScene would still report that the scene has to
    // stay.
    records_ran_out = false;
    LeadTo(scene_id);
    scene.Disappear();
}

bool SceneTester::HoldsScene() const
{
    // The mode is tested too, so leaving player mode releases the scene even though the flag is
    // still set.
    return records_ran_out && IsPlayerMode();
}

bool SceneTester::MayDisappear()
{
    if (!scene_testing_preview || !scene_testing_preview->player_preview || !IsPlayerMode())
        return true;
    TestPreview& preview = *scene_testing_preview;
    if (std::exchange(PreviewControl::previous_scene_clicked, false)) {
        LeadTo(PreviewControl::previous_scene_id);
    } else if (!preview.next_user_clicked) {
        // No scene follows in the record. Both flags are set and the scene stays, until LeaveFor
        // clears `records_ran_out`.
        if (preview.next_scene_id == 0) {
            preview.user_data_end = records_ran_out = true;
            ErrorLog::Trace("User data ended ", ErrorLog::SCREEN);
            return false;
        }
        LeadTo(preview.next_scene_id);
    }
    preview.next_user_clicked = false;
    return true;
}

} // namespace Velm::Kivoro
