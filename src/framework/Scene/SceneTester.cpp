#include "framework/Scene/SceneTester.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "framework/Scene/TemplatePlay.h"
#include "telemetry/SceneTesting/PreviewControl.h"

#include "runtime/base/Random.h"

#include <cctype>
#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;
using SceneTesting::PreviewControl;
using SceneTesting::TestPreview;

namespace
{

constexpr int LARGEST = std::numeric_limits<int>::max();

int NewSeed()
{
    return int(Random::Next() * LARGEST);
}

/// A branch that is still in the builder has no id yet, and goes by its title.
std::string RecordedBundleId(const AppData& app)
{
    std::string id = app.bundle_id_android.value_or("");
    if (!Config::test_scenes_in_builder || id != "*bundle_id_android*")
        return id;
    id = app.title;
    std::erase_if(id, [](unsigned char c) { return std::isspace(c); });
    return id + "_builder";
}

} // namespace

SceneTester::SceneTester(TemplatePlay& scene)
    : scene(scene)
{
}

// Recording

void SceneTester::Init(const Ref<TemplateData>& data)
{
    if (scene_testing_preview)
        scene_testing_preview->bg_width = scene.bg_cont->Width();
    if (!data || !Config::clicks_tracker_enabled)
        return;
    recorder = Make<SceneTesting::SceneTesting>(RecordedBundleId(*data->app_data.Lock()), data->scene_id,
                                                data->template_number, scene.first_time_scene_opened);
    recorder->seed_value = NewSeed();
    recorder->saved_data_tracking_string = scene.saved_data_tracking_string;
    XorRandom::SetSeed(recorder->seed_value);
}

void SceneTester::TrackUserTouch(const Ref<InputPoint>& touch)
{
    if (recorder)
        recorder->SetTouch(touch, scene.bg_cont->Width() >= Data::final_width ? scene.bg_cont->X() : 0);
}

void SceneTester::EndSession()
{
    if (recorder)
        recorder->EndSession();
}

// Replaying

void SceneTester::OpenPreview()
{
    const Ref<TemplateData> data = scene.template_data;
    const Ref<AppData> app = data ? data->app_data.Lock() : nullptr;
    if (!app || !data->HasData())
        return;
    XorRandom::SetSeed(NewSeed());
    std::string bundle_id = app->bundle_id_android.value_or("");
    if (bundle_id.empty())
        return;
    if (const size_t at = bundle_id.find("old"); at != std::string::npos)
        bundle_id.replace(at, 3, "free");

    scene_testing_preview = Make<TestPreview>();
    scene_testing_preview->Init(bundle_id, data->scene_id, app->title);
    scene_testing_preview->SetTouchable(false);
    scene_testing_preview->bg_width = scene.bg_cont->Width();
    scene.Add(scene_testing_preview);
}

bool SceneTester::CheckTouch(const Ref<InputPoint>& touch)
{
    return scene_testing_preview && scene_testing_preview->CheckTouch(touch);
}

void SceneTester::SetTestingPreviewBgCont()
{
    if (scene_testing_preview)
        scene_testing_preview->SetX(scene.bg_cont->X());
}

void SceneTester::Update(double dt)
{
    if (Config::scene_testing && !scene_testing_preview)
        OpenPreview();
    if (recorder)
        recorder->Update(dt);
    if (!scene_testing_preview)
        return;
    scene_testing_preview->Update(dt);
    if (scene_testing_preview->player_preview)
        ObeyTester();
    scene.Add(scene_testing_preview);
}

void SceneTester::ObeyTester()
{
    TestPreview& preview = *scene_testing_preview;
    const auto leave_for = [&](int scene_id) {
        scene.next_scene = scene_id;
        scene.Disappear();
    };
    if (preview.next_user_clicked)
        leave_for(preview.first_tracked_scene_id);
    if ((preview.scene_duration != 0 && preview.scene_duration < preview.scene_time) ||
        preview.show_longest_scene) {
        scene.Disappear();
        preview.scene_time = -LARGEST;
        preview.show_longest_scene = false;
    }
    if (std::exchange(preview.restart_level, false))
        leave_for(scene.template_data->scene_id);
    if (std::exchange(PreviewControl::next_scene_clicked, false))
        scene.Disappear();
    if (PreviewControl::previous_scene_clicked)
        leave_for(PreviewControl::previous_scene_id);
}

bool SceneTester::MayDisappear()
{
    if (!scene_testing_preview || !scene_testing_preview->player_preview ||
        PreviewControl::tracking_mode != PreviewControl::TRACK_PLAYER_PREVIEW)
        return true;
    TestPreview& preview = *scene_testing_preview;
    if (std::exchange(PreviewControl::previous_scene_clicked, false)) {
        scene.next_scene = PreviewControl::previous_scene_id;
    } else if (!preview.next_user_clicked) {
        if (preview.next_scene_id == 0) {
            preview.user_data_end = true;
            ErrorLog::Trace("User data ended ", ErrorLog::SCREEN);
            return false;
        }
        scene.next_scene = preview.next_scene_id;
    }
    preview.next_user_clicked = false;
    return true;
}

} // namespace Velm::Kivoro
