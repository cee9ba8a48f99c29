/*
 * Lays out the products' cards in a two-row grid inside a scrolling pane and turns the player's
 * clicks into purchases. Update() runs the cards first and then a state machine, which while
 * enabled reads the cards' requests and starts a coin payment, a like check, a video or a change
 * of scene. The like and video states wait for an outside service, mark products as purchased
 * through `IAPList` and go back to enabled. The cards see that mark by themselves, so nothing here
 * changes their look. Cards are placed only after Init() has built them.
 */
#include "promo/IAPShop/ShopScreen.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Fields.h"
#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<ShopScreen> REGISTERED("Velm.Kivoro.ShopScreen");

constexpr double SPACING_X = 480;
constexpr double SPACING_Y = 238;
constexpr double GRID_TOP = 107;
constexpr double PANE_BORDER = 44;
constexpr double BACK_BUTTON_X = 975;
constexpr Point LINE_ABOVE = {15, -15}; // from a card's corner
constexpr Point LINE_BESIDE = {-14, 15};

constexpr const char* SETTING_UNLOCK_ALL = "unlock_all_with_video_ad";
constexpr const char* UNLOCK_ALL_VIDEOS_KEY = "unlock_all_video_ads_left";

/// Such a product is unlocked at its link, by waiting or by a single video.
bool IsUnlockedOnTheSpot(const IAPData& product)
{
    // A product that takes 3 videos keeps its card, since their count is shown there. One that
    // takes a single video has none if its promo is hidden and its unlock time is not 0.
    const bool takes_several_videos = product.ads_active && product.price_ads > 1;
    return !product.purchased && product.promo_data->do_not_show_promo && !takes_several_videos &&
           product.promo_data->unlock_time != 0;
}

} // namespace

ShopScreen::ShopScreen(const Symbol& art)
    : Clip(art)
    , cont(RequiredChild<Container>("cont"))
    , btn_locked_with_video(Child<BtnLockedWithVideo>("btn_locked_with_video"))
    , btn_back(RequiredChild<Button>("btn_back"))
    , gui_coins(Child<GuiCoins>("gui_coins"))
{
    SetVisible(false);
}

// Building and showing

void ShopScreen::Init(const AppData& app)
{
    // The flag is set by the first call, so a second one cannot add the same cards again.
    if (std::exchange(initialized, true))
        return;
    cont->RemoveAll();
    for (const Ref<IAPData>& product : IAPList::products) {
        if (product->type != IAPData::PROD_PROMO || !product->promo_data ||
            !product->promo_data->promo_is_active)
            continue;
        if (IsUnlockedOnTheSpot(*product))
            ErrorLog::Trace("ShopScreen::Init() skipping " + product->id +
                                " (not adding a card to screen) as it does not qualify to be in shop screen",
                            ErrorLog::BREADCRUMB);
        else
            AddCard(product);
    }
    // The button is set up only if the setting is above 0 and the list has the product that
    // CountVideoForAll() will mark as purchased.
    const bool unlocks_all = app.settings && app.settings->GetInt(SETTING_UNLOCK_ALL, "value", 0) > 0;
    if (btn_locked_with_video && unlocks_all && IAPList::HasProduct(IAPData::UNLOCK_ALL))
        btn_locked_with_video->Init(UNLOCK_ALL_VIDEOS_KEY, Config::unlock_all_video_ad_count);
    // One step of the pane is one column of cards.
    scroll_pane->step = SPACING_X;
}

void ShopScreen::AddCard(const Ref<IAPData>& product)
{
    // The number of cards so far gives the place, columns first: the third card (2 so far) gets
    // column 1, row 0 and the corner (480, 107), the fourth (480, 345).
    const size_t column = buttons.size() / 2, row = buttons.size() % 2;
    const Point corner = {double(column) * SPACING_X, GRID_TOP + double(row) * SPACING_Y};
    // Lines are drawn between cards only, so the first row has none above it and the first column
    // none beside it.
    if (row > 0)
        AddLine("Velm.Kivoro.ShopLineHorizontal", corner + LINE_ABOVE);
    if (column > 0)
        AddLine("Velm.Kivoro.ShopLineVertical", corner + LINE_BESIDE);

    const auto card = Symbol::Named("Velm.Kivoro.ShopButtonSmall").New<ShopScreenButton>();
    // Prepare() must come first: it makes the card locked and its slots free, while Init() may
    // already turn it to its unlocked look.
    card->Prepare();
    card->SetPosition(corner);
    card->SetIcon(product);
    card->Init(product);
    cont->Add(buttons.emplace_back(card));
}

void ShopScreen::AddLine(const char* symbol, Point place)
{
    const Ref<Clip> line = Symbol::Named(symbol).New();
    line->SetPosition(place);
    cont->Add(line);
}

void ShopScreen::InitGuiCoins(const Ref<GuiCoins>& hud)
{
    // A null counter leaves the one from the art in use.
    if (hud)
        gui_coins = hud;
}

void ShopScreen::Resized()
{
    // This may be called before Init(); the cards are then placed by a later call.
    btn_back->SetX(BACK_BUTTON_X + Data::border_x);
    if (initialized)
        PlaceCards();
}

/// The pane spans the whole screen. Cards that fit into it are centred.
void ShopScreen::PlaceCards()
{
    cont->SetPosition(-Data::border_x, 0);
    scroll_pane->Init(cont, Data::final_width, Data::default_height, PANE_BORDER, 0);
    scroll_pane->Show();
    // `scroll_x` is read once the pane knows the content and its width. Centring then replaces the
    // x set above: with a default width of 1000, cards 900 wide would start at 50.
    if (!scroll_pane->scroll_x)
        cont->SetX((Data::default_width - cont->Width()) / 2);
}

void ShopScreen::Show()
{
    state = STAT_ENABLED;
    // This drops a touch or an open request left from the last visit and refreshes titles, prices
    // and buttons.
    for (const Ref<ShopScreenButton>& card : buttons)
        card->Show();
    btn_back->Reset();
    Resized();
    if (btn_locked_with_video)
        btn_locked_with_video->SetVisible(OffersUnlockAll());
    SetVisible(true);
    FlurryAnalytics::TrackEvent("shop opened");
    StatsTrackerV2::TrackOpenShop();
}

bool ShopScreen::OffersUnlockAll() const
{
    // Asked anew for each touch and click, not just in Show(), because the last video may have
    // been watched or ads turned off since the button was made visible.
    return btn_locked_with_video && btn_locked_with_video->locked && IAPList::ads_enabled;
}

void ShopScreen::DisableButtons()
{
    for (const Ref<ShopScreenButton>& card : buttons)
        card->Disable();
    if (btn_locked_with_video)
        btn_locked_with_video->active = false;
}

void ShopScreen::ResetDragonBonesAnim()
{
    for (const Ref<ShopScreenButton>& card : buttons)
        for (const Ref<ShopBtnIcon>& icon : card->icons)
            icon->ResetDragonBonesObject();
}

// Each frame

bool ShopScreen::CheckTouch(const Ref<InputPoint>& point)
{
    // The pane gets a card's touch too, so that a drag which begins on a card scrolls.
    std::ranges::find_if(buttons, [&](const Ref<ShopScreenButton>& card) { return card->CheckTouch(point); });
    // The first to take the touch ends the chain, so the pane gets it only if neither button does.
    // A card's own answer is not used.
    return (OffersUnlockAll() && btn_locked_with_video->CheckTouch(point)) || btn_back->CheckTouch(point) ||
           scroll_pane->CheckTouch(point);
}

void ShopScreen::Update(double dt)
{
    // The cards go first, so that a click is served in the same update; the card takes its request
    // back in the next one. A request made while a video or a like check is under way therefore
    // lapses.
    for (const Ref<ShopScreenButton>& card : buttons)
        card->Update(dt);
    switch (state) {
    case STAT_ENABLED:
        return UpdateEnabled(dt);
    case STAT_UNLOCK_WITH_FACEBOOK:
        return UpdateLike();
    case STAT_SHOWING_VIDEO_AD:
        return UpdateVideoAd();
    // Set at the end of one update and cleared by the next, which leaves the host the time between
    // to see it. After that the screen rests until Show().
    case STAT_BACK:
        state = STAT_DISABLED;
        return;
    case STAT_OPEN_NEXT_SCENE:
        state = STAT_ENABLED;
        return;
    }
}

void ShopScreen::UpdateEnabled(double dt)
{
    scroll_pane->Update(dt);
    // Serving a card can start a video or a change of scene. The state is tested for each card so
    // that a second request in the same update cannot override it.
    for (const Ref<ShopScreenButton>& card : buttons)
        if (state == STAT_ENABLED)
            Serve(card);
    const bool wants_all = btn_locked_with_video && btn_locked_with_video->Clicked() && OffersUnlockAll();
    const bool wants_back = btn_back->Clicked() || Input::clicked_back;
    if (state != STAT_ENABLED) // a video that has started must be counted
        return;
    // Unlocking all goes before leaving, and both before the like. The last branch picks up a
    // comparison that began while a video was showing, when BackFromBackground() had to leave the
    // state alone.
    if (wants_all)
        ShowVideoAd(nullptr);
    else if (wants_back)
        state = STAT_BACK;
    else if (like == Like::COMPARING)
        state = STAT_UNLOCK_WITH_FACEBOOK;
}

void ShopScreen::Serve(const Ref<ShopScreenButton>& card)
{
    switch (card->state) {
    case ShopScreenButton::STAT_BUY_WITH_COINS:
        return BuyWithCoins(*card);
    case ShopScreenButton::STAT_BUY_WITH_FACEBOOK:
        return AskForLike(*card->prod);
    case ShopScreenButton::STAT_OPEN:
        return OpenNextScene(card->prod->promo_data);
    case ShopScreenButton::STAT_SHOW_VIDEO_AD:
        return ShowVideoAd(card);
    }
}

void ShopScreen::OpenNextScene(const Ref<PromoTemplateData>& promo)
{
    if (!promo)
        return;
    // The id is stored before the state changes and stays after it, so a host that sees the state
    // finds the right scene.
    next_scene_id = promo->next_scene_id;
    ErrorLog::Trace("ShopScreen.OpenNextScene: " + Numbers::ToText(next_scene_id), ErrorLog::INFORMATION);
    FlurryAnalytics::TrackEvent("map branch clicked");
    state = STAT_OPEN_NEXT_SCENE;
}

// Coins

void ShopScreen::BuyWithCoins(const ShopScreenButton& card)
{
    ErrorLog::Trace("ShopScreen buy with coins: " + card.prod->id);
    // The counter is held weakly and may be gone. It is locked before anything changes, so no
    // product is unlocked without being paid for.
    const Ref<GuiCoins> hud = gui_coins.Lock();
    if (!hud)
        return ErrorLog::Report("ShopScreen has no coin counter to pay through");
    // The exact price is enough: 100 coins buy a product for 100, 99 do not.
    if (card.prod->price_coins > SavedData::coins) {
        hud->NotEnoughCoins();
        // The card has its buttons here, since only a click on one of them makes this request.
        card.shop_buttons->btn_buy_with_coins->ShowNotEnough();
        return;
    }
    // Both the product and the coins are changed before Save(), so that one save holds the two
    // together.
    IAPList::SetPurchasedProd(card.prod);
    hud->AddCoins(-card.prod->price_coins);
    SavedData::Save();
    FlurryAnalytics::TrackEvent("purchased with coins");
}

// Likes

void ShopScreen::AskForLike(const IAPData& product)
{
    // When the first count has failed, no page was opened to come back from, and the player may try again.
    const bool has_failed = like == Like::PAGE_OPEN && facebook->state == Facebook::STAT_COMPLETED;
    if (like != Like::NONE && !has_failed)
        return;
    ErrorLog::Trace("ShopScreen buy with Facebook like: " + product.id);
    FlurryAnalytics::TrackEvent("Buy With Facebook Like");
    // `false` asks for the first count, `true` in BackFromBackground() for the one that is
    // compared with it.
    facebook->CheckFacebookLikes(false);
    like = Like::PAGE_OPEN;
}

void ShopScreen::BackFromBackground()
{
    // Without a first count, any number of likes would look like more.
    if (like != Like::PAGE_OPEN || facebook->state == Facebook::STAT_COMPLETED)
        return;
    // Recorded in any state, but a running video keeps its own; UpdateEnabled() turns to the
    // comparison afterwards.
    like = Like::COMPARING;
    facebook->CheckFacebookLikes(true);
    if (state == STAT_ENABLED)
        state = STAT_UNLOCK_WITH_FACEBOOK;
}

void ShopScreen::UpdateLike()
{
    // Until the answer is there, UpdateEnabled() does not run, so the pane is not updated and no
    // request or back click is served.
    if (facebook->state != Facebook::STAT_COMPLETED)
        return;
    // One like unlocks all products that offer it, not just the one whose button was clicked.
    // Without a new like none is unlocked, and the player may ask again.
    for (const Ref<IAPData>& product : IAPList::products)
        if (facebook->unlock_branch && product->facebook_active && !product->purchased) {
            IAPList::SetPurchasedProd(product);
            FlurryAnalytics::TrackEvent("Purchased With Facebook Like");
        }
    SavedData::Save();
    like = Like::NONE;
    state = STAT_ENABLED;
}

// Videos

void ShopScreen::ShowVideoAd(const Ref<ShopScreenButton>& target)
{
    // If no ad starts, the state stays as it is and the screen goes on as before.
    if (!AdServices::ShowAd(AdLocation::KEYWORD_PURCHASE_UNLOCK_ALL, true))
        return;
    state = STAT_SHOWING_VIDEO_AD;
    video_ad_target = target;
}

void ShopScreen::UpdateVideoAd()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    ErrorLog::Trace("Ad completed: " + FieldText(AdServices::ad_completed), ErrorLog::SCREEN);
    state = STAT_ENABLED;
    btn_back->Reset();
    // The flag is cleared as it is read, so one ad counts once. An ad that was not completed
    // changes no count.
    if (!std::exchange(AdServices::ad_completed, false))
        return;
    if (video_ad_target)
        CountVideoFor(*video_ad_target);
    else
        CountVideoForAll();
    SavedData::Save();
}

void ShopScreen::CountVideoFor(const ShopScreenButton& card)
{
    // The target was set by a click on this very button, so neither it nor its parent is null.
    BtnLockedWithVideoSmall& counter = *card.shop_buttons->btn_unlock_with_video;
    counter.SetAdShown(false);
    counter.AdCompleted();
    ErrorLog::Trace("Ad was shown, btn locked: " + FieldText(counter.locked) +
                        ", ads left: " + Numbers::ToText(counter.videos_left),
                    ErrorLog::SCREEN);
    // Where several videos are needed, the product stays locked until the counter itself is
    // unlocked.
    if (!counter.locked)
        IAPList::SetPurchasedProd(card.prod);
}

void ShopScreen::CountVideoForAll()
{
    ErrorLog::Trace("ShopScreen.SetVideoAdShown unlock_all", ErrorLog::SCREEN);
    // A null target comes only from UpdateEnabled(), which has checked that this button exists.
    btn_locked_with_video->SetAdShown();
    if (!btn_locked_with_video->locked)
        IAPList::SetPurchasedProd(IAPList::GetProduct(IAPData::UNLOCK_ALL));
}

} // namespace Velm::Kivoro
