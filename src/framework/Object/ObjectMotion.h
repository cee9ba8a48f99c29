#pragma once

#include "runtime/base/Ref.h"
#include "runtime/data/Xml.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class ObjectAnimation;
class PlayObj;
class SettingDataList;

/// How a scene object moves: its animations over its place, its effects, the skeletons of other objects that
/// move with it, and how it is brushed.
class ObjectMotion
{
public:
    explicit ObjectMotion(PlayObj& object);

    void ReadEffects(const SettingDataList& settings);
    void InitMovements();
    void PreheatAnimations(); // shows their first moment at once
    void AnimateObject(double dt);
    void ApplyAnimatorValues();
    void UpdateEffects(double dt);

    // In the next scene
    void TransferEffects(const SettingDataList& settings);
    void TransferAnimations(const Runtime::Ref<SettingDataList>& settings, const Runtime::Xml& xml);

    bool StartMovements(const std::string& keyword);
    bool StartAnimInField(const std::string& keyword); // the same, as the object's kind does it
    void StopMovements();                              // but for the disappear animation, which is locked
    void StopMovementsByKeyword(const std::string& keyword);
    void PauseMovements();
    bool IsPlaying(const std::string& keyword) const;
    bool AllCompleted() const; // all but the idle animation
    bool HasAnimField(const std::string& keyword) const;
    /// Gives it a preset for a keyword for which it has no animation.
    void HasAnim(const std::string& keyword, const std::string& preset = "");

    void PlayDragonBonesAnimationForOtherObject(const std::string& keyword);
    void StopDragonBonesAnimationForOtherObject(const std::string& keyword);

    /// Keeps a child object upright and at half its size, however this one is turned and scaled.
    void IgnorePlayObjTransform(PlayObj& child) const;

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
    void ArmDisappear();
    void TransferAnimation(const Runtime::Ref<ObjectAnimation>& next, const std::string& keyword, bool go_on,
                           bool autoplay);
    void RemoveAnimation(const std::string& keyword);
    void PlayBrushingAnimation(double dt);

    PlayObj& object;
    double touch_not_moving_time = 0;
};

} // namespace Velm::Kivoro
