/*
 * Lets a finger pick up a tool, carry it and drop it, after which it slides back to its start if
 * it has one. SetTouch either tries to unlock a locked tool or grips a free one. Update then moves
 * and turns the tool for as long as `touch` is held, and LetGo ends the hold. The finger's offset
 * in `click_diff` and the first angle in `start_rot` link the grip to the later movement.
 */
#include "framework/ObjectKinds/PlayTool.h"

#include "ads/Ads/AdLocation.h"
#include "framework/Locks/LockController.h"
#include "framework/Object/ElementNumbers.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{
constexpr double TURN_DISTANCE = 200; // moving this far in one frame turns a tool instantly
constexpr double GRAB_DISTANCE = 50;  // from the active point to a part, on each axis
} // namespace

PlayTool::PlayTool(const Symbol& art)
    : PlayObj(art)
{
}

// Call this before Init, which builds the lock's keys from both ids. Scene 3 and tool 2 give
// "scene_3_tool_2_video_ads_left" and "tool_locked3:2".
void PlayTool::SetToolIDs(int scene, int tool)
{
    scene_id = scene;
    tool_id = tool;
}

void PlayTool::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Must be read before InitLock, which passes the position on in the lock's terms.
    if (const Xml x = xml.Child("btn_video_ads_x"))
        converted_lock_position = Point{double(Numbers::Integer(x.Text())),
                                        double(Numbers::Integer(xml.Child("btn_video_ads_y").Text()))};
    rotate_to_direction = settings->IsOn("rotate_to_direction");
    is_movable = settings->GetInt("movable", "value", 1) > 0;
    area_pos = PointIn(xml, "area");

    release_position_animation = animator->SetAnimByKeyword(POSITION_ANIMATION_KEY, POSITION_ANIMATION_NAME);
    release_position_animation->speed = RETURN_ANIMATION_SPEED;
    // Played in reverse, the animation runs from its target back to the tool's place; GoTo relies
    // on this.
    release_position_animation->invert = true;
    release_position_animation->lock_playing = true;
    InitLock();
}

void PlayTool::InitLock()
{
    const LockData terms = GenerateLockData();
    const auto lock = Make<LockController>(this);
    // If the terms call for no lock, the controller stays null and the tool can be gripped freely.
    lock_controller = lock->InitItemLockWithLockData(terms.data, terms) ? lock : nullptr;
    if (lock_controller)
        Add(lock_controller);
}

LockData PlayTool::GenerateLockData()
{
    const std::string scene = Numbers::ToText(scene_id), tool = Numbers::ToText(tool_id);

    LockData terms;
    terms.is_legacy = terms.locked_with_ad =
        settings->IsOn("lock_with_ad") || settings->IsOn("lock_with_video");
    terms.locked_with_coins = settings->IsOn("lock_with_coins");
    terms.level_to_unlock = settings->GetInt("lock_with_level", "value", 0);
    terms.locked_with_level = terms.level_to_unlock > 0;
    terms.coins_to_unlock = settings->GetInt("price_coins", "value", 0);
    terms.ads_to_unlock = 1;
    terms.ads_key = "scene_" + scene + "_tool_" + tool + "_video_ads_left";
    terms.coins_key = "tool_locked" + scene + ":" + tool;
    terms.ads_keyword = AdLocation::KEYWORD_TOOL_UNLOCK;

    if (converted_lock_position) {
        terms.convert_position = terms.ignore_init = true;
        terms.converted_position = converted_lock_position;
        terms.parent_rotation = Numbers::ToInt(transf->rotation);
        terms.parent_scale_x = transf->scale_x;
        terms.parent_scale_y = transf->scale_y;
    }
    // Ads and coins take precedence over a level when the lock's element is chosen. A level lock
    // without an element of its own uses the promo one.
    if (terms.locked_with_ad || terms.locked_with_coins)
        terms.data = lock_promo_data;
    else if (terms.locked_with_level)
        terms.data = lock_level_data ? lock_level_data : lock_promo_data;
    return terms;
}

int PlayTool::TestTouch(const Ref<InputPoint>& point)
{
    // Another finger can take the tool over only when the one holding it has ended or is resting.
    if (touch && touch != point && !touch->HasEnded() && !touch->IsResting()) // a finger that moves keeps it
        return TOUCH_NO;
    const int score = hand.TestLock(point);
    return score ? score : PlayObj::TestTouch(point);
}

void PlayTool::SetTouch(const Ref<InputPoint>& point)
{
    // A touch on a locked tool counts as an attempt to unlock it and never grips it, even if the
    // attempt succeeds at once.
    if (lock_controller && lock_controller->IsLocked()) {
        lock_controller->SetClicked();
        lock_controller->TryUnlock();
        return;
    }
    PlayObj::SetTouch(point);
    Grip(*point);
}

void PlayTool::Grip(const InputPoint& point)
{
    // Set at the first grip only, so later grips keep turning relative to the same angle.
    if (!start_rot)
        start_rot = Rotation() - ToDegrees(std::atan2(point.dy, point.dx));
    tool_released = false;
    // Keeps the tool from jumping to the finger. A tool at (100, 100) gripped at (90, 80) has the
    // offset (10, 20), so a finger at (200, 200) puts it at (210, 220).
    click_diff = Position() - InContainer(point);
    if (is_movable && release_position_animation) // if caught while sliding back, it stays under the finger
        animator->StopAnimation(release_position_animation);
    UpdatePosition();
}

void PlayTool::SnapToTouchPos(const Ref<InputPoint>& point)
{
    transf->SetPos(point->x, point->y);
    // A tool that is already held keeps its touch and its grip offset.
    if (touch)
        return;
    click_diff.reset();
    SetTouch(point);
}

Point PlayTool::InContainer(const InputPoint& point) const
{
    const Ref<Container> container = Parent();
    return container ? container->FromStage(point) : point.Position();
}

void PlayTool::Update(double dt)
{
    // A finger may be lifted while the scene is paused behind a pop-up.
    if (touch && touch->IsGone())
        LetGo();
    PlayObj::Update(dt);
    if (!touch)
        return;
    if (rotate_to_direction)
        RotateToDirection(touch);
    // The position is updated before the release is checked, so the slide back starts where the
    // finger left the tool.
    UpdatePosition();
    if (touch->IsUp())
        LetGo();
}

void PlayTool::LetGo()
{
    hand.DropTouch();
    // Without a start position the tool stays where it was dropped.
    if (startPos)
        GoTo(*startPos);
    tool_released = true;
}

bool PlayTool::Reaches(const PlayObj& part, Point active_point) const
{
    const Point gap = active_point - part.Position();
    // The distance is tested on each axis, so the area is a square: a gap of (40, -50) is near and
    // (51, 0) isn't. Failing that, a tool that is still held reaches a part whose origin lies in
    // the box of its image.
    const bool is_near = std::abs(gap.x) <= GRAB_DISTANCE && std::abs(gap.y) <= GRAB_DISTANCE;
    return is_near || (!tool_released && image_obj && image_obj->HitsBox(part.ToStage({})));
}

void PlayTool::UpdatePosition()
{
    if (!touch || !is_movable || !click_diff)
        return;
    const Point place = InContainer(*touch) + *click_diff;
    transf->SetPos(place.x, place.y);
}

void PlayTool::RotateToDirection(const Ref<InputPoint>& point)
{
    const Point step = {point->dx, point->dy};
    // A finger that hasn't moved gives no direction, so the last angle is kept.
    if (step == Point{})
        return;
    // Short movements turn the tool gradually. A step of 50 has the weight 0.25, so the new
    // direction is three quarters of the old one plus a quarter of the step.
    const double weight = std::min(step.Length(), TURN_DISTANCE) / TURN_DISTANCE;
    direction = direction * (1 - weight) + step * weight;
    // The swapped arguments make downward movement angle 0 and movement to the right -90, before
    // `start_rot` is subtracted.
    rotate_to = -ToDegrees(std::atan2(direction.x, direction.y)) - start_rot.value_or(0);
}

void PlayTool::GoTo(Point place)
{
    if (IsFadingAway())
        return;
    // The transform takes the new place at once, and the reversed animation only shows the way
    // there. A tool sent from (300, 200) to (100, 50) is already at (100, 50) while it appears to
    // slide.
    const Point from = {transf->pos_x, transf->pos_y};
    transf->SetPos(place.x, place.y);
    if (!release_position_animation)
        return;
    release_position_animation->AnimatePositionTo(from.x, from.y);
    animator->StartAnimation(release_position_animation, false);
    motion.PreheatAnimations();
}

bool PlayTool::IsFadingAway() const
{
    for (const char* field : {SettingDataList::CORRECT_ANI, SettingDataList::DISAPPEAR_ANI}) {
        const Ref<ObjectAnimation> animation = animator->GetByKeyword(field);
        // An inverted animation runs the other way and doesn't count. One that has completed does,
        // so a tool that has already vanished isn't sent back.
        if (animation && (animation->Keyword() == "hide" || animation->Keyword() == "fade") &&
            !animation->invert && (animation->IsPlaying() || animation->Completed() > 0))
            return true;
    }
    return false;
}

} // namespace Velm::Kivoro
