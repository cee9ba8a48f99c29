#pragma once

#include "promo/IAPShop/GuiIAPShop.h"
#include "showroom/Room.h"

namespace Velm::Kivoro
{
class GamePlay;
}

namespace Showroom
{

/// The owner of the promo list and of the shop in the room `game`. The panel itself belongs to the game
/// window, and the in-house ad service shows it.
class Promotion
{
public:
    explicit Promotion(Server& server);
    ~Promotion();

    /// Call it for each window that opens. The first call also starts loading the promo list.
    void Open(const Runtime::Ref<Velm::Kivoro::GamePlay>& game_play);
    bool CheckTouch(const Runtime::Ref<Velm::InputPoint>& touch); // true when the shop has taken it
    void Update(double dt);
    void Activate();
    void Resized();
    bool Obey(const Room::Words& command);

private:
    void OpenShop();
    void FollowScene();
    bool IsShopOpen() const { return shop && shop->state == Velm::Kivoro::GuiIAPShop::STAT_SHOP; }

    Runtime::Weak<Velm::Kivoro::GamePlay> window;
    Runtime::Ref<Velm::Kivoro::GuiIAPShop> shop; // null without products, and in child mode
    bool child_mode = false;
    bool is_on_map = false;
};

} // namespace Showroom
