#pragma once

#include "core/UI/TextObj.h"
#include "framework/GuiCoins/GuiCoins.h"

namespace Velm::Kivoro
{

class AppData;

/// Celebrates a new level: with a sticker while the branch has one for it, then with coins. The game window
/// shows it when `new_level` says so, updates it until `state` is a result, and hides it. A level
/// whose prize the player has not taken is new again when the branch is next opened.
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
    bool new_level(); // true once for each rise, which it saves
    void Show();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);
    void Hide();

    int state = STAT_DISABLED;
    int localState = LOCAL_STATE_WAITING_FOR_ACTION;
    int currentLevel = 0; // the last that it saw
    int stickerCount = 0;
    Runtime::Ref<GuiCoins> gui_coins; // the window's

    const Runtime::Ref<TextObj> t_level;
    const Runtime::Ref<Button> btn_collect;
    const Runtime::Ref<Button> btn_close_popup;

private:
    void Prepare();
    void ShowPrize();
    void WaitForAction();
    void GoOut(int local_state);

    Runtime::Ref<GuiCoin> _coin; // the bonus, while it flies
    int reported_level = 0;      // to the statistics
    bool close = false;          // by a tap beside the buttons
    const Runtime::Ref<VelmSound> cheeringSound;
};

} // namespace Velm::Kivoro
