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
    TemplatePlay& scene = *window.game;
    if (const std::optional<Point> place = std::exchange(scene.correct_pos, {})) {
        if (PlayClickSound())
            scene.click_sound = nullptr;
        PayCoinsAndExperience(*place);
        PayStatusOnce(*place);
    }
    if (const std::optional<Point> place = std::exchange(scene.wrong_pos, {})) {
        PlayClickSound();
        PayStatusOnce(*place);
    }
    if (const std::optional<Point> place = std::exchange(scene.coin_pos, {})) {
        PayCoinsAndExperience(*place);
        if (Config::custom_status_bar_enabled)
            GuiStatusBar::AddStatus(scene.status_amount, scene.status_bar_id, place);
    }
}

bool PayOut::PlayClickSound()
{
    const Ref<Resource> resource = window.game->click_sound;
    if (!resource || !resource->sound)
        return false;
    Make<VelmSound>(resource->sound)->Play();
    return true;
}

void PayOut::PayCoinsAndExperience(Point from)
{
    AddCoins(window.game->setting_coin_value, from);
    if (Config::level_up_enabled)
        window.gui_coins->AddExperience(window.game->setting_exp_value, from);
}

void PayOut::PayStatusOnce(Point from)
{
    if (Config::custom_status_bar_enabled)
        GuiStatusBar::AddStatus(std::exchange(window.game->status_amount, 0), window.game->status_bar_id,
                                from);
}

void PayOut::AddCoins(int coins, std::optional<Point> from)
{
    if (window.app_data && window.app_data->coins_enabled)
        window.gui_coins->AddCoins(coins, from);
}

void PayOut::PayCompletion()
{
    if (!Config::custom_status_bar_enabled || completed.Lock() == window.game)
        return;
    completed = window.game;
    TemplatePlay& scene = *window.game;
    scene.ReadStatusBarsSettings();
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
    const int price = std::exchange(PopupStatusNotEnough::price, 0);
    if (SavedData::coins >= price)
        window.gui_coins->AddCoins(-price);
    else
        window.gui_coins->NotEnoughCoins();
}

} // namespace Velm::Kivoro
