/*
 * Drives a TemplateLoader over forty small pictures and three scenes, counting after its updates
 * how many resources are loading or loaded. The fixture writes pictures and scenes first and only
 * then calls Init; a test chooses a scene with LoadScene and alternates Update with Beat, by
 * itself or through Finish. The counts come from the static ResourceList, not from the loader.
 */
#include "framework/GamePlay/TemplateLoader.h"

#include "core/Threading/WorkerManager.h"
#include "framework/GamePlay/PlayReward.h"
#include "framework/GamePlay/WrittenBranch.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <thread>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

struct TemplateLoaderTest : testing::Test, WrittenBranch
{
    TemplateLoaderTest()
    {
        std::vector<std::string> files;
        for (int id = 101; id <= 140; id++)
            Put(files.emplace_back(std::to_string(id) + ".png"), Png(4, 4));
        // Scene 11 lists all forty pictures, scene 12 names 200.png, which is never put, and scene
        // 13 lists none.
        Write(Scene(20, 11, 0, "", "", Resources(files)) + Scene(20, 12, 0, "", "", Resources({"200.png"})) +
              Scene(51, 13, 0));
        loader->Init();
    }
    static long Count(int state)
    {
        return std::ranges::count_if(ResourceList::resources,
                                     [&](auto& each) { return each->state == state; });
    }
    int Finish()
    {
        // The limit of 100 rounds turns a loader that never finishes into a wrong state instead of
        // a hanging test.
        for (int i = 0; i < 100 && loader->IsLoading(); i++) {
            loader->Update(0);
            Beat();
        }
        return loader->state;
    }

    const Ref<TemplateLoader> loader = Symbol::Named("Velm.Kivoro.TemplateLoader").New<TemplateLoader>();
};

TEST_F(TemplateLoaderTest, LoadsThirtyTwoAtOnceBehindItsBar)
{
    loader->LoadScene(app->GetTemplateById(11), true, false);
    loader->Show();
    loader->Update(0);
    EXPECT_EQ(Count(Resource::STAT_LOADING), 0) << "nothing was required";
    EXPECT_FALSE(loader->IsVisible());

    loader->LoadScene(app->GetTemplateById(11), true, true);
    loader->Show();
    loader->Update(0);
    EXPECT_EQ(Count(Resource::STAT_LOADING), 32);
    // Beat alone lets the first 32 finish without starting more; the next Update then requests the
    // remaining 8, and the bar stands at 32 / 40 = 0.8.
    while (Count(Resource::STAT_LOADING))
        Beat();
    loader->Update(0);
    EXPECT_EQ(Count(Resource::STAT_LOADING), 8);
    EXPECT_TRUE(loader->IsVisible());
    EXPECT_DOUBLE_EQ(loader->gui_loading->obj->ScaleX(), 0.8);

    EXPECT_EQ(Finish(), TemplateLoader::STAT_COMPLETED);
    EXPECT_EQ(Count(Resource::STAT_LOADED), 40);
    EXPECT_FALSE(loader->IsVisible());
}

TEST_F(TemplateLoaderTest, LoadsThroughTheBackgroundWorkerWhenThatIsSwitchedOn)
{
    const Kept supported(WorkerManager::supported);
    const Kept initialized(WorkerManager::initialized);
    WorkerManager::supported = true;
    loader->LoadScene(app->GetTemplateById(11), true, true);
    for (int i = 0; i < 3000 && loader->IsLoading(); i++) {
        loader->Update(0);
        Beat();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_EQ(loader->state, TemplateLoader::STAT_COMPLETED);
    EXPECT_EQ(Count(Resource::STAT_LOADED), 40);
    WorkerManager::Init(); // ends the worker's thread
}

TEST_F(TemplateLoaderTest, AMissingFileEndsItsBatchAndMarksTheLaterOnes)
{
    loader->LoadScene(app->GetTemplateById(12), true, true);
    EXPECT_EQ(Finish(), TemplateLoader::STAT_FAILED);
    EXPECT_EQ(Logged("TemplateLoader.UpdateProgress() Resource.STAT_EMPTY 200"), 1);

    // All forty pictures of this scene do load, yet the state is still failed, because the failure
    // of the earlier load carries over.
    loader->LoadScene(app->GetTemplateById(11), true, true);
    EXPECT_EQ(Finish(), TemplateLoader::STAT_FAILED);
    EXPECT_EQ(Count(Resource::STAT_LOADED), 40);
}

TEST_F(TemplateLoaderTest, ARewardsSceneAlwaysRequiresThePicturesOfTheRewards)
{
    const auto reward = Make<PlayReward>(11, *Make<SettingDataList>());
    reward->res_id = 105;
    app->rewards = {reward};
    // The last argument is false, which made scene 11 require nothing, and scene 13 has no
    // pictures itself, so the one loaded resource is the reward's 105.
    loader->LoadScene(app->template_rewards, false, false);
    EXPECT_EQ(Finish(), TemplateLoader::STAT_COMPLETED);
    EXPECT_EQ(Count(Resource::STAT_LOADED), 1);
}

} // namespace
