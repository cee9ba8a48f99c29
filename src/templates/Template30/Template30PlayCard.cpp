/*
 * Keeps a card's state and moves it in timed glides. DropOn() and GoBack() both describe a goal
 * pose and pass it to GoTo(), and Update() then mixes start and goal until the time is up. Whether
 * `target` is set decides how the glide ends: as snapped, which the scene answers with Settle(),
 * or as lying free again.
 */
#include "templates/Template30/Template30PlayCard.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double SNAP_DISTANCE = 75;
constexpr double GLIDE_SPEED = 400; // pixels a second
constexpr double FALL_SECONDS = 0.15;
} // namespace

void Template30PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    snap_effect = settings->Get("snap_visual_effect");
    localState = STAT_ENABLED;
    start_pos = RestingPose().place;
    correct_snd = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT, false);
    correct_disappear = settings->GetInt("disappear", "value", 0) > 0;
    correct_falls = settings->GetInt("fall", "value", 0) > 0;
}

void Template30PlayCard::SwapPositions(Template30PlayCard& other)
{
    // The home moves along with the card, so GoBack() later returns it to its shuffled position.
    std::swap(start_pos, other.start_pos);
    for (Template30PlayCard* card : {this, &other})
        card->transf->SetPos(card->start_pos.x, card->start_pos.y);
}

void Template30PlayCard::RestartAnimations()
{
    motion.StopMovements();
    StartMovements(SettingDataList::APPEAR_ANI);
    StartMovements(SettingDataList::IDLE_ANI);
}

void Template30PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    // A card that glides or has been placed takes no touches.
    if (localState != STAT_SNAPPING && localState != STAT_SNAPPED)
        PlayObj::SetTouch(point);
}

void Template30PlayCard::Update(double dt)
{
    PlayObj::Update(dt);
    if (localState == STAT_SNAPPING)
        UpdateSnapping(dt);
}

// Leaving the tool

bool Template30PlayCard::CanDropOn(const Template30PlayTarget& place) const
{
    if (place.used || !place.HasImageOf(*this))
        return false;
    const Point gap = place.Position() - Position();
    // A falling card 100 wide at (200, 100) drops on a place at (240, 400), since 40 is under half
    // its width. Otherwise the distance must be below 75, so a gap of (45, 60), exactly 75 long,
    // is still too far.
    return (correct_falls && gap.y > 0 && std::abs(gap.x) < Width() / 2) || gap.Length() < SNAP_DISTANCE;
}

void Template30PlayCard::DropOn(const Ref<Template30PlayTarget>& place)
{
    target = place;
    used = true;
    can_set_touch = false;
    transf->SetRotation(std::round(transf->rotation));
    // From 170 to -170 the plain difference is -340; the remainder makes it 20, so the goal is 190
    // and the card doesn't spin round. Both angles are rounded, which lets `turn == 0` below be an
    // exact test.
    const double turn =
        std::remainder(std::round(place->Rotation()) - transf->rotation, 360); // the short way
    GoTo({place->Position(), transf->rotation + turn, place->end_scale}, correct_falls && turn == 0);
    if (place->idle_anim)
        animator->TransferAnim(place->idle_anim);
}

void Template30PlayCard::GoBack()
{
    // Rotation and scale stay as they are; only the position changes.
    Pose home = RestingPose();
    home.place = start_pos;
    GoTo(home, false);
}

void Template30PlayCard::Settle()
{
    inPlace = true;
    PlayEffect(snap_effect);
    if (correct_snd)
        correct_snd->Play();
    // If no disappearing animation can be started, the card is hidden at once.
    if (correct_disappear && !animator->StartByKeyword(SettingDataList::DISAPPEAR_ANI))
        SetVisible(false);
}

// The glide

Template30PlayCard::Pose Template30PlayCard::RestingPose() const
{
    return {{transf->pos_x, transf->pos_y}, transf->rotation, {transf->scale_x, transf->scale_y}};
}

void Template30PlayCard::GoTo(const Pose& goal, bool falls)
{
    localState = STAT_SNAPPING;
    anim_start = RestingPose();
    anim_end = goal;
    anim_time = 0;
    // A fall takes the same time from any height. Other glides keep their average speed: 200
    // pixels take 0.5 seconds.
    anim_speed = falls ? FALL_SECONDS : (anim_end.place - anim_start.place).Length() / GLIDE_SPEED;
}

void Template30PlayCard::UpdateSnapping(double dt)
{
    // A glide of no length has a duration of 0 and is finished in one step, without a division by
    // zero. The cap at exactly 1.0 is what the comparison at the end relies on.
    anim_time = anim_speed > 0 ? std::min(anim_time + dt / anim_speed, 1.0) : 1;
    // The root makes the glide start fast and slow down: after a quarter of the time it is
    // halfway.
    const double phase = std::sqrt(anim_time);
    const auto mix = [&](double from, double to) { return std::lerp(from, to, phase); }; // exact at its end
    transf->SetPos(mix(anim_start.place.x, anim_end.place.x), mix(anim_start.place.y, anim_end.place.y));
    transf->SetRotation(mix(anim_start.rotation, anim_end.rotation));
    transf->SetScale(mix(anim_start.scale.x, anim_end.scale.x), mix(anim_start.scale.y, anim_end.scale.y));
    motion.ApplyAnimatorValues();
    if (anim_time == 1)
        localState = target ? STAT_SNAPPED : STAT_ENABLED;
}

} // namespace Velm::Kivoro
