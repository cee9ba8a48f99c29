// The locks on links: by a promo scene's terms, by a level, by other scenes.

#include "framework/Locks/LockPromo.h"

#include "framework/Locks/LockLevel.h"
#include "framework/Locks/LockScene.h"
#include "framework/Locks/Wallet.h"

#include "runtime/loop/Clock.h"

#include <gtest/gtest.h>

using namespace Markup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

// A price counts only beside its own unlock setting. These terms ask for 30 coins, 3 videos or a
// wait of 0.5 minutes, which the clock shows as 0:30.
const std::string COINS = Setting("unlock_with_coins", "1") + Setting("price_coins", "30");
const std::string VIDEOS = Setting("unlock_with_ads", "1") + Setting("price_ads", "3");
const std::string TIME = Setting("lock_with_time", "1") + Setting("unlock_time", "0.5");
const std::string ON_THE_SPOT = Setting("do_not_show_promo", "1");

class LockPromoTest : public testing::Test, public Wallet
{
protected:
    // Reads an app of one scene and returns that scene's terms. The purchase_id 12 ties them to
    // the product "prod_12" and to the saved keys that start with "branch_12_". Each call also
    // initialises the product list again, so a lock built afterwards works with freshly read
    // products.
    static Ref<PromoTemplateData> Terms(const std::string& settings)
    {
        const Ref<AppData> app = Read(Scene(3, 5, 6, Tag("purchase_id", "12") + SettingsOf(settings)));
        Config::level_up_enabled = true;
        IAPList::Init(app);
        return Make<PromoTemplateData>(app->templates[0]);
    }

    // Starts with a new controller in editor mode, because a promo lock is refused outside it.
    // Returns null when the terms give no lock. Otherwise Lock() also connects the listener, whose
    // record NewController() has just emptied.
    Ref<LockPromo> Build(const std::string& settings, const Xml& element = {})
    {
        NewController();
        controller->SetEditorMode(true);
        return controller->InitPromoLock(element, Terms(settings)) ? Lock<LockPromo>() : nullptr;
    }

    // Gives the visible children in child order, with "view_" cut off: "view_lock_basic" becomes
    // "lock_basic". A visible child with a name shorter than that prefix would make substr throw.
    static std::string Shown(const Container& lock)
    {
        std::vector<std::string> names;
        for (const Ref<DisplayObject>& view : lock.Children())
            if (view->IsVisible())
                names.push_back(view->name.substr(std::strlen("view_")));
        return Text::Join(names, " ");
    }

    Xml WithPicture()
    {
        PutSample();
        Load(101, "101_rabbit.png");
        return Xml::Read("<lock_obj><img_id>res101</img_id></lock_obj>");
    }
};

} // namespace

TEST_F(LockPromoTest, ItsTermsChooseItsViewsInTheBuilderOnly)
{
    // Even with three valid terms there is no lock here, because this controller isn't in editor
    // mode.
    EXPECT_FALSE(controller->InitPromoLock({}, Terms(COINS + VIDEOS + TIME)));
    EXPECT_FALSE(controller->IsLocked());
    EXPECT_FALSE(Build(Setting("unlock_with_coins", "1"))); // for nothing

    // When terms compete, a wait comes before videos and videos before coins. With video locks
    // switched off, the same VIDEOS + COINS falls back to coins. A price of one video gets the
    // "once" indicator, a price of three the "multiple" one. With show_lock at 0 nothing is
    // visible, yet the object stays locked.
    const struct
    {
        std::string settings;
        bool ads;
        int subtype;
        std::string views;
    } cases[] = {
        {TIME, true, LockBase::SUBTYPE_TIME_LOCK, "lock_time"},
        {VIDEOS + COINS, true, LockBase::SUBTYPE_ADS_LOCK, "lock_basic ads_multiple_indicator"},
        {VIDEOS + COINS, false, LockBase::SUBTYPE_COINS_LOCK, "lock_basic coins_indicator"},
        {VIDEOS + TIME, true, LockBase::SUBTYPE_TIME_LOCK, "lock_time ads_multiple_indicator"},
        {Setting("unlock_with_ads", "1") + Setting("price_ads", "1") + Setting("lock_after_playing", "1"),
         true, LockBase::SUBTYPE_ADS_LOCK, "lock_consumable ads_once_indicator"},
        {COINS + Setting("show_lock", "0"), true, LockBase::SUBTYPE_COINS_LOCK, ""}};
    for (const auto& [settings, ads, subtype, views] : cases) {
        // Set before Build(), since the subtype and the views are already chosen when the lock is
        // initialised.
        IAPList::ads_locks_enabled = ads;
        const Ref<LockPromo> lock = Build(settings);
        EXPECT_EQ(controller->GetLockSubtype(), subtype) << settings;
        EXPECT_EQ(Shown(*lock), views);
        EXPECT_TRUE(controller->IsLocked());
    }
}

TEST_F(LockPromoTest, CoinsBuyTheProductInOneSave)
{
    display->AddCoins(100);
    Build(COINS);
    controller->TryUnlock(); // the promo scene sells it
    EXPECT_EQ(SavedData::coins, 100);

    // Without video locks the price is the 30 coins, although the terms name videos first.
    IAPList::ads_locks_enabled = false;
    Build(VIDEOS + COINS + ON_THE_SPOT);
    controller->TryUnlock();
    // The second try comes while the lock is still opening and must not charge again: 100 - 30
    // leaves 70, not 40.
    controller->TryUnlock();
    EXPECT_TRUE(controller->IsLocked()); // until it has sprung open
    Play(50);
    EXPECT_EQ(listener->heard, "<>");
    // Reloads the saved data, so the next two checks see what was stored and not just what was in
    // memory.
    Restart();
    EXPECT_EQ(SavedData::coins, 70);
    EXPECT_EQ(SavedData::Get("prod_12"), "1");

    const Ref<LockPromo> owned = Build(COINS); // opens by itself, and tells nobody
    Play(50);
    EXPECT_EQ(owned->state, LockBase::STAT_UNLOCKED);
    EXPECT_EQ(listener->heard, "");
}

TEST_F(LockPromoTest, TheLastOfItsVideosOpensIt)
{
    const Ref<LockPromo> lock = Build(VIDEOS + ON_THE_SPOT + Setting("wait_for_lock_animation", "0"));
    // The flag left by an earlier video must not count for this lock, so the loop below still
    // begins at 3.
    AdServices::ad_completed = true; // an earlier one; now none starts
    controller->TryUnlock();
    Play(2);
    WatchVideo(lock, false);
    // The counter is read before each video. The unfinished one above leaves it at 3, two finished
    // ones bring it to 1, and the third opens the lock.
    for (const char* left : {"3", "2", "1"}) {
        EXPECT_EQ(SavedData::Get("branch_12_video_ads_left"), left);
        EXPECT_EQ(lock->state, LockBase::STAT_LOCKED);
        WatchVideo(lock, true);
    }
    // With wait_for_lock_animation at 0, both callbacks have come by the end of the last video,
    // before the 50 frames that follow.
    EXPECT_EQ(listener->heard, "<>");
    EXPECT_FALSE(controller->IsLocked());
    // Further frames must not report the opening a second time.
    Play(50);
    EXPECT_EQ(listener->heard, "<>");
    EXPECT_EQ(lock->state, LockBase::STAT_UNLOCKED);
}

TEST_F(LockPromoTest, TheWaitGoesOnWhileTheHubIsClosed)
{
    SavedData::Set("branch_12_last_play_time", "-1");
    EXPECT_EQ(Build(TIME)->view_lock_time->clock->t_time->Text(), "0:30");
    Restart();
    // 27 of the 30 seconds pass between two locks, so the next one starts at 0:03 and not at 0:30
    // again.
    Clock::Advance(27'000);
    EXPECT_EQ(Build(TIME)->view_lock_time->clock->t_time->Text(), "0:03");
    Play(110);
    EXPECT_EQ(listener->heard, "");
    Play(45);
    EXPECT_EQ(listener->heard, "<>");
    EXPECT_TRUE(IAPList::GetProduct("prod_12")->purchased);
    // The product is now purchased, so a new lock with the same terms doesn't start another wait.
    Clock::Advance(1000);
    EXPECT_FALSE(Build(TIME)->view_lock_time->IsLocked());
}

TEST_F(LockPromoTest, APictureStandsInForThePadlockAndLeavesWithIt)
{
    const Ref<LockPromo> lock = Build(COINS, WithPicture());
    EXPECT_EQ(Shown(*lock), "coins_indicator");
    // The lock has to come after the picture among the children, so that its indicator isn't
    // covered.
    EXPECT_GT(controller->IndexOf(lock.Get()), controller->IndexOf(controller->image_obj.Get()));
    controller->ResetLockImage();
    EXPECT_EQ(Shown(*lock), "lock_basic coins_indicator");
    controller->Unlock();
    Play(50);
    EXPECT_FALSE(controller->Holds(controller->image_obj.Get()));
}

TEST_F(LockPromoTest, OnlyALockWithoutABlockIsScaledAsTheBranchsPictures)
{
    const Ref<PromoTemplateData> promo = Terms(Setting(PromoTemplateData::SETTING_LOCK_WITH_TIME, "1")),
                                 level = Terms(Setting("lock_with_level", "5"));
    Config::global_assets_scale = 0.5;
    // An absent element and an empty one differ: Xml() tests as false and the lock takes the scale
    // 0.5, while <lock_obj/> tests as true and the scale stays 1.
    for (const Xml& block : {Xml(), Xml::Read("<lock_obj/>")}) {
        const Ref<LockController> locks[] = {Make<LockController>(), Make<LockController>(),
                                             Make<LockController>()};
        locks[0]->SetEditorMode(true); // only the builder shows a promo lock
        ASSERT_TRUE(locks[0]->InitPromoLock(block, promo));
        ASSERT_TRUE(locks[1]->InitLevelLockWithPromoData(block, level));
        ASSERT_TRUE(locks[2]->InitSceneLockWithState(block, LockController::SCENE_LOCK_STATE_LOCKED));
        for (const Ref<LockController>& lock : locks)
            EXPECT_EQ(lock->transf->scale_x, block ? 1 : 0.5);
    }
}

TEST_F(LockPromoTest, ALevelLockOpensAtItsLevel)
{
    // Terms without a level give no level lock.
    EXPECT_FALSE(controller->InitLevelLockWithPromoData({}, Terms("")));
    const Ref<PromoTemplateData> terms = Terms(Setting("lock_with_level", "5"));
    Config::global_assets_scale = 0.5;
    NewController();
    ASSERT_TRUE(controller->InitLevelLockWithPromoData(WithPicture(), terms));
    const Ref<LockLevel> lock = Lock<LockLevel>();
    const Ref<TextField> number = lock->view_lock_level->t_level;
    EXPECT_FALSE(lock->view_lock_level->star->IsVisible());
    EXPECT_EQ(controller->transf->scale_x, 1);
    // The controller keeps the scale 1 because it has a block, so the number takes the 0.5 itself.
    // It must stay centred at x = 0 when it shrinks.
    lock->UpdateTextScale();
    EXPECT_EQ(number->ScaleX(), 0.5);
    EXPECT_NEAR(number->BoundsIn(lock.Get()).Centre().x, 0, 0.01);

    controller->TryUnlock();
    EXPECT_TRUE(controller->IsLocked());
    // Reaching the level is enough, it need not be exceeded.
    SavedData::level = 5;
    controller->TryUnlock();
    // Unlike a promo lock, a level lock reports no start of unlocking, just that it is open.
    EXPECT_EQ(listener->heard, ">");
    EXPECT_EQ(Shown(*lock), "");

    // The player now has level 5, so a new lock is refused. In editor mode the lock is still made
    // for the same terms, but it is already open.
    NewController();
    EXPECT_FALSE(controller->InitLevelLockWithPromoData({}, terms));
    EXPECT_EQ(controller->GetLockSubtype(), 0); // kept all the same, it has no lock to try
    NewController();
    controller->SetEditorMode(true);
    EXPECT_TRUE(controller->InitLevelLockWithPromoData({}, terms));
    EXPECT_FALSE(controller->IsLocked());
}

TEST_F(LockPromoTest, ASceneLockOnlyShowsWhatScenesSay)
{
    // UNLOCKED means that there is nothing to show, so no lock is made. UNLOCK makes one that
    // still has to spring open.
    EXPECT_FALSE(controller->InitSceneLockWithState({}, LockController::SCENE_LOCK_STATE_UNLOCKED));
    for (const bool is_completed : {false, true}) {
        NewController();
        ASSERT_TRUE(controller->InitSceneLockWithState({}, is_completed
                                                               ? LockController::SCENE_LOCK_STATE_UNLOCK
                                                               : LockController::SCENE_LOCK_STATE_LOCKED));
        const Ref<LockScene> lock = Lock<LockScene>();
        // A try has no effect on a scene lock: one that is LOCKED stays so.
        controller->TryUnlock();
        EXPECT_EQ(controller->IsLocked(), !is_completed);
        Play(120);
        EXPECT_EQ(lock->view_lock_scene->IsOnLastFrame(), is_completed);
        EXPECT_EQ(listener->heard, "");
    }
}

TEST_F(LockPromoTest, ASceneLockSpringsOpenWhereItIsSeen)
{
    ASSERT_TRUE(controller->InitSceneLockWithState({}, LockController::SCENE_LOCK_STATE_UNLOCK));
    const auto map = Make<Container>();
    map->Add(controller);
    // The opening waits while the lock is outside the view, at -1000 and at 2000, and plays at
    // 500. The visible place must come last, because an opened lock would stay on its last frame.
    for (const double x : {-1000, 2000, 500}) {
        map->SetX(x);
        Play(120);
        EXPECT_EQ(Lock<LockScene>()->view_lock_scene->IsOnLastFrame(), x == 500) << x;
    }
}
