#pragma once

#include "hub/Common/PlayCharacter.h"

namespace Velm::Bumbleglen
{

/// A character under its balloons. It rises to its place and bobs there until it is picked.
class PlayMainMapCharacter : public PlayCharacter
{
public:
    enum
    {
        STAT_INNER_DISABLED, // it is already rising in this state
        STAT_INNER_STARTING,
        STAT_INNER_CLICKED, // from now on it is moved from outside
        STAT_INNER_IN_PLACE
    };

    PlayMainMapCharacter();

    void InitWithJSON(const Runtime::Value& entry) override;
    void Start() { inner_state = STAT_INNER_STARTING; }
    void Clicked() { inner_state = STAT_INNER_CLICKED; }
    void PlayIdleAnim();
    void ApplyAnimatorValues();
    void Update(double dt) override;

    int inner_state = STAT_INNER_DISABLED;
    int offset_x = 0; // has no effect
    int offset_y = 0; // how far it rises
    double speed = 0; // the rise takes 10 / speed seconds

private:
    const Runtime::Ref<Kivoro::AnimationController> animator;
    const Runtime::Ref<Kivoro::ObjectAnimation> anim_start, anim_idle;
};

} // namespace Velm::Bumbleglen
