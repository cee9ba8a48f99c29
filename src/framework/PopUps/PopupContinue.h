#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

class Resource;

/// The button that goes on for coins, with its price.
class ButtonBuyLiveWithCoins : public Button
{
public:
    explicit ButtonBuyLiveWithCoins(const Runtime::Symbol& art);

    void SetLivePrice(int price);
    void SetCustomCoin(const Runtime::Ref<Resource>& resource);

    const Runtime::Ref<Runtime::TextField> t_price;
    const Runtime::Ref<Container> coin_anim;
};

/// After a failed attempt: start again, or go on for coins or a video. The game window reads `state`, takes
/// the coins and hides it.
class PopupContinue : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_RESTART_LEVEL,
        STAT_CONTINUE_FOR_AD, // these two at the end of its animation
        STAT_CONTINUE_FOR_MONEY,
        STAT_WAITING_FOR_ACTION,
        STAT_VIDEO_AD,
        STAT_NOT_ENOUGH_COINS
    };

    explicit PopupContinue(const Runtime::Symbol& art);

    void Show(int price); // 0 asks for a video, or for the default price when there is none
    void ToogleButtons();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);
    void Hide();

    int state = STAT_DISABLED;
    int price_to_continue = 0;

    const Runtime::Ref<Button> btn_watch_ad;
    const Runtime::Ref<Button> btn_restart; // frame 2 when it leads to another scene
    const Runtime::Ref<ButtonBuyLiveWithCoins> btn_pay_money;

private:
    void Continue(int result);
    void TakePendingState() { state = pending_state; }

    int pending_state = STAT_DISABLED;
};

} // namespace Velm::Kivoro
