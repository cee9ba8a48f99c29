#pragma once

#include "templates/Template55/Template55PlayObj.h"

namespace Velm::Kivoro
{

/// One step of the sequence: it names a button, and shows whether that step is to come, due or done.
class Template55PlayIndicator : public Template55PlayObj
{
public:
    enum State // `state`
    {
        STATE_IDLE = 100,
        STATE_CURRENT,
        STATE_ENDED,
        STATE_RESET // its reset animation is playing
    };

    void Init(const Runtime::Xml& xml) override;
    void Update(double dt) override;
    void SwitchState(State next);

    std::string object_link; // the id of its button
    bool put_on_top = false; // in free mode, when its button is tapped
    bool was_paid = false;   // if the step has to be done again, it pays nothing

private:
    Runtime::Ref<PlaySound> active_sound;
};

} // namespace Velm::Kivoro
