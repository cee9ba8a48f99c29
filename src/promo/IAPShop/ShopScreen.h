#pragma once

#include "framework/GamePlay/Facebook.h"
#include "promo/IAPShop/ScrollPaneStepped.h"
#include "promo/IAPShop/ShopScreenButton.h"

namespace Velm::Kivoro
{

class AppData;
class GuiCoins;

/// The products of `IAPList` as cards, two to a column. A card is unlocked with coins, videos or a like; a
/// tap on an unlocked one asks for its scene. Its host is `GuiIAPShop`.
class ShopScreen : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 1,
        STAT_BACK = 2,                 // the player wants to leave
        STAT_OPEN_NEXT_SCENE = 5,      // for one update; see `next_scene_id`
        STAT_UNLOCK_WITH_FACEBOOK = 6, // waits for the number of likes
        STAT_SHOWING_VIDEO_AD = 7
    };

    explicit ShopScreen(const Runtime::Symbol& art);

    void Init(const AppData& app); // builds the cards; later calls do nothing
    /// Prices are paid through the coin counter. Without one, nothing can be bought with coins.
    void InitGuiCoins(const Runtime::Ref<GuiCoins>& hud);
    void Resized();
    void Show();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    /// Call it when the application returns to the foreground: the player may have liked the maker's page.
    void BackFromBackground();
    void DisableButtons();
    void ResetDragonBonesAnim();

    int state = STAT_DISABLED;
    int next_scene_id = 0;
    std::vector<Runtime::Ref<ShopScreenButton>> buttons;
    const Runtime::Ref<Runtime::Container> cont;
    const Runtime::Ref<BtnLockedWithVideo> btn_locked_with_video; // unlocks all; may be null

private:
    enum class Like
    {
        NONE,
        PAGE_OPEN, // until the player comes back
        COMPARING
    };

    void AddCard(const Runtime::Ref<IAPData>& product);
    void AddLine(const char* symbol, Runtime::Point place);
    void PlaceCards();
    bool OffersUnlockAll() const;

    void UpdateEnabled(double dt);
    void Serve(const Runtime::Ref<ShopScreenButton>& card);
    void BuyWithCoins(const ShopScreenButton& card);
    void AskForLike(const IAPData& product);
    void UpdateLike();
    void OpenNextScene(const Runtime::Ref<PromoTemplateData>& promo);
    void ShowVideoAd(const Runtime::Ref<ShopScreenButton>& target);
    void UpdateVideoAd();
    void CountVideoFor(const ShopScreenButton& card);
    void CountVideoForAll();

    const Runtime::Ref<Button> btn_back;
    const Runtime::Ref<ScrollPaneStepped> scroll_pane = Runtime::Make<ScrollPaneStepped>();
    const Runtime::Ref<Facebook> facebook = Runtime::Make<Facebook>();
    Runtime::Weak<GuiCoins> gui_coins;
    Runtime::Ref<ShopScreenButton> video_ad_target; // null for the button that unlocks all
    Like like = Like::NONE;
    bool initialized = false;
};

} // namespace Velm::Kivoro
