#include "framework/GuiCoins/GuiCoins.h"
#include "hub/GamePlayWindow.h"
#include "showroom/Room.h"

namespace Showroom
{

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

/// One branch as a game on its own, with everything that the hub leaves out of it. When the branch ends it is
/// opened again.
class GameRoom : public Room
{
public:
    using Room::Room;

    void Open() override;
    void CheckTouch(const Ref<InputPoint>& touch) override { window->CheckTouch(touch); }
    void Update(double dt) override;
    void Activate() override { window->Activate(); }
    void Deactivate() override { window->Deactivate(); }
    void Resized() override { window->Resized(); }
    bool Obey(const Words& command) override;

private:
    void OpenBranch();

    const Ref<Quibbo::GamePlayWindow> window =
        Symbol::Named("Velm.Quibbo.GamePlayWindow").New<Quibbo::GamePlayWindow>();
    std::string branch = "branch"; // a folder of samples/game
};

const RoomKind<GameRoom> REGISTERED("game");

void GameRoom::Open()
{
    Add(window);
    window->Show();
    OpenBranch();
}

void GameRoom::OpenBranch()
{
    const std::string folder = SamplePath("game/" + branch);
    window->Destroy();
    window->Open(Xml::Read(Files::ReadText(folder + "/app_data.xml")), folder + "/content", branch,
                 GamePlay::Mode::STANDALONE);
    window->game_play->ads_quibbo = true;
    window->game_play->gui_coins->pop_up_get_coins->ads_quibbo = true;
}

void GameRoom::Update(double dt)
{
    window->Update(dt);
    if (window->game_play && window->ShouldClose())
        OpenBranch();
}

bool GameRoom::Obey(const Words& command)
{
    if (command[0] == "branch" && command.size() == 2) {
        branch = command[1];
        if (window->game_play)
            OpenBranch();
        return true;
    }
    return false;
}

} // namespace
} // namespace Showroom
