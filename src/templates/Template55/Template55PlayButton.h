#pragma once

#include "templates/Template55/Template55PlayObj.h"

namespace Velm::Kivoro
{

/// An object that the child taps. The base's `state` still tells the scene of a tap.
class Template55PlayButton : public Template55PlayObj
{
public:
    enum LocalState
    {
        STATE_IDLE,
        STATE_WAITING_FOR_TOUCH, // the current indicator names it
        STATE_TOUCHED            // it was tapped rightly
    };

    void Init(const Runtime::Xml& xml) override;
    void PlayClickAnim() override {} // only a right tap plays it, in `SwitchState`
    void SwitchState(LocalState next);
    bool IsDone() const override { return local_state == STATE_TOUCHED; }

    LocalState local_state = STATE_IDLE;
    bool is_fake = false; // the scene doesn't need it tapped
};

} // namespace Velm::Kivoro
