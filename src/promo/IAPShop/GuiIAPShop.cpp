/*
 * Switches between a shop button in a scene and the full shop screen. `ShowInScene` and `ShowShop`
 * only record the wanted state in `new_state` and begin to wait; the next `Update` checks it
 * against `IAPList` and shows the button, the screen or nothing. `primary_state` holds where the
 * screen's back button leads. `Init` must come before the screen opens, because `OpenScreen`
 * dereferences `app_data`.
 */
#include "promo/IAPShop/GuiIAPShop.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/GoogleAnalytics.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<GuiIAPShop> REGISTERED("Velm.Kivoro.GuiIAPShop");

constexpr double BUTTON_MARGIN = 55; // from the screen's right edge

} // namespace

GuiIAPShop::GuiIAPShop(const Symbol& art)
    : Clip(art)
    , shop_screen(RequiredChild<ShopScreen>("shop_screen"))
    , btn_shop(RequiredChild<Button>("btn_shop"))
{
    Hide();
}

GuiIAPShop::~GuiIAPShop() = default;

void GuiIAPShop::Init(const Ref<AppData>& app)
{
    app_data = app;
    if (app->child_mode)
        IAPList::ads_enabled = false;
    ErrorLog::Trace("GuiIAPShop.Init", ErrorLog::INFORMATION);
}

void GuiIAPShop::Resized()
{
    btn_shop->SetX(Data::default_width + Data::border_x - BUTTON_MARGIN);
    shop_screen->Resized();
}

void GuiIAPShop::ShowInScene()
{
    if (IAPList::state == IAPList::STAT_DISABLED)
        return;
    state = STAT_WAITING;
    primary_state = new_state = STAT_BUTTONS;
}

void GuiIAPShop::ShowShop()
{
    state = STAT_WAITING;
    // Back from the screen then waits with `STAT_INACTIVE` as the wanted state, and
    // `UpdateWaiting` hides the whole clip.
    primary_state = STAT_INACTIVE;
    new_state = STAT_SHOP;
    shop_screen->Resized();
}

void GuiIAPShop::Hide()
{
    // `HideGUI` alone keeps the wanted state, so `ShowGui` can bring it back. Clearing it here
    // leaves `ShowGui` nothing to restore.
    new_state = STAT_INACTIVE;
    HideGUI();
}

void GuiIAPShop::HideGUI()
{
    state = STAT_INACTIVE;
    open_template = NO_SCENE;
    btn_shop->SetVisible(false);
    shop_screen->SetVisible(false);
    SetVisible(false);
}

bool GuiIAPShop::CheckTouch(const Ref<InputPoint>& point)
{
    // This only reports the hit. The screen opens in `Update`, once the button says that it was
    // clicked.
    if (state == STAT_BUTTONS)
        return btn_shop->IsVisible() && btn_shop->HitsBox(point->Position());
    return state == STAT_SHOP && shop_screen->CheckTouch(point);
}

void GuiIAPShop::Update(double dt)
{
    if (state == STAT_WAITING) {
        UpdateWaiting();
    } else if (state == STAT_SHOP) {
        UpdateScreen(dt);
    } else if (state == STAT_BUTTONS && btn_shop->Clicked()) {
        if (Data::app_analytics)
            Data::app_analytics->TrackEvent("Shop Screen Opened", "From Start Screen");
        OpenScreen();
    }
}

void GuiIAPShop::UpdateWaiting()
{
    const bool has_nothing_to_sell = IAPList::state == IAPList::STAT_DISABLED || IAPList::all_purchased;
    // A wanted button is dropped at once when there is nothing to sell. A wanted screen is dropped
    // only if `IAPList` is ready as well; until then it opens all the same.
    if (has_nothing_to_sell && (IAPList::IsReady() || new_state != STAT_SHOP))
        return Hide();
    state = new_state;
    SetVisible(state != STAT_INACTIVE);
    if (state == STAT_SHOP)
        return OpenScreen();
    shop_screen->SetVisible(false);
    btn_shop->Reset();
    // While ads are enabled, one product is not enough for the button and it takes at least two.
    // With ads off, the count does not matter.
    btn_shop->SetVisible(state == STAT_BUTTONS && (!IAPList::ads_enabled || IAPList::products.size() > 1));
}

void GuiIAPShop::OpenScreen()
{
    state = STAT_SHOP;
    shop_screen->Init(*app_data);
    shop_screen->Show();
}

void GuiIAPShop::UpdateScreen(double dt)
{
    shop_screen->Update(dt);
    if (shop_screen->state == ShopScreen::STAT_BACK) {
        state = STAT_WAITING;
        new_state = primary_state;
        shop_screen->SetVisible(false);
    } else if (shop_screen->state == ShopScreen::STAT_OPEN_NEXT_SCENE) {
        // The state stays `STAT_SHOP`, so the holder can read the id on any later frame until
        // `HideGUI` resets it.
        open_template = shop_screen->next_scene_id;
    }
}

} // namespace Velm::Kivoro
