/*
 * Decides from status bars, coins and completed scenes whether an object is visible, locked or
 * playing another idle animation, and carries out what a click does to bars and coins.
 * StatShowOrHide and InitStatusBarLocks turn setting rows into lists, which the Update methods
 * evaluate again whenever they are called. Visibility depends on two shared flags: hides_object
 * marks an object that these rules hid and may show again, while hidden_by_scene keeps
 * UpdateShowHideOnStat from touching it. SavedData holds what must outlast the object, such as how
 * much of a bar's history it has handled.
 */
#include "framework/Object/ObjectRules.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/Resource.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/PlayObj.h"
#include "framework/Object/SceneActions.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

using Offers = std::vector<ObjectRules::Offer>;

// What a click does to bars
constexpr const char* SET_STATUS = "set_status_amount";
constexpr const char* SELL_STATUS = "get_status_for_coins";

int WholeIn(const SettingData& row, std::string_view item)
{
    return Numbers::Integer(row.GetValue(item, ""));
}

// The result is null if the row lacks the item, so each caller tests it and passes over such a
// row.
Ref<PlayStatusBar> BarIn(const SettingData& row, std::string_view item)
{
    const OptionalText id = row.GetValue(item);
    return id ? GuiStatusBar::GetStatusBarByID(*id) : nullptr;
}

Offers NumberedOffers(const SettingDataList& settings, std::string_view keyword)
{
    Offers offers;
    for (const auto& row : settings.GetSettingDataVector(keyword))
        offers.push_back(
            {row->GetValue("value_1", ""), row->GetValue("value_2", ""), row->GetValue("value_3", "")});
    return offers;
}

/// The older form of the setting is used if one of its rows has a picture.
void ChooseForm(Offers& older, Offers& newer, const SettingDataList& settings, std::string_view newer_keyword)
{
    newer.clear();
    // Afterwards just one of the two lists has rows. If every older row has the image "0", or
    // there are no older rows, the newer form is read, and a row of zeros is added if that is
    // empty too.
    if (std::any_of(older.begin(), older.end(), [](const auto& offer) { return offer.image != "0"; }))
        return;
    older.clear();
    newer = NumberedOffers(settings, newer_keyword);
    if (newer.empty())
        newer.push_back({"0", "0", "0"});
}

bool NamesBars(const SettingDataList& settings, const std::string& fallback)
{
    // Only a list that is exactly "-1" names no bars; "-1" together with "3" still counts as
    // naming them.
    return settings.GetValuesArray("lock_with_status", "value", fallback) != std::vector<OptionalText>{"-1"};
}

} // namespace

ObjectRules::ObjectRules(PlayObj& object)
    : object(object)
{
}

ObjectRules::~ObjectRules() = default;

// Settings

void ObjectRules::ReadSettings(const SettingDataList& settings)
{
    // An absent setting gives an empty operator, while one without a value gives LOGIC_AND.
    // CoinsAgree depends on this difference.
    logic_operator = settings.Get("settings_logic_operator")
                         ? settings.GetValue("settings_logic_operator", "value", LOGIC_AND)
                         : "";
    follows_status_locks = NamesBars(settings, "-1");
    play_custom_idle_anim_by_status.clear();
    for (const auto& row : settings.GetSettingDataVector("change_idle_on_stat_higher_than"))
        play_custom_idle_anim_by_status.push_back(
            {row->GetValue("action", ""), row->GetValue("status_id", ""), WholeIn(*row, "value")});
    ReadSceneActions(settings);
    ReadOffers(settings);
    ReadCoinRules(settings);
}

void ObjectRules::TransferSettings(const SettingDataList& settings)
{
    // The fallback is "0" here and "-1" in ReadSettings, so falling back does not turn the status
    // locks off for an object that is carried over.
    follows_status_locks = NamesBars(settings, "0");
    ReadSceneActions(settings);
}

void ObjectRules::ReadSceneActions(const SettingDataList& settings)
{
    action_on_scene_complete.clear();
    for (const auto& row : settings.GetSettingDataVector("action_on_scene_complete"))
        action_on_scene_complete.push_back({row->GetValue("value", ""), row->GetValue("second_value", "")});
}

void ObjectRules::ReadOffers(const SettingDataList& settings)
{
    increase_status_popup.clear();
    for (const auto& row : settings.GetSettingDataVector("increase_status_popup"))
        increase_status_popup.push_back({row->GetValue("value", ""), row->GetValue("second_value", ""), {}});
    // This must come after the older rows are read, since their images decide which list is used.
    ChooseForm(increase_status_popup, increase_status_popup_v2, settings, "increase_status_popup_v2");

    increase_status_popup_with_coins = NumberedOffers(settings, "increase_status_popup_with_coins");
    ChooseForm(increase_status_popup_with_coins, increase_status_popup_with_coins_v2, settings,
               "increase_status_popup_with_coins_v2");
}

void ObjectRules::ReadCoinRules(const SettingDataList& settings)
{
    std::vector<CoinRule>& rows = action_if_coin_val_is_higher;
    rows.clear();
    // The comparison is with a lower-case "show"; a rule with another value hides the object.
    for (const auto& row : settings.GetSettingDataVector("action_if_coin_val_is_higher"))
        rows.push_back({row->GetValue("value") == "show", WholeIn(*row, "amount")});

    // Keep this selection sort: the order in which it leaves equal amounts decides what branches show.
    const auto is_less = [](const CoinRule& a, const CoinRule& b) { return a.amount < b.amount; };
    // The result runs from high to low, as CoinVerdict needs. Amounts 5 (A), 5 (B), 9 become 9, 5
    // (B), 5 (A), because the 9 changes places with A; a stable sort would leave A before B. Once
    // no amount above 0 remains, the rest stay where they are.
    for (auto place = rows.begin(); place != rows.end(); ++place)
        if (const auto highest = std::max_element(place, rows.end(), is_less); highest->amount > 0)
            std::iter_swap(place, highest);
}

// Shown or hidden by bars and coins

void ObjectRules::StatShowOrHide()
{
    show_on_stat.clear();
    for (const auto& row : object.settings->GetSettingDataVector("show_or_hide_on_stat"))
        if (const Ref<PlayStatusBar> bar = BarIn(*row, "status_id"))
            show_on_stat.push_back({bar, row->GetValue("action") == "Hide", WholeIn(*row, "value")});
    // BarsShow lets the last threshold exceeded win, so the order must be ascending. The sort is
    // stable, so that of two rows with equal values the later one in the settings decides.
    std::stable_sort(show_on_stat.begin(), show_on_stat.end(),
                     [](const Threshold& a, const Threshold& b) { return a.value < b.value; });
    // The history comes first, so that current bar values can overrule it in the next step.
    ShowOrHideByHistory();
    UpdateShowHideOnStat();
}

/// Applies the values that the bars were set to since the object last checked.
void ObjectRules::ShowOrHideByHistory()
{
    const std::string id = object.object_id.value_or("null");
    // Under this key the object saves how many entries of the bar's history it has handled.
    const auto seen_key = [&](const PlayStatusBar& bar) { return id + "_" + bar.id + "_history_ind"; };

    std::vector<Ref<PlayStatusBar>> bars;
    bool can_show = false, show_now = false, hide_now = false;
    for (const auto& row : object.settings->GetSettingDataVector("show_or_hide_on_stat_eq")) {
        const Ref<PlayStatusBar> bar = BarIn(*row, "status_id");
        if (!bar)
            continue;
        bars.push_back(bar);
        const bool shows = row->GetValue("action") == "Show";
        can_show = can_show || shows;
        const double value = Numbers::WholeReal(row->GetValue("value", ""));
        const size_t seen = size_t(std::max(0, SavedData::GetInt(seen_key(*bar))));
        // Only new entries are compared: with 2 saved and a history of 3, 5, 7, just the 7 is
        // looked at.
        for (size_t i = seen; bar->history && i < bar->history->size(); i++)
            if ((*bar->history)[i] == value)
                (shows ? show_now : hide_now) = true;
    }
    if (bars.empty())
        return;
    // Saved after all rows are done, because two rows may name the same bar; saving inside the
    // loop would hide the new entries from the second one.
    for (const Ref<PlayStatusBar>& bar : bars)
        if (bar->history)
            SavedData::Set(seen_key(*bar), int(bar->history->size()));

    const std::string key = id + "_show_hide_eq";
    // A hide beats a show, whichever came later in the history. Without a new match the saved
    // state stands. If nothing is saved yet, the object is hidden if some row can show it, and
    // visible otherwise.
    const bool is_shown = !hide_now && (show_now || SavedData::Get(key).Flag(!can_show));
    SavedData::Set(key, is_shown);
    object.SetVisible(is_shown);
    if (!is_shown)
        object.hidden_object = true;
}

void ObjectRules::UpdateShowHideOnStat()
{
    const bool was_visible = object.IsVisible();
    const bool was_taken = object.used && !was_visible && !hides_object; // nothing brings back what was found
    if (hidden_by_scene || was_taken)
        return;
    if (show_on_stat.empty()) {
        // Without bar thresholds the coins decide alone, and if no coin rule applies the
        // visibility stays as it is.
        ShoOrHideByCoinsVal();
    } else {
        const bool bars_show_it = BarsShow();
        // This flag follows the bars alone, whereas visibility also needs CoinsAgree.
        object.hidden_object = !bars_show_it;
        object.SetVisible(bars_show_it && CoinsAgree());
    }
    // Records that the rules caused the invisibility. A used object that a bar hid is then not
    // mistaken for a taken one and can come back when the bar changes. The mark is dropped once
    // the object is visible here.
    hides_object = !object.IsVisible() && (was_visible || hides_object);
}

bool ObjectRules::BarsShow(const PlayStatusBar* changed, double value) const
{
    // With "show above 20" and "hide above 80", a bar at 50 shows the object, while 90 hides it,
    // and so does 20, as the comparison is strict. If a changed bar is given, the value replaces
    // its own, so a change can be tried without making it.
    bool is_shown = false;
    for (const Threshold& row : show_on_stat)
        if ((row.bar == changed ? value : row.bar->value) > row.value)
            is_shown = !row.hide;
    return is_shown;
}

bool ObjectRules::CoinsAgree() const
{
    if (logic_operator == LOGIC_AND)
        return CoinVerdict().has_value();
    // An empty operator leaves the coins out. With an operator other than LOGIC_AND the verdict
    // decides, and having none counts as agreement.
    return logic_operator.empty() || CoinVerdict().value_or(true);
}

bool ObjectRules::FollowsCounters() const
{
    return !show_on_stat.empty() || !action_if_coin_val_is_higher.empty();
}

// Predicts the effect of a click on the other object without changing anything: each bar that the
// click would set or fill is tried in BarsShow with its new value.
bool ObjectRules::IsShownByTapOn(const PlayObj& other) const
{
    if (!Config::custom_status_bar_enabled || !other.settings || !CoinsAgree())
        return false;
    const auto shows = [&](const Ref<PlayStatusBar>& bar, double value) {
        return bar && BarsShow(bar.Get(), value);
    };
    const auto sets = other.settings->GetSettingDataVector(SET_STATUS);
    const auto sells = other.settings->GetSettingDataVector(SELL_STATUS);
    return std::ranges::any_of(
               sets, [&](const auto& row) { return shows(BarIn(*row, "value"), WholeIn(*row, "amount")); }) ||
           std::ranges::any_of(sells, [&](const auto& row) {
               // A sale counts only if the balance covers the price, which defaults to 10 as in
               // GiveStatusForCoins. The bar is then tried as if it were full.
               return SavedData::coins >= Numbers::Integer(row->GetValue("coins", "10")) &&
                      shows(BarIn(*row, "status"), PlayStatusBar::status_full_limit);
           });
}

std::optional<bool> ObjectRules::CoinVerdict() const
{
    // The rules are sorted from high to low, so the first one exceeded is the highest. With "hide"
    // at 50 and "show" at 10, a counter at 60 hides, 50 shows, and 10 gives no verdict. Without a
    // coin counter there is none either.
    if (const GuiCoins* coins = GuiCoins::instance.Peek())
        for (const CoinRule& rule : action_if_coin_val_is_higher)
            if (coins->view_count > rule.amount)
                return rule.show;
    return {};
}

bool ObjectRules::ShoOrHideByCoinsVal()
{
    const std::optional<bool> verdict = CoinVerdict();
    if (verdict)
        object.SetVisible(*verdict);
    return verdict.has_value();
}

void ObjectRules::PlayCustomIdleAnimationByStatus()
{
    if (!Config::custom_status_bar_enabled || !object.dragon_bones_obj)
        return;
    const StatusIdle* best = nullptr;
    for (const StatusIdle& row : play_custom_idle_anim_by_status) {
        const Ref<PlayStatusBar> bar = GuiStatusBar::GetStatusBarByID(row.bar_id);
        // Picks the highest threshold that its bar has reached: with 20 and 60, a bar at 70
        // selects 60 and one at 40 selects 20. Of equal thresholds the later row wins, and
        // negative ones are not chosen.
        if (bar && row.threshold <= bar->value && row.threshold >= (best ? best->threshold : 0))
            best = &row;
    }
    if (!best || object.dragon_bones_obj->AnimationIsPlaying(best->animation))
        return;
    object.dragon_bones_obj->PlayAnimationByKeyword(best->animation);
    // The mapping must change too, or the next idle start would use the old animation. It is not
    // set back when the bars fall below all thresholds.
    for (ObjectLook::Mapping& row : object.look.dragon_bones_animations)
        if (row.keyword == SettingDataList::IDLE_ANI)
            row.animation = best->animation;
}

// Locked by bars

void ObjectRules::InitStatusBarLocks()
{
    status_locks.clear();
    if (!Config::custom_status_bar_enabled || !object.settings)
        return;
    // In these rows "value" holds the bar's id and "amount" the minimum.
    for (const auto& row : object.settings->GetSettingDataVector("lock_with_status"))
        if (const Ref<PlayStatusBar> bar = BarIn(*row, "value"))
            status_locks.push_back({bar, WholeIn(*row, "amount")});
}

Ref<PlayStatusBar> ObjectRules::RefusingBar(bool feedback) const
{
    // The first bar that refuses, in the order of the settings, is returned. TryLockWithStatus
    // asks without feedback, StatusAllows with it.
    if (Config::custom_status_bar_enabled)
        for (const StatusLock& lock : status_locks)
            if (!lock.bar->AccessAllowed(lock.minimum, feedback))
                return lock.bar;
    return nullptr;
}

void ObjectRules::TryLockWithStatus()
{
    // An existing lock keeps its bar. UpdateStatusBarLocks therefore clears the flag before it
    // calls this, or a lock would never be lifted there.
    if (object.status_locked)
        return;
    if (const Ref<PlayStatusBar> bar = RefusingBar(false)) {
        object.status = bar;
        object.status_locked = true;
    }
}

void ObjectRules::UpdateStatusBarLocks()
{
    if (!follows_status_locks || !Config::custom_status_bar_enabled)
        return;
    object.status_locked = false;
    TryLockWithStatus();
}

bool ObjectRules::StatusAllows()
{
    const Ref<PlayStatusBar> bar = RefusingBar(true);
    if (bar)
        GuiStatusBar::PlayNotEnoughPlayerAnimation(bar->id);
    return !bar;
}

// What a click does to bars

void ObjectRules::GiveStatusForCoins()
{
    constexpr const char* KEYWORD = SELL_STATUS;
    if (!Config::custom_status_bar_enabled || !object.settings ||
        object.hand.TouchIsBlockedForSetting(KEYWORD))
        return;
    const std::string id = object.settings->GetValue(KEYWORD, "status", "0");
    const int price = object.settings->GetInt(KEYWORD, "coins", 10);
    const int amount = object.settings->GetInt(KEYWORD, "value", 10);
    const Ref<PlayStatusBar> bar = id == "0" ? nullptr : GuiStatusBar::GetStatusBarByID(id);
    const Ref<GuiCoins> coins = GuiCoins::instance.Lock();
    // A full bar ends the click here, so the player does not pay for nothing.
    if (!bar || bar->value == PlayStatusBar::status_full_limit || !coins)
        return;
    // While coins fly, the counter may show less than the balance, or more.
    if (std::min(coins->view_count, SavedData::coins) < price)
        return coins->NotEnoughCoins();
    // Coins are taken only after all checks. With the counter at 30, a balance of 45 and a price
    // of 40, the lower figure has already refused the sale.
    coins->AddCoins(-price);
    GuiStatusBar::AddStatus(amount, id);
}

void ObjectRules::SetStatusToSpecificValue()
{
    constexpr const char* KEYWORD = SET_STATUS;
    if (!Config::custom_status_bar_enabled || !object.settings ||
        object.hand.TouchIsBlockedForSetting(KEYWORD))
        return;
    // The amounts are absolute, not added. If two rows name the same bar, the later one is applied
    // last.
    for (const auto& row : object.settings->GetSettingDataVector(KEYWORD))
        if (const Ref<PlayStatusBar> bar = BarIn(*row, "value"))
            bar->SetStatus(WholeIn(*row, "amount"));
}

// Completed scenes

void ObjectRules::ActionWhenSceneIsCompleted()
{
    if (!object.img_res)
        return;
    if (!action_on_scene_complete.empty())
        SceneActions(object, action_on_scene_complete).Apply();
    // The flag is set for an object that is invisible at this point for whatever reason, even if
    // bars or coins hid it. UpdateShowHideOnStat then leaves it alone, so the order of the two
    // calls matters.
    if (!object.IsVisible())
        hidden_by_scene = true;
}

int ObjectRules::GetSceneLockState()
{
    // A stored state other than unlocked takes precedence over the "level_lock" rows.
    if (scene_lock_state != LockController::SCENE_LOCK_STATE_UNLOCKED)
        return scene_lock_state;

    int wanted = 0, completed = 0;
    bool is_news = false;
    for (const auto& row : object.settings->GetSettingDataVector("level_lock")) {
        const int scene =
            SceneLockManager::CompletionKey(TemplateData::DecodeSceneID(row->GetValue("value", "")));
        // A row without a usable scene is not counted; otherwise an object that wants all scenes
        // could never unlock.
        if (!scene)
            continue;
        const std::string key = SceneLockManager::LevelLockKey(scene);
        // Marking a completion as seen makes it news for this call only; later calls find it
        // already seen. It must happen before the count below, which accepts only SEEN.
        if (SavedData::Get(key).Text() == SceneActions::COMPLETED) {
            SavedData::Set(key, SceneActions::SEEN);
            is_news = true;
        }
        wanted++;
        completed += SavedData::Get(key).Text() == SceneActions::SEEN;
    }
    const bool wants_all = object.settings->GetInt("unlock_after_all", "value", 0) > 0;
    // With three scenes wanted and one completed, 1 < 1 is false and the object unlocks; if all
    // are needed, 1 < 3 keeps it locked. With no scenes wanted the limit is 0, so it is unlocked.
    if (completed < (wants_all ? wanted : std::min(wanted, 1)))
        return LockController::SCENE_LOCK_STATE_LOCKED;
    return is_news ? LockController::SCENE_LOCK_STATE_UNLOCK : LockController::SCENE_LOCK_STATE_UNLOCKED;
}

} // namespace Velm::Kivoro
