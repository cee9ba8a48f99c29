/*
 * Adds the shop and the promo list to whichever game is open, and answers the web requests for
 * store searches and likes from the room's server. `Open` ties it to a game and builds a shop
 * unless child mode is on or there are no products. From then on `Update` follows the scene, runs
 * the shop and pauses the promo panel while the shop is open. The game is held weakly, since the
 * room replaces it with each branch.
 */
#include "showroom/game/Promotion.h"

#include "framework/GamePlay/GamePlay.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Scene/SceneLinks.h"
#include "promo/Panel/AppsData.h"
#include "promo/Panel/MoreApps.h"

#include "runtime/base/Numbers.h"

namespace Showroom
{

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;
using Panel = Kivoro::MoreApps::MoreApps;
using PromoList = Kivoro::MoreApps::AppsData;

namespace
{
constexpr int LIKED_PRODUCT = 3; // the purchase id of the product that a like unlocks
}

Promotion::Promotion(Server& server)
{
    // The route keeps a reference to the server and reads the sample anew for each request.
    server.AddRoute("/store_search/",
                    [&server](const auto&) { return *server.Sample("/store_search/panel.json"); });
    // Between any two counts somebody has liked the page.
    server.AddRoute("/social_graph/", [likes = 0](const auto&) mutable {
        // The counter lives inside the lambda and grows before it is used: the first answer is
        // {"likes": 1}, the second {"likes": 2}.
        return Server::Answer{"{\"likes\": " + Numbers::ToText(++likes) + "}"};
    });
}

Promotion::~Promotion()
{
    Panel::Reset();
    PromoList::Reset();
}

void Promotion::Open(const Ref<GamePlay>& game_play)
{
    window = game_play;
    // The flag is copied at opening, so the command "child_mode" acts from the next branch on.
    game_play->app_data->child_mode = child_mode;
    // The promo list outlives a branch, so it is started just once, while it is still disabled.
    if (PromoList::list.state == PromoList::STAT_DISABLED)
        PromoList::Init();
    // The old shop belonged to the previous game. `is_on_map` must go back to false as well: if it
    // stayed true, a new branch that starts on its map would look like no change and the shop's
    // button wouldn't appear.
    shop = nullptr;
    is_on_map = false;
    if (!child_mode && !IAPList::products.empty())
        OpenShop();
}

/// The shop lies beneath the coin counter, through which it is paid.
void Promotion::OpenShop()
{
    const Ref<GamePlay> game_play = window.Lock();
    // The product that unlocks everything joins the list before the shop is built from it.
    IAPList::AddProduct(
        Make<IAPData>(game_play->app_data->bundle_id, IAPData::UNLOCK_ALL, IAPData::UNLOCK_ALL));
    if (const Ref<IAPData> product = IAPList::GetProductByID(LIKED_PRODUCT))
        product->facebook_active = true;
    shop = Symbol::Named("Velm.Kivoro.GuiIAPShop").New<GuiIAPShop>();
    shop->Init(game_play->app_data);
    shop->InitGuiCoins(game_play->gui_coins);
    shop->Resized();
    // Taking the counter's own index pushes the counter up by one: with the counter at 5, the shop
    // gets 5 and the counter 6.
    game_play->AddAt(shop, game_play->IndexOf(game_play->gui_coins.Get()));
}

bool Promotion::CheckTouch(const Ref<InputPoint>& touch)
{
    const Ref<GamePlay> game_play = window.Lock();
    // Whatever can lie over the shop goes first: the expanded panel, a pop-up, the waiting sign or
    // a pause. The touch is then left to the game.
    if (!shop || Panel::IsExpanded() || PopUpBase::IsAnyActive() || game_play->gui_waiting->IsVisible() ||
        game_play->focus.paused)
        return false;
    if (!IsShopOpen())
        return shop->CheckTouch(touch);
    // An open shop keeps touches from the game even if nothing was hit, hence the true below. The
    // coin counter is asked first because it lies above the shop.
    if (!game_play->gui_coins->CheckTouch(touch))
        shop->CheckTouch(touch);
    return true;
}

void Promotion::Update(double dt)
{
    if (!shop)
        return;
    FollowScene();
    // Taken before the shop's update, so that a change made by this very update shows in the
    // comparison below.
    const bool was_open = IsShopOpen();
    shop->Update(dt);
    // The player chose a scene in the shop. The link is set before `TimeOut` ends the present
    // scene, so the game has its destination when it leaves.
    if (shop->open_template != GuiIAPShop::NO_SCENE) {
        const Ref<TemplatePlay> scene = window.Lock()->game;
        scene->scene_links.LeaveFor(shop->open_template);
        scene->TimeOut();
        shop->Hide();
    } else if (IsShopOpen() != was_open) {
        // Runs just in the frame of the change: opening pauses the panel, closing resumes it.
        was_open ? Panel::Resume() : Panel::Pause();
    }
}

/// The shop's button belongs to the map.
void Promotion::FollowScene()
{
    const Ref<GamePlay> game_play = window.Lock();
    const bool was_on_map = is_on_map;
    // The scene is looked at in `STAT_PLAY` alone; in any other state the player counts as not on
    // the map.
    is_on_map = game_play->state == GamePlay::STAT_PLAY && game_play->game->template_data->IsMap();
    // Acts on the change alone, so the shop isn't shown or hidden anew in each frame.
    if (is_on_map != was_on_map)
        is_on_map ? shop->ShowInScene() : shop->Hide();
}

void Promotion::Activate()
{
    if (shop)
        shop->shop_screen->BackFromBackground();
}

void Promotion::Resized()
{
    Panel::Resize();
    if (shop)
        shop->Resized();
}

bool Promotion::Obey(const Room::Words& command)
{
    if (command == Room::Words{"child_mode"})
        child_mode = true;
    else if (command.size() == 2 && command[0] == "coins")
        window.Lock()->AddCoins(Numbers::Integer(command[1]));
    else
        return false;
    return true;
}

} // namespace Showroom
