/*
 * Builds the scene from its document and then plays it frame by frame. InitObject gathers the
 * player parts, lives, gun and spawner kinds that Init needs for its final setup. During play,
 * UpdateGameplay advances the clock and the speed, handles lane changes, new objects and shots,
 * and then moves and tests the road objects one after the other. The scene's state gates these
 * steps, so a hit that ends the game also stops the hit tests that remain in that frame. A lost
 * game passes through a short timeout before the pop-up state.
 */
#include "framework/Runner/LaneRunner.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double ACCELERATION = 2; // of the road, in units per second squared
// A lost game waits 0.6 - 0.1 = 0.5 seconds before the pop-up opens, so the last hit can still be
// seen.
constexpr double END_SECONDS = 0.6;
constexpr double POP_UP_AT = 0.1; // the continue pop-up opens when this many seconds are left

// The hint's hand
constexpr double AHEAD = 170;       // of the player, so that it doesn't cover it
constexpr double SWIPE_REACH = 105; // to either side of its place
} // namespace

LaneRunner::LaneRunner(const Symbol& art, const LaneRules& rules)
    : TemplatePlay(art)
    , rules(rules)
{
}

// Building

void LaneRunner::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    // This also leaves the player null if the document had no player part, because the test for
    // hidden parts holds for an empty list.
    Road::ForgetHiddenPlayer(player_parts, player);
    if (!player) {
        ErrorLog::Trace("LaneRunner: the scene has no player");
        state = STAT_COMPLETED;
        return;
    }
    dir = settings->IsOn("direction", rules.reversed_by_default) ? -1 : 1;
    // From here on the speed is signed. With dir -1 a speed of 100 becomes -100, and
    // UpdateGameplay takes it to -102 after one second, so the road still gets faster.
    player_speed *= dir;
    const Axis across = rules.road.Other();
    for (const Ref<LanePlayer>& part : player_parts) {
        // The stored distance is the negated offset from the first part, so subtracting it keeps
        // the formation: a part that lies 20 further has -20 and lands 20 past the lane's centre.
        if (rules.starts_in_lane)
            across.Of(*part->transf) = GetLinePos(part->line_num) - across.Of(part->driver.mouse_dist);
        part->motion.ApplyAnimatorValues();
    }
    ReadTimes();
    if (bg_img) {
        LayBackground();
        bg_img->RemoveFromParent();
    }
    player->driver.shooting_mode = gun.IsLoaded();
}

void LaneRunner::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_PLAYER)
        AddPlayerPart(xml);
    else if (type == ObjectTypes::TYPE_LIVE)
        lives.AddFading(*this, xml);
    else if (type == ObjectTypes::TYPE_BULLET)
        SetBullet(xml);
    else if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        spawner.AddKind(xml);
    else
        TemplatePlay::InitObject(xml);
}

void LaneRunner::AddPlayerPart(const Xml& xml)
{
    const auto part = AddObject<LanePlayer>(xml, rules);
    // The present speed is the fallback, so a part without the setting keeps what an earlier part
    // has set.
    player_speed = Road::ReadRate(*part, "speed", player_speed);
    part->driver.con_controls = settings->IsOn("controls");
    player_parts.push_back(part);
    player = player_parts.front();
    player->main_player_part = true;

    // The offset is zero for the first part. The extents thus start with its own box and grow with
    // each further part, measured from the first part's place.
    const Point offset = Road::RestingPlace(*part) - Road::RestingPlace(*player);
    part->driver.mouse_dist = offset * -1;
    player->driver.extents.Include(Extents::OfBox(offset, Road::RestingSize(*part)));
}

void LaneRunner::SetBullet(const Xml& xml)
{
    gun.Load(xml);
    if (player) // from where the document puts the player, before it was moved into the border
        gun.MeasureFrom(Road::RestingPlace(*player) + rules.road.At(rules.road.Border(), 0));
}

// Called by the game window

Ref<PlayObj> LaneRunner::CheckTouch(const Ref<InputPoint>& touch)
{
    // During play the touch goes to the player wherever it lands, and no object is returned for
    // it. In other states the base class decides.
    if (state != STAT_ENABLED || !player)
        return TemplatePlay::CheckTouch(touch);
    player->SetTouch(touch);
    return nullptr;
}

void LaneRunner::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    if (go_on)
        lives.WinBack();
}

void LaneRunner::RefreshHintActions(const Ref<Hint>& hand)
{
    if (!player)
        return;
    const int swipe = rules.road.is_x ? ActionData::TYPE_SWIPE_VERTICAL : ActionData::TYPE_SWIPE_HORIZONTAL;
    hand->Add2(player->driver.con_controls ? int(ActionData::TYPE_CLICK) : swipe, ObjectTypes::TYPE_PLAYER,
               ObjectSubType::TYPE_PLAYER);
    PlaceHint();
}

/// Puts the hint's gesture to where it works. A swipe ends in the middle of another lane.
void LaneRunner::PlaceHint()
{
    const bool is_free = player->driver.con_controls;
    // The hand lies on the side that the road comes from: with flow 1 and dir 1 that is -170. If
    // the player must be dragged, the hand stays on it, because a touch elsewhere has no effect.
    const double ahead = is_free && rules.is_dragged ? 0 : AHEAD * -rules.flow * dir;
    double aside = 0;
    if (!is_free) {
        const Axis across = rules.road.Other();
        // A moving player is between two lanes, so the gesture is worked out from the lane that it
        // is heading for.
        const bool is_moving = player->localState == LanePlayer::STAT_MOVING;
        const double place =
            is_moving ? GetLinePos(player->line_num) : across.Of(Road::RestingPlace(*player));
        const int lane = Road::ClosestLane(place, across);
        // The offset counts from the player. With lanes 200 apart, lane 0 gives 200 - 105 = 95,
        // and the swipe's reach of 105 ends at 200, the centre of lane 1. The last lane has no
        // next one and uses the one before it.
        aside = GetLinePos(lane + 1 < Road::LINE_COUNT ? lane + 1 : lane - 1) - SWIPE_REACH - place;
    }
    const Point offset = rules.road.At(ahead, aside);
    hint->SetOffset(offset.x, offset.y);
}

// Every frame

void LaneRunner::Update(double dt)
{
    if (player) {
        // The loop starts at 1 because the first part is the one that the others follow. They take
        // the place that it had before this frame's movement.
        for (size_t i = 1; i < player_parts.size(); i++) {
            const Point place = Road::RestingPlace(*player) - player_parts[i]->driver.mouse_dist;
            player_parts[i]->transf->SetPos(place.x, place.y);
        }
        UpdateGameplay(dt);
    }
    TemplatePlay::Update(dt);
    // The timeout is counted down only in this state, since the second operand is not evaluated in
    // any other.
    if (state == STAT_LOCAL_TIMEOUT && (timeout -= dt) <= POP_UP_AT)
        state = STAT_PURCHASE_LIVE;
}

/// The road moves in every state. Lane changes, new objects, shots and hits happen only during play.
void LaneRunner::UpdateGameplay(double dt)
{
    game_time -= dt;
    player_speed += ACCELERATION * dt * dir;
    const double dx = player_speed * dt;
    // The clock runs in every state, but the state test keeps a game that is already lost from
    // being won during its timeout.
    if (game_time <= 0 && state == STAT_ENABLED)
        EndGame(true);

    if (rules.changes_lane_at_once)
        UpdatePlayer(dt);
    ChangeLane();
    lives.Update(dt);
    // The countdown stands first so that its timers advance even when the scene is not in play.
    // The other order would freeze them.
    if (spawner.CountDown(dt) && state == STAT_ENABLED)
        Spawn();
    if (!rules.changes_lane_at_once)
        UpdatePlayer(dt);

    // The exchange clears the request, so that one request fires one shot.
    if (state == STAT_ENABLED && std::exchange(player->driver.shoot, false))
        bullets.push_back(gun.Fire(*this, *player));
    UpdateBullets(dt);
    for (const Ref<LaneRoadObj>& object : road_objects) {
        object->Update(dt);
        object->UpdatePos(dt, dx);
        Collide(object);
    }
    // Removal waits for the end of the loop, because erasing from the list would invalidate the
    // iteration above.
    Road::Sweep(road_objects);
    MoveBackground(rules.flow * dx);
}

void LaneRunner::UpdatePlayer(double dt)
{
    for (const Ref<LanePlayer>& part : player_parts)
        part->Update(dt);
}

void LaneRunner::ChangeLane()
{
    if (state != STAT_ENABLED || player->new_move == 0)
        return;
    // A request past the outer lanes is cut off: lane 2 with a move of 1 gives 3, which becomes 2.
    // The exchange keeps the request from being served again in the next frame.
    const int lane =
        std::clamp(player->line_num + std::exchange(player->new_move, 0), 0, Road::LINE_COUNT - 1);
    player->MoveTo(lane, GetLinePos(lane));
    PlaceHint();
    hint->ResetTime();
}

void LaneRunner::Spawn()
{
    const auto object = AddObject<LaneRoadObj>(spawner.Pick(), rules, dir);
    object->Enter(int(XorRandom::Index(Road::LINE_COUNT)));
    road_objects.push_back(object);
}

void LaneRunner::UpdateBullets(double dt)
{
    // Shots fly against the road, towards the objects that come in.
    const int side = -rules.flow * dir;
    // Counting down lets DestroyBullet erase the current entry. Those that shift into its place
    // have already been updated.
    for (size_t i = bullets.size(); i-- > 0;) {
        PlayObj& shot = *bullets[i];
        shot.Update(dt);
        rules.road.Of(*shot.transf) += Road::SHOT_SPEED * dt * side;
        if (!shot.IsVisible() ||
            rules.shot_exit.IsPassed(shot, rules.road, rules.road.Of(shot.Position()), side))
            DestroyBullet(i);
    }
}

void LaneRunner::DestroyBullet(size_t index)
{
    // The state must be set before the erase, after which the index belongs to another shot or to
    // none.
    bullets[index]->state = PlayObj::STAT_DELETED; // the base class removes it in this frame
    bullets.erase(bullets.begin() + index);
}

// Hits

void LaneRunner::Collide(const Ref<LaneRoadObj>& object)
{
    for (const Ref<LanePlayer>& part : player_parts) {
        // Tested again for every part, because the part before may have used up the object or
        // ended the game. An object is therefore touched once, however many parts overlap it.
        if (state != STAT_ENABLED || object->localState != LaneRoadObj::STAT_ACTIVE)
            return;
        if (Road::Touches(*part, *object))
            Touch(object);
        else if (!object->correct)
            TestShots(object);
    }
}

void LaneRunner::Touch(const Ref<LaneRoadObj>& object)
{
    object->FadeOut();
    Animate(object, SettingDataList::DISAPPEAR_ANI);
    if (object->correct) {
        if (lives.IsLifeImage(object->res_id))
            lives.WinBack();
        Pay(*object);
        AnimatePlayer(SettingDataList::CORRECT_ANI);
    } else {
        effects->ShakeScreen(this);
        AnimatePlayer(SettingDataList::WRONG_ANI);
        // The life is taken first, so that the second test sees the new count.
        if (lives.Lose() && lives.AreUsedUp())
            EndGame(false);
    }
}

void LaneRunner::TestShots(const Ref<LaneRoadObj>& object)
{
    for (size_t i = 0; i < bullets.size();) {
        if (!Road::IsHitBy(*object, *bullets[i])) {
            i++;
            continue;
        }
        // The next shot moves into this index, so the index does not advance after a hit.
        DestroyBullet(i);
        // The shot that finds a health of 1 or less destroys the object. With a health of 3, two
        // shots lower it to 2 and 1, and the third brings it down. Any other shots fly on.
        if (object->health <= 1) {
            if (rules.shots_pay)
                Pay(*object);
            object->FadeOut();
            Animate(object, SettingDataList::DISAPPEAR_ANI);
            AnimatePlayer(SettingDataList::CORRECT_ANI);
            return;
        }
        object->blink.rising = true;
        object->health--;
    }
}

/// Lets the player show whether it was good or bad.
void LaneRunner::AnimatePlayer(const std::string& keyword)
{
    for (const Ref<LanePlayer>& part : player_parts)
        part->StartMovements(keyword);
}

void LaneRunner::Pay(const LaneRoadObj& object)
{
    PostSilentReward(Reward::OrCoinValue(object, LastReward()), object.Position());
}

void LaneRunner::EndGame(bool completed)
{
    timeout = END_SECONDS;
    if (completed)
        TimeOut();
    else
        state = STAT_LOCAL_TIMEOUT;
}

} // namespace Velm::Kivoro
