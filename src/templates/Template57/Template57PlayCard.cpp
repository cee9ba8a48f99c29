/*
 * Makes a card that pays coins and status when touched, or has to be bought first. The sign of
 * coins_on_click decides: above 0 it is a gift, below 0 a price, for which InitLock adds a lock.
 * While the card is locked, SetTouch only passes the touch to the lock, whose callback
 * OnObjectUnlocked does the card's part after the purchase.
 */
#include "templates/Template57/Template57PlayCard.h"

#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/LockController.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* NO_BAR = "0";

} // namespace

Template57PlayCard::Template57PlayCard(int scene_id, int ordinal)
    : coins_key("scene_" + std::to_string(scene_id) + "_locked_obj_id_" + std::to_string(ordinal))
{
}

void Template57PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // The lowest int is raised by one, because InitLock negates the value and that would overflow.
    coins_on_click =
        std::max(settings->GetInt("give_coins_on_click", "value", 0), -std::numeric_limits<int>::max());
    give_status_once = settings->IsOn("givi_award_once", true);
    InitLock();
}

void Template57PlayCard::InitLock()
{
    if (coins_on_click >= 0)
        return;
    LockData terms;
    terms.data = lock_promo_data;
    terms.locked_with_coins = true;
    terms.coins_to_unlock = -coins_on_click;
    terms.coins_key = coins_key;

    const auto lock = Make<LockController>(this);
    // Without a controller IsLocked is false, and a negative coins_on_click then pays nothing.
    if (!lock->InitItemLockWithLockData(terms.data, terms))
        return;
    lock->SetCallbacks(nullptr, {this, &Template57PlayCard::OnObjectUnlocked});
    Add(lock_controller = lock);
}

bool Template57PlayCard::IsLocked() const
{
    return lock_controller && lock_controller->IsLocked();
}

void Template57PlayCard::StopStartSounds()
{
    for (const Ref<PlaySound>& sound : {appear_sound, idle_sound})
        if (sound)
            sound->Stop();
}

int Template57PlayCard::TestTouch(const Ref<InputPoint>& point)
{
    const int on_lock = hand.TestLock(point);
    return on_lock != TOUCH_NO ? on_lock : PlayObj::TestTouch(point);
}

void Template57PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    if (IsLocked()) {
        lock_controller->SetClicked();
        return lock_controller->TryUnlock();
    }
    clicked = true;
    GiveStatus();
    // Swapped for 0, so the coins are paid for the first touch only.
    if (coins_on_click > 0)
        GuiCoins::instance.Lock()->AddCoins(std::exchange(coins_on_click, 0));
    PlayObj::SetTouch(point);
}

void Template57PlayCard::OnObjectUnlocked(const Ref<PlayObj>&)
{
    clicked = true;
    coins_on_click = 0;
    GiveStatus();
    SetStatusToSpecificValue();
    // The scene's IsTaken sees this, so with click_only_one no other card can be touched from now
    // on.
    goto_link = true;
}

void Template57PlayCard::GiveStatus()
{
    if (status_bar_id == NO_BAR)
        return;
    GuiStatusBar::AddStatus(status_amount, status_bar_id);
    // The bar id itself marks the reward as given, so the next touch stops at the check above.
    if (give_status_once)
        status_bar_id = NO_BAR;
}

void Template57PlayCard::GiveStartStatus()
{
    constexpr const char* INCREASE = "status_bar_increase_on_start";
    const int amount = settings->GetInt(INCREASE, "amount", 10);
    GuiStatusBar::AddStatus(amount, settings->GetValue(INCREASE, "value", NO_BAR));
    // These rows come after the increase, so a row for the same bar has the last word.
    for (const Ref<SettingData>& row : settings->GetSettingDataVector("set_status_amount_on_start"))
        GuiStatusBar::SetStatus(Numbers::Integer(row->GetValue("amount", "10")),
                                row->GetValue("value", NO_BAR));
}

void Template57PlayCard::SetStatusToSpecificValue()
{
    if (!IsLocked())
        PlayObj::SetStatusToSpecificValue();
}

} // namespace Velm::Kivoro
