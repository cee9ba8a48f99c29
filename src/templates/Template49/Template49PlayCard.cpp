/*
 * Keeps a start and an end time for each crop in the saved data and derives the growth shown on
 * screen from where the clock stands between them. `Init` loads both times or begins a new period,
 * and `Update` then ripens the crop once its share reaches 1 and passes the share to the growth
 * animation and the bar. A touch on a ripe crop saves the collected flag and starts the collect
 * animation. When that animation needs no more waiting, `SetStart` saves the next period and
 * growth begins again.
 */
#include "templates/Template49/Template49PlayCard.h"

#include "core/Storage/SavedData.h"
#include "framework/Scene/SceneEnding.h"

#include "runtime/loop/Clock.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* GROWTH = SettingDataList::APPEAR_ANI;
constexpr const char* RIPE = SettingDataList::INTERACTIVE_ANI;
constexpr const char* COLLECT = SettingDataList::CLICK_ANI;
constexpr const char* GONE = SettingDataList::DISAPPEAR_ANI;

constexpr double DEFAULT_MINUTES = 5;
constexpr double MOST_MINUTES = 1e7;
constexpr double BAR_MARGIN = 10;

double Now()
{
    return Clock::UnixMilliseconds() / 1000;
}

} // namespace

Template49PlayCard::Template49PlayCard(int scene_id, int item_id, bool show_progress_bar)
    : progress_bar(Make<Template49ProgressBar>())
    , key_prefix("scene_id_" + std::to_string(scene_id) + "_item_id_" + std::to_string(item_id) + "_key_id_")
    , show_progress_bar(show_progress_bar)
    , bar_size{progress_bar->Width() + BAR_MARGIN, progress_bar->Height()}
{
    state = STAT_DISABLED;
    progress_bar->SetVisible(show_progress_bar);
}

// The enum's number ends the key, so crop 2 of scene 3 keeps its end time under
// "scene_id_3_item_id_2_key_id_1". Reordering `SavedItem` would misread times that are already
// saved.
std::string Template49PlayCard::Key(SavedItem item) const
{
    return key_prefix + std::to_string(item);
}

void Template49PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    start_time = SavedData::Get(Key(KEY_START)).Real();
    end_time = SavedData::Get(Key(KEY_END)).Real();
    InitAnimations();
    minutes_to_wait =
        std::clamp(settings->GetReal("minutes_to_wait", "value", DEFAULT_MINUTES), 0.0, MOST_MINUTES);

    state = STAT_ENABLED;
    // When the clock was set back by more than the whole wait, perhaps by years, the wait begins anew.
    const bool starts_too_late = start_time > Now() + minutes_to_wait * 60;
    // The flag is still set if the scene was left during the collect animation, so the new period
    // begins here instead.
    if (SavedData::Get(Key(KEY_IS_COLLECTED)).Flag() || starts_too_late) {
        SetStart();
    } else if (start_time == 0) { // a first visit finds everything ripe
        // These times are not saved, so a crop that is left uncollected is ripe again on the next
        // visit.
        start_time = end_time = std::floor(Now());
        Ripen();
    }
    // A period that ended while the game was closed already shows a full share here, and ripens in
    // the first active `Update`.
    ShowGrowth(Share());
    UpdateBar(Share());
}

void Template49PlayCard::InitAnimations()
{
    RewindGrowth();
    for (const char* field : {RIPE, GONE, COLLECT})
        animator->LockAnimActive(field, false);
    if (const Ref<ObjectAnimation> ripe = animator->GetAnim(RIPE))
        ripe->repeat = 0;
    animator->StopByKeyword(COLLECT);
    animator->PauseByKeyword(SettingDataList::IDLE_ANI);
}

// After 75 seconds of a 5-minute wait this is 75 / 300 = 0.25. Testing the end first also covers a
// period of length zero, which would otherwise divide by zero.
double Template49PlayCard::Share() const
{
    if (Now() >= end_time)
        return 1;
    return Now() > start_time ? (Now() - start_time) / (end_time - start_time) : 0;
}

void Template49PlayCard::SetStart()
{
    // Whole seconds, so that the times in memory equal the integers that are saved.
    start_time = std::floor(Now());
    end_time = start_time + std::floor(minutes_to_wait * 60);
    SavedData::Set(Key(KEY_START), int64_t(start_time));
    SavedData::Set(Key(KEY_END), int64_t(end_time));
    SavedData::Set(Key(KEY_IS_COLLECTED), false);

    state = STAT_ENABLED;
    used = true;
    if (show_progress_bar)
        progress_bar->Reset();
    animator->StopMultipleFields({GONE, COLLECT});
    RewindGrowth();
}

void Template49PlayCard::Ripen()
{
    state = STAT_COMPLETED;
    used = false;
    animator->StartByKeyword(RIPE);
}

void Template49PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    if (!active || state != STAT_COMPLETED || TestTouch(point) != TOUCH_FULL)
        return;
    PlayClickEffect();
    PlayClickAnim();
    if (click_sound)
        click_sound->Play();
    animator->StartByKeyword(COLLECT);
    animator->StopByKeyword(RIPE);
    add_coins = was_collected = true;
    SavedData::Set(Key(KEY_IS_COLLECTED), true);
    // Leaving `STAT_COMPLETED` makes `SetTouch` ignore further touches, so one harvest can't be
    // paid twice.
    state = STAT_DISAPPEARING;
}

void Template49PlayCard::Update(double dt)
{
    if (!active) // the scene waits for its animations, so they have to run to their end
        return motion.AnimateObject(dt);
    PlayObj::Update(dt);
    if (state == STAT_DISAPPEARING && !SceneEnding::IsWorthWaitingFor(animator->GetAnim(COLLECT)))
        SetStart();
    else if (state == STAT_ENABLED && Share() >= 1)
        Ripen();
    // Outside growth the share is fixed at 1, so setting the clock back doesn't shrink a ripe
    // crop.
    const double share = state == STAT_ENABLED ? Share() : 1;
    ShowGrowth(share);
    UpdateBar(share);
}

// `ShowGrowth` only poses an activated animation, so this one is started and then held by a pause.
void Template49PlayCard::RewindGrowth()
{
    const Ref<ObjectAnimation> growth = animator->GetAnim(GROWTH);
    if (!growth)
        return;
    if (growth->repeat == 0)
        growth->repeat = 1;
    animator->StartAnimation(growth);
    growth->Pause();
}

void Template49PlayCard::ShowGrowth(double share)
{
    const Ref<ObjectAnimation> growth = animator->GetAnim(GROWTH);
    if (!growth || !growth->IsActivated())
        return;
    // The animation plays just for an animator step of zero length, which applies the share
    // without letting time move it on.
    growth->progress.completed = share;
    growth->Play();
    animator->Update(0);
    growth->Pause();
    motion.ApplyAnimatorValues();
}

void Template49PlayCard::UpdateBar(double share)
{
    progress_bar->Update();
    progress_bar->SetProgress(share);
    // With an image 100 high at scale 0.5 and a bar 20 high, the bar sits 20 + 25 = 45 below the
    // crop's position.
    const double height = image_obj ? image_obj->Height() * transf->scale_y : 0;
    progress_bar->SetPosition(transf->pos_x - bar_size.x / 4, transf->pos_y + bar_size.y + height / 2);
}

} // namespace Velm::Kivoro
