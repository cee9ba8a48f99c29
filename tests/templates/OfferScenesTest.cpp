// The scenes that offer something for a video: the promo screen, the kiosk, double coins and the award. The
// hub starts no videos, so these tests play the end of one by hand; the showroom runs real ones.

#include "ads/Ads/AdServices.h"
#include "framework/BranchMap/Template25PlayButton.h"
#include "templates/PlayedBranch.h"
#include "templates/Template3/Template3Play.h"
#include "templates/Template39/Template39Play.h"
#include "templates/Template54/Template54Play.h"
#include "templates/Template58/Template58Play.h"

#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Tests the scenes that trade a video, coins or waiting for something: which buttons they offer,
// when they pay and where they lead. ReachByArrow builds a short branch and enters the tested
// scene with the forward arrow, while the kiosk and award tests use the Play of the base. A
// video's end is imitated by EndVideo, which puts the waiting object into its showing state, sets
// the shared AdServices::ad_completed and runs two frames. Coins, purchases and waits go through
// SavedData, so they carry over from one opening of a scene to the next within a test.
template <class Kind>
struct OfferScene : PlayedBranch<Kind>
{
    using Base = PlayedBranch<Kind>;

    /// The sequence passes over promo and double-coins scenes, but the forward arrow leads to them.
    void ReachByArrow(
        int kind, const std::string& settings, const std::string& more = "",
        const std::function<void()>& before = [] {})
    {
        this->app_settings = Base::On("navigation_arrows_enabled");
        this->Open(
            Base::Scene(Base::START, Base::FIRST, Base::OTHER) +
            Base::Scene(Base::ABOUT, Base::OTHER, Base::PLAYED) +
            Base::Scene(kind, Base::PLAYED, Base::NEXT, settings, "", Base::Resources(this->files) + more) +
            Base::Scene(Base::ABOUT, Base::NEXT, Base::OTHER));
        // Runs when the application is open but the tested scene is not, so what it stores is
        // there when that scene starts.
        before();
        this->Tap(this->window->controls.btn_nav_forward);
        ASSERT_EQ(this->SceneAfter(), Base::PLAYED);
    }
    /// `state` belongs to whatever waits for the video.
    void EndVideo(int& state, int showing, bool is_watched)
    {
        state = showing;
        AdServices::ad_completed = is_watched;
        this->Frames(2);
        EXPECT_FALSE(AdServices::ad_completed);
    }

    Kept<bool> ad_completed{AdServices::ad_completed};
};

struct OfferScenesPromo : OfferScene<Template3Play>
{
    // Both keys end in the details of purchase 4, the purchase_id that Play gives to the scene.
    static constexpr const char* WAIT_KEY = "branch_4_last_play_time";
    static constexpr const char* VIDEOS_KEY = "branch_4_video_ads_left";

    static std::string Videos(int count)
    {
        return On("unlock_with_ads") + Setting("price_ads", std::to_string(count));
    }
    static std::string Coins() { return On("unlock_with_coins") + Setting("price_coins", "50"); }
    // The time is short enough for the wait to end within a test.
    static std::string Timed() { return On("lock_with_time") + Setting("unlock_time", "0.1"); }

    // Hides the Play of the base, so promo tests always come in by the arrow. With is_waiting the
    // last play is stored as now, in seconds, and a timed scene starts locked; without it such a
    // scene opens by itself.
    void Play(const std::string& terms, bool is_waiting = true)
    {
        ReachByArrow(PROMO, terms, Tag("purchase_id", 4), [&] {
            IAPList::Init(app);
            if (is_waiting)
                SavedData::Set(WAIT_KEY, Clock::UnixMilliseconds() / 1000);
        });
        Wait(0.6); // the buttons come in
    }
    Ref<Template3BtnBuy> Button(size_t index = 0) const
    {
        return scene->buy_buttons->active_buttons.at(index);
    }
    // Ends the video for the first button, so at least one must be active. The name of the base is
    // needed because this method hides the longer one.
    void EndVideo(bool is_watched)
    {
        OfferScene::EndVideo(Button()->state, Button()->STAT_PURCHASING, is_watched);
    }
};

using OfferScenesKiosk = OfferScene<Template39Play>;
using OfferScenesDoubleCoins = OfferScene<Template54Play>;
using OfferScenesAward = OfferScene<Template58Play>;

} // namespace

TEST_F(OfferScenesPromo, TheTermsChooseTheButtonsAndTheirOrder)
{
    // A single offer gets the big button and several get middle-sized ones. The number of videos
    // changes the order: one video comes after the coins, two come before them. Coins without a
    // price, as in the last case, give no button.
    const std::pair<std::string, std::string> cases[] = {
        {Videos(1), "ads_once_big "},
        {Videos(2) + Coins(), "ads_mid coins_mid "},
        {Videos(1) + Coins(), "coins_mid ads_once_mid "},
        {Videos(1) + Coins() + On("lock_after_playing"), "ads_once_mid coins_consumable_mid "},
        {Videos(1) + Coins() + Timed(), "time_mid coins_time_mid "},
        {Videos(3) + Coins() + Timed(), "coins_time_mid ads_multiple_time_mid "},
        {On("unlock_with_coins"), ""}};
    for (const auto& [terms, expected] : cases) {
        Play(terms);
        std::string names;
        double bottom = 0;
        for (const auto& button : scene->buy_buttons->active_buttons) {
            // Cuts the common start of the names, so that one string shows both the choice and the
            // order.
            names += button->name.substr(std::string("btn_unlock_with_").size()) + " ";
            // Each button has to begin below the end of the one before, so they can not overlap.
            EXPECT_GT(button->Y(), bottom);
            bottom = button->Y() + button->Height();
        }
        EXPECT_EQ(names, expected);
        EXPECT_LT(bottom, 197.1);
        EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    }
}

TEST_F(OfferScenesPromo, CoinsOpenItOnceAndOnlyWhenThereAreEnough)
{
    Play(Coins());
    // One coin too few: the button must refuse and the purchase must still be possible afterwards.
    SavedData::coins = 49;
    Tap(Button());
    EXPECT_EQ(Button()->CurrentLabel(), "cant_buy");
    window->gui_coins->ResetCoinPopUp();
    SavedData::coins = 50;
    Tap(Button());
    EXPECT_EQ(SceneAfter(), NEXT);
    Restart();
    EXPECT_EQ(SavedData::coins, 0);
    // Without a time lock the purchase is stored under this key and prod_4 stays empty; the timed
    // purchase in the next test is stored under prod_4.
    EXPECT_EQ(SavedData::GetInt("74"), 1);
    EXPECT_TRUE(SavedData::Get("prod_4").IsNone());
}

TEST_F(OfferScenesPromo, CoinsThatCutTheWaitShortAreSavedWithThePurchase)
{
    Play(Coins() + Timed());
    SavedData::coins = 120;
    Tap(Button());
    // 120 coins would be enough for two purchases, but the second tap must not pay: 120 - 50 = 70.
    Tap(Button());
    Restart();
    EXPECT_EQ(SavedData::coins, 70);
    EXPECT_EQ(SavedData::GetInt("prod_4"), 1);
}

TEST_F(OfferScenesPromo, OnlyWatchedVideosCount)
{
    for (const bool locks_again : {false, true}) {
        SavedData::Set("prod_4", "0");
        // More videos than the price asks for. The stored 9 is cut to 2, the unwatched video
        // changes nothing and the first watched one leaves 1.
        SavedData::Set(VIDEOS_KEY, "9");
        Play(Videos(2) + (locks_again ? On("lock_after_playing") : ""));
        Tap(Button()); // no video starts
        EndVideo(false);
        EndVideo(true);
        EXPECT_EQ(SavedData::GetInt(VIDEOS_KEY), 1);
        EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
        EndVideo(true);
        EXPECT_EQ(SceneAfter(), NEXT);
        EXPECT_EQ(SavedData::GetInt("prod_4"), locks_again ? 0 : 1);
        // A scene that locks again starts over with its full price of 2 videos; one bought for
        // good has none left.
        EXPECT_EQ(SavedData::GetInt(VIDEOS_KEY), locks_again ? 2 : 0);
    }
}

TEST_F(OfferScenesPromo, OpensByItselfWhenTheWaitIsOver)
{
    // No last play is stored, so there is nothing to wait for and the scene goes on without a
    // touch.
    Play(Videos(1) + Timed(), false);
    EXPECT_EQ(SceneAfter(2), NEXT);
    EXPECT_TRUE(SavedData::Get(WAIT_KEY).IsNone());

    Play(Videos(3) + Timed() + On("lock_after_playing"));
    // This time the wait has just begun: the scene must still be there at first and go on only
    // later.
    EXPECT_EQ(SceneAfter(3), PLAYED);
    EXPECT_EQ(SceneAfter(6), NEXT);
    EXPECT_EQ(SavedData::GetInt(WAIT_KEY), -1);
}

TEST_F(OfferScenesPromo, LeadsOnceToTheSceneOfALinkThatBorrowedIt)
{
    // The first visit uses the override up, so the second one leads to the scene's own next scene
    // again.
    Template25PlayButton::override_next_scene = OTHER;
    Play(Coins() + Timed(), false);
    EXPECT_EQ(SceneAfter(), OTHER);
    Play(Coins() + Timed(), false);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(OfferScenesPromo, IsPlayedWhenARandomMapPicksIt)
{
    // The random map has a single link, so its pick is certain. The promo has no wait stored and
    // therefore goes straight on to NEXT.
    Open(Scene(START, FIRST, OTHER) + Scene(ABOUT, OTHER, 20) +
         Scene(MAP, 20, 0, On("random_branch"), Link(PLAYED)) +
         Scene(PROMO, PLAYED, NEXT, Videos(1) + Timed()) + Scene(ABOUT, NEXT, OTHER));
    Tap(window->game->Child("btn_back"));
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(OfferScenesKiosk, CheersOnlyForAWatchedVideoAndTheMusicGoesOnEitherWay)
{
    AddFile("5.mp3", EncodeSound(std::vector<float>(44100, 0.1f), SoundKind::WAV));
    Play(39, Setting("sound_track", "res5", "sound_res"), "");
    const Ref<VelmSound> music = window->soundtracksList->soundtrackList.at(0);
    Tap(scene->btn_play); // no video starts
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    EXPECT_EQ(music->state, VelmSound::STAT_PLAYING);

    // Gives the cheer a sound that can be heard playing, borrowed from the music.
    scene->collectSound->Init(music->sound);
    Wait(3.1);
    // The unwatched video comes first, because a cheer from a watched one could still be playing
    // in the second pass.
    for (const bool is_watched : {false, true}) {
        // Stands for the silence during a video; the scene has to start the music again itself.
        window->soundtracksList->Pause();
        EndVideo(scene->state, Template39Play::STAT_SHOWING_AD, is_watched);
        EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
        EXPECT_EQ(music->state, VelmSound::STAT_PLAYING);
        EXPECT_EQ(scene->collectSound->state == VelmSound::STAT_PLAYING, is_watched);
    }
    ExpectToSurviveRandomFingers(5);
}

TEST_F(OfferScenesDoubleCoins, CountsWhatWasEarnedAndPaysItAgainForAVideo)
{
    for (const bool leaves_early : {false, true}) {
        SavedData::coins = 0;
        ReachByArrow(DOUBLE_COINS, "", Tag("reward_img_id", "res4"), [&] {
            // Recording has to start before the coins are added, as the scene counts only what was
            // earned since then.
            window->gui_coins->StartRecordingCoins();
            window->gui_coins->AddCoins(100);
        });
        // Keeps the scene alive, since scene may point to another one by the time its text is
        // read.
        const Ref<Template54Play> doubling = scene;
        EXPECT_NEAR(scene->reward_image.img->First()->Width(), 336.25, 1);
        ASSERT_TRUE(Await([&] { return scene->state == Template54Play::STAT_WAITING_INPUT; }));
        EXPECT_EQ(scene->earned_coins_amount->Text(), "100");
        EndVideo(scene->state, Template54Play::STAT_SHOWING_VIDEO_AD, false);
        EXPECT_EQ(scene->state, Template54Play::STAT_WAITING_INPUT);
        EndVideo(scene->state, Template54Play::STAT_SHOWING_VIDEO_AD, true);
        // The second 100 is not stored at once. It comes while the scene ends, and leaving early
        // must not lose it.
        EXPECT_EQ(SavedData::coins, 100);
        if (leaves_early)
            Leave();
        else
            EXPECT_EQ(SceneAfter(), NEXT);
        EXPECT_EQ(doubling->earned_coins_amount->Text(), "200");
        EXPECT_EQ(SavedData::coins, 200);
    }
}

TEST_F(OfferScenesDoubleCoins, TheNextButtonEndsItDuringTheCount)
{
    // Nothing was recorded, so ending the count early must not pay anything.
    ReachByArrow(DOUBLE_COINS, "");
    EXPECT_EQ(scene->state, Template54Play::STAT_COUNTING_COINS);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(OfferScenesAward, PaysOnceAfterItsPauseOrWhenItIsCutShort)
{
    const std::string award = Setting("award_timeout", "2") + Setting("give_coins", "30");
    Play(58, award, "");
    // The award is not paid on entry but when the pause ends.
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 30);

    // The link leaves before the pause is over, and the award is still paid once: 30 from before
    // and 30 now.
    Play(58, award, Object("image", 0, RED, {300, 300}, Setting("scene_link", To(OTHER))));
    Tap(Point{300, 300});
    EXPECT_EQ(SceneAfter(), OTHER);
    EXPECT_EQ(SavedData::coins, 60);
}

TEST_F(OfferScenesAward, TheLastDoubleButtonIsOfferedAndTheNextButtonEndsIt)
{
    Play(58, On("next_button"),
         Object("gameplay_obj", 2, RED, {300, 300}) + Object("gameplay_obj", 2, BLUE, {500, 300}));
    ASSERT_TRUE(Await([&] { return bool(scene->btn_double_coins); }));
    // The last object is taken out of the list to become the double button, so one of the two
    // remains.
    EXPECT_EQ(scene->objects.size(), 1u);
    EXPECT_EQ(scene->btn_double_coins->X(), 500);
    Tap(scene->btn_double_coins); // no video starts
    EndVideo(scene->state, TemplatePlay::STAT_SHOWING_VIDEO_AD, false);
    // The award itself is already paid and an unwatched video adds nothing; the watched one below
    // pays the same 10 again.
    EXPECT_EQ(SavedData::coins, 10);
    EndVideo(scene->state, TemplatePlay::STAT_SHOWING_VIDEO_AD, true);
    // With next_button on, the scene waits for the button instead of ending by itself.
    EXPECT_EQ(SceneAfter(2), PLAYED);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 20);
}

TEST_F(OfferScenesAward, SurvivesRoughPlay)
{
    // The short pause lets the award fall due while the random touches are still going on.
    Play(58, Setting("award_timeout", "0.2") + Setting("give_coins", "5"),
         Object("gameplay_obj", 2, RED, {300, 300}));
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
}

} // namespace Velm::Kivoro
