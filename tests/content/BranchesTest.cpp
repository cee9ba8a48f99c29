// Every shipped branch is opened by its icon and played to its end with a finger: this file finds the way
// through its maps, and each scene is played by the player of its kind, in players/.
//
// Then each scene is played again while other fingers rest on the glass: one that was down before the scene
// began, one where nothing is, and one on the friend or another picture. With FINGERS set to "before",
// "nothing" or "picture", only that one rests, and with "none" none does.
//
// With PICTURES set to a folder, pictures of each scene are left there; PICTURES_WIDTH gives the screen
// another shape. With SCENE set to a title, only that scene is opened and played.

#include "content/Child.h"
#include "content/RestingFingers.h"
#include "content/Shipped.h"
#include "drive/Shortcuts.h"
#include "framework/BranchMap/MapScene.h"
#include "framework/PopUps/PopUpBuyWithCoins.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/WholeHub.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr int MOST_TRIES = 12; // of one link; a random map needs several
constexpr int MOST_SCENES = 200;

int ScreenWidth()
{
    const char* width = std::getenv("PICTURES_WIDTH");
    return width ? std::atoi(width) : 1024;
}

/// Returns the scene that a tap on the object opens, or 0.
int TargetOf(const Ref<PlayObj>& object)
{
    const auto link = object.As<Template25PlayButton>();
    return link ? link->branch_data.link_scene_id : object->scene_link;
}

bool IsLocked(const Ref<PlayObj>& object)
{
    const auto link = object.As<Template25PlayButton>();
    return link && link->IsLocked();
}

/// Returns the ids of the scenes that follow a scene, or that its objects link to.
std::vector<int> ScenesAfter(const TemplateData& scene)
{
    std::vector<int> ids = {scene.next_scene_id};
    for (const Xml& object : scene.data.Child("objects").Children("object")) {
        ids.push_back(Numbers::Integer(object.Child("link_scene_id").Text()));
        for (const Xml& setting : object.Child("settings").Children("setting"))
            if (setting.Attribute("keyword") == "scene_link")
                ids.push_back(TemplateData::DecodeSceneID(setting.Child("item").Attribute("value")));
    }
    return ids;
}

/// Scenes that the way through a branch may miss. They are opened directly afterwards.
bool IsOffTheWay(const TemplateData& scene)
{
    return scene.IsStart() || scene.IsAbout() || scene.IsStickerBook() || scene.IsRewards();
}

/// Scenes that the hub passes over.
bool IsNeverShown(const TemplateData& scene)
{
    return scene.IsPromo() || scene.IsShop() || scene.IsDoubleCoins() ||
           (scene.IsMap() && scene.IsRandomMap());
}

struct BranchesTest : testing::TestWithParam<std::string>, WholeHub
{
    BranchesTest()
        : WholeHub(ScreenWidth())
    {
        Ship("branches");
        Start();
    }

    Drive::Shortcuts Shortcuts()
    {
        return {*hub, [this] { Play(); }};
    }
    bool IsInBranch() const { return child.Window() && hub->branch_data->keyword == GetParam(); }

    // The world map

    bool ShowsIcon(const std::string& character) const
    {
        const Value icons = Bumbleglen::AppDataBumbleglen::GetCharacterTemplate(character)["icons"];
        return std::ranges::any_of(icons.Items(),
                                   [](const Value& icon) { return icon["keyword"].ToText() == GetParam(); });
    }

    void OpenIcon()
    {
        WaitForMainMap();
        const auto friends = hub->game_list->map_main->characters;
        const auto host =
            std::ranges::find_if(friends, [&](const auto& one) { return ShowsIcon(one->char_name); });
        ASSERT_NE(host, friends.end()) << "no friend's world shows its icon";
        GoToWorldOf(**host);
        const auto nearest = [&] { return Map()->row.GetNearBySlot()->icon->keyword; };
        for (size_t i = 0; i < Map()->row.icon_list.size() && nearest() != GetParam(); i++) {
            Tap(Child::Middle(Map()->btn_next_slot));
            Play(50);
        }
        ASSERT_EQ(nearest(), GetParam());
        OpenBranch();
    }

    // The way through the branch

    bool IsOwed(const TemplateData& scene) const
    {
        return !child.played.contains(scene.scene_id) && !IsNeverShown(scene);
    }

    /// Returns true if a scene that was not yet played lies that way, without passing the scenes in `seen`.
    bool LeadsToNews(int scene_id, std::set<int>& seen) const
    {
        const Ref<TemplateData> scene = app->GetTemplateById(scene_id);
        if (!scene || !seen.insert(scene_id).second)
            return false;
        return (IsOwed(*scene) && !scene->IsStart()) ||
               std::ranges::any_of(ScenesAfter(*scene), [&](int next) { return LeadsToNews(next, seen); });
    }

    /// Returns the first object of the scene whose link leads to something new; a locked one only if there is
    /// no other. A game's links count only if they lead where winning it doesn't.
    Ref<PlayObj> ChooseLink(const TemplatePlay& scene)
    {
        const TemplateData& data = *scene.template_data;
        std::vector<Ref<PlayObj>> links;
        for (const Ref<PlayObj>& object : scene.objects) {
            std::set<int> seen = {data.scene_id, data.next_scene_id};
            if (!data.IsMap())
                seen.insert(maps.begin(), maps.end());
            if (object->IsVisible() && tries[{data.scene_id, TargetOf(object)}] < MOST_TRIES &&
                LeadsToNews(TargetOf(object), seen))
                links.push_back(object);
        }
        std::ranges::stable_sort(links, {}, [&](const Ref<PlayObj>& link) {
            return std::pair(IsLocked(link), tries[{data.scene_id, TargetOf(link)}]);
        });
        return links.empty() ? nullptr : links.front();
    }

    void ScrollTo(const Ref<PlayObj>& link)
    {
        constexpr double REACH = 330, STROKE = 300, SKY = 200;
        const auto offset = [&] { return Child::Middle(link).x - 512; };
        for (int i = 0; i < 16 && std::abs(offset()) > REACH; i++) {
            const double before = offset();
            child.Drag({{512, SKY}, {512 + (before < 0 ? STROKE : -STROKE), SKY}});
            child.Wait(40);
            if (std::abs(offset() - before) < 10) // the end of the map
                break;
        }
        child.Look("scrolled");
    }

    /// Taps a link, again if somebody walks in the way or a lock has to be opened first.
    void Follow(const Ref<PlayObj>& link)
    {
        const int target = TargetOf(link);
        tries[{child.Scene()->template_data->scene_id, target}]++;
        if (child.Scene()->template_data->IsMap())
            ScrollTo(link);
        for (int taps = 0; child.IsPlaying(); taps++) {
            if (taps == 5)
                throw Error("its link to scene " + std::to_string(target) +
                            (IsLocked(link) ? " stays locked" : " doesn't open"));
            const auto question = PopUpBase::active_popup.Lock().As<PopUpBuyWithCoins>();
            if (question && question->isActive())
                child.Tap(question->btn_confirm);
            else
                child.Tap(Child::Middle(link) - Point{0, link->Height() / 6});
            for (int frames = 0; frames < 120 && child.IsPlaying(); frames++)
                child.Wait();
        }
    }

    /// A link that waits for other scenes is locked as long as none of them was played.
    void ExpectLocks(const MapScene& map) const
    {
        const auto was_played = [&](const OptionalText& scene) {
            return child.played.contains(TemplateData::DecodeSceneID(scene.value_or("")));
        };
        for (const Ref<Template25PlayButton>& link : map.links) {
            const std::vector<OptionalText> awaited = link->settings->GetValuesArray("level_lock", "value");
            const bool must_wait = !awaited.empty() && std::ranges::none_of(awaited, was_played);
            EXPECT_TRUE(!must_wait || link->IsLocked()) << "the link to scene " << TargetOf(link);
        }
    }

    void PlayMap()
    {
        const int id = child.Scene()->template_data->scene_id;
        maps.insert(id);
        child.played.insert(id);
        child.Wait(150); // it glides into place, and locks spring open
        child.Look("seen");
        ExpectLocks(*child.Scene().As<MapScene>());
        if (!child.IsPlaying())
            return;
        if (const Ref<PlayObj> link = ChooseLink(*child.Scene()))
            Follow(link);
        else
            Shortcuts().Close();
    }

    /// Plays from scene to scene until the branch closes or there is nothing new to reach.
    void Walk()
    {
        for (int scenes = 0; IsInBranch(); scenes++) {
            ASSERT_LT(scenes, MOST_SCENES) << "the way goes round in circles";
            const Ref<TemplatePlay> scene = child.Window()->game;
            if (std::set<int> seen; !LeadsToNews(scene->template_data->scene_id, seen))
                return;
            if (scene->template_data->IsMap()) {
                child.PlayScene([&] { PlayMap(); });
            } else if (const Ref<PlayObj> link = ChooseLink(*scene)) {
                child.PlayScene([&] {
                    child.Wait(70);
                    Follow(link);
                });
            } else {
                child.PlayScene();
            }
        }
    }

    /// A chain that ends closes the branch, so the child comes back for as long as that brings something new.
    void WalkAllWays()
    {
        for (;;) {
            const size_t before = child.played.size();
            ASSERT_NO_FATAL_FAILURE(Walk());
            const auto is_left = [&](const auto& scene) { return IsOwed(*scene) && !IsOffTheWay(*scene); };
            if (child.played.size() == before || std::ranges::none_of(app->templates, is_left))
                return;
            Shortcuts().Open(GetParam());
        }
    }

    void PlayDirectly(const TemplateData& scene)
    {
        Shortcuts().Open(GetParam(), std::to_string(scene.scene_id));
        scene.IsMap() ? child.PlayScene([&] { PlayMap(); }) : child.PlayScene();
    }

    void PlayChosenScene()
    {
        Shortcuts().Open(GetParam());
        app = child.Window()->app_data;
        for (const Ref<TemplateData>& scene : app->templates)
            if (Shipped::IsChosen(scene->title))
                PlayDirectly(*scene);
    }

    void PlayWholeBranch()
    {
        ASSERT_NO_FATAL_FAILURE(OpenIcon());
        app = child.Window()->app_data;
        ASSERT_NO_FATAL_FAILURE(WalkAllWays());
        for (const Ref<TemplateData>& scene : app->templates) {
            if (IsOwed(*scene) && IsOffTheWay(*scene))
                PlayDirectly(*scene);
            EXPECT_FALSE(IsOwed(*scene)) << "the scene \"" << scene->title << "\" was never reached";
        }
    }

    // With resting fingers

    static bool Rests(const std::string& finger)
    {
        const char* chosen = std::getenv("FINGERS");
        return !chosen || finger == chosen;
    }

    /// Goes there as if a link in the scene before led there. Opening the branch anew takes twice as long as
    /// playing a scene.
    void GoToWithFingerDown(const TemplateData& scene)
    {
        child.on_scene = [](const TemplatePlay&) {};
        if (!IsInBranch() || child.Window()->game->template_data->IsEnd()) // an end scene leads out
            Shortcuts().Open(GetParam());
        child.PlayScene([&] {
            TemplatePlay& before = *child.Scene();
            before.next_scene = scene.scene_id;
            before.redirect_to_scene = before.override_home_button = 0;
            before.go_to_link = true;
            before.reuse_objects = false;
            before.state = TemplatePlay::STAT_COMPLETED;
            child.Until([&] { return child.Window()->state == GamePlay::STAT_FADE_OUT; });
            if (Rests("before"))
                resting.RestBefore();
        });
        if (!Shortcuts().IsShowing(scene.scene_id))
            throw Error("another scene than " + scene.title + " has come");
    }

    void PlayWithRestingFingers(const TemplateData& data)
    {
        child.played.clear();
        tries.clear();
        GoToWithFingerDown(data);
        child.on_scene = [&](const TemplatePlay& scene) {
            if (Rests("nothing"))
                resting.RestOnNothing(scene);
            if (Rests("picture"))
                resting.RestOnPicture(scene);
            child.Wait(3);
        };
        const auto follow_link = [&] {
            child.Wait(150);
            child.on_scene(*child.Scene());
            if (const Ref<PlayObj> link = ChooseLink(*child.Scene()))
                Follow(link);
        };
        data.IsMap() ? child.PlayScene(follow_link) : child.PlayScene();
    }

    Child child{*this, GetParam()};
    RestingFingers resting{*this};
    Ref<AppData> app;
    std::set<int> maps;                       // the ids of those that were seen
    std::map<std::pair<int, int>, int> tries; // by the ids of the scenes that a link joins
};

struct ShippedPage : testing::Test, WholeHub
{
    ShippedPage()
    {
        Ship("branches");
        Start();
    }
};

} // namespace

TEST_P(BranchesTest, CanBePlayedToItsEnd)
{
    std::getenv("SCENE") ? PlayChosenScene() : PlayWholeBranch();
    EXPECT_EQ(log.Count("Error:"), 0) << log.text;
}

TEST_P(BranchesTest, CanBePlayedWhileOtherFingersRest)
{
    Shortcuts().Open(GetParam());
    app = child.Window()->app_data;
    for (const Ref<TemplateData>& scene : app->templates) {
        if (IsNeverShown(*scene) || !Shipped::IsChosen(scene->title))
            continue;
        try {
            PlayWithRestingFingers(*scene);
        } catch (const Error& error) {
            ADD_FAILURE() << error.Message();
            Shortcuts().Close();
        }
        resting.Lift();
    }
    EXPECT_EQ(log.Count("Error:"), 0) << log.text;
}

// Without a price the pop-up asks for 500 coins, which is far more than a game pays.
TEST(ShippedScenes, NameAPriceIfTheyOfferToContinue)
{
    for (const std::string& keyword : Shipped::Keywords())
        for (const Xml& scene : Shipped::Document(keyword).Child("app_data").Children("template_data")) {
            const auto settings = Make<SettingDataList>();
            settings->InitWithXML(scene.Child("settings"));
            const bool has_price = settings->GetInt("price_to_continue", "value", 0) > 0;
            EXPECT_TRUE(has_price || !settings->IsOn("show_popup_to_continue"))
                << keyword << " " << scene.Child("title").Text();
        }
}

// The next button pays for the page, so it waits until a tap has coloured something.
TEST_F(ShippedPage, IsNotPaidForATapOnALine)
{
    constexpr Point YELLOW = {330, 706}, FIN = {430, 250}, WATER = {300, 130};
    Drive::Shortcuts shortcuts(*hub, [this] { Play(); });
    shortcuts.Open("colouring", "fish");
    const auto shows_next_after = [&](Point tapped) {
        Tap(tapped);
        Play(120);
        return shortcuts.Window()->game->btn_next->Alpha() > 0;
    };
    Play(120);
    EXPECT_FALSE(shows_next_after(YELLOW));
    EXPECT_FALSE(shows_next_after(FIN));
    EXPECT_TRUE(shows_next_after(WATER));
}

INSTANTIATE_TEST_SUITE_P(Shipped, BranchesTest, testing::ValuesIn(Shipped::Keywords()),
                         [](const auto& info) { return info.param; });
