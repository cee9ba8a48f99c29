#pragma once

#include "core/UI/ButtonProtected.h"
#include "core/VelmSound.h"
#include "framework/PopUps/PopUpBase.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// Asks whether to buy something for coins, or says that the player has too few. The caller charges the
/// coins:
///
///     pop_up->SetImage(resource->GetBitmap());
///     pop_up->callback_confirm = {this, &Wardrobe::Buy}; // pays `last_price`
///     pop_up->ActivateAsConfirm(price);
class PopUpBuyWithCoins : public PopUpBase
{
public:
    explicit PopUpBuyWithCoins(
        const Runtime::Symbol& art = Runtime::Symbol::Named("Velm.Kivoro.PopUpBuyWithCoins"));

    void SetImage(const Runtime::Ref<DisplayObject>& picture);
    void ActivateAsConfirm(int price);
    void ActivateAsWarning();
    void Hide() override;

    Runtime::Callback<> callback_confirm; // called at most once each time the pop-up opens
    int last_price = 0;

    const Runtime::Ref<ButtonProtected> btn_confirm;
    const Runtime::Ref<Button> btn_cancel;
    const Runtime::Ref<Container> img_obj;
    const Runtime::Ref<Container> price_obj;
    const Runtime::Ref<DisplayObject> not_enough_text_obj;

protected:
    void HandleWaiting(double dt) override;
    void HandleHiding(double dt) override;

private:
    void Open(bool can_buy);
    void OnConfirm(ButtonProtected&);

    double timer = 0; // seconds until it closes by itself during a replay
    const Runtime::Ref<VelmSound> buy_sound;
};

} // namespace Velm::Kivoro
