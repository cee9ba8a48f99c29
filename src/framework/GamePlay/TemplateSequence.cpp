/*
 * Moves through the scenes of a branch and keeps the position in `template_current`. `GetNext`
 * picks a target, enters it and searches on from there if it has to be skipped. With no target
 * left it hands over to `Exit`, which returns to a map, a given scene or the start scene. Both use
 * `map_stack`: leaving a map or start scene can push it, and exiting or entering a stacked map
 * again removes it. `GoForward` and `GoBackward` follow the next and previous links instead, so
 * `SetPreviousSceneLinks` has to run first.
 */
#include "framework/GamePlay/TemplateSequence.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Fields.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/SceneLimit.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/RandomBranch.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Object/PlayObj.h"
#include "telemetry/ABTesting/ABTesting.h"
#include "telemetry/BranchAnalytics.h"

#include "runtime/loop/Clock.h"

#include <algorithm>
#include <unordered_set>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double DAY = 86'400'000; // milliseconds
constexpr int VARIANT_WITHOUT_DAILY_BONUS = 2;

/// The scenes visited on one path, kept to detect cycles.
using Met = std::unordered_set<Ref<TemplateData>>;

int SceneInSetting(const TemplateData& scene, std::string_view keyword)
{
    return TemplateData::DecodeSceneID(scene.settings->GetValue(keyword, "value", "0"));
}

bool IsLinkButton(const Xml& object)
{
    return object.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT &&
           Numbers::Integer(object.Child("subtype").Text()) == ObjectSubType::TYPE_LINK_BUTTON;
}

} // namespace

TemplateSequence::TemplateSequence(const Ref<AppData>& app_data, const Ref<TemplateData>& first)
    : app_data(app_data)
{
    if (app_data)
        template_current = first ? first : app_data->template_start;
    // This lookahead already makes the first scene current. The first outside call of `GetNext()`
    // therefore takes it from `template_next` instead of moving past it.
    if (template_current)
        template_next = GetNext(template_current->next_scene_id);
    // The lookahead may have set this flag although no scene has been played.
    branch_completed = false;
}

void TemplateSequence::SetPreviousSceneLinks(const AppData& app)
{
    std::unordered_map<int, Ref<TemplateData>> first_of_id;
    for (const Ref<TemplateData>& scene : app.templates)
        first_of_id.emplace(scene->scene_id, scene);
    const auto link = [&](const TemplateData& from, int to) {
        if (const auto found = first_of_id.find(to); to != 0 && found != first_of_id.end())
            found->second->prev_scene_id = from.scene_id;
    };

    for (const Ref<TemplateData>& scene : app.templates) {
        if (!scene->IsMap())
            continue;
        for (const Xml& object : scene->GetData().Child("objects").Children("object"))
            if (IsLinkButton(object))
                link(*scene, Numbers::Integer(object.Child("link_scene_id").Text()));
    }
    // If map 5 links to 7 and scene 6 is followed by 7, scene 7 ends up with 6 as its predecessor.
    for (const Ref<TemplateData>& scene : app.templates) // a chain takes precedence over a map
        link(*scene, scene->next_scene_id);
}

Ref<TemplateData> TemplateSequence::GetNext(int id, int redirect, bool go_to_link)
{
    branch_completed = false;
    if (!template_current)
        return nullptr;
    // The caller's arguments hold for the first round alone. After a skipped scene the search goes
    // on from that scene along its own chain.
    for (Met passed;; id = redirect = 0, go_to_link = false) {
        NoteLeaving(redirect, go_to_link);
        if (redirect == PlayObj::LINK_MORE_APPS_ID) {
            // `template_current` stays as it is, so the sequence can go on from the same scene
            // afterwards.
            auto more_apps = Make<TemplateData>();
            more_apps->scene_id = redirect;
            return more_apps;
        }
        const Ref<TemplateData> target = TakeTarget(id, redirect, go_to_link);
        if (!target)
            return Exit(true, redirect);
        if (Enter(target))
            return template_current;
        if (!passed.insert(target).second) { // a cycle ends the branch, like the end of a chain
            Exit(true);
            branch_completed = true;
            return template_current;
        }
    }
}

void TemplateSequence::NoteLeaving(int redirect, bool go_to_link)
{
    const Ref<TemplateData> previous = Scene(template_current->prev_scene_id);
    // A scene whose predecessor is a map is the entrance of a chain. If map 5 links to 7, and 8
    // follows 7, leaving 7 stores 7 and moving on from 8 keeps it, so `Exit` can compare its
    // conditions with 7.
    if (previous && ((previous->IsMap() && redirect == 0) || go_to_link))
        opened_branch_from_this_scene_id = template_current->scene_id;
    if (template_current->IsMap())
        override_branches_home_button = SceneInSetting(*template_current, "override_home_button");
    // The first scene is "left" once before it is played. That completes nothing.
    branch_completed = template_current->branch_end && !template_next;
}

Ref<TemplateData> TemplateSequence::TakeTarget(int id, int redirect, bool go_to_link)
{
    Ref<TemplateData> target = std::exchange(template_next, nullptr);
    if (redirect != 0 && !go_to_link) {
        target = Scene(redirect);
        ForgetRandomBranch();
    } else if (id != 0) {
        target = Scene(id);
    }

    const TemplateData& left = *template_current;
    if ((left.IsMap() || left.IsStart()) && !left.IsRandomMap() && !SceneLimit::IsExceeded(left)) {
        const int entrance = left.IsStart() ? SceneInSetting(left, "redirect_to_scene_on_entrance") : 0;
        if (const Ref<TemplateData> scene = Scene(entrance); scene && !(target && target->IsAbout())) {
            target = scene;
            target->fake_start_scene = true;
        }
        // Stored so that `Exit` or a backward step can return here. Random maps are not stored, so
        // the player returns to the map or start scene before them.
        map_stack.push_back(template_current);
        ForgetRandomBranch();
    }
    return target ? target : Scene(left.next_scene_id);
}

bool TemplateSequence::Enter(const Ref<TemplateData>& scene)
{
    // The scene becomes current before the checks, so that after a refusal `GetNext` continues
    // from its successor instead of trying the same scene again.
    const Ref<TemplateData> previous = std::exchange(template_current, scene);
    // These two lead back to where they were opened.
    const bool is_aside =
        (scene->IsAbout() && previous->IsStart()) || (scene->IsStickerBook() && previous->IsMap());
    if (scene->next_scene_id == 0 && !scene->IsMap() && !is_aside)
        scene->branch_end = true;

    if (SceneLimit::Refuses(*scene))
        return false;
    if (scene->IsDailybonus()) {
        const Ref<ABTestVariant> variant = ABTesting::GetVariant(ABTesting::TEST_DAILY_BONUS);
        return !(variant && variant->variant_id == VARIANT_WITHOUT_DAILY_BONUS) && CanShowDailyBonus();
    }
    if (scene->IsPromo())
        return false;
    if (scene->IsRandomMap()) {
        SetRandomBranch();
        // The random map may have been replaced by its pick, so the limit is checked again for the
        // scene that is now current.
        return !SceneLimit::Refuses(*template_current);
    }
    if (scene->IsMap() && CutMapStack(*scene))
        BranchAnalytics::ExitBranch(BranchAnalytics::CLICKED_SCENE_LINK, previous);
    else if (scene->IsDoubleCoins())
        return CanShowDoubleCoins();
    return true;
}

void TemplateSequence::SetRandomBranch()
{
    // A picked child that is itself a random map is drawn from again. If map 10 picks map 11 and
    // that picks 12, scene 12 becomes current and 11 is the recorded random map. The set ends the
    // loop when maps pick each other.
    for (Met maps; maps.insert(template_current).second;) {
        random_branch_template = template_current;
        override_branches_home_button = SceneInSetting(*template_current, "override_home_button");
        RandomBranch draw(*app_data, *random_branch_template);
        const Ref<TemplateData> pick = draw.Pick();
        if (!pick)
            return;
        template_current = pick;
        if (!draw.IsChild(*pick) || !pick->IsRandomMap())
            return;
    }
}

void TemplateSequence::ForgetRandomBranch()
{
    random_branch_template = nullptr;
    override_branches_home_button = 0;
}

Ref<TemplateData> TemplateSequence::Exit(bool completed, int override_id,
                                         const std::vector<std::string>& conditions)
{
    if (!app_data)
        return nullptr;
    const int entrance = opened_branch_from_this_scene_id;
    // Exiting from the entrance itself must not lead back to it.
    if (entrance != 0 && template_current && entrance != template_current->scene_id)
        for (const std::string& condition : conditions)
            if (TemplateData::DecodeSceneID(condition) == entrance)
                override_id = entrance;
    if (const Ref<TemplateData> target = Scene(override_id); target && SceneLimit::Refuses(*target))
        override_id = 0;
    if (!completed)
        opened_branch_from_this_scene_id = 0;
    branch_completed = template_current && template_current->branch_end;

    const bool has_maps = !map_stack.empty();
    if (has_maps) {
        BranchAnalytics::ExitBranch(
            completed ? BranchAnalytics::COMPLETED_BRANCH : BranchAnalytics::CLICKED_HOME, template_current);
        // The rewards screen doesn't round its thresholds, so it may not reach a level that counts as reached
        // here. It must not then follow itself forever.
        if (app_data->template_rewards && template_current != app_data->template_rewards &&
            WillReachLevel()) {
            // The rewards scene takes the destination as its successor. When it is left without a
            // link or redirect, `GetNext` goes to `override_id`. If that is 0, it calls `Exit`
            // again, which then pops the map that is still on the stack.
            app_data->template_rewards->next_scene_id = override_id;
            return template_current = app_data->template_rewards;
        }
    }
    if (override_id <= 0)
        return template_current = has_maps ? PopMap() : app_data->template_start;

    template_current = Scene(override_id);
    ForgetRandomBranch();
    if (!has_maps)
        return template_current;
    if (template_current && template_current->IsMap())
        CutMapStack(*template_current);
    // An id without a scene falls back to an exit without an override. That second call can't
    // reach this line, so the recursion ends.
    return template_current ? template_current : Exit(true);
}

Ref<TemplateData> TemplateSequence::PopMap()
{
    Ref<TemplateData> map = map_stack.back();
    map_stack.pop_back();
    return map;
}

bool TemplateSequence::CutMapStack(const TemplateData& map)
{
    const auto found = std::ranges::find_if(
        map_stack, [&](const Ref<TemplateData>& entry) { return entry->scene_id == map.scene_id; });
    if (found == map_stack.end())
        return false;
    // With the start scene, A and B on the stack, returning to A leaves just the start scene.
    // Leaving A later can push it again without a second entry.
    map_stack.erase(found, map_stack.end());
    return true;
}

Ref<TemplateData> TemplateSequence::GoForward()
{
    return Navigate(&TemplateSequence::StepForward);
}

Ref<TemplateData> TemplateSequence::GoBackward()
{
    return Navigate(&TemplateSequence::StepBackward);
}

/// Skips broken scenes and daily bonuses that are not due. If no other scene lies in that direction, the
/// current one stays.
Ref<TemplateData> TemplateSequence::Navigate(void (TemplateSequence::*step)())
{
    branch_completed = false;
    const Ref<TemplateData> origin = template_current;
    // A step that can't move leaves the scene unchanged. From 3, with a broken 4 at the end of the
    // chain, the first step reaches 4, the second stays there, `insert` fails and 3 is restored.
    for (Met passed; origin && passed.insert(template_current).second;) {
        (this->*step)();
        if ((!template_current->IsDailybonus() || CanShowDailyBonus()) &&
            !SceneLimit::Refuses(*template_current))
            return template_current;
    }
    return template_current = origin;
}

void TemplateSequence::StepForward()
{
    const int id = template_current->next_scene_id;
    if (const Ref<TemplateData> next = id > 0 ? Scene(id) : nullptr) {
        // Several scenes can lead to the same one, so the link is set to the path actually taken
        // and a backward step retraces it.
        next->prev_scene_id = template_current->scene_id;
        template_current = next;
    }
}

void TemplateSequence::StepBackward()
{
    if (template_current->prev_scene_id > 0) {
        if (const Ref<TemplateData> previous = Scene(template_current->prev_scene_id))
            template_current = previous;
    } else if (!map_stack.empty()) {
        template_current = PopMap();
    }
}

bool TemplateSequence::WillReachLevel() const
{
    return SavedData::experience >= GuiCoins::ExpToLevel(app_data->level_up_score, SavedData::level);
}

bool TemplateSequence::CanShowDailyBonus()
{
    // Counts whole days since 1970, so 1,728,000,000,000 ms is day 20000. With `NextDay` at 20001
    // the bonus has to wait, but without a saved `DaysInARow` it is due at once.
    const int today = Numbers::ToInt(Clock::UnixMilliseconds() / DAY);
    return SavedData::Get("DaysInARow").IsNone() || today >= SavedData::GetInt("NextDay");
}

bool TemplateSequence::CanShowDoubleCoins()
{
    ErrorLog::Trace(
        "TemplateSequence.CanShowDoubleCoins coins_recorded: " + FieldText(SavedData::coins_recorded) +
            ", editor_mode: " + FieldText(Config::editor_mode) +
            ", ads_enabled: " + FieldText(IAPList::ads_enabled),
        ErrorLog::SCREEN);
    return Config::editor_mode;
}

} // namespace Velm::Kivoro
