#pragma once

#include "animation/Animations/ObjectAnimation.h"

#include <array>
#include <initializer_list>
#include <vector>

namespace Velm::Kivoro
{

class SettingData;
class SettingDataList;

/// The animations of one object, each in a field of its own ("appear_ani", "click_ani"), and what they add up
/// to. The owner applies the sum to itself every frame:
///
///     animator->Update(dt);
///     SetAlpha(transf->opacity * animator->alpha);
///     SetPosition(transf->pos_x + animator->x, transf->pos_y + animator->y);
///     SetScale(transf->scale_x * (1 + animator->scaleX), transf->scale_y * (1 + animator->scaleY));
///
/// Made without a scene object it plays the kinds that need none. Everything asked of a field without an
/// animation does nothing and answers false or none.
class AnimationController : public Runtime::Object
{
public:
    /// What an animation setting may hold besides its "keyword".
    static constexpr std::array<std::string_view, 13> ANIMATION_PROPERTIES = {
        "preset",         "speed",     "amount", "scale",  "repeat",        "timeout", "invert",
        "random_timeout", "direction", "anchor", "bounce", "start_timeout", "offset"};

    using Fields = std::initializer_list<std::string_view>;
    using Animation = Runtime::Ref<ObjectAnimation>;

    explicit AnimationController(const Runtime::Weak<AnimatedObject>& object = {});

    /// Makes the animations that the object's settings name.
    void Init(const Runtime::Ref<SettingDataList>& settings);
    /// Puts a new animation into a field: a kind with its defaults or, in the fields of settings, also a
    /// preset. It stands still. None, and no change, for an unknown name.
    Animation SetAnimByKeyword(const std::string& field, const std::string& kind);
    Animation SetAnim(const Runtime::Ref<SettingData>& setting);

    // One frame: steps what plays, then composes
    void Update(double dt);
    /// Composes the first moment of what has been started, before it is seen.
    void Preheat(Fields except = {});
    void PreheatByKeyword(std::string_view field);

    double x = 0; // sums
    double y = 0;
    double scaleX = 0;
    double scaleY = 0;
    double rotation = 0; // degrees
    double alpha = 1;    // the product
    int frame = 0;       // the highest

    // By field
    Animation GetByKeyword(std::string_view field) const;
    Animation GetAnim(std::string_view field) const { return GetByKeyword(field); }
    bool HasField(std::string_view field) const;
    bool HasAnimInField(std::string_view kind, std::string_view field) const;
    bool StartByKeyword(std::string_view field, bool keep_active = true);
    bool PlayByKeyword(std::string_view field); // on from where it stands
    bool PlayAnimationTo(std::string_view field, double point);
    bool PauseByKeyword(std::string_view field);
    bool StopByKeyword(std::string_view field, bool force = false);
    void StopMultipleFields(Fields fields);
    bool ForceFinishByKeyword(std::string_view field); // ends the run at the next update
    bool RemoveByKeyword(std::string_view field);
    void EnableByKeyword(std::string_view field);
    void DisableByKeyword(std::string_view field);                  // it can't be started
    bool LockAnimActive(std::string_view field, bool lock = true);  // it can't be stopped, unless forced
    bool LockAnimPlaying(std::string_view field, bool lock = true); // it can't be paused
    bool AssignCallbackByKeyword(std::string_view field, const ObjectAnimation::Listener& listener,
                                 double point = 1);

    bool FieldIsPlaying(std::string_view field) const;
    bool FieldIsPaused(std::string_view field) const;
    bool FieldIsActive(std::string_view field) const;
    /// Its run has come to its end, or is back at its start when it bounces. True without an animation.
    bool FieldIsCompleted(std::string_view field) const;
    bool FieldIsInfinite(std::string_view field) const;
    /// Whether it changes "alpha", "position", "scale", "rotation", "mask" or "frame".
    bool KeywordAffectsProperty(std::string_view field, std::string_view property) const;
    /// A parameter as text, or its default; none without an animation.
    std::optional<std::string> GetAnimValue(std::string_view field, std::string_view key) const;

    // By animation; its mask comes and goes with it
    bool StartAnimation(const Animation& animation, bool keep_active = true);
    bool PlayAnimation(const Animation& animation);
    void PauseAnimation(const Animation& animation);
    void StopAnimation(const Animation& animation, bool force = false);
    void ForceFinishAnimation(const Animation& animation);

    // All but the fields that are named
    void StopAll(Fields except = {});
    void ForceStopAll(Fields except = {});
    void PauseAll(Fields except = {});
    void TerminateAll(Fields except = {});
    void LockAllActive(bool lock = true, Fields except = {});
    void LockAllPlaying(bool lock = true, Fields except = {});

    bool HasAnimations() const;
    bool HasPlaying() const { return total_playing > 0; } // at the last update, as the next two
    bool HasActivated() const { return total_activated > 0; }
    bool HasPlayingExcept(Fields fields) const;

    // An object that goes on in the next scene takes over animations from a controller with its new settings
    void TransferAnim(const Animation& animation, const std::string& field, bool play = true);
    void TransferAnim(const Animation& animation) { TransferAnim(animation, animation->type); }
    void ContinueAnimWithNewValues(const Animation& old_animation, const Animation& new_animation);
    void CloneFromByKeyword(const Runtime::Ref<AnimationController>& other, const std::string& field);

    /// Takes off the object what the animations have added.
    void Reset(bool stop = false);

    struct Field
    {
        std::string name;
        Animation animation; // none once it was removed
    };
    std::vector<Field> animation_list;
    Runtime::Weak<AnimatedObject> object;
    Runtime::Weak<Runtime::Clip> object_child; // whose frame the animations choose
    Runtime::Ref<Runtime::Shape> mask;         // on the object now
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
