/*
 * Drives a card through its states, from hidden to shown, dragged, judged and vanishing. Update
 * advances the timed states, while STAT_RELEASED stands still until a caller answers with Accept,
 * Reject or GoToTarget. Vanishing takes two steps: startHiding plays the animation, and once
 * HasVanished is true the caller has to call hide, which makes the card ready for the next
 * activate.
 */
#include "templates/Template47/Template47PlayCard.h"

#include "framework/Scene/SceneEnding.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;
using Keyword = SettingDataList;

namespace
{
// A glide takes a third of a second, whatever the distance.
constexpr double GLIDE_SPEED = 3;      // glides a second
constexpr double EFFECT_SECONDS = 0.5; // that it waits for its wrong effect
} // namespace

void Template47PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    state = STAT_DISABLED;
    start_pos = transf->initial_pos;
    correct_effect = settings->Get("correct_effect");
    wrong_effect = settings->Get("wrong_effect");
    SetVisible(false);
    correct_sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    wrong_sound = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
}

// Coming and going

void Template47PlayCard::SwapPositions(Template47PlayCard& other)
{
    // The spots themselves are exchanged, so the swap outlasts this showing: hide and Reject send
    // a card back to start_pos.
    std::swap(start_pos, other.start_pos);
    for (Template47PlayCard* card : {this, &other})
        card->transf->SetPos(card->start_pos.x, card->start_pos.y);
}

void Template47PlayCard::activate()
{
    SetAlpha(0); // until the next update has applied the appear animation
    SetVisible(true);
    disappear_time = scene_rules.disappear_after;
    state = STAT_ENABLED;
    animator->LockAnimActive(Keyword::DISAPPEAR_ANI, false);
    animator->StopByKeyword(Keyword::DISAPPEAR_ANI);
    animator->StartByKeyword(Keyword::APPEAR_ANI);
}

void Template47PlayCard::startHiding()
{
    state = STAT_ANIM_OUT;
    animator->StopByKeyword(Keyword::APPEAR_ANI);
    animator->StartByKeyword(Keyword::DISAPPEAR_ANI);
}

bool Template47PlayCard::HasVanished() const
{
    return state == STAT_ANIM_OUT &&
           !SceneEnding::IsWorthWaitingFor(animator->GetByKeyword(Keyword::DISAPPEAR_ANI));
}

// Moves the card back to its spot, because it may have vanished over a target and activate doesn't
// set a position.
void Template47PlayCard::hide()
{
    state = STAT_DISABLED;
    animator->StopByKeyword(Keyword::DISAPPEAR_ANI, true);
    transf->SetPos(start_pos.x, start_pos.y);
    SetVisible(false);
    click_through = false;
}

// Dragging

void Template47PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    // A card that is gliding or pausing can still be caught, and the new state then ends the glide
    // or pause.
    if (state == STAT_ANIM_OUT || !IsShown() || TestTouch(point) != TOUCH_FULL)
        return;
    PlayClickAnim();
    PlayClickEffect();
    if (click_sound)
        click_sound->Play();
    if (scene_rules.drag_disabled) {
        state = STAT_RELEASED;
        return;
    }
    touch = point;
    state = STAT_DRAG;
    // Keeps the card from jumping under the finger. With the card at x 100 and the finger at 110
    // the difference is -10, so a finger at 150 puts the card at 140. Finger reads the touch,
    // which must be set before.
    click_diff = Point{transf->pos_x, transf->pos_y} - Finger();
}

Point Template47PlayCard::Finger() const
{
    const Ref<Container> layer = Parent();
    return layer ? layer->FromStage(*touch) : touch->Position();
}

void Template47PlayCard::Update(double dt)
{
    PlayObj::Update(dt);
    switch (state) {
    case STAT_ENABLED:
        // The display time runs in this state alone, so a drag, a glide or a pause doesn't use it
        // up.
        if ((disappear_time -= dt) <= 0)
            startHiding();
        break;
    case STAT_EFFECT_WRONG:
        if ((timeout -= dt) <= 0)
            state = STAT_SNAPPING;
        break;
    case STAT_DRAG:
    case STAT_CLICKED:
        Drag();
        break;
    case STAT_SNAPPING:
        Glide(dt);
        break;
    }
}

/// The touch is null if the finger was lifted while a pop-up covered the scene.
void Template47PlayCard::Drag()
{
    if (touch) {
        const Point place = Finger() + click_diff;
        transf->SetPos(place.x, place.y);
    }
    // Checked after the move, so the card is judged where the finger left it.
    if (!touch || touch->IsUp())
        state = STAT_RELEASED;
}

// After a drop

void Template47PlayCard::Accept()
{
    led_to = nullptr;
    startHiding();
    if (correct_sound)
        correct_sound->Play();
    PlayEffect(correct_effect);
}

void Template47PlayCard::Reject()
{
    if (wrong_sound)
        wrong_sound->Play();
    PlayEffect(wrong_effect);
    if (!scene_rules.get_back_on_miss)
        return startHiding();
    disappear_time = scene_rules.disappear_after;
    // GoTo must come first: it sets up the glide but also sets STAT_SNAPPING, which the next line
    // replaces so that the pause precedes the glide. Without a wrong effect the pause ends at the
    // next update.
    GoTo(start_pos);
    state = STAT_EFFECT_WRONG;
    timeout = wrong_effect ? EFFECT_SECONDS : 0;
}

void Template47PlayCard::GoToTarget(const Ref<Template47PlayTarget>& target)
{
    led_to = target;
    // With no display time left, the card starts to vanish at the first update after the glide has
    // brought it back to STAT_ENABLED.
    disappear_time = 0;
    GoTo(target->transf->initial_pos);
}

void Template47PlayCard::GoTo(Point place)
{
    state = STAT_SNAPPING;
    anim_start = {transf->pos_x, transf->pos_y};
    anim_end = place;
    anim_timeout = 0;
}

void Template47PlayCard::Glide(double dt)
{
    anim_timeout = std::min(anim_timeout + GLIDE_SPEED * dt, 1.0);
    // The root makes the glide start fast and slow down: at a progress of 0.25 the card has
    // covered half the way.
    const double phase = std::sqrt(anim_timeout);
    transf->SetPos(std::lerp(anim_start.x, anim_end.x, phase), std::lerp(anim_start.y, anim_end.y, phase));
    // The comparison is exact because std::min returns 1.0 itself at the end.
    if (anim_timeout == 1)
        state = STAT_ENABLED;
}

} // namespace Velm::Kivoro
