#pragma once

#include "animation/Animations/ObjectAnimation.h"

#include <array>
#include <initializer_list>
#include <vector>

namespace Velm::Kivoro
{

class SettingData;
class SettingDataList;

/// Holds the animations of one object, each in a named field ("appear_ani", "click_ani"), and combines their
/// poses. The owner applies the result to itself every frame:
///
///     animator->Update(dt);
///     SetAlpha(transf->opacity * animator->alpha);
///     SetPosition(transf->pos_x + animator->x, transf->pos_y + animator->y);
///     SetScale(transf->scale_x * (1 + animator->scaleX), transf->scale_y * (1 + animator->scaleY));
///
/// Without a scene object it can still play the kinds that don't need one. A call on a field without an
/// animation does nothing and returns false or null.
class AnimationController : public Runtime::Object
{
public:
    /// The keys that an animation setting may have besides "keyword".
    static constexpr std::array<std::string_view, 13> ANIMATION_PROPERTIES = {
        "preset",         "speed",     "amount", "scale",  "repeat",        "timeout", "invert",
        "random_timeout", "direction", "anchor", "bounce", "start_timeout", "offset"};

    using Fields = std::initializer_list<std::string_view>;
    using Animation = Runtime::Ref<ObjectAnimation>;

    explicit AnimationController(const Runtime::Weak<AnimatedObject>& object = {});

    /// Creates the animations that the object's settings name.
    void Init(const Runtime::Ref<SettingDataList>& settings);
    /// Puts an animation into a field without starting it, and returns it. `kind` is a kind, which gets its
    /// defaults, or in the fields of settings also a preset. For an unknown name it returns null and changes
    /// nothing.
    Animation SetAnimByKeyword(const std::string& field, const std::string& kind);
    Animation SetAnim(const Runtime::Ref<SettingData>& setting);

    // Advances the playing animations by `dt` seconds and combines the poses in the members below.
    void Update(double dt);
    /// Computes the initial poses without letting time pass, so that the first frame drawn is correct.
    void Preheat(Fields except = {});
    void PreheatByKeyword(std::string_view field);

    double x = 0; // sums over all active animations
    double y = 0;
    double scaleX = 0;
    double scaleY = 0;
    double rotation = 0; // degrees
    double alpha = 1;    // the product
    int frame = 0;       // the maximum

    // Operations on the animation in one field
    Animation GetByKeyword(std::string_view field) const;
    Animation GetAnim(std::string_view field) const { return GetByKeyword(field); }
    bool HasField(std::string_view field) const;
    bool HasAnimInField(std::string_view kind, std::string_view field) const;
    bool StartByKeyword(std::string_view field, bool keep_active = true);
    bool PlayByKeyword(std::string_view field); // continues from its current position
    bool PlayAnimationTo(std::string_view field, double point);
    bool PauseByKeyword(std::string_view field);
    bool StopByKeyword(std::string_view field, bool force = false);
    void StopMultipleFields(Fields fields);
    bool ForceFinishByKeyword(std::string_view field); // ends the run at the next update
    bool RemoveByKeyword(std::string_view field);
    void EnableByKeyword(std::string_view field);
    void DisableByKeyword(std::string_view field);                  // prevents it from being started
    bool LockAnimActive(std::string_view field, bool lock = true);  // only a forced stop works
    bool LockAnimPlaying(std::string_view field, bool lock = true); // prevents pausing
    bool AssignCallbackByKeyword(std::string_view field, const ObjectAnimation::Listener& listener,
                                 double point = 1);

    bool FieldIsPlaying(std::string_view field) const;
    bool FieldIsPaused(std::string_view field) const;
    bool FieldIsActive(std::string_view field) const;
    /// Returns true if the run is at its end, or at its start if it bounces, or if the field is empty.
    bool FieldIsCompleted(std::string_view field) const;
    bool FieldIsInfinite(std::string_view field) const;
    /// `property` is "alpha", "position", "scale", "rotation", "mask" or "frame".
    bool KeywordAffectsProperty(std::string_view field, std::string_view property) const;
    /// Returns a parameter as text (the default for other keys), or `nullopt` if the field is empty.
    std::optional<std::string> GetAnimValue(std::string_view field, std::string_view key) const;

    // Operations on an animation. Starting and stopping also add and remove its mask.
    bool StartAnimation(const Animation& animation, bool keep_active = true);
    bool PlayAnimation(const Animation& animation);
    void PauseAnimation(const Animation& animation);
    void StopAnimation(const Animation& animation, bool force = false);
    void ForceFinishAnimation(const Animation& animation);

    // Operations on all fields but those in `except`
    void StopAll(Fields except = {});
    void ForceStopAll(Fields except = {});
    void PauseAll(Fields except = {});
    void TerminateAll(Fields except = {});
    void LockAllActive(bool lock = true, Fields except = {});
    void LockAllPlaying(bool lock = true, Fields except = {});

    bool HasAnimations() const;
    bool HasPlaying() const { return total_playing > 0; } // this and the next two: as of the last update
    bool HasActivated() const { return total_activated > 0; }
    bool HasPlayingExcept(Fields fields) const;

    // For an object that carries over to the next scene and takes the animations of its new settings
    void TransferAnim(const Animation& animation, const std::string& field, bool play = true);
    void TransferAnim(const Animation& animation) { TransferAnim(animation, animation->type); }
    void ContinueAnimWithNewValues(const Animation& old_animation, const Animation& new_animation);
    void CloneFromByKeyword(const Runtime::Ref<AnimationController>& other, const std::string& field);

    /// Removes the animations' offsets from the object's transform and alpha.
    void Reset(bool stop = false);

    struct Field
    {
        std::string name;
        Animation animation; // null once it has been removed
    };
    std::vector<Field> animation_list;
    Runtime::Weak<AnimatedObject> object;
    Runtime::Weak<Runtime::Clip> object_child; // the clip whose frame the animations set
    Runtime::Ref<Runtime::Shape> mask;         // the mask that is on the object now
    int total_activated = 0;
    int total_playing = 0;

private:
    void SetChild();
    Animation InitAnim(SettingData& setting, Animation animation);
    void TakeOver(const Animation& animation, const AnimationParameters& parameters,
                  const std::string& field);
    void Store(const std::string& field, const Animation& animation);
    void AddPose(const ObjectAnimation& animation);
    void ShowFrame();
    void SetMask(const ObjectAnimation& animation);
    void RemoveMask();
    template <class Do>
    bool With(std::string_view field, Do&& act) const;
    template <class Do>
    void ForAll(Fields except, Do&& act);
};

} // namespace Velm::Kivoro
