#pragma once

#include "core/UI/TextObj.h"
#include "framework/GuiCoins/GuiCoins.h"

namespace Velm::Kivoro
{

class AppData;

/// Celebrates a new level. The prize is a sticker as long as the branch has one for that level, and coins
/// after that. The game window shows the pop-up when `new_level` returns true, updates it until `state` holds
/// a result, and hides it. If the player hasn't taken the prize, the pop-up comes again when the branch is
/// next opened.
class PopupLevelUp : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_CLOSE,  // back to the game
        STAT_COLLECT // on to the sticker book
    };
    enum
    {
        LOCAL_STATE_WAITING_FOR_ACTION,
        LOCAL_STATE_COLLECT_STICKER,
        LOCAL_STATE_COLLECT_BONUS,
        LOCAL_STATE_CLOSE_POP_UP
    };

    explicit PopupLevelUp(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<AppData>& app_data);
    /// Returns true once each time the level has risen. Side effect: saves the player's data.
    bool new_level();
    void Show();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);
    void Hide();

    int state = STAT_DISABLED;
    int localState = LOCAL_STATE_WAITING_FOR_ACTION;
    int currentLevel = 0; // the last level that `new_level` saw
    int stickerCount = 0;
    Runtime::Ref<GuiCoins> gui_coins; // set by the game window

    const Runtime::Ref<TextObj> t_level;
    const Runtime::Ref<Button> btn_collect;
    const Runtime::Ref<Button> btn_close_popup;

private:
    void Prepare();
    void ShowPrize();
    void WaitForAction();
    void GoOut(int local_state);

    Runtime::Ref<GuiCoin> _coin; // the bonus coin, while it flies
    int reported_level = 0;      // the last level reported to the analytics
    bool close = false;          // the player has tapped outside the buttons
    const Runtime::Ref<VelmSound> cheeringSound;
};

} // namespace Velm::Kivoro
