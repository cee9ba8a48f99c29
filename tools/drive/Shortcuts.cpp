/*
 * Brings the hub to a chosen branch and scene by setting its state directly, then runs frames
 * until the hub has followed. `Open` goes through `TryOpen`, which first calls `Close`, so that
 * each branch is opened from a hub at rest. All waiting happens in `Await`, which calls `beat`
 * between checks, so these calls block for as many frames as the hub needs and throw when it takes
 * too long. `BeginWith` and `ObjectPlaces` need only a game window and keep no state.
 */
#include "drive/Shortcuts.h"

#include "framework/GamePlay/GamePlay.h"
#include "framework/Intro/Intro.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/AppData/BranchManager.h"
#include "hub/EntryPoints.h"
#include "hub/GamePlayWindow.h"
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/MoreApps.h"
#include "hub/Quibbo.h"
#include "hub/UIElements/MapSelection.h"

#include "runtime/base/Text.h"

namespace Drive
{

using namespace Runtime;

using namespace Velm::Kivoro;
using Velm::Bumbleglen::BranchManager;
using Hub = Velm::Quibbo::Quibbo;

namespace
{

// 1800 frames, which is half a minute at 60 frames a second.
constexpr int LONGEST_WAIT = 30 * 60; // frames
// The design area of 1024 by 768 with 342 more on either side, so x runs from -342 to 1366.
constexpr Rect WIDEST_SCREEN = {-342, 0, 1708, 768};

// Compares with both the title and the decimal id; the first match in template order wins, so a
// scene titled "12" that stands before scene 12 is taken for it.
Ref<TemplateData> FindScene(const AppData& app, const std::string& title_or_id)
{
    std::vector<std::string> known;
    for (const Ref<TemplateData>& scene : app.templates) {
        const std::string id = std::to_string(scene->scene_id);
        if (scene->title == title_or_id || id == title_or_id)
            return scene;
        known.push_back(id + " \"" + scene->title + "\"");
    }
    throw Error("the branch has no such scene, only " + Text::Join(known, ", "));
}

} // namespace

Shortcuts::Shortcuts(Hub& hub, std::function<void()> beat)
    : hub(hub)
    , beat(std::move(beat))
{
}

void Shortcuts::Open(const std::string& keyword, const std::string& scene)
{
    if (!TryOpen(keyword, scene))
        throw Error("the branch passes over that scene");
}

bool Shortcuts::TryOpen(const std::string& keyword, const std::string& scene)
{
    Close();
    if (!BranchManager::HasBranch(keyword))
        throw Error("the list has no branch \"" + keyword + "\"");
    BranchManager::OpenBranch(keyword);
    Await([&] { return bool(Window()); }, "the branch does not open");

    const Ref<GamePlay> window = Window();
    const Ref<TemplateData> wanted = scene.empty() ? nullptr : FindScene(*window->app_data, scene);
    // The choice of scene comes before the wait, so that the wait below covers the fade of the
    // chosen scene too.
    if (wanted)
        BeginWith(*window, wanted);
    Await([&] { return window->game && window->state != GamePlay::STAT_FADE_IN; },
          "the scene does not start");
    return !wanted || IsShowing(wanted->scene_id) || wanted->IsMap(); // a random map shows one of its scenes
}

void Shortcuts::Close()
{
    // While a branch is opening there may be no window yet. Only at rest does a null window mean
    // that nothing has to be closed.
    Await([&] { return IsAtRest(); }, "the hub does not come to rest");
    if (!Window())
        return;
    Velm::Quibbo::TryCloseBranch();
    Await([&] { return IsAtRest(); }, "the world map does not come back");
}

void Shortcuts::ChangeWorld(const std::string& character)
{
    Close();
    if (Velm::Bumbleglen::AppDataBumbleglen::GetCharacterTemplate(character).IsNone())
        throw Error("the map has no character \"" + character + "\"");
    const auto world = hub.game_list->map_branches;
    if (!world)
        return;
    // While the map shows the branches, this state makes `IsAtRest` false at once, so the wait
    // below cannot end on the old world.
    world->map_selection->selected_character = character;
    world->state = world->STAT_SWITCH_CHARACTER;
    Await([&] { return IsAtRest(); }, "the world does not change");
}

Ref<GamePlay> Shortcuts::Window() const
{
    return hub.game_play->game_play;
}

bool Shortcuts::IsShowing(int scene_id) const
{
    const Ref<GamePlay> window = Window();
    return window && window->game && window->game->template_data->scene_id == scene_id;
}

void Shortcuts::Await(const std::function<bool()>& condition, const std::string& failure)
{
    // The condition is checked before the first beat, so one that already holds costs no frame.
    for (int frames = 0; !condition(); frames++) {
        if (frames == LONGEST_WAIT)
            throw Error(failure);
        beat();
    }
}

/// Returns false during the intro, a fade, the slide to a friend's world and the opening of a branch.
bool Shortcuts::IsAtRest() const
{
    using WorldMap = Velm::Quibbo::MoreApps::MoreApps;
    const auto is_opening = [](const auto& branch) { return branch->state == branch->STAT_OPENING; };
    if (hub.state == Hub::STAT_INTRO || hub.intro->state != Velm::Window::STAT_DISABLED ||
        hub.sub_state != Hub::STAT_NONE || std::ranges::any_of(BranchManager::branches, is_opening))
        return false;
    // With a branch open, the state of the map behind it does not matter.
    if (Window())
        return true;
    const WorldMap& map = *hub.game_list;
    if (map.state == WorldMap::STAT_MAP_MAIN)
        return map.map_main->state == WorldMap::MainMap::STAT_ENABLED;
    return map.state == WorldMap::STAT_MAP_BRANCHES &&
           map.map_branches->state == WorldMap::BranchMap::STAT_ENABLED;
}

void BeginWith(GamePlay& window, const Ref<TemplateData>& scene)
{
    if (window.template_current == scene)
        return;
    // Stands in for a played scene that ends in a link; only the two fields that name the target
    // are set.
    const auto link = Make<TemplatePlay>();
    link->next_scene = scene->scene_id;
    link->go_to_link = true;
    window.road.ChooseNext(*link);
    window.road.LoadForward();
}

std::vector<Point> ObjectPlaces(const Ref<GamePlay>& window)
{
    std::vector<Point> places;
    if (!window || !window->game)
        return places;
    // An overlay hides the scene from this list: while there is one, only its objects count.
    const Ref<TemplatePlay> overlay = window->overlays.Front();
    for (const Ref<PlayObj>& object : (overlay ? overlay : window->game)->objects) {
        if (!object || !object->IsVisible())
            continue;
        // The centre decides, not the edges: an object centred at x = -400 is left out even if a
        // part of it reaches the screen.
        if (const Point middle = object->BoundsIn(nullptr).Centre(); WIDEST_SCREEN.Contains(middle))
            places.push_back(middle);
    }
    return places;
}

} // namespace Drive
