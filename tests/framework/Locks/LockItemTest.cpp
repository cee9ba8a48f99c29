/*
 * Tries locks that open for coins, a video or a level. Build makes a new controller from the terms
 * and returns its lock, or null when nothing has to be locked, so building again after an unlock
 * shows whether it was saved. TryUnlock begins the opening, Play lets it finish, and the listener
 * notes "<" at the start and ">" at the end. Wallet supplies the display, the controller and the
 * restarts that the tests share.
 */
#include "framework/Locks/LockItem.h"

#include "Killed.h"
#include "core/UI/GlobalMessage.h"
#include "framework/Locks/Wallet.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

class LockItemTest : public testing::Test, public Wallet
{
protected:
    /// None when there is nothing to lock.
    Ref<LockItem> Build(const LockData& terms, const std::string& element = "")
    {
        NewController();
        return controller->InitItemLockWithLockData(Xml::TryRead(element), terms) ? Lock<LockItem>()
                                                                                  : nullptr;
    }

    static LockData ForCoins(int price)
    {
        LockData terms;
        terms.locked_with_coins = true;
        terms.coins_to_unlock = price;
        terms.coins_key = "comb";
        return terms;
    }
    // Has a coin price as well, so the tests can show that the price is ignored once a video is
    // the way to open it.
    static LockData ForVideo()
    {
        LockData terms = ForCoins(50);
        terms.locked_with_ad = true;
        terms.ads_key = "videos";
        return terms;
    }
};

} // namespace

TEST_F(LockItemTest, CoinsOpenItOnceAndForGood)
{
    display->AddCoins(49);
    const Ref<LockItem> lock = Build(ForCoins(50));
    EXPECT_EQ(lock->view_coins_indicator->t_price->Text(), "50");
    controller->TryUnlock();
    EXPECT_TRUE(controller->IsLocked());
    EXPECT_EQ(SavedData::coins, 49);
    // One coin short: nothing is paid, and the coin on the price tag plays its refusal.
    EXPECT_EQ(lock->view_coins_indicator->gui_coin->CurrentLabel(), "anim_not_enough");

    display->AddCoins(51);
    controller->TryUnlock();
    Play(10);
    controller->TryUnlock(); // an eager second tap
    EXPECT_FALSE(controller->IsLocked());
    // 49 + 51 - 50 = 50. The second tap came while the lock was still opening and took nothing.
    EXPECT_EQ(SavedData::coins, 50);
    EXPECT_EQ(listener->heard, "<");
    Play(50);
    EXPECT_EQ(listener->heard, "<>");
    EXPECT_FALSE(lock->view_lock_basic->IsVisible() || lock->view_coins_indicator->IsVisible());

    Restart();
    EXPECT_FALSE(Build(ForCoins(50)));
}

TEST_F(LockItemTest, AnotherOneWithTheSameRecordOpensWithIt)
{
    display->AddCoins(100);
    Build(ForCoins(50));
    const Ref<LockController> first = controller;
    Build(ForCoins(50));
    // Both locks share the key "comb", so one payment opens the other within a frame and no second
    // price is taken.
    first->TryUnlock();
    Play(1);
    EXPECT_FALSE(controller->IsLocked());
    EXPECT_EQ(SavedData::coins, 50);
}

TEST_F(LockItemTest, AKillLeavesTheCoinsOrTheItem)
{
    const auto kill_now = [] { raise(SIGKILL); };
    display->AddCoins(70);
    SavedData::Save();
    // The kill during payment must come first: the other round spends 50 and leaves 20, too little
    // to pay again.
    for (const bool while_paying : {true, false}) {
        const Ref<LockItem> lock = Build(ForCoins(50));
        KillAfter([&] {
            // The callback runs in the middle of the unlock. The plus turns the lambda, which
            // captures nothing, into a plain function pointer.
            if (while_paying)
                lock->unlocking_callback = +kill_now;
            controller->TryUnlock();
        });
        Restart();
        // Coins and item are saved together: the player has either 70 coins and a lock or 20 coins
        // and none.
        EXPECT_EQ(SavedData::coins, while_paying ? 70 : 20);
        EXPECT_EQ(bool(Build(ForCoins(50))), while_paying);
    }
}

TEST_F(LockItemTest, AConsumableOneLocksAgain)
{
    display->AddCoins(50);
    for (LockData terms : {ForCoins(50), ForVideo()}) {
        terms.is_consumable = true;
        const Ref<LockItem> lock = Build(terms);
        EXPECT_TRUE(lock->Holds(lock->view_lock_consumable.Get()));
        EXPECT_FALSE(lock->Holds(lock->view_lock_basic.Get()));
        terms.locked_with_ad ? WatchVideo(lock, true) : controller->TryUnlock();
        Play(40);
        EXPECT_EQ(listener->heard, "<>");
        // The opening runs to its end, but it leaves no lasting record, so the same terms lock
        // again.
        EXPECT_TRUE(Build(terms));
    }
}

TEST_F(LockItemTest, OnlyAWholeVideoOpensIt)
{
    const auto toast = Symbol::Named("Velm.GlobalMessage").New<GlobalMessage>();
    display->AddCoins(100);
    for (const bool is_legacy : {false, true}) {
        // The round before opened this record for good; without clearing it Build would return
        // null.
        SavedData::Set("videos", nullptr);
        LockData terms = ForVideo();
        terms.is_legacy = is_legacy;
        const Ref<LockItem> lock = Build(terms);
        ASSERT_EQ(lock->Count(), 1);
        EXPECT_EQ(lock->At(0)->name, is_legacy ? "view_ads_once_indicator_legacy" : "view_lock_basic");

        controller->TryUnlock(); // there is none, and its price is not on offer
        EXPECT_EQ(toast->state, GlobalMessage::STAT_ANIM_IN);
        EXPECT_EQ(SavedData::coins, 100);
        WatchVideo(lock, false);
        EXPECT_EQ(lock->state, LockBase::STAT_LOCKED);
        // A video broken off halfway still leaves one to watch.
        EXPECT_EQ(SavedData::Get("videos"), "1");

        WatchVideo(lock, true);
        Play(50);
        EXPECT_EQ(listener->heard, "<>");
        EXPECT_FALSE(Build(terms));
    }
}

TEST_F(LockItemTest, WithoutVideosAVideoLockIsOpenWhateverItsPrice)
{
    // Either switch alone is enough to open the lock, so each is turned off and on again by
    // itself.
    for (bool* offered : {&IAPList::ads_enabled, &IAPList::ads_locks_enabled}) {
        *offered = false;
        EXPECT_FALSE(Build(ForVideo()));
        EXPECT_FALSE(controller->IsLocked());
        *offered = true;
    }
    EXPECT_TRUE(Build(ForVideo())); // nothing was saved meanwhile
    EXPECT_FALSE(Build({}));
}

TEST_F(LockItemTest, ALevelOpensItOnTheNextTry)
{
    LockData terms;
    terms.locked_with_level = true;
    terms.level_to_unlock = 3;
    SavedData::level = 2;
    const Ref<LockItem> lock = Build(
        terms, Markup::Tag("lock_level_obj", Markup::SettingsOf(Markup::Setting("display_level", "0"))));
    EXPECT_EQ(lock->view_lock_level->t_level->Text(), "3");
    // The setting hides the number, but the text is still filled in.
    EXPECT_FALSE(lock->view_lock_level->t_level->IsVisible());
    controller->TryUnlock();
    EXPECT_TRUE(controller->IsLocked());

    SavedData::level = 3;
    // Reaching the level doesn't open the lock by itself; the try does, and both signals are heard
    // within one frame.
    controller->TryUnlock();
    Play(1);
    EXPECT_EQ(listener->heard, "<>");
    EXPECT_FALSE(Build(terms));
}

TEST_F(LockItemTest, StandsUprightInsideATurnedTool)
{
    const std::string element = "<lock_obj><pos_x>7</pos_x><pos_y>0</pos_y><rotation>5</rotation></lock_obj>";
    LockData terms = ForCoins(50);
    terms.ignore_init = true;
    terms.converted_position = Point{20, 10};
    terms.parent_rotation = 30;
    // Lets one frame pass before reading, so that the checks see the placement as it is during
    // play.
    const auto place = [&] {
        Play(1);
        return std::vector{controller->X(), controller->Rotation(), controller->ScaleX(),
                           controller->ScaleY()};
    };

    terms.parent_scale_x = -1;
    Build(terms, element);
    // Under a mirrored parent the lock takes the parent's 30 degrees and its flip, and the
    // element's own 5 degrees play no part.
    EXPECT_EQ(place(), (std::vector<double>{20, 30, -1, 1}));
    terms.parent_scale_x = terms.parent_scale_y = 2;
    Build(terms, element);
    // Otherwise the parent's turn and size are undone: 5 - 30 = -25, and a scale of 2 becomes 0.5.
    // The x is the converted 20, not the element's 7.
    EXPECT_EQ(place(), (std::vector<double>{20, -25, 0.5, 0.5}));
    Build(terms); // without an element of its own
    controller->SetClicked();
    // Without an element its own rotation counts as 0, which leaves -30.
    EXPECT_EQ(place(), (std::vector<double>{20, -30, 0.5, 0.5}));
    // The terms now carry a placement that ForCoins(50) lacks, so IsEqual compares what opens the
    // lock and not where it stands.
    EXPECT_TRUE(terms.IsEqual(ForCoins(50)));

    NewController();
    controller->SetEditorMode(true);
    controller->InitItemLockWithLockData(Xml::Read(element), terms);
    // The editor shows the element's own numbers, with none of the parent's correction.
    EXPECT_EQ(place(), (std::vector<double>{7, 5, 1, 1}));
}
