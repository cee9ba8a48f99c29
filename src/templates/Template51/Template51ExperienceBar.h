#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// The bar of the rewards screen. It turns the saved experience into levels, and then runs from empty to full
/// whatever the amounts are.
class Template51ExperienceBar : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_DEFAULT,
        STAT_IN_PROGRESS,
        STAT_COMPLETED,
        STAT_CANCEL_ANIMATION
    };

    explicit Template51ExperienceBar(const Runtime::Symbol& art);

    void Init(int level_up_score);
    /// Raises the level in `SavedData` as far as the experience allows, and starts to fill.
    void Start();
    void Update(double dt);
    /// Shows the bar full at once.
    void CancelAnimation();
    void StartLevelUpEffect();
    void StopEffects();
    void StopStripesEffect();

    int state = STAT_DEFAULT;
    const Runtime::Ref<DisplayObject> exp_mask; // its x scale is the fill
    const Runtime::Ref<DisplayObject> exp_obj;
    const Runtime::Ref<Clip> exp_stripes_effect;

private:
    void RaiseLevel();
    void SetFill(double share);
    void StopFillEffects();

    const Runtime::Ref<Clip> exp_glow_effect;
    const Runtime::Ref<Clip> exp_stars_effect;
    double exp_to_level = 0; // the experience that the next level needs
    int exp_current = 0;     // carried from one visit to the next
};

} // namespace Velm::Kivoro
