#pragma once

#include "framework/Object/HitMask.h"
#include "framework/Object/PlayObj.h"
#include "templates/Template48/Template48Grading.h"

namespace Velm::Kivoro
{

/// Whoever takes the food: a client, or the waste bin. Each plays only one effect in its life, but its sounds
/// any number of times.
class Template48PlayClient : public PlayObj
{
public:
    struct Feedback
    {
        Runtime::Ref<PlaySound> sound;
        Runtime::Ref<SettingData> effect; // may be null
    };

    void Init(const Runtime::Xml& xml = {}) override;

    /// Returns true if the stage point lies on what it showed when it was built.
    bool GetPixel(Runtime::Point point) const { return hit_mask.Covers(FromStage(point)); }
    /// Always false for a client without an appear sound.
    bool IsAppearSoundFinished() const;
    bool IsClientFeedbackSoundFinished() const;

    /// Plays the effect for a grade above all objects of the scene.
    void PlayEffectOnTopLayer(Template48Grading::Grade grade);
    void PlaySoundFor(Template48Grading::Grade grade);
    /// Plays the bin's sound and effect.
    void PlayFoodDrop();

    Feedback perfect, correct, wrong, on_food_drop;
    Runtime::Point area_pos; // where its order card stands, in the object layer
    bool show_trash_bin_on_food_drag = true;
    bool disappearing = false;

private:
    const Feedback& FeedbackFor(Template48Grading::Grade grade) const;

    HitMask hit_mask;
    bool client_feedback_played = false;
};

} // namespace Velm::Kivoro
