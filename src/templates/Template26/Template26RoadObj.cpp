/*
 * Carries an object across the screen and takes it away again. Init reads its kind and course,
 * MoveOffScreen puts it at the entry edge, and Update then moves it by the speed that the scene
 * has set. Being struck or leaving the screen takes it out of the active state, and it is marked
 * as deleted once its animation and sound are over.
 */
#include "templates/Template26/Template26RoadObj.h"

#include "core/Storage/Data.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Keyword = SettingDataList;

namespace
{
constexpr double ENTRY_GAP = 10;
} // namespace

void Template26RoadObj::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // This has to be known first, since the default sound and the extra life below depend on it.
    correct = Road::IsCorrect(xml);
    direction = settings->GetInt("angle", "value", direction);
    course = Course::Of(direction);
    adapt_to_screen = settings->GetInt("adapt_to_screen", "value", 1) > 0;
    sound =
        AddSound("sound", correct ? SettingData::DEFAULT_SND_CORRECT : SettingData::DEFAULT_SND_HIT, false);
    add_live = correct && settings->IsOn("add_live");
}

void Template26RoadObj::MoveOffScreen()
{
    const bool forward = course.side > 0;
    const Point size = Road::RestingSize(*this);
    if (course.axis.is_x) {
        // The gap is a whole width here but half a height below. Without borders, an object 60 by
        // 60 going forward starts at x = -70 or at y = -40.
        const double gap = size.x + ENTRY_GAP;
        transf->SetPos(forward ? -Data::border_x - gap : Data::final_width + gap, transf->pos_y);
    } else {
        const double gap = Data::border_y + size.y / 2 + ENTRY_GAP;
        transf->SetPos(transf->pos_x, forward ? -gap : Data::final_height + gap);
    }
}

void Template26RoadObj::Disappear()
{
    used = true;
    PlayClickEffect();
    if (sound)
        sound->Play();
    // Without such an animation the object is hidden at once and only its sound is awaited.
    if (StartMovements(Keyword::DISAPPEAR_ANI)) {
        state = STAT_DISAPPEARING;
    } else {
        SetVisible(false);
        state = STAT_WAITING_FOR_SOUND_END;
    }
    PlayDragonBonesAnimationForOtherObject(Keyword::CUSTOM_DRAGON_BONES_ANI);
}

void Template26RoadObj::Update(double dt)
{
    if (state == STAT_ACTIVE) {
        Move(dt);
    } else if (state == STAT_DISAPPEARING) {
        Move(dt);
        // Move has just found the object off the screen, so the rest of the animation is cut
        // short.
        if (state == STAT_WAITING_FOR_SOUND_END)
            animator->ForceFinishByKeyword(Keyword::DISAPPEAR_ANI);
        else if (animator->FieldIsCompleted(Keyword::DISAPPEAR_ANI))
            state = STAT_WAITING_FOR_SOUND_END;
    } else if (state == STAT_WAITING_FOR_SOUND_END && !(sound && sound->state == VelmSound::STAT_PLAYING)) {
        // A missing sound counts as ended. Deletion comes in a later update than the change to
        // waiting, because each update handles one state.
        state = STAT_DELETED;
    }
    PlayObj::Update(dt);
}

void Template26RoadObj::Move(double dt)
{
    course.axis.Of(*transf) += speed * dt;
    if (Road::HasCrossedScreen(*this, course.axis, speed))
        state = STAT_WAITING_FOR_SOUND_END;
}

} // namespace Velm::Kivoro
