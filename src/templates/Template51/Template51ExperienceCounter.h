#pragma once

#include "core/VelmSound.h"
#include "framework/GuiCoins/ExperienceActions.h"
#include "templates/Template51/Template51ExperienceBar.h"

namespace Velm::Kivoro
{

/// The star that shows the level that was reached.
class Template51LevelUpAnimation : public Runtime::Clip
{
public:
    explicit Template51LevelUpAnimation(const Runtime::Symbol& art);

    void Show();
    void Hide();

    const Runtime::Ref<LevelObj> obj;
};

/// The first half of the rewards screen: the bar fills, and then the level is shown. The screen waits for
/// `STAT_COMPLETED` or `STAT_CANCEL_ANIMATION`.
class Template51ExperienceCounter : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_DEFAULT = 0,
        STAT_ANIMATE = 1, // the bar fills
        STAT_LEVEL_UP = 2,
        STAT_COMPLETED = 5,
        STAT_CANCEL_ANIMATION = 6, // a touch has skipped it
        STAT_CANCELED = 7          // the screen has noticed that
    };

    explicit Template51ExperienceCounter(const Runtime::Symbol& art);

    /// Either sound may be null.
    void Init(int level_up_score, const Runtime::Ref<VelmSound>& fill_up,
              const Runtime::Ref<VelmSound>& level_up);
    /// Raises the level at once, and starts to show it. Without any experience it is completed at once.
    void CalculateExp();
    void AddExperience(int count);
    void CancelAnimations();
    void Update(double dt);

    int state = STAT_DEFAULT;
    const Runtime::Ref<Template51ExperienceBar> experience_bar;
    const Runtime::Ref<Template51LevelUpAnimation> level_up_anim;

private:
    void Fill(double dt);
    void ShowLevelUp();

    Runtime::Ref<VelmSound> fill_up_sound;
    Runtime::Ref<VelmSound> level_up_sound;
};

} // namespace Velm::Kivoro
