/*
 * Tries the buttons that trade videos for an unlock or for coins, and the clock that makes the
 * player wait between videos. Counters and clocks keep their progress in SavedData under the key
 * given to Init, so a test can leave off and build or start them again. Beat moves the clips on by
 * frames, while Update and Clock::Advance pass the time, and a state often changes only after
 * both.
 */
#include "core/UI/Art.h"
#include "data/AppData/SavedBranch.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/LockWithVideo/BtnVideoDoubleCoins.h"
#include "framework/LockWithVideo/VideoAdClock.h"

#include "runtime/loop/Clock.h"
#include "runtime/picture/Drawing.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

class LockWithVideoTest : public testing::Test, public SavedBranch
{
protected:
    template <class T>
    static Ref<T> New(const std::string& name)
    {
        return Symbol::Named("Velm.Kivoro." + name).New<T>();
    }

    Art art;
};

} // namespace

TEST_F(LockWithVideoTest, ACounterGoesOnFromWhatWasSaved)
{
    // The store keeps the videos still to watch, and the text shows those already watched: "1" of
    // 3 reads 2/3. A value above the total, such as 4, starts over at 3. Without ads the lock
    // opens and "0" is stored, so it stays open.
    const struct
    {
        Value saved;
        bool ads;
        std::string shown, kept;
        bool locked;
    } cases[] = {{nullptr, true, "0/3", "3", true},
                 {"1", true, "2/3", "1", true},
                 {"4", true, "0/3", "3", true},
                 {"0", true, "3/3", "0", false},
                 {"2", false, "3/3", "0", false}}; // for good
    for (const auto& [saved, ads, shown, kept, locked] : cases) {
        SavedData::Set("videos", saved);
        IAPList::ads_enabled = ads;
        const auto counter = New<BtnLockedWithVideo>("BtnLockedWithVideo");
        EXPECT_FALSE(counter->IsVisible());
        counter->Init("videos", 3);
        EXPECT_EQ(counter->t_status->t_text->Text(), shown);
        EXPECT_EQ(SavedData::Get("videos"), kept);
        EXPECT_EQ(counter->locked, locked);
        EXPECT_EQ(counter->IsVisible(), locked);
    }
}

TEST_F(LockWithVideoTest, ACounterBouncesBackUntilItsLastVideo)
{
    const auto counter = Make<BtnLockedWithVideoSmall>();
    counter->Init("videos", 2);
    // The first of two videos plays the counting animation and goes back to the first frame; the
    // second one runs to the end and unlocks.
    counter->SetAdShown();
    EXPECT_EQ(counter->CurrentLabel(), "anim_counter");
    Beat(40);
    EXPECT_EQ(counter->CurrentFrame(), 1);
    counter->SetAdShown();
    Beat(40);
    EXPECT_TRUE(counter->IsOnLastFrame() && counter->IsVisible() && !counter->locked);

    const auto single = Make<BtnLockedWithVideoSimple>();
    single->AnimateOut();
    // Only changes are recorded, beginning with the state that AnimateOut sets at once, so the
    // list gives the order without the length of each state.
    std::vector<int> states = {single->state};
    for (int i = 0; i < 40; i++) {
        Beat();
        single->Update(1.0 / 60);
        if (single->state != states.back())
            states.push_back(single->state);
    }
    EXPECT_EQ(states,
              (std::vector<int>{single->STAT_UNLOCKING, single->STAT_UNLOCKED, single->STAT_DISABLED}));
}

TEST_F(LockWithVideoTest, AFaceShowsTheTimeAndHowFarItHasGone)
{
    const auto face = New<VideoAdClockObj>("VideoAdClockObj");
    // Hours appear only when there are some, and parts of a second are cut: 247.9 is 4 minutes and
    // 7 seconds.
    for (const auto& [seconds, text] : {std::pair{3725.0, "1:02:05"}, {247.9, "4:07"}, {59.0, "0:59"}}) {
        face->Init(seconds, 7200);
        EXPECT_EQ(face->t_time->Text(), text);
    }
    // 45 of 60 seconds are left, so a quarter has gone: the arrow is at 90 degrees and the drawn
    // slice is about one radius wide.
    face->Init(45, 60);
    EXPECT_EQ(face->arrow->Rotation(), 90);
    const Rect quarter = face->circle->Bounds();
    EXPECT_NEAR(quarter.x, 0, 2);
    EXPECT_NEAR(quarter.width, face->clock_radius, 3);
    face->Init(0, 0);
    // A wait of no length draws no slice.
    EXPECT_TRUE(face->circle->GetDrawing().IsEmpty());
}

TEST_F(LockWithVideoTest, AClockShowsWhatIsLeftOfItsWaitAndLeaves)
{
    const auto clock = New<VideoAdClock>("VideoAdClock");
    for (int round = 0; round < 2; round++) {
        clock->Init("taken", 1800);
        EXPECT_FALSE(clock->IsVisible());
        clock->SetClicked();
        // Milliseconds: 600 of the 1800 seconds pass, and the Init that follows finds 1200 left
        // from the time saved by SetClicked.
        Clock::Advance(600'000);
        clock->Init("taken", 1800);
        EXPECT_TRUE(clock->IsVisible() && clock->CurrentFrame() == 1);
        EXPECT_NEAR(clock->timer_obj->time_left, 1200, 1);

        clock->Update(1200);
        EXPECT_EQ(clock->state, VideoAdClock::STAT_UNLOCKING);
        Beat(30);
        clock->Update(0.5);
        EXPECT_EQ(clock->state, VideoAdClock::STAT_DISABLED);
        // Another 1200 seconds end the saved wait, so the next round starts with a hidden clock,
        // as the first one did.
        Clock::Advance(1'200'000);
    }
}

TEST_F(LockWithVideoTest, TheOfferOfDoubleCoinsCannotBeTappedBeforeItComes)
{
    const auto button = New<BtnVideoDoubleCoins>("BtnVideoDoubleCoins");
    // Frames pass, yet the button stays hidden until its entrance is started by name; it then
    // stops at frame 31 and doesn't loop.
    Beat(3);
    EXPECT_FALSE(button->IsVisible());
    button->GoToAndPlay("anim_in");
    Beat(40);
    EXPECT_TRUE(button->IsVisible());
    EXPECT_EQ(button->CurrentFrame(), 31);
}
