/*
 * Plays one branch in a game window and adds advertising and promotion around it. `OpenBranch` is
 * the centre: the first opening, a change of branch, a jump to a scene and the end of the game
 * lead through it, and it hands the new game to the promotion. Touches go down from the ad through
 * the shop to the window and stop at the first that takes them. Commands handled here come first,
 * then those of advertising and promotion.
 */
#include "core/Storage/SavedData.h"
#include "drive/Shortcuts.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "hub/GamePlayWindow.h"
#include "showroom/Room.h"
#include "showroom/game/Advertising.h"
#include "showroom/game/Promotion.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

#include <cmath>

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
    void CheckTouch(const Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void Activate() override;
    void Deactivate() override { window->Deactivate(); }
    void Resized() override;
    bool Obey(const Words& command) override;

private:
    void OpenBranch();
    void OpenScene(const std::string& title);
    std::string ValueOf(const std::string& name) const;

    // Declared before `window`, so the replacement ad libraries exist before the game window is
    // made and outlive this room's reference to it.
    Advertising advertising;
    Promotion promotion{server};
    const Ref<Quibbo::GamePlayWindow> window =
        Symbol::Named("Velm.Quibbo.GamePlayWindow").New<Quibbo::GamePlayWindow>();
    std::string branch = "branch"; // a folder of samples/game
    std::string first_scene;       // a title; empty for the scene on which the branch opens by itself
};

const RoomKind<GameRoom> REGISTERED("game");

void GameRoom::Open()
{
    Add(window);
    window->Show();
    // A scene asked for before the room opened is used here. Advertising starts afterwards because
    // it needs the app data of an open branch.
    first_scene.empty() ? OpenBranch() : OpenScene(first_scene);
    advertising.Start();
}

// Closes what is open and reads the branch again from its files, so the game starts afresh.
void GameRoom::OpenBranch()
{
    const std::string folder = SamplePath("game/" + branch);
    window->Destroy();
    window->Open(Xml::Read(Files::ReadText(folder + "/app_data.xml")), folder + "/content", branch,
                 GamePlay::Mode::STANDALONE);
    // These settings and the promotion are tied to the game that `Open` has just put into the
    // window, so they are applied again after each opening.
    window->game_play->ads_quibbo = true;
    window->game_play->gui_coins->pop_up_get_coins->ads_quibbo = true;
    promotion.Open(window->game_play);
}

// Reopens the branch even if it is already running, then begins with the first scene of that
// title. If none has it, the error comes after the opening, so the branch stays open on its own
// first scene.
void GameRoom::OpenScene(const std::string& title)
{
    OpenBranch();
    for (const Ref<TemplateData>& scene : window->game_play->app_data->templates)
        if (scene->title == title)
            return Drive::BeginWith(*window->game_play, scene);
    throw Error("the branch has no scene " + title);
}

// A visible native ad swallows the touch. Otherwise the promotion may take it, and the window gets
// what is left.
void GameRoom::CheckTouch(const Ref<InputPoint>& touch)
{
    if (!advertising.CoversScreen() && !promotion.CheckTouch(touch))
        window->CheckTouch(touch);
}

void GameRoom::Update(double dt)
{
    advertising.Update();
    // The window goes before the promotion, which looks at the state of the scene. The reopening
    // comes last, so that neither of them is updated on a game that is being replaced.
    window->Update(dt);
    promotion.Update(dt);
    if (window->game_play && window->ShouldClose())
        OpenBranch();
}

void GameRoom::Activate()
{
    window->Activate();
    promotion.Activate();
}

void GameRoom::Resized()
{
    window->Resized();
    promotion.Resized();
}

// Expects at least one word. A false result means that no part of the room knows the command; a
// failed check throws instead.
bool GameRoom::Obey(const Words& command)
{
    if (command[0] == "branch" && command.size() == 2) {
        branch = command[1];
        // Before the room opens, the name is just remembered for `Open`. Later it takes effect at
        // once.
        if (window->game_play)
            OpenBranch();
        return true;
    }
    if (command[0] == "scene" && command.size() == 2) {
        if (window->game_play)
            OpenScene(command[1]);
        else
            first_scene = command[1];
        return true;
    }
    if (command[0] == "stamp" && command.size() == 2) {
        // Saves the present time in seconds under the given name.
        SavedData::Set(command[1], Clock::UnixMilliseconds() / 1000);
        return true;
    }
    if (command[0] == "has" && command.size() == 3) {
        // A check for scripts: "has coins 150" passes when the text of the value is exactly "150",
        // and otherwise the error tells the real value.
        if (ValueOf(command[1]) != command[2])
            throw Error("it has " + command[1] + " " + ValueOf(command[1]));
        return true;
    }
    return advertising.Obey(command) || promotion.Obey(command);
}

// The fixed names win, then a status bar with that id, then the saved data. A saved value that
// shares its name with a bar can't be read this way.
std::string GameRoom::ValueOf(const std::string& name) const
{
    if (name == "coins")
        return Numbers::ToText(SavedData::coins);
    if (name == "volume")
        return Numbers::ToText(Audio::Volume());
    if (name == "scene")
        return window->game_play->game->template_data->title;
    // Bars move in fractions, so the value is rounded: a bar at 79.6 compares as 80.
    if (const Ref<PlayStatusBar> bar = GuiStatusBar::GetStatusBarByID(name))
        return Numbers::ToText(std::round(bar->value));
    return SavedData::Get(name).ToText();
}

} // namespace
} // namespace Showroom
