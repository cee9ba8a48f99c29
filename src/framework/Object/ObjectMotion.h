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

/// The part of a `PlayObj` that moves it: animations relative to its resting position, particle effects,
/// skeleton animations that it triggers in other objects, and its reaction to being brushed.
class ObjectMotion
{
public:
    explicit ObjectMotion(PlayObj& object);

    void ReadEffects(const SettingDataList& settings);
    void InitMovements();
    /// Applies the first pose of the animations now, without waiting for the next frame.
    void PreheatAnimations();
    void AnimateObject(double dt);
    void ApplyAnimatorValues();
    void UpdateEffects(double dt);

    // These two apply the next scene's settings when the object is carried over.
    void TransferEffects(const SettingDataList& settings);
    void TransferAnimations(const Runtime::Ref<SettingDataList>& settings, const Runtime::Xml& xml);

    bool StartMovements(const std::string& keyword);
    /// Like `StartMovements`, but calls the object's virtual method, so that overrides in subclasses run.
    bool StartAnimInField(const std::string& keyword);
    /// Stops all animations except the disappear animation, which is locked.
    void StopMovements();
    void StopMovementsByKeyword(const std::string& keyword);
    void PauseMovements();
    bool IsPlaying(const std::string& keyword) const;
    bool HasAnimField(const std::string& keyword) const;
    /// Despite its name this is not a query: if the object has no animation for `keyword`, it gets `preset`.
    void HasAnim(const std::string& keyword, const std::string& preset = "");

    void PlayDragonBonesAnimationForOtherObject(const std::string& keyword);
    void StopDragonBonesAnimationForOtherObject(const std::string& keyword);

    /// Cancels this object's rotation and scale for a child object, and shows the child at half its size.
    void IgnorePlayObjTransform(PlayObj& child) const;

    struct Partner
    {
        std::string keyword;
        Runtime::Weak<PlayObj> object;
        std::string animation;
    };
    std::vector<Partner> play_dba_for_other_obj; // filled in by the scene

    bool disappear_is_playing = false;
    bool is_brushing = false;
    bool brushing_from_other_object = false;
    std::string brushing_with_tool_anim_keyword; // the skeleton animation that runs while a tool brushes it

private:
    void ArmDisappear();
    void BeginShownOrHidden(const SettingDataList& settings);
    void TransferAnimation(const Runtime::Ref<ObjectAnimation>& next, const std::string& keyword, bool go_on,
                           bool autoplay);
    void RemoveAnimation(const std::string& keyword);
    void PlayBrushingAnimation(double dt);

    PlayObj& object;
    double touch_not_moving_time = 0;
};

} // namespace Velm::Kivoro
