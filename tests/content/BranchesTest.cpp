// Every shipped branch is played to its end with a finger. With PICTURES set to a folder, each scene is left
// there as it begins, with a hint and when it is won; PICTURES_WIDTH gives the screen another shape.

#include "framework/GuiCoins/PopupLevelUp.h"
#include "hub/WholeHub.h"
#include "templates/Template0/Template0Play.h"
#include "templates/Template1/Template1Play.h"
#include "templates/Template20/Template20Play.h"
#include "templates/Template25/Template25Play.h"

#include "runtime/screen/Screen.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr double SMALLEST_CARD = 72; // that a small finger hits

int ScreenWidth()
{
    const char* width = std::getenv("PICTURES_WIDTH");
    return width ? std::atoi(width) : 1024;
}

struct BranchesTest : testing::TestWithParam<const char*>, WholeHub
{
    BranchesTest()
        : WholeHub(ScreenWidth())
    {
        Ship("branches");
    }

    Ref<GamePlay> Game() const { return hub->game_play->game_play; }
    static Point Middle(const Ref<DisplayObject>& object) { return object->BoundsIn(nullptr).Centre(); }

    void Look(const std::string& moment)
    {
        const char* folder = std::getenv("PICTURES");
        if (!folder)
            return;
        Screen& screen = test.application->GetScreen();
        screen.Draw(*test.stage);
        const std::string name = GetParam() + ("-" + Game()->template_current->title) + "-" + moment + ".png";
        Files::Write(Files::Join(folder, name), screen.Capture()->EncodePng());
    }

    /// Lets the time pass, and takes what a new level brings.
    void Wait(int frames)
    {
        Play(frames);
        while (Game()->state == GamePlay::STAT_LEVEL_UP) {
            Play(90);
            Look("level");
            Tap(Middle(Game()->level_up->btn_collect));
            Play(120);
        }
    }

    void Drag(const std::vector<Point>& way)
    {
        constexpr int STEPS = 12;
        Runtime::Input::TouchBegin(0, way.front());
        Play(2);
        for (size_t leg = 1; leg < way.size(); leg++)
            for (int step = 1; step <= STEPS + 4; step++) { // ... and rests at each corner
                const double share = std::min(1.0, double(step) / STEPS);
                Runtime::Input::TouchMove(0, way[leg - 1] + (way[leg] - way[leg - 1]) * share);
                Play();
            }
        Runtime::Input::TouchEnd(0, way.back());
    }

    void OpenIcon()
    {
        GoToBranchMap();
        for (int i = 0; i < 10 && Map()->row.GetNearBySlot()->icon->keyword != GetParam(); i++) {
            Tap(Middle(Map()->btn_next_slot));
            Play(50);
        }
        ASSERT_EQ(Map()->row.GetNearBySlot()->icon->keyword, GetParam());
        OpenBranch();
    }

    /// A branch opens on the scene after it.
    void VisitStartScreen()
    {
        const Ref<TemplatePlay> first = Game()->game;
        Wait(150);
        Look("opens");
        first->state = TemplatePlay::STAT_EXIT;
        WaitForSceneAfter(first);
        const auto start = Game()->game.As<Template0Play>();
        ASSERT_TRUE(start);
        Wait(60);
        Look("seen");
        Tap(Middle(start->btn_start));
        WaitForSceneAfter(start);
        EXPECT_EQ(Game()->template_current, first->template_data);
    }

    void FollowLink(const Ref<Template25PlayButton>& link)
    {
        Wait(150);
        Look("seen");
        for (int i = 0; i < 8 && std::abs(Middle(link).x - 512) > 330; i++) {
            Drag({{512, 200}, {Middle(link).x < 512 ? 812.0 : 212.0, 200}});
            Wait(40);
        }
        Look("scrolled");
        const Ref<TemplatePlay> map = Game()->game;
        Tap(Middle(link) - Point{0, 40}); // above the head of whoever walks by
        WaitForSceneAfter(map);
    }

    void WaitForSceneAfter(const Ref<TemplatePlay>& scene)
    {
        Until([&] {
            Wait(0);
            return Game()->game != scene && Game()->state == GamePlay::STAT_PLAY;
        });
    }

    static bool Fits(const Template20Play& scene, const Template20PlayCard& card,
                     const Ref<Template20PlayTarget>& target)
    {
        return scene.target_accept_multi_obj ||
               (!target->used && (scene.decorate_mode || card.BelongsOn(target)));
    }

    /// The hand has to show a whole move, and a right one.
    void WatchHint(Template20Play& scene)
    {
        Hint& hint = *scene.hint;
        Until([&] { return hint.state == Hint::COUNTDOWN; });
        hint.ForceTime(0);
        Until([&] { return bool(hint.activeAnimation); });
        Ref<Template20PlayCard> card;
        Until([&] {
            if (const auto shown = hint.activeObj.As<Template20PlayCard>())
                card = shown;
            return !hint.activeAnimation ||
                   (hint.state == Hint::SHOWING && hint.activeObj.As<Template20PlayTarget>());
        });
        Look("hint");
        const auto target = hint.activeObj.As<Template20PlayTarget>();
        EXPECT_TRUE(hint.activeAnimation && card && Fits(scene, *card, target))
            << "the hint of " << scene.template_data->title;
    }

    /// The first card that lies free goes to the first target that is right for it.
    bool PlaceCard(Template20Play& scene)
    {
        for (const Ref<Template20PlayCard>& card : scene.cards)
            for (const Ref<Template20PlayTarget>& target : scene.targets) {
                if (card->used || card->IsLocked() || !Fits(scene, *card, target))
                    continue;
                if (scene.tools.empty()) {
                    Drag({card->Position(), target->Position()});
                } else {
                    const Point grip = scene.tools[0]->Position();
                    const Point reach = Middle(scene.tools[0]->area) - grip;
                    Drag({grip, card->Position() - reach, target->Position() - reach});
                }
                Wait(45);
                return true;
            }
        return false;
    }

    void Win(const Ref<Template20Play>& scene)
    {
        Wait(70);
        Look("begins");
        for (const Ref<Template20PlayCard>& card : scene->cards)
            EXPECT_GE(std::min(card->Width(), card->Height()), SMALLEST_CARD) << scene->template_data->title;
        const int coins = SavedData::coins;
        for (int moves = 0; scene->InEnabledState() && PlaceCard(*scene); moves++) {
            ASSERT_LT(moves, 8) << scene->template_data->title << " can't be won";
            if (moves == 1)
                WatchHint(*scene);
        }
        Until([&] { return scene->state == TemplatePlay::STAT_DISAPPEARING || Game()->game != scene; });
        Play(20);
        Look("won");
        WaitForSceneAfter(scene);
        EXPECT_NE(Game()->template_current, scene->template_data)
            << scene->template_data->title << " was lost";
        EXPECT_GT(SavedData::coins, coins) << scene->template_data->title;
    }
};

} // namespace

TEST_P(BranchesTest, CanBePlayedToItsEnd)
{
    ASSERT_NO_FATAL_FAILURE(OpenIcon());
    ASSERT_NO_FATAL_FAILURE(VisitStartScreen());
    size_t links = 0, games = 0;
    while (!Game()->game.As<Template1Play>()) {
        if (const auto map = Game()->game.As<Template25Play>()) {
            EXPECT_EQ(map->links.back()->IsLocked(), games == 0);
            FollowLink(map->links.at(links++));
        } else {
            ASSERT_NO_FATAL_FAILURE(Win(Game()->game.As<Template20Play>()));
            ASSERT_LT(++games, 6u);
        }
    }
    Wait(200);
    Look("seen");
    const Ref<AppData> app = Game()->app_data;
    EXPECT_EQ(games, size_t(std::ranges::count_if(app->templates, [](const auto& scene) {
                  return GamePlay::GetTemplateID(scene->scene_id) == 20;
              })));
    Tap(Middle(Game()->game.As<Template1Play>()->btn_exit));
    Until([&] { return Game() && Game()->app_data != app && Game()->state == GamePlay::STAT_PLAY; });
    EXPECT_EQ(log.Count("Error:"), 0) << log.text;
}

INSTANTIATE_TEST_SUITE_P(Shipped, BranchesTest,
                         testing::Values("farm", "picnic", "toys", "sea", "shapes", "garden", "space",
                                         "snowman", "music", "town"),
                         [](const auto& info) { return info.param; });
