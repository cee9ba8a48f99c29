/*
 * Animates an experience bar from empty to full and raises the saved level when the experience
 * suffices. `Init` has to come first, because it works out the need of the current level that
 * `Start` compares with. `Start` settles the levels at once and then only the picture moves:
 * `Update` widens the mask until it is full, while the glow and the stars follow its edge.
 */
#include "templates/Template51/Template51ExperienceBar.h"

#include "core/Storage/SavedData.h"
#include "framework/GuiCoins/LevelNeed.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template51ExperienceBar> REGISTERED("Velm.Kivoro.Template51.Template51ExperienceBar");

constexpr const char* LAST_EXPERIENCE_KEY = "last_experience";
constexpr double FILL_SPEED = 0.8; // bars a second
constexpr int MOST_LEVELS_AT_ONCE = 1000;

} // namespace

Template51ExperienceBar::Template51ExperienceBar(const Symbol& art)
    : Clip(art)
    , exp_mask(RequiredChild("exp_mask"))
    , exp_obj(RequiredChild("exp_obj"))
    , exp_stripes_effect(RequiredChild<Clip>("exp_stripes_effect"))
    , exp_glow_effect(RequiredChild<Clip>("exp_glow_effect"))
    , exp_stars_effect(RequiredChild<Clip>("exp_stars_effect"))
{
}

void Template51ExperienceBar::Init(int level_up_score)
{
    SetFill(0);
    exp_to_level = level_up_score;
    // The need isn't saved but rebuilt: at level 2, `NextLevelNeed` is applied twice to the first
    // level's score.
    for (int level = 0; level < SavedData::level; level++)
        exp_to_level = NextLevelNeed(exp_to_level);
    exp_current = SavedData::Get(LAST_EXPERIENCE_KEY).IsNone() ? 0 : SavedData::last_experience;
}

void Template51ExperienceBar::Start()
{
    // The level is raised before the value is set, so that the save includes it.
    RaiseLevel();
    SavedData::Set(LAST_EXPERIENCE_KEY, exp_current); // this also makes the next `Save` write the level
    StopStripesEffect();
    state = STAT_IN_PROGRESS;
    exp_glow_effect->SetVisible(true);
    exp_glow_effect->GoToAndPlay(1);
    exp_stars_effect->GoToAndPlay("animate");
}

// Surplus experience carries over: 250 with needs of 100 and then 120 gives two levels and leaves
// 30. Counting a need as at least 1 makes each pass use some up, and the limit bounds the loop.
void Template51ExperienceBar::RaiseLevel()
{
    for (int i = 0; i < MOST_LEVELS_AT_ONCE; i++) {
        const double need = std::max(exp_to_level, 1.0);
        if (SavedData::experience < need)
            break;
        SavedData::level++;
        SavedData::experience = Numbers::ToInt(SavedData::experience - need);
        exp_to_level = NextLevelNeed(exp_to_level);
    }
}

void Template51ExperienceBar::Update(double dt)
{
    if (state != STAT_IN_PROGRESS)
        return;
    // A full run takes 1 / 0.8 = 1.25 seconds. The minimum lands exactly on 1, which the
    // comparison below needs.
    SetFill(std::min(exp_mask->ScaleX() + FILL_SPEED * dt, 1.0));
    if (exp_mask->ScaleX() == 1)
        state = STAT_COMPLETED;
}

void Template51ExperienceBar::SetFill(double share)
{
    exp_mask->SetScaleX(share);
    // Read after scaling, so that it is the new right edge of the fill.
    const double edge = exp_mask->X() + exp_mask->Width();
    exp_glow_effect->SetX(edge);
    exp_stars_effect->SetX(edge);
}

void Template51ExperienceBar::CancelAnimation()
{
    if (state == STAT_COMPLETED)
        return;
    // Leaving `STAT_IN_PROGRESS` keeps `Update` from touching the fill, which then stays full.
    state = STAT_CANCEL_ANIMATION;
    StopEffects();
    SetFill(1);
}

void Template51ExperienceBar::StartLevelUpEffect()
{
    StopFillEffects();
    // The stripes start only on a running bar, so a cancelled one stays plain.
    if (state != STAT_IN_PROGRESS)
        return;
    exp_stripes_effect->SetVisible(true);
    exp_stripes_effect->GoToAndPlay("animate");
}

void Template51ExperienceBar::StopEffects()
{
    StopFillEffects();
    StopStripesEffect();
}

void Template51ExperienceBar::StopFillEffects()
{
    exp_glow_effect->SetVisible(false);
    exp_stars_effect->GoToAndStop("animate");
}

void Template51ExperienceBar::StopStripesEffect()
{
    exp_stripes_effect->SetVisible(false);
    exp_stripes_effect->GoToAndStop("animate");
}

} // namespace Velm::Kivoro
