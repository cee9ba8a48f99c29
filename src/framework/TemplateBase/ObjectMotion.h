#pragma once

#include "runtime/base/Ref.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;

/// How a scene object moves: its animations over its place, its effects, the skeletons of other objects that
/// move with it, and how it is brushed.
class ObjectMotion
{
public:
    explicit ObjectMotion(PlayObj& object);

    void InitMovements();
    void PreheatAnimations(); // shows their first moment at once
    void AnimateObject(double dt);
    void ApplyAnimatorValues();
    void UpdateEffects(double dt);

    bool StartMovements(const std::string& keyword);
    void StopMovements();
    void StopMovementsByKeyword(const std::string& keyword);
    void PauseMovements();
    bool IsPlaying(const std::string& keyword) const;
    bool AllCompleted() const; // all but the idle animation
    bool HasAnimField(const std::string& keyword) const;
    /// Gives it a preset for a keyword for which it has no animation.
    void HasAnim(const std::string& keyword, const std::string& preset = "");

    void PlayDragonBonesAnimationForOtherObject(const std::string& keyword);
    void StopDragonBonesAnimationForOtherObject(const std::string& keyword);

    struct Partner
    {
        std::string keyword;
        Runtime::Weak<PlayObj> object;
        std::string animation;
    };
    std::vector<Partner> play_dba_for_other_obj; // the scene finds them

    bool disappear_is_playing = false;
    bool is_brushing = false;
    bool brushing_from_other_object = false;
    std::string brushing_with_tool_anim_keyword; // goes on while a tool brushes it

private:
    void PlayBrushingAnimation(double dt);

    PlayObj& object;
    double touch_not_moving_time = 0;
};

} // namespace Velm::Kivoro
