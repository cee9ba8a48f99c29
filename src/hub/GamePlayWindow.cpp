/*
 * Owns at most one running game and passes the shell's calls on to it. Open builds the game, gives
 * it its app data, selects the saved data and only then shows it. Without a game the forwarding
 * methods do nothing, and CheckTouch returns false.
 */
#include "hub/GamePlayWindow.h"

#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"

namespace Velm::Quibbo
{

using namespace Runtime;
using Kivoro::GamePlay;

namespace
{

const ClipClass<GamePlayWindow> REGISTERED("Velm.Quibbo.GamePlayWindow");

constexpr const char* UNPUBLISHED_ID = "*bundle_id_android*"; // the builder's placeholder

} // namespace

GamePlayWindow::GamePlayWindow(const Symbol& art)
    : Window(art)
{
}

void GamePlayWindow::Open(const Ref<Bumbleglen::BranchData>& branch)
{
    Open(branch->app_data_xml, branch->resources_path, branch->keyword, GamePlay::Mode::HUB);
}

void GamePlayWindow::Open(const Xml& document, const std::string& resources_path, const std::string& keyword,
                          GamePlay::Mode mode)
{
    // Stored before the steps that can throw, so that Destroy can still find a half-built game.
    game_play = GamePlay::New(mode);

    const auto app = Make<Kivoro::AppData>();
    Data::current_app = app;
    app->InitWithXML(document);
    game_play->app_data = app;
    Data::branch_resouce_path = resources_path;
    // Branches that still have the placeholder would otherwise all share one set of saved data, so
    // they use their keyword instead.
    const bool has_id = !app->bundle_id.empty() && app->bundle_id != UNPUBLISHED_ID;
    SavedData::Init(has_id ? app->bundle_id : keyword);

    Add(game_play);
    game_play->Show();
}

void GamePlayWindow::Destroy()
{
    // The member is cleared first, so a second call, even one made while the game is being
    // destroyed, returns early.
    const Ref<GamePlay> game = std::exchange(game_play, nullptr);
    if (!game)
        return;
    Guarded([&] { game->Destroy(); });
    game->RemoveFromParent();
}

bool GamePlayWindow::ShouldClose() const
{
    return !game_play || game_play->should_close;
}

void GamePlayWindow::Resized()
{
    if (game_play)
        game_play->Resized();
}

void GamePlayWindow::Activate()
{
    if (game_play)
        game_play->Activate();
}

void GamePlayWindow::Deactivate()
{
    if (game_play)
        game_play->Deactivate();
}

bool GamePlayWindow::CheckTouch(const Ref<InputPoint>& point)
{
    return game_play && game_play->CheckTouch(point);
}

void GamePlayWindow::Update(double dt)
{
    if (game_play)
        game_play->Update(dt);
}

} // namespace Velm::Quibbo
