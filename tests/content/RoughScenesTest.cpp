// Every shipped scene meets random fingers, and every kind of scene meets damaged copies of its shipped
// scenes. With SCENE set to a title, only the scenes of that title do.

#include "content/Shipped.h"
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
constexpr size_t SHARES = 2; // tests for each kind, to keep each one short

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
INSTANTIATE_TEST_SUITE_P(Shipped, HostileDocumentsTest,
                         testing::Combine(testing::ValuesIn(TemplatePlayInitializer::Kinds()),
                                          testing::Range(size_t(0), SHARES)),
                         [](const auto& info) {
                             return "Template" + std::to_string(std::get<0>(info.param)) + "_" +
                                    std::to_string(std::get<1>(info.param));
                         });
