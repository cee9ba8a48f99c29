#pragma once

#include "promo/IAPShop/ShopScreen.h"

namespace Velm::Kivoro
{

/// The shop of a game that runs on its own: a button in a scene, and the screen that it opens. The hub has
/// none. Its holder calls `CheckTouch` and `Update`, and opens the scene that `open_template` names:
///
///     shop->Init(app_data);
///     shop->InitGuiCoins(gui_coins);
///     shop->ShowInScene();
class GuiIAPShop : public Runtime::Clip
{
public:
    enum
    {
        STAT_INACTIVE = 0,
        STAT_WAITING = 1, // for `IAPList`; it hides when there is nothing left to unlock
        STAT_BUTTONS = 2,
        STAT_SHOP = 4
    };
    static constexpr int NO_SCENE = -1;

    explicit GuiIAPShop(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<AppData>& app); // switches ads off for an app in child mode
    void InitGuiCoins(const Runtime::Ref<GuiCoins>& hud) { shop_screen->InitGuiCoins(hud); }
    void Resized();

    void ShowInScene(); // the button, to which the screen returns
    void ShowShop();    // the screen alone
    void Hide();
    void HideGUI();                          // until `ShowGui`
    void ShowGui() { state = STAT_WAITING; } // what showed before `HideGUI`
    void DisableShopButtons() { shop_screen->DisableButtons(); }

    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_INACTIVE;
    int open_template = NO_SCENE; // the id of the scene that the player asked for; kept until it is hidden
    const Runtime::Ref<ShopScreen> shop_screen;

protected:
    ~GuiIAPShop() override;

private:
    void UpdateWaiting();
    void OpenScreen();
    void UpdateScreen(double dt);

    const Runtime::Ref<Button> btn_shop;
    Runtime::Ref<AppData> app_data;
    int primary_state = STAT_INACTIVE; // follows the screen
    int new_state = STAT_INACTIVE;     // follows the wait
};

} // namespace Velm::Kivoro
