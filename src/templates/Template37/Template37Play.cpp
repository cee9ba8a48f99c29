/*
 * Runs a timed catching game. While the scene is built, its elements are sorted into templates for
 * passing objects, a life object, a tool and a progress bar; each update then runs the clock,
 * spawns objects and checks them for a catch. A catch pays a reward or costs a life. Running out
 * of time or lives only sets game_completed and STAT_LOCAL_TIMEOUT, and the next steps follow from
 * those two: a loss fails at once, while a win is recorded when the last moving object has gone.
 */
#include "templates/Template37/Template37Play.h"

#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/ObjectKinds/PlayProgressBar.h"
#include "framework/ObjectKinds/ScrollStrip.h"

#include "runtime/base/Random.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template37Play> REGISTERED(37);

constexpr int DEFAULT_GAME_TIME = 60;
constexpr double DEFAULT_INTERVAL = 7;
constexpr double HINT_MARGIN = 50;

Ref<Template37RoadObj> Build(const Xml& xml)
{
    auto object = Make<Template37RoadObj>();
    object->Init(xml);
    return object;
}

} // namespace

Template37Play::Template37Play(const Symbol& art)
    : TemplatePlay(art)
{
}

Template37Play::~Template37Play() = default;

// Building

void Template37Play::Init(const Ref<TemplateData>& data)
{
    // Comes first because the tool, lives and road_obj_xml read further down are filled through
    // InitObject.
    TemplatePlay::Init(data);
    if (tool)
        areaPos = tool->area_pos;
    spawn_timer.road_obj_interval = settings->GetReal("add_interval", "value", DEFAULT_INTERVAL);
    game_time = total_game_time = settings->GetInt("game_time", "value", DEFAULT_GAME_TIME);
    background_speed = settings->GetInt("background_speed", "value", 0);
    randomise = ReadPlacement();
    FindLifeObject();
    if (background_speed != 0 && bg_res && bg_img)
        ScrollBackground();
}

void Template37Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    // Only the element is kept here, since one element can be built into many objects during the
    // game.
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        road_obj_xml.push_back(xml);
    else if (type == ObjectTypes::TYPE_LIVE)
        lives.AddFading(*this, xml);
    else if (type == ObjectTypes::TYPE_TOOL)
        tool = AddObject<Template37PlayTool>(xml, template_data->scene_id);
    else if (type == ObjectTypes::TYPE_PROGRESS_BAR)
        progress_bar = AddObject<PlayProgressBar>(xml);
    else
        TemplatePlay::InitObject(xml);
}

Template37Play::Placement Template37Play::ReadPlacement() const
{
    const std::string mode = settings->GetValue("randomise", "value", RANDOMISE_NONE);
    // RANDOMISE_NONE is also the fallback when the setting is absent, and then "random_pos"
    // decides. An explicit swap mode ignores "random_pos".
    if (mode == RANDOMISE_ALL_SCREEN || (mode == RANDOMISE_NONE && settings->IsOn("random_pos")))
        return RAND_ALL_SCREEN;
    return mode == RANDOMISE_SWAP_POSITIONS ? RAND_SWAP_POSITIONS : RAND_NONE;
}

void Template37Play::FindLifeObject()
{
    // The first element that shows the life image leaves the ordinary list, so DrawRoadObject
    // returns it only when the timer grants a life. It is copied before the erase, which
    // invalidates the iterator.
    const auto found = std::ranges::find_if(road_obj_xml, [&](const Xml& xml) {
        return lives.IsLifeImage(ResourceUtils::ParseID(xml.Child("img_id").Text()));
    });
    if (found == road_obj_xml.end())
        return;
    live_obj_xml = *found;
    road_obj_xml.erase(found);
}

void Template37Play::ScrollBackground()
{
    background = Make<ScrollImage>();
    background->InitWithBackground(bg_res, bg_cont);
    std::exchange(bg_img, nullptr)->RemoveFromParent();
}

void Template37Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetMargin(HINT_MARGIN, 0);
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

void Template37Play::RefreshHintActions(const Ref<Hint>& hint)
{
    if (!tool)
        return hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT,
                          ObjectSubType::TYPE_CORRECT_OBJECT);
    hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_CORRECT_OBJECT);
    hint->Add2(ActionData::TYPE_TAP);
    hint->Add2(ActionData::TYPE_RELEASE);
}

// Every frame

void Template37Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    switch (state) {
    case STAT_ENABLED:
        UpdateGameplay(dt);
        break;
    case STAT_LOCAL_TIMEOUT:
        UpdateGameplay(dt);
        // A loss doesn't wait for the objects still on the screen; a win does.
        if (!game_completed) {
            state = STAT_FAILED;
        } else if (ScreenIsEmpty()) {
            RecordCompletion(); // not earlier, since a wrong catch could still lose the game
            Disappear();
        }
        break;
    case STAT_WAITING_NEXT: // only after a scene link; the base class serves the button
        if (game_completed)
            return UpdateRoadObjects();
        btn_next->SetVisible(false);
        state = STAT_FAILED;
        break;
    case STAT_DISAPPEARING:
        UpdateRoadObjects();
        break;
    }
}

void Template37Play::UpdateGameplay(double dt)
{
    game_time -= dt;
    // With 60 seconds in total and 45 left, this gives (60 - 45) / 60 * 100 = 25.
    if (progress_bar)
        progress_bar->updateProgress((total_game_time - game_time) / total_game_time * 100);
    // game_time keeps falling while the last objects leave. Without the state check the timeout
    // would fire again in each update and could turn a loss into a win.
    if (game_time <= 0 && state == STAT_ENABLED)
        EndGame(true);
    lives.Update(dt);

    // The countdown is evaluated first, so it runs in each call, also when nothing may be spawned.
    // The next time is drawn before the limit is checked: with 100 objects present this spawn is
    // dropped, not postponed to the next frame.
    if (spawn_timer.CountDown(dt) && !road_obj_xml.empty() && state == STAT_ENABLED) {
        spawn_timer.DrawNextTime();
        if (road_objects.size() < MAX_ROAD_OBJECTS)
            InitRoadObject();
    }
    if (background)
        background->Update(-dt * background_speed);
    UpdateRoadObjects();
}

// New objects

const Xml& Template37Play::DrawRoadObject()
{
    // Without a life element the timer isn't asked at all. The result refers to a member, so it
    // must not outlive a change to road_obj_xml or live_obj_xml.
    if (live_obj_xml && spawn_timer.DrawLife(lives)) {
        spawn_timer.last_live_time = 0;
        return live_obj_xml;
    }
    return road_obj_xml[XorRandom::WrappedIndex(road_obj_xml.size())];
}

void Template37Play::InitRoadObject()
{
    const Ref<Template37RoadObj> object = Build(DrawRoadObject());
    if (randomise == RAND_NONE) {
        object->StartBeyondBorder();
    } else if (randomise == RAND_ALL_SCREEN) {
        object->StartAnywhere();
    } else {
        // A second object is built just to read its path and is never added to the scene, hence
        // its sounds are stopped. With 4 elements a draw of 0.6 gives 2.4 and so index 2, and the
        // modulo keeps even a draw of 1 in range. The same element may be drawn, which leaves the
        // path as it was.
        const size_t count = road_obj_xml.size();
        const auto other = Build(road_obj_xml[size_t(Random::Next() * double(count)) % count]);
        other->StopSounds();
        object->TakePathOf(*other);
    }
    // Must follow the placement in all three modes, because it clamps whatever position they have
    // left.
    object->MoveObjectNearBorder();
    object->tool_exists = bool(tool);
    road_objects.push_back(object);
    AddNewChild(object);
    SetObjectsLinks(objects);
}

// Catching

void Template37Play::UpdateRoadObjects()
{
    // Deleted objects are dropped before the loop, not in it, so the vector keeps its size while
    // it is walked. An object caught below stays listed until a later call finds it deleted.
    std::erase_if(road_objects, [](const auto& object) { return object->state == PlayObj::STAT_DELETED; });
    for (const auto& object : road_objects)
        if (!object->is_caught && IsCatching(*object))
            Catch(*object);
}

bool Template37Play::IsCatching(const Template37RoadObj& object) const
{
    // With bare fingers the object's own touch is the catch. With a tool, the tool must be held,
    // and its working point goes from tool to stage to obj_cont coordinates, because Covers
    // compares in the parent's space.
    if (!tool)
        return bool(object.touch);
    return tool->touch && object.hand.IsShown() && object.Covers(obj_cont->FromStage(tool->ToStage(areaPos)));
}

void Template37Play::Catch(Template37RoadObj& object)
{
    if (lives.IsLifeImage(object.res_id))
        lives.WinBack();
    if (tool) {
        // Fingers can't touch an object while a tool exists, so it gets its touch from the tool
        // here.
        object.SetTouch(tool->touch);
        tool->PlayCatchSound(object.correct);
    }
    if (object.correct) {
        PostReward(Reward::OrCoinValue(object), object.Position());
        AnimateAll(SettingDataList::CORRECT_ANI);
    } else {
        effects->ShakeScreen(this);
        status_bar_id = object.status_bar_id;
        status_amount = object.status_amount;
        PostMistake(object.Position());
        // Lose must run before AreUsedUp, so that the check includes the life just lost. This can
        // also happen after the time is up, and then EndGame(false) replaces the win.
        if (!HasEnded() && lives.Lose(Lives::STOP_AND_ANIMATE) && lives.AreUsedUp())
            EndGame(false);
        AnimateAll(SettingDataList::WRONG_ANI);
    }
    object.Destroy();
}

// The end

/// An object without speed never leaves, so the scene doesn't wait for it.
bool Template37Play::ScreenIsEmpty() const
{
    // A caught object counts whatever its speed, until its animations and sounds are over and
    // UpdateRoadObjects has dropped it.
    return std::ranges::none_of(
        road_objects, [](const auto& object) { return object->is_caught || object->vec != Point{}; });
}

void Template37Play::EndGame(bool completed)
{
    game_completed = completed;
    state = STAT_LOCAL_TIMEOUT;
}

} // namespace Velm::Kivoro
