#pragma once

#include "core/UI/Button.h"
#include "core/UI/ButtonProtected.h"
#include "core/UI/TextObj.h"
#include "framework/CategoryPanel/PanelCard.h"

namespace Velm::Kivoro
{

/// The buy window of a `CategoryScene`. It shows an item with its price, and either offers to buy it or says
/// that the coins are not enough. The scene takes the coins.
class Template31Window : public Runtime::Clip
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template31.Template31Window";

    explicit Template31Window(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));

    /// Shows the card's picture and price, in the mode that the player's coins allow.
    void Open(const Runtime::Ref<PanelCard>& card);
    void SetBuy() { SetMode(true); }
    void SetWarning() { SetMode(false); }

    /// Offers a touch to the buy and cancel buttons. The OK button is clicked by pointer events alone.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Reads the buttons, and starts closing when one was clicked. Returns true if that was the buy button,
    /// which happens at most once for each opening.
    bool ReadButtons(double dt);
    bool HasClosed() const { return CurrentLabel() == "out"; }

    const Runtime::Ref<TextObj> price_obj;
    const Runtime::Ref<DisplayObject> msg_mc;
    const Runtime::Ref<Container> img_obj;
    const Runtime::Ref<ButtonProtected> buy_btn;
    const Runtime::Ref<Button> cancel_btn;
    const Runtime::Ref<Button> ok_btn;
    Runtime::Ref<DisplayObject> img;
    Runtime::Ref<PanelCard> item_target; // the card that is being bought
    bool added_to_stage = false;         // set and cleared by the scene

private:
    void SetMode(bool can_buy);

    bool is_closing = false;
};

} // namespace Velm::Kivoro
