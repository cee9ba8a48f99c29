/*
 * Runs a lane game in which oncoming objects are collected, dodged or shot until the time or the
 * lives run out. `InitObject` sorts the document's objects into player parts, lives and the gun,
 * and `Init` completes the setup once the main part is known. Each frame `UpdateGameplay` steps
 * the player, adds objects, fires and moves shots and then tests hits, after which the base class
 * updates and the other parts are placed around the main one. Hits and new objects depend on
 * `state` being `STAT_ENABLED`, which is tested again wherever a hit may just have ended the game.
 */
#include "templates/Template50/Template50Play.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template50Play> REGISTERED(50);

constexpr double DEFAULT_INTERVAL = 2;
constexpr double GRACE_SECONDS = 1; // after a continue

/// Returns true if `other` overlaps one of the object's collision rectangles, or its box if it has none.
bool Overlaps(const PlayObjWithCollider& object, const DisplayObject& other)
{
    if (object.collision_area.empty())
        return object.HitsBox(other);
    return std::ranges::any_of(object.collision_area, [&](const auto& area) { return area->HitsBox(other); });
}

// The finest shapes at hand decide: the object's rectangles if it has some, else the part's
// rectangles against the object's box, else `Road::Touches`. Nothing touches unless the `hand` of
// both is shown.
bool Touches(const Template50Player& part, const Template50RoadObj& object)
{
    if (!part.hand.IsShown() || !object.hand.IsShown())
        return false;
    if (!object.collision_area.empty())
        return std::ranges::any_of(object.collision_area,
                                   [&](const auto& area) { return Overlaps(part, *area); });
    return part.collision_area.empty() ? Road::Touches(part, object) : Overlaps(part, object);
}

// With a border of 100, a shot 20 wide has left on the left side once its X is below -120.
bool HasLeftScreen(const PlayObj& shot)
{
    const double margin = Data::border_x + shot.Width(), y = shot.transf->pos_y;
    return shot.X() > Data::default_width + margin || shot.X() < -margin || y < 0 ||
           y > Data::default_height + shot.Height();
}

} // namespace

Template50Play::Template50Play(const Symbol& art)
    : TimedRunner(art, RoadSpawner::LIFE_AFTER_ICONS)
{
}

// Building

void Template50Play::Init(const Ref<TemplateData>& data)
{
    TimedRunner::Init(data);
    Road::ForgetHiddenPlayer(player_parts, player);
    // `player` may be null from here on, so `Update`, `CheckTouch` and `RefreshHintActions` test
    // it as well.
    if (!player)
        return EndWithoutPlayer();
    ReadRunnerSettings(DEFAULT_INTERVAL);
    disable_tap = settings->IsOn("disable_tap");
    // In lane mode a loaded gun makes a held touch fire, and leaves lane changes to swipes.
    player->driver.shooting_mode = gun.IsLoaded();
    // From where the document puts the player, before it was moved into the border
    gun.MeasureFrom(Road::RestingPlace(*player) + Point{Data::border_x, 0});
    ReadMovementArea();
}

void Template50Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_PLAYER)
        AddPlayerPart(xml);
    else if (type == ObjectTypes::TYPE_LIVE)
        lives.AddFading(*this, xml);
    else if (type == ObjectTypes::TYPE_BULLET)
        gun.Load(xml);
    else
        TimedRunner::InitObject(xml);
}

// The first player object in the document becomes the main part and the others keep their distance
// to it. With the main part at (100, 200) and another at (80, 260), `mouse_dist` is (20, -60), and
// `Update` subtracts it again to place that part.
void Template50Play::AddPlayerPart(const Xml& xml)
{
    const auto part = AddObject<Template50Player>(xml);
    part->driver.con_controls = settings->IsOn("controls");
    player_parts.push_back(part);
    if (!player) {
        player = part;
        player->subtype = ObjectSubType::TYPE_MAIN_PLAYER;
        player->driver.extents = player->Reach();
        return;
    }
    part->driver.mouse_dist = Road::RestingPlace(*player) - Road::RestingPlace(*part);
    // `Reach` starts from `mouse_dist`, so that has to be set first. Parts that take no part in
    // hits don't widen the extents.
    if (part->collision)
        player->driver.extents.Include(part->Reach());
}

void Template50Play::ReadMovementArea()
{
    const auto rows = settings->GetSettingDataVector("movement_area");
    if (rows.empty())
        return;
    // "area_x" and "area_y" name the centre. With a centre of 300 and a width of 101, the half is
    // cut to 50 and the area runs from 250 to 350. Without a positive width and height the driver
    // keeps the area it had.
    const auto item = [&](const char* name) { return double(Numbers::Integer(rows[0]->GetValue(name, ""))); };
    const Point half = {std::trunc(item("area_w") / 2), std::trunc(item("area_h") / 2)};
    if (item("area_w") > 0 && item("area_h") > 0)
        player->driver.moving_area = {item("area_x") - half.x, item("area_y") - half.y, 2 * half.x,
                                      2 * half.y};
}

// What the window asks

Ref<PlayObj> Template50Play::CheckTouch(const Ref<InputPoint>& touch)
{
    // A tap on a button doesn't steer.
    const auto is_hit = [&](const Ref<PlayButton>& button) {
        return button->TestTouch(touch) != PlayObj::TOUCH_NO;
    };
    if (player && std::ranges::none_of(buttons->buttons, is_hit))
        player->SetTouch2(touch, disable_tap);
    hint->ResetTime();
    return TimedRunner::CheckTouch(touch);
}

void Template50Play::ContinueGame(bool go_on)
{
    TimedRunner::ContinueGame(go_on);
    if (go_on)
        do_not_die_time = GRACE_SECONDS;
}

void Template50Play::RefreshHintActions(const Ref<Hint>& hand)
{
    if (!player)
        return;
    const int swipe =
        player->across.is_x ? ActionData::TYPE_SWIPE_HORIZONTAL : ActionData::TYPE_SWIPE_VERTICAL;
    constexpr double AHEAD = 170; // so that the hand doesn't cover the player
    hand->SetOffset(player->across.is_x ? 0 : AHEAD, player->across.is_x ? -AHEAD : 0);
    hand->Add2(player->driver.con_controls ? int(ActionData::TYPE_CLICK) : swipe, ObjectTypes::TYPE_PLAYER,
               ObjectSubType::TYPE_MAIN_PLAYER);
}

// Every frame

void Template50Play::Update(double dt)
{
    if (player)
        UpdateGameplay(dt);
    TimedRunner::Update(dt);
    // Part 0 is the player itself. The others are placed after the base update, so that they
    // follow where the main part ended up in this frame.
    for (size_t i = 1; i < player_parts.size(); i++) {
        Template50Player& part = *player_parts[i];
        const Point place = Road::RestingPlace(*player) - part.driver.mouse_dist;
        part.transf->SetPos(place.x, place.y);
        part.motion.ApplyAnimatorValues();
    }
}

/// The player moves and shoots in every state. New objects and hits happen only during play.
void Template50Play::UpdateGameplay(double dt)
{
    time_limit.game_time -= dt;
    do_not_die_time -= dt;
    ShowTime();
    // The time goes on falling in every state, so the test of `state` limits this ending to play.
    if (time_limit.game_time <= 0 && state == STAT_ENABLED)
        EndGame(true);

    // This is one of the player's two steps in a frame. Without it the player would move more
    // slowly in every document.
    for (const Ref<Template50Player>& part : player_parts)
        part->Update(dt);
    // `CountDown` stands first so that it also runs outside play, when nothing is added.
    if (spawner.CountDown(dt) && state == STAT_ENABLED)
        if (const Xml xml = spawner.Pick())
            InitRoadObject(xml);
    // Taking the request and clearing it together makes one request fire one shot. The new shot
    // already moves in this frame.
    if (std::exchange(player->driver.shoot, false))
        bullets.push_back(gun.Fire(*this, *player));
    UpdateBullets(dt);
    for (const Ref<Template50RoadObj>& object : road_objects)
        Collide(*object);
    Road::Sweep(road_objects);
}

void Template50Play::InitRoadObject(const Xml& xml)
{
    const auto object = Make<Template50RoadObj>();
    object->Init(xml);
    // Two objects in a row don't share a lane: with three lanes, 0 gives way to 1 and 1 to 2,
    // while 2 gives way to a random pick of 0 or 1.
    if (!road_objects.empty() && road_objects.back()->line_num == object->line_num) {
        const int next = object->line_num + 1;
        object->Enter(next < Road::LINE_COUNT ? next : int(XorRandom::Index(Road::LINE_COUNT - 1)));
    }
    // It has no parent yet, so this is in the object layer's coordinates.
    const Rect box = object->BoundsIn(nullptr);
    const auto is_in_the_way = [&](const auto& other) {
        return other->BoundsIn(obj_cont.Get()).Intersects(box);
    };
    // An object that would overlap another is dropped, not postponed. It was never added to the
    // scene, so only its sounds need stopping.
    if (std::ranges::any_of(road_objects, is_in_the_way))
        return object->StopSounds();
    AddRoadObject(object);
    road_objects.push_back(object);
}

void Template50Play::UpdateBullets(double dt)
{
    const double angle = ToRadians(player->fire_direction);
    for (const Ref<PlayObj>& shot : bullets) {
        shot->transf->pos_x += std::cos(angle) * Road::SHOT_SPEED * dt;
        shot->transf->pos_y += std::sin(angle) * Road::SHOT_SPEED * dt;
        // `TestShots` merely hides a shot that has hit. It is marked here and removed by the
        // sweep, so that no loop over `bullets` loses its place.
        if (!shot->IsVisible() || HasLeftScreen(*shot))
            shot->state = PlayObj::STAT_DELETED;
    }
    Road::Sweep(bullets);
}

// Hits

void Template50Play::Collide(Template50RoadObj& object)
{
    for (const Ref<Template50Player>& part : player_parts) {
        // Tested for each part, because the hit of an earlier part may have faded the object or
        // ended the game.
        if (state != STAT_ENABLED || object.local_state != Template50RoadObj::STAT_ACTIVE)
            return;
        if (!part->collision)
            continue;
        if (Touches(*part, object))
            Touch(object);
        else if (!object.correct)
            TestShots(object);
    }
}

void Template50Play::Touch(Template50RoadObj& object)
{
    // This takes the object out of `STAT_ACTIVE`, so it is collected or hurts only once.
    object.FadeOut();
    if (object.correct)
        return Collect(object, object.add_live);
    effects->ShakeScreen(this);
    hitted_object_link = object.scene_link_on_hit;
    // During the grace time `Lose` isn't even called, so no life goes, but the shake and the wrong
    // animation still play.
    if (do_not_die_time <= 0 && lives.Lose(Lives::STOP_AND_ANIMATE) && lives.AreUsedUp())
        EndGame(false);
    AnimateAll(SettingDataList::WRONG_ANI);
}

void Template50Play::TestShots(Template50RoadObj& object)
{
    for (const Ref<PlayObj>& shot : bullets) {
        if (!shot->IsVisible() || !Road::IsHitBy(object, *shot))
            continue;
        shot->SetVisible(false);
        // An object with a health of 3 drops to 2 and then 1, and the third shot destroys it.
        // Returning here lets the remaining shots fly on.
        if (object.health <= 1)
            return object.FadeOut();
        object.blink.rising = true;
        object.health--;
    }
}

} // namespace Velm::Kivoro
