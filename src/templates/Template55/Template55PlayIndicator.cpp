/*
 * Gives each stage of a sequence step its picture, sound and animation through SwitchState. The
 * scene moves an indicator between the stages, except that a reset ends by itself: Update returns
 * it to idle once the reset animation is over.
 */
#include "templates/Template55/Template55PlayIndicator.h"

#include "framework/Object/ObjectLook.h"

namespace Velm::Kivoro
{

void Template55PlayIndicator::Init(const Runtime::Xml& xml)
{
    Template55PlayObj::Init(xml);
    state = STATE_IDLE;
    object_link = settings->GetValue("object_link", "value", "");
    active_sound = AddSound("active_sound");
    put_on_top = settings->IsOn("put_on_top");
    // ReadFace yields a picture only together with its resource, so checking the picture is enough
    // before the face's resource is used.
    for (const Face& face : {active, touched})
        if (face.picture)
            face.picture->SetScale(ObjectLook::ScaleChange(idle.resource, *face.resource));
}

void Template55PlayIndicator::Update(double dt)
{
    Template55PlayObj::Update(dt);
    if (state == STATE_RESET && !IsBusyWith(SettingDataList::RESET_ANI))
        SwitchState(STATE_IDLE);
}

void Template55PlayIndicator::SwitchState(State next)
{
    state = next;
    switch (next) {
    case STATE_IDLE:
        ShowIdle();
        break;
    case STATE_CURRENT:
        ShowActive();
        StartMovements(SettingDataList::CODE_ANI);
        if (active_sound)
            active_sound->Play();
        break;
    case STATE_ENDED:
        animator->StopByKeyword(SettingDataList::CODE_ANI);
        ShowTouched();
        break;
    case STATE_RESET:
        animator->StopByKeyword(SettingDataList::CODE_ANI);
        // With no reset animation the indicator is idle at once, so the scene's wait for
        // indicators in STATE_RESET isn't held up by it.
        if (animator->HasField(SettingDataList::RESET_ANI))
            StartMovements(SettingDataList::RESET_ANI);
        else
            SwitchState(STATE_IDLE);
        break;
    }
}

} // namespace Velm::Kivoro
