/*
 * Turns each change of a button's local_state into a picture and animations: waiting starts the
 * code animation, touched replaces it with the click animation, and idle stops both.
 */
#include "templates/Template55/Template55PlayButton.h"

namespace Velm::Kivoro
{

void Template55PlayButton::Init(const Runtime::Xml& xml)
{
    Template55PlayObj::Init(xml);
    is_fake = settings->IsOn("is_fake");
    sound_mode = ObjectVoice::SOUND_MODE_PLAY_ON_TOP;
}

void Template55PlayButton::SwitchState(LocalState next)
{
    local_state = next;
    switch (next) {
    case STATE_IDLE:
        ShowIdle();
        animator->StopMultipleFields({SettingDataList::CLICK_ANI, SettingDataList::CODE_ANI});
        break;
    case STATE_WAITING_FOR_TOUCH:
        // Without an active picture, the code animation alone marks the button as due.
        ShowActive();
        StartMovements(SettingDataList::CODE_ANI);
        break;
    case STATE_TOUCHED:
        StartMovements(SettingDataList::CLICK_ANI);
        animator->StopByKeyword(SettingDataList::CODE_ANI);
        ShowTouched();
        break;
    }
}

} // namespace Velm::Kivoro
