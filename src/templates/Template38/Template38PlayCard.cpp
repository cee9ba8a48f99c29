/*
 * Drives one card through a cycle of popping up, waiting, going down and being hidden. Show starts
 * the cycle, and Hide, called from outside or by Update when the time is up, starts the way down;
 * Update makes the other changes of state, at most one a frame. Taps, misses and judgements are
 * kept in public flags for the owner to read, and Show clears them for the next round.
 */
#include "templates/Template38/Template38PlayCard.h"

#include "data/Resources/ResourceList.h"
#include "framework/Object/TouchStartFeedback.h"
#include "framework/Scene/SceneEnding.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Keyword = SettingDataList;

void Template38PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    MapClickEffectsToTouchStart(*this);
    correct = xml.Child("correct").Text() == "1";
    if (correct)
        correct_sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    wrong_sound = AddSound("wrong_sound", SettingData::DEFAULT_SND_WRONG);
    animator->StopAll({Keyword::IDLE_ANI});
    SetVisible(false);

    // The picture is kept because a tap may put tap_image in its place, and Show has to bring it
    // back.
    own_image = img_res;
    res_id = img_res ? img_res->id : 0;
    tap_image = ResourceList::GetResource(settings->GetValue("on_tap_image", "value", ""));
}

bool Template38PlayCard::StartMovements(const std::string& keyword)
{
    return keyword != Keyword::DISAPPEAR_ANI && PlayObj::StartMovements(keyword);
}

void Template38PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    if (clicked || TestTouch(point) != TOUCH_FULL)
        return;
    clicked = used = true;
    missed = false;
    PlayObj::SetTouch(point);
    if (tap_image)
        SetImage(tap_image);
}

void Template38PlayCard::Show(double seconds)
{
    animator->StopAll({Keyword::IDLE_ANI});
    if (img_res != own_image)
        SetImage(own_image);
    animator->StartByKeyword(Keyword::APPEAR_ANI);
    display_time = seconds;
    display_state = STATE_SHOW;
    clicked = rewarded = missed = used = false;
}

void Template38PlayCard::Hide()
{
    // After Show, the card isn't visible until its next update, so a Hide before that does nothing
    // to a hidden card and it still pops up.
    if (!IsVisible())
        return;
    if (!animator->FieldIsPlaying(Keyword::DISAPPEAR_ANI))
        animator->StartByKeyword(Keyword::DISAPPEAR_ANI);
    display_time = 0;
    display_state = STATE_HIDE;
    missed = !clicked;
    used = true;
}

void Template38PlayCard::Reward()
{
    // With no time left, the next update in STATE_WAIT hides the card. A card that is still
    // popping up finishes that first.
    display_time = 0;
    rewarded = true;
}

void Template38PlayCard::Forgive(double seconds)
{
    missed = false;
    if (clicked && !correct)
        Reward();
    else if (!clicked && display_state == STATE_WAIT)
        display_time = seconds;
}

void Template38PlayCard::PlayAnswerSound(bool right)
{
    if (const Ref<PlaySound>& sound = right ? correct_sound : wrong_sound)
        sound->Play();
}

void Template38PlayCard::Update(double dt)
{
    PlayObj::Update(dt);
    switch (display_state) {
    case STATE_SHOW:
        if (!IsAnimating(Keyword::APPEAR_ANI)) {
            animator->StopByKeyword(Keyword::APPEAR_ANI);
            display_state = STATE_WAIT;
        }
        SetVisible(true);
        break;
    case STATE_WAIT:
        // The time is tested before it is reduced: with 1 second left and frames of 0.4, it falls
        // to 0.6, 0.2 and -0.2, and the fourth update hides the card.
        if (display_time > 0)
            display_time -= dt;
        else
            Hide();
        break;
    case STATE_HIDE:
        if (!IsAnimating(Keyword::DISAPPEAR_ANI)) {
            animator->LockAnimActive(Keyword::DISAPPEAR_ANI, false);
            display_state = STATE_HIDDEN;
            if (!animator->HasField(Keyword::DISAPPEAR_ANI))
                clicked = rewarded = false;
        }
        break;
    case STATE_HIDDEN:
        if (IsVisible()) {
            SetVisible(false);
            animator->StopByKeyword(Keyword::DISAPPEAR_ANI);
        }
        break;
    }
}

/// An endless animation doesn't count. The card would stay up, and the scene could never end.
bool Template38PlayCard::IsAnimating(const char* keyword) const
{
    return SceneEnding::IsWorthWaitingFor(animator->GetByKeyword(keyword));
}

} // namespace Velm::Kivoro
