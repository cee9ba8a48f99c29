/*
 * Counts visits under one SavedData key per branch and sends an event to StatsTracker when a
 * branch is opened or closed. EnterBranch pushes a record onto data_stack, and ExitBranch pops it
 * to fill the close event, so the calls belong in pairs. Update advances a single timer that each
 * entry sets back to 0. The visit count is kept even while branch_tracker_enabled is off; the
 * events are not sent then.
 */
#include "telemetry/BranchAnalytics.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectTypes.h"
#include "framework/Locks/PromoTemplateSearch.h"
#include "telemetry/QueryValue.h"
#include "telemetry/ServiceIntegrations/StatsTracker.h"

#include "runtime/base/Numbers.h"

namespace Velm
{

using namespace Runtime;
using Kivoro::TemplateData;
using Scenes = std::unordered_map<int, Ref<TemplateData>>;

namespace
{

// Branch 7 gives "branch_7_visit_count". EnterBranch and ResetStatistics both rely on this form.
std::string VisitCountKey(int branch_id)
{
    return "branch_" + Numbers::ToText(branch_id) + "_visit_count";
}

int LockKind(int first_scene_id, const Scenes& scenes)
{
    const auto promo = Kivoro::PromoTemplateSearch::Search(first_scene_id, scenes);
    if (!promo)
        return BranchAnalytics::BRANCH_NOT_LOCKED;
    // The flags are added as numbers: coins plus video ads make 2, which is reported as a mixed
    // lock.
    if (promo->unlock_with_coins + promo->unlock_with_video_ads + promo->locked_with_time > 1)
        return BranchAnalytics::BRANCH_LOCKED_OTHER;
    // At most one flag is set by now. A promo scene with none of them counts as not locked.
    return promo->unlock_with_coins       ? BranchAnalytics::BRANCH_LOCKED_WITH_COINS
           : promo->unlock_with_video_ads ? BranchAnalytics::BRANCH_LOCKED_WITH_VIDEO
           : promo->locked_with_time      ? BranchAnalytics::BRANCH_LOCKED_WITH_TIME
                                          : BranchAnalytics::BRANCH_NOT_LOCKED;
}

/// Returns the type of the first scene that is played, skipping a promo scene.
int TemplateType(int first_scene_id, const Scenes& scenes)
{
    const auto first = scenes.find(first_scene_id);
    // An unknown scene id is reported as type 0.
    if (first == scenes.end())
        return 0;
    const auto next = scenes.find(first->second->next_scene_id);
    // A promo scene whose next scene isn't in the map falls back to its own type.
    const bool is_covered = first->second->IsPromo() && next != scenes.end();
    return (is_covered ? next : first)->second->template_number;
}

// The result starts with "&", so it can't be the first field; that is why branch_id is written out
// in both events.
std::string Field(const char* name, int value)
{
    return std::string("&") + name + "=" + Numbers::ToText(value);
}

} // namespace

void BranchAnalytics::EnterBranch(int branch_id, int link_scene_id, const std::string& title,
                                  const Scenes& scenes)
{
    data_stack.push_back({branch_id, title, BRANCH_NOT_LOCKED, link_scene_id});
    time = 0;
    const std::string key = VisitCountKey(branch_id);
    // The count is raised before the event is built, so visit_number includes the current visit.
    const int count = SavedData::GetInt(key) + 1;
    SavedData::Set(key, count);
    if (Config::branch_tracker_enabled) {
        // Also stored in the record on the stack, so that ExitBranch can report the same lock
        // without needing the scenes.
        const int lock = data_stack.back().branch_locked = LockKind(link_scene_id, scenes);
        StatsTracker::TrackEvent("track_game_branch_open",
                                 "branch_id=" + Numbers::ToText(branch_id) + Field("visit_number", count) +
                                     "&branch_name=" + QueryValue(title) + Field("branch_locked", lock) +
                                     Field("template_type", TemplateType(link_scene_id, scenes)));
    }
    ErrorLog::Trace(key + " " + Numbers::ToText(count), ErrorLog::SCREEN);
}

void BranchAnalytics::ExitBranch(int exit_type, const Ref<TemplateData>& scene)
{
    // The check for an empty stack must come before back(), which is undefined on an empty vector.
    if (!scene || data_stack.empty() || !Config::branch_tracker_enabled)
        return;
    // Copied, because a reference to the last element would dangle after pop_back.
    const BranchAnalyticsData branch = data_stack.back();
    data_stack.pop_back();
    // The scene fields, template_type among them, describe the scene that the caller passes in,
    // whereas the open event gives the type of the branch's first scene.
    StatsTracker::TrackEvent(
        "track_game_branch_close",
        "branch_id=" + Numbers::ToText(branch.branch_id) + Field("finished", exit_type) +
            Field("time_spent", Numbers::ToInt(time)) + "&branch_name=" + QueryValue(branch.branch_title) +
            "&scene_name=" + QueryValue(scene->GetSceneTitle()) +
            Field("branch_locked", branch.branch_locked) + Field("template_type", scene->template_number) +
            Field("scene_id", scene->scene_id));
}

void BranchAnalytics::Update(double dt)
{
    time += dt;
}

void BranchAnalytics::ResetStatistics()
{
    if (!Data::current_app)
        return;
    for (const Ref<TemplateData>& scene : Data::current_app->templates) {
        if (!scene->IsMap())
            continue;
        // The branch ids are collected from the gameplay objects on the maps. Several objects may
        // share a branch; its count is then just set to 0 again.
        for (const Xml& object : scene->GetData().Child("objects").Children("object"))
            if (object.Child("type").Text() == Kivoro::ObjectTypes::TYPE_GAMEPLAY_OBJECT)
                SavedData::Set(VisitCountKey(Numbers::Integer(object.Child("branch_id").Text())), 0);
    }
}

} // namespace Velm
