// Every shipped scene meets random fingers, also when it has been won, and every kind of scene meets damaged
// copies of its shipped scenes. With SCENE set to a title, only the scenes of that title do.

#include "content/Shipped.h"
#include "drive/Shortcuts.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "templates/BranchWindow.h"
#include "templates/RoughPlay.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

constexpr double SECONDS_OF_FINGERS = 12;
constexpr double LONGEST_FAREWELL = 30;
constexpr double PATIENCE = 0.5; // seconds that restless hands may add to it
constexpr size_t SHARES = 2;     // tests for each kind, to keep each one short

struct ShippedWindow : BranchWindow
{
    /// Returns the ids of the branch's scenes of that kind, or of all. Opens the branch if there are any.
    std::vector<int> Open(const std::string& keyword, std::optional<int> kind = {})
    {
        const Xml branch = Shipped::Document(keyword);
        std::vector<int> ids;
        for (const Xml& scene : branch.Child("app_data").Children("template_data"))
            if (Shipped::IsChosen(scene.Child("title").Text()) &&
                (!kind || Numbers::Integer(scene.Child("template").Text()) == *kind))
                ids.push_back(Numbers::Integer(scene.Child("scene_id").Text()));
        if (!ids.empty()) {
            CloseWindow();
            Data::branch_resouce_path = Shipped::Folder(keyword) + "/content";
            Config::resources_path = Data::branch_resouce_path + "/";
            SavedData::Init(keyword);
            OpenWindow(branch);
        }
        return ids;
    }
};

struct RandomFingersTest : testing::TestWithParam<std::string>, ShippedWindow
{
};

struct WonScenesTest : testing::TestWithParam<std::string>, ShippedWindow
{
    /// Wins the scene and returns the seconds until it has made way for the next. Two restless hands tap and
    /// stroke everywhere meanwhile.
    double Farewell(int id, bool is_restless)
    {
        RoughPlay(*this, id).Start();
        Frames(90);
        const Ref<TemplatePlay> scene = window->game;
        window->controls.btn_pause->SetVisible(false);
        scene->TimeOut();
        int frames = 0;
        for (; frames < LONGEST_FAREWELL * 60 && IsShown(*scene); frames++) {
            if (is_restless)
                Fidget(frames);
            if (scene->state == TemplatePlay::STAT_WAITING_NEXT)
                scene->btn_next->state = PlayObj::STAT_CLICKED;
            Frames();
        }
        Runtime::Input::LiftFingers();
        return frames / 60.0;
    }
    bool IsShown(const TemplatePlay& scene) const
    {
        return window->game == &scene && window->state == GamePlay::STAT_PLAY;
    }
    /// One hand taps an object ten times a second, and the other strokes over all of them.
    void Fidget(int frame)
    {
        const std::vector<Point> places = Drive::ObjectPlaces(window);
        if (places.empty())
            return;
        const auto place = [&](int step) { return places[size_t(step) % places.size()]; };
        if (frame % 6 == 0)
            Press(place(frame / 6), 1);
        else if (frame % 6 == 3)
            Lift(place(frame / 6), 1);
        frame == 0 ? Press(place(0), 2) : Move(place(frame / 2), 2);
    }
};

struct HostileDocumentsTest : testing::TestWithParam<std::tuple<int, size_t>>, ShippedWindow
{
};

} // namespace

TEST_P(RandomFingersTest, LeaveNoErrorInTheLog)
{
    for (const int id : Open(GetParam()))
        EXPECT_EQ(RoughPlay(*this, id).RandomFingers(SECONDS_OF_FINGERS, unsigned(id)), "")
            << "in the scene \"" << app->GetTemplateById(id)->title << "\"";
}

TEST_P(WonScenesTest, GoOnWhateverTheChildDoes)
{
    for (const int id : Open(GetParam())) {
        const double untouched = Farewell(id, false), restless = Farewell(id, true);
        EXPECT_LT(untouched, LONGEST_FAREWELL) << app->GetTemplateById(id)->title;
        EXPECT_LE(restless, untouched + PATIENCE) << app->GetTemplateById(id)->title;
    }
}

TEST_P(HostileDocumentsTest, NeitherCrashNorThrowNorHang)
{
    const auto [kind, share] = GetParam();
    std::set<std::string> tried;
    for (const std::string& keyword : Shipped::Keywords())
        for (const int id : Open(keyword, kind))
            EXPECT_EQ(RoughPlay(*this, id).HostileDocuments(tried, share, SHARES), "")
                << "in " << keyword << ", scene \"" << app->GetTemplateById(id)->title << "\"";
    if (!tried.empty())
        return;
    // No shipped branch has this kind, so it gets an empty scene.
    OpenWindow(Xml::Read(Tag("app_data", Scene(START, 1, 2) + Scene(kind, 2, 1))));
    EXPECT_EQ(RoughPlay(*this, 2).Briefly(unsigned(share)), "");
}

INSTANTIATE_TEST_SUITE_P(Shipped, RandomFingersTest, testing::ValuesIn(Shipped::Keywords()),
                         [](const auto& info) { return info.param; });
INSTANTIATE_TEST_SUITE_P(Shipped, WonScenesTest, testing::ValuesIn(Shipped::Keywords()),
                         [](const auto& info) { return info.param; });
INSTANTIATE_TEST_SUITE_P(Shipped, HostileDocumentsTest,
                         testing::Combine(testing::ValuesIn(TemplatePlayInitializer::Kinds()),
                                          testing::Range(size_t(0), SHARES)),
                         [](const auto& info) {
                             return "Template" + std::to_string(std::get<0>(info.param)) + "_" +
                                    std::to_string(std::get<1>(info.param));
                         });
