// Follows the hands of the shipped games to the letter: the finger goes where the hand's finger is, and is
// down while that one is. Whoever does exactly what the hand shows has to win.
//
// With SCENE set to a title, only that scene is played.

#include "content/Child.h"
#include "content/Shipped.h"
#include "drive/Shortcuts.h"
#include "framework/Locks/SceneLockManager.h"
#include "hub/WholeHub.h"
#include "templates/Template36/Template36Play.h"

#include <deque>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

/// The kinds of game that a hand leads through. In the others it shows what one may do, or it would give away
/// what has to be guessed.
constexpr int LED[] = {20, 21, 23, 24, 26, 27, 28, 29, 30, 31, 32, 33,
                       34, 36, 37, 38, 41, 42, 45, 47, 50, 52, 55, 57};
constexpr const char* BELLS = "tune"; // after the first one, the lit bell leads on
constexpr int LONGEST_GAME = 90 * 60; // frames

struct Fingertip
{
    Point place;
    bool is_down;
};

/// Finds the topmost hand that is shown. It is smaller while its finger is down.
std::optional<Fingertip> FindHand(const DisplayObject& object, double alpha = 1)
{
    alpha *= object.Alpha();
    if (!object.IsVisible() || alpha < 0.5)
        return {};
    if (const auto* clip = dynamic_cast<const Clip*>(&object); clip && clip->SymbolName() == "HintHand")
        return Fingertip{clip->ToStage({}), alpha > 0.95 && clip->MatrixToStage().ScaleY() < 1};
    if (const auto* container = dynamic_cast<const Container*>(&object))
        for (int i = container->Count(); i-- > 0;)
            if (const auto hand = FindHand(*container->At(i), alpha))
                return hand;
    return {};
}

struct HandsTest : testing::TestWithParam<std::string>, WholeHub
{
    HandsTest()
    {
        Ship("branches");
        Start();
    }

    void Follow()
    {
        const Ref<TemplatePlay> scene = child.Scene();
        watched.clear();
        repeats = false;
        for (int frames = 0; child.IsPlaying(); frames++) {
            if (const auto maze = scene.As<Template36Play>();
                maze && maze->state == Template36Play::STAT_ANIM_COMPLETED) {
                child.LetGo();
                child.Wait(60);
                return child.Tap(maze->popup->next_btn);
            }
            if (frames == LONGEST_GAME)
                throw Error("the hand doesn't win it");
            if (scene->hint->timeLeft > 1) // the child only watches meanwhile
                scene->hint->ForceTime(1);
            Imitate(*scene);
            child.Wait();
        }
        child.LetGo();
    }

    /// Moves along with the hint's hand, since what it points at may move. A hand of the game's own may leave
    /// at the first touch, so the child watches until it has gone, and then does the same.
    void Imitate(const TemplatePlay& scene)
    {
        std::optional<Fingertip> finger;
        if (scene.hint_cont->IsOnStage())
            finger = FindHand(*scene.hint_cont);
        if (!finger && repeats) {
            finger = watched.front();
            watched.pop_front();
            repeats = !watched.empty();
        } else if (!finger) {
            Watch(FindHand(scene));
        }
        if (finger && finger->is_down)
            child.Hold(finger->place);
        else
            child.LetGo();
    }
    void Watch(const std::optional<Fingertip>& hand)
    {
        constexpr int PAUSE = 40; // frames; a shorter one belongs to the move
        if (hand || !watched.empty())
            watched.push_back(hand);
        unseen = hand ? 0 : unseen + 1;
        repeats = !watched.empty() && unseen >= PAUSE;
    }

    Child child{*this, GetParam()};
    std::deque<std::optional<Fingertip>> watched; // frame by frame
    int unseen = 0;                               // frames since a hand was last shown
    bool repeats = false;                         // what it has watched
};

} // namespace

TEST_P(HandsTest, WinTheGamesThatTheyShow)
{
    Drive::Shortcuts shortcuts(*hub, [this] { Play(); });
    shortcuts.Open(GetParam());
    const Ref<AppData> app = child.Window()->app_data;
    for (const Ref<TemplateData>& scene : app->templates) {
        if (!std::ranges::count(LED, scene->template_number) || scene->title == BELLS ||
            !Shipped::IsChosen(scene->title))
            continue;
        shortcuts.Open(GetParam(), std::to_string(scene->scene_id));
        try {
            child.PlayScene([this] { Follow(); });
        } catch (const Error& error) {
            ADD_FAILURE() << error.Message();
            shortcuts.Close();
        }
    }
}

/// Each game counts as won here as soon as it opens.
TEST_P(HandsTest, LeadAcrossTheMapToThePrize)
{
    Drive::Shortcuts shortcuts(*hub, [this] { Play(); });
    shortcuts.Open(GetParam());
    const std::vector<Ref<TemplateData>> scenes = child.Window()->app_data->templates;
    const auto map = std::ranges::find_if(scenes, [](const auto& scene) { return scene->IsMap(); });
    if (map == scenes.end() || SceneLockManager::unlock_scenes.empty())
        return; // the prize is open from the start
    const auto go_to_map = [&] { shortcuts.Open(GetParam(), std::to_string((*map)->scene_id)); };
    go_to_map();
    for (int taps = 0; taps < 20; taps++) {
        const Ref<TemplatePlay> scene = child.Window()->game;
        scene->hint->ForceTime(0);
        std::optional<Fingertip> finger;
        Until([&] { return (finger = FindHand(*scene->hint_cont)) && finger->is_down; });
        Tap(finger->place);
        Play(150); // in which the map scrolls or the link opens
        WaitForScene();
        Ref<TemplateData> opened = child.Window()->game->template_data;
        if (opened->IsEnd())
            return;
        if (opened->IsMap())
            continue;
        for (; opened && !opened->IsMap();
             opened = child.Window()->app_data->GetTemplateById(opened->next_scene_id))
            SceneLockManager::CheckScene(opened);
        go_to_map();
    }
    FAIL() << "the hand doesn't lead to the prize";
}

INSTANTIATE_TEST_SUITE_P(Shipped, HandsTest, testing::ValuesIn(Shipped::Keywords()),
                         [](const auto& info) { return info.param; });
