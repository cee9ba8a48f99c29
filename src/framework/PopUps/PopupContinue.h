#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

class Resource;

/// The button that continues for coins. It shows the price.
class ButtonBuyLiveWithCoins : public Button
{
public:
    explicit ButtonBuyLiveWithCoins(const Runtime::Symbol& art);

    void SetLivePrice(int price);
    void SetCustomCoin(const Runtime::Ref<Resource>& resource);

    const Runtime::Ref<Runtime::TextField> t_price;
    const Runtime::Ref<Container> coin_anim;
};

/// Shown after a failed attempt: the player can restart, or continue for coins or a video. The game window
/// reads `state`, charges the coins and hides the pop-up.
class PopupContinue : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_RESTART_LEVEL,
        STAT_CONTINUE_FOR_AD, // this and the next are set when the closing animation ends
        STAT_CONTINUE_FOR_MONEY,
        STAT_WAITING_FOR_ACTION,
        STAT_VIDEO_AD,
        STAT_NOT_ENOUGH_COINS
    };

    explicit PopupContinue(const Runtime::Symbol& art);

    /// Opens the pop-up. A price of 0 offers a video instead, or the default price if no video is available.
    void Show(int price);
    void ToogleButtons();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);
    void Hide();

    int state = STAT_DISABLED;
    int price_to_continue = 0;

    const Runtime::Ref<Button> btn_watch_ad;
    const Runtime::Ref<Button> btn_restart; // shows frame 2 if it leads to another scene
    const Runtime::Ref<ButtonBuyLiveWithCoins> btn_pay_money;

private:
    void Continue(int result);
    void TakePendingState() { state = pending_state; }

    int pending_state = STAT_DISABLED;
};

} // namespace Velm::Kivoro
