/*
 * Plays a layer's animation while the layer is rubbed and holds it still otherwise. InitMovements
 * starts the animation and pauses it at once. During play the scene sets `brush_active` and hands
 * over the finger through OnTouchFocus; OnTouch, called from Update or by the scene, then plays
 * the animation or lets it rest. At the end it sets `used`, which the scene reads.
 */
#include "templates/Template34/Template34PlayLayer.h"

#include "core/Math/MathUtils.h"
#include "templates/Template34/Template34Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double BRUSH_SENSITIVITY = 40; // a rub crosses the layer's diagonal in at most so many frames
}

Template34PlayLayer::Template34PlayLayer(const Weak<Template34Play>& scene)
    : scene(scene)
{
}

void Template34PlayLayer::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    reward = Reward::Of(*this);
    // A layer of 300 by 400 has a diagonal of 500, so a finger must move 12.5 in a frame to count
    // as rubbing. OnTouch asks for this only when `on_hold` is false.
    sensitivity = Point{Width(), Height()}.Length() / BRUSH_SENSITIVITY;
    brush_effect = settings->Get("brush_visual_effect");
    erase_sound = AddSound("erase_sound", SettingData::DEFAULT_SND_ERASE);
    correct_sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
}

void Template34PlayLayer::InitMovements()
{
    PlayObj::InitMovements();
    animation = animator->GetByKeyword(SettingDataList::INTERACTIVE_ANI);
    if (!animation)
        return;
    animator->StartAnimation(animation);
    animator->LockAnimActive(SettingDataList::INTERACTIVE_ANI);
    animator->PauseAnimation(animation);
    motion.AnimateObject(0); // shows the first pose
}

void Template34PlayLayer::SetTouch(const Ref<InputPoint>& point)
{
    if (const auto owner = scene.Lock(); owner && !owner->tool)
        OnTouchFocus(point);
}

void Template34PlayLayer::OnTouchFocus(const Ref<InputPoint>& point)
{
    if (erase_sound && erase_sound->state == VelmSound::STAT_STOPPED)
        erase_sound->Play(true);
    // Calls the base class directly, because this class's own SetTouch does nothing when the scene
    // has a tool and otherwise leads back here.
    if (point != touch)
        PlayObj::SetTouch(point);
}

void Template34PlayLayer::Update(double dt)
{
    PlayObj::Update(dt);
    // Remembered so that a layer which starts off the screen isn't taken for one that its
    // animation has carried away.
    was_in_screen_area = was_in_screen_area || MathUtils::ObjectIsPartiallyInScreenArea(*this);
    // An animation that ends just as the finger lifts may leave nothing that the child would rub again.
    if (touch && touch->IsUp() && animation && animation->IsFinished())
        used = true;
    if (!touch || touch->IsUp()) // a finger may also leave while the scene stands still
        Rest();
    else if (touch->GetState() == InputPoint::STATE_ACTIVE)
        OnTouch();
}

void Template34PlayLayer::OnTouch()
{
    const auto owner = scene.Lock();
    if (!touch || !owner)
        return;
    if (used || IsFinished()) {
        used = true;
        if (erase_sound)
            erase_sound->Pause();
        return;
    }
    if (!brush_active || (!on_hold && touch->delta_distance < sensitivity))
        return Rest();

    owner->hint->ResetTime();
    if (erase_sound)
        erase_sound->Resume();
    PlayEffect(brush_effect);
    // `animation` can't be null here, since IsFinished returns true without one and OnTouch has
    // then already returned.
    if (!animation->IsActivated())
        animator->StartAnimation(animation);
    else if (animation->IsPaused())
        animator->PlayAnimation(animation);
}

bool Template34PlayLayer::IsFinished() const
{
    return !animation || animation->IsFinished() ||
           (was_in_screen_area && !MathUtils::ObjectIsPartiallyInScreenArea(*this));
}

void Template34PlayLayer::Rest()
{
    if (animation && animation->IsPlaying())
        animator->PauseAnimation(animation);
    if (erase_sound)
        erase_sound->Pause();
}

} // namespace Velm::Kivoro
