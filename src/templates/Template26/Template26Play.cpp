/*
 * Runs a scene in which a player collects good objects and avoids bad ones until the time is up.
 * The base class passes the elements to InitObject, which fills the player parts, the lives and
 * the ground, and CalcPlayerBounds then sets the limits within which the parts move. In play,
 * Update moves the player, counts the time, lets objects in, checks them for collisions and sets
 * the other parts around the main one. CheckTouch serves links first and the player after them. A
 * bad object and a fall both end in DecrementLives, which may lose the game.
 */
#include "templates/Template26/Template26Play.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/ObjectKinds/PlayImage.h"
#include "framework/Scene/SceneVideo.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template26Play> REGISTERED(26);

constexpr double FIRST_OBJECT_SECONDS = 1;
constexpr double DEFAULT_INTERVAL = 7;
constexpr double DEFAULT_SPEED = 10; // of an object, and of a jump

// Outside these limits a jump would never end, and the scene waits for the landing.
constexpr double MIN_GRAVITY = 1, MAX_GRAVITY = 1000;
constexpr double MIN_JUMP_SPEED = 1;

} // namespace

Template26Play::Template26Play(const Symbol& art)
    : TimedRunner(art, RoadSpawner::LIFE_ANYWHERE)
{
    foregrounds->z_index_0 = true;
    spawner.road_obj_time = FIRST_OBJECT_SECONDS;
}

// Building

void Template26Play::Init(const Ref<TemplateData>& data)
{
    TimedRunner::Init(data);
    Road::ForgetHiddenPlayer(player_parts, player);
    // CalcPlayerBounds reads the settings of `player` without a check, so a scene without one has
    // to leave here.
    if (!player)
        return EndWithoutPlayer();
    spawner.TakeOutLifeKind();
    ReadRunnerSettings(DEFAULT_INTERVAL);
    CalcPlayerBounds();
}

void Template26Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_PLAYER)
        AddPlayerPart(xml);
    else if (type == ObjectTypes::TYPE_LIVE)
        AddLifeIcon(xml);
    else if (type == ObjectTypes::TYPE_FOREGROUND)
        foregrounds->InitWithXML(xml, obj_cont);
    else
        TimedRunner::InitObject(xml);
}

// The first part becomes the main one. Later parts keep the subtype from their constructor, so
// they don't move by themselves and follow the main part at the fixed distance stored here. With
// the main part at (200, 500) and another at (180, 460), `mouse_dist` is (20, 40); for the main
// part it is zero.
void Template26Play::AddPlayerPart(const Xml& xml)
{
    const auto part = AddObject<Template26Player>(xml);
    player_parts.push_back(part);
    player = player_parts.front();
    player->subtype = ObjectSubType::TYPE_MAIN_PLAYER;
    part->enable_rotation = settings->IsOn("rotation", true);
    part->mouse_dist = Road::RestingPlace(*player) - Road::RestingPlace(*part);
    // Read from the main player for each part, so a setting on another part has no effect.
    part->gravity =
        std::clamp(Road::ReadRate(*player, "jump_height", part->gravity), MIN_GRAVITY, MAX_GRAVITY);
}

void Template26Play::AddLifeIcon(const Xml& xml)
{
    const auto icon = AddObject<LifeIcon>(xml, false);
    icon->AddSound("collect_sound", SettingData::DEFAULT_SND_COLLECT); // never played, but kept loaded
    lives.Add(icon);
}

// Gives each part its ceiling and its ground or falling depth. At first `max_y` lies a full part
// height below the screen: with a screen height of 768 and a main part 100 high it is 868. A
// jumper with a ground lands where it stands now. A flyer with a ground strip gets the height at
// which it would touch the strip: a strip centred at 700 and 136 high has its top at 632, so a
// player 100 high may go down to 582.
void Template26Play::CalcPlayerBounds()
{
    const bool has_ground = settings->GetInt("ground", "value", 1) > 0;
    const bool flies = settings->GetInt("control", "value", 0) > 0;
    for (const Ref<Template26Player>& part : player_parts) {
        part->ground_enabled = has_ground;
        part->continuous_control = flies;
        part->jump_speed =
            std::max(Road::ReadRate(*player, "jump_speed", DEFAULT_SPEED) * Road::SPEED_UNIT, MIN_JUMP_SPEED);

        const double height = Road::RestingSize(*part).y;
        part->min_y = -part->mouse_dist.y;
        part->max_y = Data::default_height + height + part->min_y;
        if (has_ground && !flies)
            part->max_y = part->transf->pos_y;
        else if (has_ground && foregrounds->created)
            part->max_y = foregrounds->pos_y - foregrounds->images.front()->Height() / 2 - height / 2;
    }
}

// What the window asks

Ref<PlayObj> Template26Play::CheckTouch(const Ref<InputPoint>& touch)
{
    // Links come before the state check, so they also work when play is not enabled. The link
    // receives its touch here, and null is returned because nothing else may react to it.
    if (const Ref<PlayObj> link = LinkAt(touch)) {
        link->SetTouch(touch);
        return nullptr;
    }
    if (state != STAT_ENABLED || !player)
        return TimedRunner::CheckTouch(touch);
    // Another jump now would put off the landing that UpdateGameplay waits for.
    if (time_limit.game_time <= 0) // only the landing is awaited
        return nullptr;
    // The player gets the touch wherever it lands on the screen, not just when it is hit itself.
    player->SetTouch(touch);
    return TimedRunner::CheckTouch(touch);
}

/// Returns the video button or the linked image that the touch hits, or null. These don't move the player.
Ref<PlayObj> Template26Play::LinkAt(const Ref<InputPoint>& touch) const
{
    if (video.watch_ad_btn && video.watch_ad_btn->ObjHitTest(*touch, true))
        return video.watch_ad_btn;
    for (const Ref<PlayObj>& object : objects)
        if (object.As<PlayImage>() && (object->scene_link != 0 || !object->hand.objects_links.empty()) &&
            object->TestTouch(touch) == PlayObj::TOUCH_FULL)
            return object;
    return nullptr;
}

void Template26Play::Deactivate()
{
    TimedRunner::Deactivate();
    StopFlying();
}

void Template26Play::PrepareToDisappear()
{
    StopFlying();
}

/// Otherwise the sound of a held flyer would go on, since the player is updated only during play.
void Template26Play::StopFlying()
{
    // Only a flyer's sound is stopped, because it loops. A jumper's sound plays once for each
    // jump.
    if (player && player->continuous_control && player->jump_sound)
        player->jump_sound->Stop();
}

void Template26Play::Silence()
{
    TimedRunner::Silence();
    if (player)
        player->StopSounds();
}

void Template26Play::ContinueGame(bool go_on)
{
    TimedRunner::ContinueGame(go_on);
    if (!go_on || !player)
        return;
    player->ResetPosition();
    // An object left lying over the starting place could cost a life as soon as play goes on.
    DestroyWrongObjects();
}

/// Clears the screen of good objects too.
void Template26Play::DestroyWrongObjects()
{
    Road::Sweep(road_objects);
    for (const Ref<Template26RoadObj>& object : road_objects)
        object->Disappear();
}

// Every frame

void Template26Play::Update(double dt)
{
    // UpdateGameplay gives each part its first step, the second step of the main player follows
    // here, and its third comes from the base class. Each step gets the whole `dt`, so a speed
    // limit of 250 units a second moves the player by up to 750.
    if (state == STAT_ENABLED && player) {
        UpdateGameplay(dt);
        player->Update(dt);
        player->UpdateEffects(dt);
        UpdateFollowers();
    }
    TimedRunner::Update(dt);
    // The state is asked again, because the steps above may have ended the game.
    if (state == STAT_ENABLED && HasFallen())
        Fall();
}

void Template26Play::UpdateGameplay(double dt)
{
    ShowTime();
    time_limit.game_time -= dt;
    // Only a jumper with a ground counts its jumps, so only that one is waited for. A flyer, or a
    // jumper without a ground, wins as soon as the time is up.
    if (time_limit.game_time <= 0 && player->jump_count == 0)
        EndGame(true);

    for (const Ref<Template26Player>& part : player_parts)
        part->Update(dt);
    lives.Update(dt);
    // The countdown comes first in the condition, so it runs on even when no object may enter any
    // more.
    if (spawner.CountDown(dt) && state == STAT_ENABLED && time_limit.game_time > 0)
        if (const Xml xml = spawner.Pick())
            InsertNewRoadObject(xml);
    // The state is checked for each object, since a collision may take the last life. A struck
    // object is no longer active and so can't count twice.
    for (const Ref<Template26RoadObj>& object : road_objects)
        if (state == STAT_ENABLED && object->state == Template26RoadObj::STAT_ACTIVE)
            Collide(*object);
    Road::Sweep(road_objects);
    for (const Ref<Template26Player>& part : player_parts)
        SwapIdleAnimation(*part);
}

void Template26Play::UpdateFollowers()
{
    for (size_t i = 1; i < player_parts.size(); i++) {
        const Point place = player->Position() - player_parts[i]->mouse_dist;
        player_parts[i]->transf->SetPos(place.x, place.y);
    }
}

void Template26Play::SwapIdleAnimation(Template26Player& part) const
{
    const double elapsed = time_limit.total_game_time - time_limit.game_time;
    const auto& swaps = part.custom_idle_animations;
    // At most one swap is made in a call, and PlayNewIdleAnimation then removes it. With 60
    // seconds in total and 49.5 left, 10.5 have passed: a swap at 10 is due, one at 20 is not.
    const auto due = std::ranges::find_if(swaps, [&](const auto& swap) { return swap.seconds < elapsed; });
    if (due != swaps.end())
        part.PlayNewIdleAnimation(due - swaps.begin());
}

// Crossing objects

void Template26Play::InsertNewRoadObject(const Xml& xml)
{
    const auto object = Make<Template26RoadObj>();
    object->Init(xml);
    if (object->adapt_to_screen)
        object->MoveOffScreen();
    // The side gives the speed its sign, so a setting of 10 with side -1 becomes -10 times the
    // unit.
    object->speed = Road::ReadRate(*object, "speed", DEFAULT_SPEED) * object->course.side * Road::SPEED_UNIT;
    // This changes only the axis across the course, so the entry edge set by MoveOffScreen is
    // kept.
    if (object->settings->IsOn("random_pos"))
        PlaceAtRandom(*object);
    // Init has already prepared the sound of an object that is now dropped.
    if (!ArrivesInTime(*object))
        return object->StopSounds();
    AddRoadObject(object);
    road_objects.push_back(object);
}

/// The object's height counts on both axes.
void Template26Play::PlaceAtRandom(Template26RoadObj& object) const
{
    const double size = object.Height();
    const auto between = [&](double from, double to) {
        // Keeps the object whole within the range. For 0 to 768 and a size of 100, a random 0
        // gives 50 and a random 1 would give 718.
        return XorRandom::Random() * (to - from - size) + from + size / 2;
    };
    if (object.course.axis.is_x)
        object.transf->SetPos(object.transf->pos_x, between(player->min_y, player->max_y));
    else
        object.transf->SetPos(between(0, Data::default_width), object.transf->pos_y);
}

bool Template26Play::ArrivesInTime(const Template26RoadObj& object) const
{
    // With centres 900 apart and widths of 100 and 60 the distance is 900 + 20 = 920. At a speed
    // of 200 that takes 4.6 seconds, so the object enters only if at least that much time is left.
    // A speed of zero is ruled out before the division.
    const double distance =
        std::abs(object.X() - player->X()) + std::abs(player->Width() - object.Width()) / 2;
    return object.speed != 0 && distance / (object.speed * object.course.side) <= time_limit.game_time;
}

void Template26Play::Collide(Template26RoadObj& object)
{
    const auto touches_it = [&](const auto& part) { return part->collision && Road::Touches(*part, object); };
    if (std::ranges::none_of(player_parts, touches_it))
        return;
    object.Disappear();
    if (object.correct)
        return Collect(object, object.add_live);
    effects->ShakeScreen(this);
    DecrementLives();
}

// Losing

bool Template26Play::HasFallen() const
{
    // A jumper with a ground is put back on it by its own Move and can't fall. `pos` is unset
    // until the appear animation has ended.
    return player && (player->continuous_control || !player->ground_enabled) && player->pos &&
           player->pos->y > player->max_y;
}

/// Costs one life, and the player begins again from its place.
void Template26Play::Fall()
{
    DecrementLives();
    // After the last life the player stays where it fell.
    if (state == STAT_ENABLED)
        player->ResetPosition();
}

void Template26Play::DecrementLives()
{
    // A scene without life icons is lost at the first mistake.
    if (lives.icons.empty())
        return EndGame(false);
    lives.Lose(Lives::STOP_AND_ANIMATE);
    if (lives.AreUsedUp())
        EndGame(false);
    AnimateAll(SettingDataList::WRONG_ANI);
}

} // namespace Velm::Kivoro
