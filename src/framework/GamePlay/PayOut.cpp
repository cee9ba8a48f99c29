/*
 * Turns what scenes have earned into coins, experience, status and click sounds. Rewards posted
 * during play are taken first from the window's scene and then from the overlay in front, and each
 * goes through one method that decides what it pays. The reward for completing a scene is separate
 * and is paid once per scene, because the last paid scene is remembered.
 */
#include "framework/GamePlay/PayOut.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GuiCoins/GuiCoins.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PayOut::PayOut(GamePlay& window)
    : window(window)
{
}

void PayOut::PayPosted()
{
    // Without a main scene an overlay is not paid either, as its click sound would be looked up
    // there.
    if (!window.game)
        return;
    for (const PostedReward& posted : window.game->TakePostedRewards())
        Pay(posted);
    if (const Ref<TemplatePlay> overlay = window.overlays.Front())
        for (PostedReward posted : overlay->TakePostedRewards()) {
            posted.kind = PostedReward::SILENT; // the click sound is the game's
            Pay(posted);
        }
}

void PayOut::Pay(const PostedReward& posted)
{
    const Reward& reward = posted.reward;
    if (posted.kind != PostedReward::SILENT)
        PlayClickSound(posted.kind == PostedReward::CORRECT);
    // A mistake earns no coins or experience, but its status amount below still counts.
    if (posted.kind != PostedReward::MISTAKE) {
        AddCoins(reward.coins, posted.place);
        if (Config::level_up_enabled)
            window.gui_coins->AddExperience(reward.experience, posted.place);
    }
    if (Config::custom_status_bar_enabled)
        GuiStatusBar::AddStatus(reward.status_amount, reward.status_bar_id, posted.place);
}

void PayOut::PlayClickSound(bool is_last)
{
    const Ref<Resource> resource = window.game->click_sound;
    if (!resource || !resource->sound)
        return;
    Make<VelmSound>(resource->sound)->Play();
    // The correct answer uses up the sound, so later clicks stay silent until the scene has a new
    // one.
    if (is_last)
        window.game->click_sound = nullptr;
}

void PayOut::AddCoins(int coins, std::optional<Point> from)
{
    if (window.app_data && window.app_data->coins_enabled)
        window.gui_coins->AddCoins(coins, from);
}

void PayOut::PayCompletion()
{
    // A second call for the same scene ends here and pays nothing.
    if (!Config::custom_status_bar_enabled || completed.Lock() == window.game)
        return;
    completed = window.game;
    TemplatePlay& scene = *window.game;
    scene.ReadStatusBarsSettings();
    // Amounts and bar ids are paired by row, and the shorter list sets the end: three amounts with
    // two ids pay two rows.
    for (size_t row = 0; row < scene.status_amount_arr.size() && row < scene.status_bar_id_arr.size(); row++)
        GuiStatusBar::AddStatus(Numbers::Integer(scene.status_amount_arr[row].value_or("")),
                                scene.status_bar_id_arr[row].value_or(""));
}

void PayOut::PayAll()
{
    PayPosted();
    if (window.game->IsEnding())
        PayCompletion();
}

void PayOut::SettleStatusPrice()
{
    if (PopupStatusNotEnough::price <= 0)
        return;
    // Clearing the price while reading it means that one acceptance is charged once. With a price
    // of 50, 50 coins are enough and 49 are not.
    const int price = std::exchange(PopupStatusNotEnough::price, 0);
    if (SavedData::coins >= price)
        window.gui_coins->AddCoins(-price);
    else
        window.gui_coins->NotEnoughCoins();
}

} // namespace Velm::Kivoro
