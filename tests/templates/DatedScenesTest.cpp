// The scenes that live by the date: the wheel of fortune, the daily bonus and the harvest.

#include "templates/PlayedBranch.h"
#include "templates/Template28/Template28Play.h"
#include "templates/Template32/Template32Play.h"
#include "templates/Template49/Template49Play.h"

#include "runtime/files/Store.h"
#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Times are milliseconds held in doubles, as the simulated clock takes them.
constexpr double SECOND = 1000, MINUTE = 60 * SECOND, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
// A whole number of days, so that the day beginning here has the number 20,000 in what the daily
// bonus saves.
constexpr double MIDNIGHT = 20'000 * DAY;

// A played branch under a simulated clock, with the means to end the program at a chosen moment
// and to look at what the device then holds. The scenes below pay coins and start a wait, and the
// two have to be saved together: coins alone could be earned again, and a wait alone would cost
// the reward.
template <class Kind>
struct DatedScene : PlayedBranch<Kind>
{
    // Noon is far from both midnights, so a short wait in a test does not run into another day.
    DatedScene() { SetClock(MIDNIGHT + 12 * HOUR); }

    static void SetClock(double milliseconds) { Clock::Simulate(milliseconds); }
    /// Ends the program without a last save, and starts it again.
    void Kill()
    {
        // This has to come before `Leave`. The scene saves when it is left, and without these
        // objects that can no longer reach the device, just as after a real kill.
        SavedData::shared_object = SavedData::so_global = nullptr;
        this->Leave();
        this->Restart();
    }
    /// Plays on and reads the saved file after every frame, since that is all that a kill would leave. It
    /// must hold both the coins and one of `wait_keys` or neither, and in the end both. With `saves_always`
    /// every frame ends with the save that a change to the background would make.
    void ExpectEveryKillToKeepBothOrNeither(const std::vector<std::string>& wait_keys, bool saves_always,
                                            const std::function<bool()>& is_over)
    {
        int frame = 0;
        bool has_coins = false;
        const auto check = [&] {
            if (saves_always)
                SavedData::Save();
            // The file is written in the background, so reading it earlier could show the state of
            // a frame before.
            Background::WaitUntilIdle();
            Store::Reset(); // the game keeps its own store, and `Open` reads the file again
            const auto file = Store::Open("apps/com/example/garden");
            // A saved "0" counts as no coins, since the number may be in the file before anything
            // was won.
            has_coins = file->Has("coins") && file->Get("coins").ToText() != "0";
            // One key is enough, as a scene may mark the wait under different keys while a
            // collection goes on.
            const bool has_wait = std::ranges::any_of(wait_keys, [&](auto& key) { return file->Has(key); });
            EXPECT_EQ(has_coins, has_wait) << "frame " << frame;
            frame++;
            // Stops at the first mismatch too, so that one fault is not reported again for each
            // frame that follows.
            return has_coins != has_wait || is_over();
        };
        EXPECT_TRUE(this->Await(check, 30));
        // Without this a scene that pays nothing would pass, having kept neither in every frame.
        EXPECT_TRUE(has_coins);
    }
    /// Closes the branch and deletes all that it has saved.
    void Forget()
    {
        // Left first, because leaving saves and would put back what `Reset` deletes.
        this->Leave();
        SavedData::Reset();
        this->Restart();
    }
    // `scene` still points to the scene that was played, while the window has gone on to another
    // game.
    bool IsLeft() const { return this->window->game != this->scene; }
};

// The wheel of fortune. `Swipe` turns it with a finger on a circle around `HUB`, and `Win` also
// waits until it has stopped and paid.
struct DatedScenesWheel : DatedScene<Template28Play>
{
    static constexpr Point HUB = {400, 400};

    void Play(const std::string& hours = "1")
    {
        // The base is named because this `Play` hides the one it calls. The second object stands
        // beside the wheel and has an animation for a win.
        PlayedBranch::Play(
            28, Setting("spin_time", hours),
            Object("gameplay_obj", 2, RED, HUB) +
                Object("image", 0, BLUE, {900, 600}, Setting("correct_ani", "jump", "keyword")));
    }
    bool Is(Template28Play::WheelState state) const { return scene->stateMachine == state; }
    // Moves the finger by time, not by frame, so the speed is the same for any `dt`. At 320
    // degrees a second, 23 frames of a sixtieth cover about 123 degrees.
    void Swipe(double degrees_a_second, int frames = 23, double dt = 1.0 / 60)
    {
        const auto at = [&](int frame) {
            const double angle = ToRadians(degrees_a_second * frame * dt);
            return HUB + Point{std::cos(angle), std::sin(angle)} * 200;
        };
        Hold(at(0));
        for (int frame = 1; frame < frames; frame++) {
            Move(at(frame));
            Frames(1, dt);
        }
        Lift(at(frames));
        Frames(1, dt);
        // The result is ignored on purpose, since a swipe that is too slow does not start a spin
        // and the caller checks the state itself.
        Await([&] { return Is(Template28Play::STATE_WHEELSPIN); }, 0.1);
    }
    void Win(double speed = 320)
    {
        Swipe(speed);
        ASSERT_TRUE(Await([&] { return Is(Template28Play::STATE_WAIT); }, 30));
    }
};

// The daily bonus, with a base reward of 100 and seven cards in a row.
struct DatedScenesBonus : DatedScene<Template32Play>
{
    void Play(const std::string& objects = "")
    {
        PlayedBranch::Play(32, Setting("daily_bonus", "100"), objects);
    }
    // The cards stand 130 apart, from x = 100 to x = 880. Settings in `first` go to the first card
    // alone.
    static std::string Days(const std::string& first = "")
    {
        std::string days;
        for (int day = 0; day < 7; day++)
            days += Object("gameplay_obj", 26, RED, {100.0 + 130 * day, 300}, day == 0 ? first : "");
        return days;
    }
    /// Returns what a visit at that time pays, as it is on the device after a kill in the frame of the tap.
    int Visit(double time)
    {
        SetClock(time);
        const int before = SavedData::coins;
        Play(Days());
        // The sequence passes over the scene when no bonus is due. Then there is no scene to
        // touch, and the visit pays 0.
        if (scene) {
            Press(scene->cards[scene->row]->Position());
            // Waits just until the scene reacts to the press, so the kill below comes before any
            // closing animation could save.
            Await([&] { return scene->state != TemplatePlay::STAT_ENABLED; });
            Lift({});
        }
        Kill();
        return SavedData::coins - before;
    }
};

// The harvest, where a crop pays when it is ripe and then has to grow again for its minutes.
struct DatedScenesHarvest : DatedScene<Template49Play>
{
    static constexpr Point FIRST_CROP = {300, 300}, SECOND_CROP = {600, 300};

    static std::string Crop(Point at, const std::string& minutes, const std::string& more = "")
    {
        // This animation stands for the growth: a crop that has just been collected has half its
        // size, and one with half of the wait behind it has 0.75.
        const std::string growth =
            Markup::Items("appear_ani", {{"keyword", "scale"}, {"scale", "-0.5,-0.5"}, {"invert", "1"}});
        return Object("gameplay_obj", 2, RED, at, Setting("minutes_to_wait", minutes) + growth + more);
    }
    void Play(const std::string& crops) { PlayedBranch::Play(49, On("next_button"), crops); }
    /// Comes to the crops from another scene and returns in the first frame of the fade.
    void FadeIn(const std::string& crops)
    {
        Open(Scene(START, FIRST, OTHER) + Scene(ABOUT, OTHER, PLAYED) +
             Scene(49, PLAYED, OTHER, On("next_button"), crops, Resources(files)));
        Tap(window->game->Child("btn_back"));
        // `scene` is set here since the branch does not start with the played scene. It stays null
        // until the sequence gets there.
        ASSERT_TRUE(Await([&] { return bool(scene = window->game.As<Template49Play>()); }));
        ASSERT_EQ(window->state, GamePlay::STAT_FADE_IN);
    }
    // Looks at the first crop only.
    bool IsRipe() const { return scene->cards[0]->state == Template49PlayCard::STAT_COMPLETED; }
};

} // namespace

TEST_F(DatedScenesWheel, AWeakSwipeWinsNothingAndGoodOnesStartWithinTheirLimits)
{
    Play();
    Swipe(80);
    ASSERT_TRUE(Await([&] { return Is(Template28Play::STATE_NEUTRAL); }));
    EXPECT_EQ(SavedData::coins, 0);
    // The wheel does not simply take the speed of the finger: 150 is raised to about 350, in
    // either direction, and 1000 is held down to about 700.
    for (const auto& [swipe, speed] : {std::pair(150, 350), {-150, -350}, {1000, 700}}) {
        Play();
        Swipe(swipe);
        EXPECT_NEAR(scene->speed, speed, 30);
    }
}

TEST_F(DatedScenesWheel, ASwipeSpinsItInWhicheverFrameItEnds)
{
    for (int frames = 14; frames < 28; frames++) { // a measurement of the speed takes twelve
        Play();
        Swipe(150, frames);
        EXPECT_GE(scene->speed, 299) << frames;
    }
    // At 20 frames a second these swipes last from 0.25 to 0.55 seconds and end before twelve
    // frames have passed, so the speed has to be found without a full measurement.
    for (int frames = 5; frames < 12; frames++) {
        Play();
        Swipe(200, frames, 1.0 / 20);
        EXPECT_GE(scene->speed, 299) << frames << " slow ones";
    }
}

TEST_F(DatedScenesWheel, APalmThatComesToLieOnItDoesNotHoldIt)
{
    Play();
    Hold(HUB + Point{200, 0});
    Slide(HUB + Point{195, 40});
    Hold(HUB + Point{0, -150}, 2);
    for (int degrees = 20; degrees < 120; degrees += 2) {
        Move(HUB + Point{std::cos(ToRadians(degrees)), std::sin(ToRadians(degrees))} * 200);
        Frames();
    }
    // The first finger went from 0 to 118 degrees, the last step of the loop. The wheel has
    // followed it all the way, though a second touch lies still on the other side.
    EXPECT_NEAR(scene->wheel->GetRotation(), 118, 3);
    LetGo(HUB + Point{-100, 170});
    EXPECT_TRUE(Is(Template28Play::STATE_WHEELSPIN));
}

TEST_F(DatedScenesWheel, TheHandShowsHowToSpinItWhileAFingerRestsOnIt)
{
    std::set<double> places;
    for (const double turned : {0, 45}) {
        // The finger holds still in both rounds, and the wheel is turned by 0 and then by 45
        // degrees. The hint must show up at the same x, so the set ends with one entry.
        Play();
        scene->wheel->Turn(turned);
        Hold(HUB + Point{100, 0});
        ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }, 15));
        places.insert(std::round(scene->hint->activeAnimation->X()));
    }
    EXPECT_EQ(places.size(), 1u) << "it points beside the turned wheel";
}

TEST_F(DatedScenesWheel, StopsClearOfABorderAndPaysThatSector)
{
    // The prizes by rotation, in sectors of 45 degrees. At 100 degrees the index is int(100 / 45)
    // = 2, which pays 10. The rotation has to lie from 0 to below 360, or the index would leave
    // the table.
    constexpr int BY_ROTATION[] = {10, 100, 10, 150, 10, 500, 10, 50};
    std::set<int> prizes;
    for (int spin = 0; spin < 12; spin++) {
        SavedData::coins = 0;
        // Ends the wait of one hour that the spin before has started.
        Clock::Advance(HOUR);
        Play();
        Win(spin % 2 ? 330 : -330);
        const double angle = scene->wheel->GetRotation();
        // Allows 2.5 to 42.5 degrees within a sector, so the wheel rests at least 2.5 from a
        // border and the prize is plain to see.
        EXPECT_NEAR(std::fmod(angle, 45), 22.5, 20);
        EXPECT_EQ(SavedData::coins, BY_ROTATION[int(angle / 45)]);
        EXPECT_TRUE(scene->objects.front()->motion.IsPlaying("correct_ani")) << "the onlooker is glad";
        prizes.insert(SavedData::coins);
    }
    // Guards against a wheel that ends on the same prize whatever the swipe.
    EXPECT_GE(prizes.size(), 3u);
}

TEST_F(DatedScenesWheel, AKillKeepsPrizeAndCoolDownOrNeither)
{
    Play("3");
    Swipe(400);
    Wait(1);
    // The kill comes in the middle of a spin. Neither a prize nor a wait was saved, so the wheel
    // can be spun again at once.
    Kill();
    Play("3");
    EXPECT_EQ(SavedData::coins, 0);
    Win();
    Kill();
    Play("3");
    EXPECT_GT(SavedData::coins, 0);
    EXPECT_TRUE(Is(Template28Play::STATE_NOT_ALLOWED));
    EXPECT_EQ(scene->message_text->Text(), "You can spin only \n 1 time per 3 hours.");
    Swipe(400);
    EXPECT_TRUE(Is(Template28Play::STATE_NOT_ALLOWED));
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(DatedScenesWheel, EveryFrameOfAWinIsSafeToKill)
{
    for (const bool saves_always : {false, true}) {
        // The second round needs a wheel without a wait, and coins left from the first would look
        // like a prize already paid.
        Forget();
        Play();
        Swipe(320);
        ExpectEveryKillToKeepBothOrNeither({"tomorrow"}, saves_always,
                                           [&] { return Is(Template28Play::STATE_NOT_ALLOWED); });
    }
}

TEST_F(DatedScenesWheel, TheCoolDownFollowsTheClockAndWaitingGivesOnlyOneSpin)
{
    Play();
    Win();
    Wait(2.1);
    // The moment at which the wheel is free again, in milliseconds of the same clock.
    const double tomorrow = SavedData::Get("tomorrow").Real();
    // Fractions of a second are dropped: 5.5 seconds show as 05. With 25 hours left the clock must
    // have been set back, and the wait is cut to the one hour of the document.
    for (const auto& [left, text] :
         {std::pair(59 * MINUTE + 5.5 * SECOND, "0:59:05"), {25 * HOUR + 500, "1:00:00"}}) {
        SetClock(tomorrow - left); // the second time it is set back
        Frames();
        EXPECT_EQ(scene->time_text->Text(), std::string("Come back in ") + text);
    }
    SetClock(tomorrow + 5 * DAY); // the moment was missed in the background
    Frames();
    EXPECT_FALSE(scene->btn_next->IsVisible());
    // Five days have passed, yet they give a single spin, and after it the wheel is closed again.
    Win();
    Wait(3);
    EXPECT_TRUE(Is(Template28Play::STATE_NOT_ALLOWED));
}

TEST_F(DatedScenesWheel, CanBeSpunWithoutAnObjectAndSurvivesRoughPlay)
{
    PlayedBranch::Play(28, Setting("spin_time", "0"), "");
    Win();
    // With a wait of 0 hours the wheel becomes free again instead of closing.
    ASSERT_TRUE(Await([&] { return Is(Template28Play::STATE_NEUTRAL); }));
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

TEST_F(DatedScenesWheel, OneBesideTheScreenIsPassedOverButNotWon)
{
    LockALink();
    // At x = 1500 the wheel is out of reach, so the scene goes on by itself. That must not count
    // as a win, or the locked link would open.
    PlayedBranch::Play(28, "", Object("gameplay_obj", 2, RED, {1500, 400}));
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_FALSE(OpensTheLink());
}

TEST_F(DatedScenesBonus, PaysEachDayOnceAndStartsAgainAfterAMissedOne)
{
    int day = 0;
    for (const int reward : {100, 250, 400, 700, 1300, 2500, 4900, 4900}) {
        EXPECT_EQ(Visit(MIDNIGHT + day * DAY + MINUTE), reward);
        // The last minute of the day that was just collected, so nothing is due. The increment
        // also moves the loop on to the next day.
        EXPECT_EQ(Visit(MIDNIGHT + ++day * DAY - MINUTE), 0);
    }
    EXPECT_EQ(Visit(MIDNIGHT + 2 * DAY), 0) << "the clock is set back";
    // `day` is 8 after the loop and day 7 was the last one collected. Day 8 is skipped here, so
    // the row begins again at 100.
    EXPECT_EQ(Visit(MIDNIGHT + (day + 1) * DAY), 100);
}

TEST_F(DatedScenesBonus, EveryFrameOfACollectionIsSafeToKill)
{
    for (const bool saves_always : {false, true}) {
        Forget();
        Play(Days());
        Press(scene->cards[0]->Position());
        Lift(scene->cards[0]->Position());
        // Two keys belong to the wait, and finding either of them without the coins counts as a
        // failure.
        ExpectEveryKillToKeepBothOrNeither({"NextDay", "DaysInARow"}, saves_always, [&] { return IsLeft(); });
    }
}

TEST_F(DatedScenesBonus, ACardCollectedAfterMidnightCountsForTheDayBefore)
{
    SetClock(MIDNIGHT - 3 * SECOND);
    Play();
    Wait(4);
    Tap(scene->btn_collect);
    EXPECT_EQ(SceneAfter(), NEXT);
    // Opened three seconds before midnight and collected after it. Had it counted for the new day,
    // this visit would pay nothing instead of the 250 of the second day.
    EXPECT_EQ(Visit(MIDNIGHT + HOUR), 250);
}

TEST_F(DatedScenesBonus, OnlyTodaysCardCollectsAndOnlyOnce)
{
    // A count below zero must still lead to one of the seven cards. Here it is the second, worth
    // 250. The day 20,000 is the one the clock shows, so the bonus is due.
    SavedData::Set("DaysInARow", -70);
    SavedData::Set("NextDay", 20'000);
    Play(Days());
    Tap(scene->cards[0]);
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(scene->cards[1]->txt_reward->Text(), "250");
    // A second finger, a tap and the button all ask for the same reward, which is paid once.
    Press(scene->cards[1]->Position(), 2);
    Tap(scene->cards[1]);
    Tap(scene->btn_collect);
    EXPECT_EQ(SavedData::coins, 250);
}

TEST_F(DatedScenesBonus, ACollectedDayPaysNothingEvenIfTheSceneOpens)
{
    EXPECT_EQ(Visit(MIDNIGHT), 100);
    // The bonus is due on this day, so the sequence chooses the scene. The clock then goes back to
    // the day that was collected, and the card itself has to refuse.
    SetClock(MIDNIGHT + DAY);
    Open(Scene(START, FIRST, OTHER) + Scene(ABOUT, OTHER, PLAYED) + Scene(32, PLAYED, NEXT) +
         Scene(ABOUT, NEXT, PLAYED));
    Tap(window->game->Child("btn_back"));
    SetClock(MIDNIGHT); // after the sequence has found the bonus due
    ASSERT_TRUE(Await([&] { return bool(window->game.As<Template32Play>()); }));
    Tap(window->game.As<Template32Play>()->cards[0]); // during the fade
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 100);
}

TEST_F(DatedScenesBonus, EachCardLooksAndMovesAsItsDocumentSaysAboveTheGlow)
{
    std::string days;
    for (int day = 0; day < 7; day++)
        days += Object("gameplay_obj", 26, RED, {100.0 + 130 * day, 300},
                       Setting("idle_ani", "rotate_clockwise", "keyword"), Tag("opacity", "0.5"));
    Play(days);
    Wait(0.5);
    for (const auto& card : scene->cards) {
        EXPECT_EQ(card->Alpha(), 0.5);
        // The card of today is among them and must not differ in size from the rest.
        EXPECT_EQ(card->ScaleX(), scene->cards[0]->ScaleX());
        EXPECT_NE(card->Rotation(), 0);
        EXPECT_GT(scene->IndexOf(card.Get()), scene->IndexOf(scene->Child("glow").Get()));
    }
}

TEST_F(DatedScenesBonus, ACardWithALinkLeadsThereInsteadOfPaying)
{
    Play(Days(Setting("scene_link", To(OTHER))));
    Tap(scene->cards[0]);
    EXPECT_EQ(SceneAfter(), OTHER);
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(DatedScenesHarvest, IsRipeAtFirstAndThenGrowsAcrossRestarts)
{
    const std::string crop = Crop(FIRST_CROP, "5", Setting("give_coins", "7"));
    SetClock(MIDNIGHT - 2 * MINUTE);
    Play(crop);
    Tap(FIRST_CROP);
    // The crop grows since the first tap, so the second one earns nothing.
    Tap(FIRST_CROP);
    EXPECT_EQ(SavedData::coins, 7);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);

    // Collected two minutes before midnight, so at 30 seconds past it 2.5 of 5 minutes are over
    // and the size is 0.5 + 0.5 * 0.5 = 0.75. A day earlier the clock is before the start, which
    // counts as no growth at all.
    for (const auto& [time, scale] : {std::pair(MIDNIGHT + 30 * SECOND, 0.75), {MIDNIGHT - DAY, 0.5}}) {
        Kill();
        SetClock(time);
        Play(crop);
        Tap(FIRST_CROP);
        EXPECT_NEAR(scene->cards[0]->ScaleX(), scale, 0.01);
        EXPECT_TRUE(scene->cards[0]->progress_bar->IsVisible());
        EXPECT_EQ(SavedData::coins, 7);
    }
    // The time jumps while the scene is open, so the crop has to ripen without being loaded again.
    SetClock(MIDNIGHT + 3 * DAY);
    Wait(1);
    EXPECT_EQ(scene->cards[0]->ScaleX(), 1);
    EXPECT_FALSE(scene->cards[0]->progress_bar->IsVisible());
    Tap(FIRST_CROP);
    EXPECT_EQ(SavedData::coins, 14);
}

TEST_F(DatedScenesHarvest, ACropLeftDuringItsCollectionStartsToGrowAtTheNextVisit)
{
    const std::string crop = Crop(FIRST_CROP, "5", Setting("click_ani", "rotate_clockwise_click", "keyword"));
    Play(crop);
    Tap(FIRST_CROP);
    Leave();
    // The mark of a crop that was paid but whose growth has not begun.
    EXPECT_EQ(SavedData::Get("scene_id_10_item_id_1_key_id_2"), Value(true));
    SetClock(Clock::UnixMilliseconds() + 6 * MINUTE);
    Play(crop);
    Tap(FIRST_CROP);
    // Six minutes have gone by, more than the five of the crop, but they do not count: the growth
    // begins with this visit.
    EXPECT_FALSE(IsRipe());
    EXPECT_EQ(SavedData::coins, 10);
    SetClock(Clock::UnixMilliseconds() + 6 * MINUTE);
    Frames();
    EXPECT_TRUE(IsRipe());
}

TEST_F(DatedScenesHarvest, TheCropThatEndsTheSceneGrowsWhileTheChildIsAway)
{
    const std::string crop = Crop(FIRST_CROP, "5", Setting("click_ani", "rotate_clockwise_click", "keyword"));
    // Without a next button this single crop ends the scene. Its growth begins then and not at the
    // next visit, so six minutes later it is ripe.
    PlayedBranch::Play(49, "", crop);
    Tap(FIRST_CROP);
    EXPECT_EQ(SceneAfter(), NEXT);
    SetClock(Clock::UnixMilliseconds() + 6 * MINUTE);
    PlayedBranch::Play(49, "", crop);
    EXPECT_TRUE(IsRipe());
}

TEST_F(DatedScenesHarvest, AClockThatWasSetBackCostsNoMoreThanOneWait)
{
    SetClock(MIDNIGHT + 365 * DAY);
    Play(Crop(FIRST_CROP, "5"));
    Tap(FIRST_CROP);
    // The start now lies a year ahead. Kept as it is, it would hold the crop back for that year,
    // so the wait begins again from the present time.
    SetClock(MIDNIGHT);
    Play(Crop(FIRST_CROP, "5"));
    EXPECT_FALSE(IsRipe());
    SetClock(MIDNIGHT + 6 * MINUTE);
    Frames();
    EXPECT_TRUE(IsRipe());
}

TEST_F(DatedScenesHarvest, ACropWaitsUntilTheClockPassesItsStartAgain)
{
    SetClock(MIDNIGHT);
    Play(Crop(FIRST_CROP, "5"));
    Tap(FIRST_CROP);
    SetClock(MIDNIGHT - 2 * MINUTE);
    Play(Crop(FIRST_CROP, "5"));
    SetClock(MIDNIGHT - SECOND);
    // `Share` is asked without a frame in between, so it has to follow the clock by itself and
    // must not fall below 0.
    EXPECT_EQ(scene->cards[0]->Share(), 0);
    SetClock(MIDNIGHT + MINUTE);
    // One of five minutes since the collection at midnight. Had the visit two minutes before
    // midnight moved the start, it would be 3 of 5, or 0.6.
    EXPECT_NEAR(scene->cards[0]->Share(), 0.2, 0.01);
}

TEST_F(DatedScenesHarvest, TwoCropsCanBeCollectedAtOnce)
{
    Play(Crop(FIRST_CROP, "5", Setting("give_coins", "7")) +
         Crop(SECOND_CROP, "5", Setting("give_coins", "20")));
    Press(FIRST_CROP, 1);
    Press(SECOND_CROP, 2);
    Frames(2);
    EXPECT_EQ(SavedData::coins, 27);
}

TEST_F(DatedScenesHarvest, AKillDuringACollectionKeepsCoinsAndWaitOrNeither)
{
    const std::string crop = Crop(FIRST_CROP, "5", Setting("click_ani", "rotate_clockwise_click", "keyword"));
    // The round without a save comes first. It leaves nothing on the device, so the crop is ripe
    // again for the second.
    for (const bool is_saved : {false, true}) {
        Play(crop);
        Tap(FIRST_CROP);
        ASSERT_EQ(scene->cards[0]->state, Template49PlayCard::STAT_DISAPPEARING);
        if (is_saved)
            SavedData::Save();
        Kill();
        Play(crop);
        EXPECT_EQ(SavedData::coins, is_saved ? 10 : 0);
        // Coins and wait go together: after a save 10 coins and a growing crop, without one no
        // coins and a ripe crop.
        EXPECT_EQ(IsRipe(), !is_saved);
    }
}

TEST_F(DatedScenesHarvest, EveryFrameOfACollectionIsSafeToKill)
{
    const std::string crop = Crop(FIRST_CROP, "5", Setting("click_ani", "rotate_clockwise_click", "keyword"));
    const std::string key = "scene_id_10_item_id_1_key_id_";
    for (const bool saves_always : {false, true}) {
        Forget();
        PlayedBranch::Play(49, "", crop);
        Press(FIRST_CROP);
        Lift(FIRST_CROP);
        // The mark of a collected crop may be under any of the three keys, depending on how far
        // the collection has come.
        ExpectEveryKillToKeepBothOrNeither({key + "0", key + "1", key + "2"}, saves_always,
                                           [&] { return IsLeft(); });
    }
}

TEST_F(DatedScenesHarvest, NoCropIsTakenUnpaidDuringTheFade)
{
    FadeIn(Crop(FIRST_CROP, "5") + Crop(SECOND_CROP, "5"));
    // The first taps fall into the fade, the second ones come after it. A crop may ignore the
    // early tap or pay for it, but both ways lead to 10 coins for each of the two.
    for (int round = 0; round < 2; round++) {
        Tap(FIRST_CROP);
        Tap(SECOND_CROP);
        Wait(1);
    }
    EXPECT_EQ(SavedData::coins, 20);
}

TEST_F(DatedScenesHarvest, ACropTappedJustAsANewLevelPopsUpIsPaid)
{
    app_settings = On("level_up_enabled");
    Play(Crop(FIRST_CROP, "5"));
    // Enough experience for a new level, whose window then interrupts the collection.
    window->gui_coins->AddExperience(100);
    Press(FIRST_CROP);
    ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_LEVEL_UP; }));
    // The crop has been taken by now, so its coins must be on the device already when the kill
    // comes.
    ASSERT_FALSE(IsRipe());
    Kill();
    EXPECT_EQ(SavedData::coins, 10);
}

TEST_F(DatedScenesHarvest, ACropWithoutAWaitRipensAgain)
{
    Play(Crop(FIRST_CROP, "0"));
    Tap(FIRST_CROP);
    EXPECT_TRUE(IsRipe());
}

TEST_F(DatedScenesHarvest, WithoutANextButtonItEndsWhenAllWereCollected)
{
    const std::string leaving = Setting("disappear_ani", "fade_out", "keyword");
    PlayedBranch::Play(49, "",
                       Crop(FIRST_CROP, "5", leaving + Setting("coin_value", "3")) +
                           Crop(SECOND_CROP, "5", leaving));
    Tap(FIRST_CROP);
    // One crop is still ripe, so a second later the scene has not ended.
    EXPECT_EQ(SceneAfter(1), PLAYED);
    Tap(SECOND_CROP);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 6) << "the second pays what the first did";
}

TEST_F(DatedScenesHarvest, WithoutANextButtonNobodyHasToWaitForGrowingCrops)
{
    const std::string crops = Crop(FIRST_CROP, "1") + Crop(SECOND_CROP, "60");
    PlayedBranch::Play(49, "", crops);
    Wait(1);
    // No button to leave while something can be collected, since collecting the last ripe crop
    // ends the wait for the child.
    EXPECT_FALSE(scene->btn_next->IsVisible());
    Tap(FIRST_CROP);
    Tap(SECOND_CROP);
    ASSERT_EQ(SceneAfter(), NEXT);

    SetClock(Clock::UnixMilliseconds() + 2 * MINUTE); // only the first is ripe again
    PlayedBranch::Play(49, "", crops);
    // The second crop needs an hour and cannot be collected on this visit. The button stays hidden
    // until the first is taken and then lets the child go on.
    EXPECT_FALSE(scene->btn_next->IsVisible());
    Tap(FIRST_CROP);
    Wait(1);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

} // namespace Velm::Kivoro
