/*
 * Plays a hair salon with simulated fingers and judges the result mostly by the pixels of the
 * drawn strands. Strands grow from ROOT and tools usually lie on a shelf. Fixed tools work where
 * the finger goes, the last one listed being in hand at the start; movable ones have to be dragged
 * and work at an area near them. Cuts, turns and dyes change the scene's hair_parts, so the
 * helpers read these anew on each call and measure angles and distances from ROOT.
 */
#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceList.h"
#include "framework/Locks/LockController.h"
#include "templates/PlayedBranch.h"
#include "templates/Template52/Template52Play.h"

#include "runtime/display/Bitmap.h"
#include "runtime/sound/SoundWriter.h"

#include <cmath>
#include <span>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;
using Hair = Template52PlayHairPart;

struct Template52Test : PlayedBranch<Template52Play>
{
    static constexpr int LONG = 5, LONG_BLUE = 6; // pictures of 200 x 20
    static constexpr uint32_t BROWN = 0xFFC08040, DYED = 0xFF0000FF;
    static constexpr int COMB = 43, SCISSORS = 44, RAZOR = 45, DRYER = 52, SHAPER = 53, RESET = 54;
    static constexpr Point ROOT = {500, 300};

    Template52Test()
    {
        // Each picture has one flat colour, so a single pixel tells which of them is drawn there.
        AddFile("5.png", Png(200, 20, BROWN));
        AddFile("6.png", Png(200, 20, DYED));
    }

    // Y grows downwards, so 90 degrees points down the screen and larger angles turn clockwise.
    static Point Towards(double degrees, double distance)
    {
        return Point{std::cos(ToRadians(degrees)), std::sin(ToRadians(degrees))} * distance;
    }
    /// A strand that grows from `ROOT` in that direction.
    static std::string Strand(int degrees, bool mirrored = false, const std::string& settings = "")
    {
        // The picture's middle lies 100 from ROOT and area_x marks the root end, 100 left of the
        // middle. A mirrored strand needs another half turn to keep that end on ROOT: for 150
        // degrees the flip puts the end on the right, and the rotation of -30 brings it back to
        // ROOT.
        return Object("gameplay_obj", 42, LONG, ROOT + Towards(degrees, 100) + Point{0.5, 0.5}, settings,
                      Tag("area_x", -100) + Tag("rotation", degrees - (mirrored ? 180 : 0)) +
                          Tag("scale_x", mirrored ? -1 : 1) + Tag("scale_y", 1));
    }
    // Gives each kind its own height: 43 to 45 lie at 200, 270 and 340, and 52 to 54 at 480, 550
    // and 620. For 52, 9 % 7 is 2, which makes 200 + 140 + 140.
    static Point Shelf(int tool) { return {60, 200.0 + (tool - COMB) % 7 * 70 + (tool >= DRYER ? 140 : 0)}; }
    static std::string Tool(int tool, const std::string& settings = "", Point shift = {})
    {
        // The working area sits 20 above the tool, so a tool dragged to y 440 works at 420.
        return Object("tool", tool, RED, Shelf(tool) + shift, settings,
                      Tag("area_x", 0) + Tag("area_y", -20) + Tag("area_scale", "0.4"));
    }
    static std::string Dye(Point shift = {}) { return Tool(SHAPER, Setting("hair_image", "res6"), shift); }
    static std::string Fixed() { return Setting("movable_tools", "0"); }
    static std::string Fades() { return Setting("disappear_ani", "fade_out", "keyword"); }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(52, settings, objects);
    }
    // A frame after each step lets the scene see a path and not a jump; more frames over the same
    // way make a slower stroke.
    void Stroke(Point from, Point to, int frames = 6)
    {
        Hold(from);
        for (int i = 1; i <= frames; i++) {
            Move(from + (to - from) * (double(i) / frames));
            Frames();
        }
        LetGo(to);
    }
    /// Strokes across a strand that points in that direction, at a distance from the root.
    void CutAt(double degrees, double distance, int sense = 1)
    {
        // The stroke is 80 long, about 13 per frame, and crosses the strand at right angles; a
        // sense of -1 runs it the other way.
        const Point middle = ROOT + Towards(degrees, distance), across = Towards(degrees + 90 * sense, 40);
        Stroke(middle - across, middle + across);
    }
    Hair& Only() const
    {
        // ASSERT cannot be used in a function that returns a value, so at() has to stop the test,
        // by throwing, when there is no strand.
        EXPECT_EQ(scene->hair_parts.size(), 1u);
        return *scene->hair_parts.at(0);
    }
    double Direction() const
    {
        // The position is the middle of the strand, so its angle seen from ROOT is the strand's
        // direction. It lies between -180 and 180: a strand at 250 reads as -110.
        const Point from_root = Only().Position() - ROOT;
        return ToDegrees(std::atan2(from_root.y, from_root.x));
    }
    Ref<Picture> Drawn() const
    {
        // Only hair is drawn, onto an empty picture, so a colour of 0 means that there is no hair.
        const auto picture = Make<Picture>(1024, 768);
        for (const auto& strand : scene->hair_parts)
            picture->Draw(*strand, strand->GetMatrix());
        return picture;
    }
    uint32_t ColourAt(double degrees, double distance) const
    {
        const Point at = ROOT + Towards(degrees, distance);
        return Drawn()->Pixel(int(at.x), int(at.y));
    }
};

TEST_F(Template52Test, TheCutFallsWhereTheStrokeWentAndTheRootStays)
{
    for (const auto& [degrees, mirrored, sense] :
         {std::tuple{90, false, 1}, {90, false, -1}, {30, false, 1}, {150, true, 1}, {250, true, -1}}) {
        SCOPED_TRACE(degrees);
        Play(Fixed(), Strand(degrees, mirrored) + Tool(SCISSORS));
        // The second cut falls on a strand that is already shortened, and its place has to be
        // right there too.
        for (const double length : {150, 70}) {
            CutAt(degrees, length, sense);
            EXPECT_EQ(ColourAt(degrees, length - 4), BROWN);
            EXPECT_EQ(ColourAt(degrees, length + 4), 0u);
        }
        EXPECT_EQ(scene->objects.size(), 2u);
        // The reference keeps the pixels alive during the loop; a temporary picture in the loop's
        // header could be gone before the first one is read.
        const Ref<Picture> drawn = Drawn();
        for (const uint32_t pixel : std::span(drawn->Data(), 1024 * 768)) {
            // BROWN has a red of 0xC0, so a pixel over a quarter opaque with less than 0xB8 was
            // mixed with something darker.
            const bool is_dark = pixel >> 24 > 64 && (pixel >> 16 & 0xFF) < 0xB8;
            ASSERT_FALSE(is_dark) << std::hex << pixel;
        }
    }
}

TEST_F(Template52Test, AnotherFingerOnTheHairDoesNotStopACut)
{
    Play(Fixed(), Strand(90) + Tool(SCISSORS));
    const Point cut = ROOT + Towards(90, 100);
    Hold(cut - Point{40, 0}, 1);
    // The strand is 20 wide, so the second finger comes at -5 and goes at 5 while the first is
    // still on the hair.
    for (int x = -35; x <= 40; x += 5) {
        Move(cut + Point{double(x), 0}, 1);
        if (x == -5)
            Press(cut + Point{0, 20}, 2);
        if (x == 5)
            Lift(cut + Point{0, 20}, 2);
        Frames();
    }
    LetGo(cut + Point{40, 0}, 1);
    EXPECT_EQ(ColourAt(90, 96), BROWN);
    EXPECT_EQ(ColourAt(90, 104), 0u);
}

TEST_F(Template52Test, AStrokeMustEnterAndLeaveAndThePieceFallsBeforeItIsRemoved)
{
    Play(Fixed(), Strand(90, false, Fades()) + Tool(SCISSORS));
    // This stroke begins in the middle of the strand and never enters it, so it must not cut.
    Stroke({500, 400}, {600, 400});
    EXPECT_EQ(scene->hair_parts.size(), 1u);
    CutAt(90, 100);
    // The loose piece stays in the list while it fades, hence two parts now and one later. The cut
    // is at y 400, so the middle of the loose piece lies below that.
    ASSERT_EQ(scene->hair_parts.size(), 2u);
    for (const auto& piece : scene->hair_parts)
        EXPECT_EQ(piece->cutted_part, piece->Y() > 400);
    EXPECT_TRUE(Await([&] { return scene->hair_parts.size() == 1; }));
}

TEST_F(Template52Test, MovableScissorsCutAtTheirBladeOnlyWhileHeld)
{
    Play("", Strand(90) + Tool(SCISSORS, On("cut_trail")));
    CutAt(90, 50);
    EXPECT_EQ(ColourAt(90, 190), BROWN);

    Hold(Shelf(SCISSORS));
    // The blade is at 420, 20 above the finger, so the cut falls 120 from the root, between the
    // two points checked below.
    Slide({400, 440});
    Slide({600, 440});
    EXPECT_FALSE(scene->cut_trail->Bounds().IsEmpty());
    LetGo({600, 440});
    EXPECT_TRUE(scene->cut_trail->Bounds().IsEmpty());
    EXPECT_EQ(ColourAt(90, 117), BROWN);
    EXPECT_EQ(ColourAt(90, 123), 0u);
}

TEST_F(Template52Test, TheTipFollowsTheCombAlsoOnMirroredStrandsAndPieces)
{
    for (const int degrees : {20, 70, 160, 250})
        for (const int sense : {1, -1}) {
            const bool mirrored = degrees > 90;
            Play(Fixed(),
                 Strand(degrees, mirrored) + Tool(SCISSORS) + Tool(COMB, Setting("brush_strength", "12")));
            // In this sense the comb is also tried on a cut strand. Otherwise no tap is needed, as
            // the comb is listed last.
            if (sense < 0) {
                Tap(Shelf(SCISSORS));
                CutAt(degrees, 180);
                Tap(Shelf(COMB));
            }
            const double before = Direction();
            CutAt(degrees, 120, sense);
            // The factor makes a turn along with the stroke positive in both senses. Hair 4 from
            // ROOT in the new direction then shows that the root stayed.
            EXPECT_GT((Direction() - before) * sense, 2) << degrees << " " << sense;
            EXPECT_EQ(ColourAt(Direction(), 4), BROWN);
        }
}

TEST_F(Template52Test, TheCombIgnoresSlowStrokesKeepsToItsLimitAndFlips)
{
    Play(Fixed(), Strand(0) + Tool(COMB, Setting("max_rotation", "4") + On("flip_hair")));
    // This is 4 per frame, too slow to comb; the strokes below make about 13.
    Stroke({600, 280}, {600, 320}, 10);
    EXPECT_EQ(Only().Rotation(), 0);
    for (int i = 0; i < 4; i++)
        CutAt(0, 100, -1);
    // A max_rotation of 4 leaves 2 to this side, however many strokes follow. The negative
    // determinant below means that the picture is mirrored.
    EXPECT_NEAR(Only().Rotation(), -2, 0.001);
    EXPECT_LT(Only().image_obj->GetMatrix().Determinant(), 0);
}

TEST_F(Template52Test, TheDryerBlowsEveryKindOfStrandAwayFromTheFinger)
{
    // The root is at the top edge, 30 above the middle, so this block hangs down without any
    // rotation.
    const std::string upright = Object("gameplay_obj", 42, RED, ROOT + Point{0, 30}, "", Tag("area_y", -30));
    for (const std::string& strand : {Strand(40), Strand(140, true), upright})
        for (const bool is_cut : {false, true}) {
            Play(Fixed(), strand + Tool(DRYER) + Tool(SCISSORS));
            if (is_cut) {
                const Point across = Towards(Direction() + 90, 60), middle = ROOT + Towards(Direction(), 50);
                Stroke(middle - across, middle + across);
            }
            Tap(Shelf(DRYER));
            // The finger is at 120 degrees, so the strand must turn to 120 - 180 = -60. Looking at
            // 45 still finds hair on a strand cut at 50.
            Tap(ROOT + Towards(120, 250));
            EXPECT_NEAR(Direction(), -60, 3);
            EXPECT_NE(ColourAt(-60, 4), 0u);
            EXPECT_NE(ColourAt(-60, 45), 0u);
            EXPECT_EQ(ColourAt(120, 6), 0u);
        }
}

TEST_F(Template52Test, TheRazorTakesAStrandOnlyAtItsRoot)
{
    Play("", Strand(90) + Tool(RAZOR));
    Drag(Shelf(RAZOR), ROOT + Point{0, 100});
    EXPECT_EQ(scene->hair_parts.size(), 1u);
    // The next drag starts at the shelf, so the razor needs time to return. Its area then ends 15
    // beside and 15 below the root, not 80 below as before.
    Wait(1);
    Drag(Shelf(RAZOR), ROOT + Point{15, 35});
    EXPECT_TRUE(scene->hair_parts.empty());
}

TEST_F(Template52Test, PiecesCanBeShapedAndResetAndAShaperWithoutPictureChangesNothing)
{
    const Point beside = {100, 0}, on_hair = ROOT + Point{0, 40};
    Play(Fixed(), Strand(90) + Tool(SCISSORS) + Tool(RESET) + Tool(SHAPER) + Dye(beside));
    const auto use = [&](Point tool) {
        Tap(tool);
        Tap(on_hair);
        return ColourAt(90, 40);
    };
    EXPECT_EQ(use(Shelf(SHAPER) + beside), DYED);
    // This shaper has no picture, so the dye from the step before must stay.
    EXPECT_EQ(use(Shelf(SHAPER)), DYED);
    Tap(Shelf(SCISSORS));
    CutAt(90, 100);
    EXPECT_EQ(ColourAt(90, 96), DYED);
    EXPECT_EQ(use(Shelf(RESET)), BROWN);
    EXPECT_EQ(use(Shelf(SHAPER) + beside), DYED);
    // Hair beyond 100 would mean that changing the picture had undone the cut.
    EXPECT_EQ(ColourAt(90, 104), 0u);
}

TEST_F(Template52Test, EachToolSoundsWhileItWorksAndStopsWhenItIsLetGo)
{
    AddFile("7.mp3", EncodeSound(std::vector<float>(44100, 0.1f), SoundKind::WAV));
    for (const auto& [kind, keyword] : {std::pair{SCISSORS, "cut_sound"},
                                        {COMB, "brush_sound"},
                                        {RAZOR, "shave_sound"},
                                        {DRYER, "on_hold"},
                                        {SHAPER, "tool_sound"}}) {
        SCOPED_TRACE(keyword);
        Play("",
             Strand(90) + Tool(kind, Setting(keyword, "res7", "sound_res") + Setting("hair_image", "res6")));
        // The dryer sounds from the moment it is picked up, the others once they work on hair,
        // which is why x 400 is checked first.
        const Ref<PlaySound> sound =
            kind == DRYER ? scene->hairdryer->on_hold : scene->tools.at(0)->sound_action;
        ASSERT_TRUE(sound);
        Hold(Shelf(kind));
        Slide({400, 335});
        EXPECT_EQ(sound->state == VelmSound::STAT_PLAYING, kind == DRYER);
        // The area passes 15 below the root, near enough for the razor, and going on to 600 lets
        // the scissors enter and leave the strand.
        Slide({500, 335});
        Slide({600, 335});
        EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
        if (kind == DRYER)
            Wait(2); // only its sound loops
        EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
        LetGo({600, 335});
        EXPECT_NE(sound->state, VelmSound::STAT_PLAYING);
    }
}

TEST_F(Template52Test, ALockedToolStaysOnTheShelfAndFourKindsShareOneLock)
{
    const std::string locked = On("lock_with_coins") + Setting("price_coins", "5");
    const std::string objects =
        Strand(90) + Tool(SCISSORS, locked) + Tool(RAZOR, locked) + Tool(DRYER, locked, {200, 0});
    const auto is_locked = [](const auto& tool) {
        return tool->lock_controller && tool->lock_controller->IsLocked();
    };
    Play("", objects);
    // The razor's area lands exactly on ROOT, so it is the lock that saves the strand.
    Drag(Shelf(RAZOR), ROOT + Point{0, 20});
    EXPECT_EQ(scene->hair_parts.size(), 1u);

    SavedData::coins = 5;
    // Five coins are just the price. Buying the razor must open the dryer in the next scene too,
    // but not the scissors.
    scene->razor->lock_controller->Purchase();
    Play("", objects);
    EXPECT_TRUE(is_locked(scene->scissors));
    EXPECT_FALSE(is_locked(scene->hairdryer));
    Drag(Shelf(RAZOR), ROOT + Point{0, 20});
    EXPECT_TRUE(scene->hair_parts.empty());
}

TEST_F(Template52Test, AShaperIsNotPickedUpByItsUnseenArea)
{
    Play("", Strand(90) + Object("tool", SHAPER, RED, {200, 400}, "", Tag("area_scale", 3)));
    // This point is 100 beside the shaper, outside its picture, and the enlarged area must not
    // serve as a handle.
    Hold({300, 400});
    EXPECT_TRUE(scene->tools.at(0)->tool_released);
}

TEST_F(Template52Test, NextPaysAndKeepsTheHaircutWhileClearStartsAgain)
{
    Play(Fixed() + Setting("give_coins", "25"),
         Object("smart_obj", 29, GREEN, ROOT) + Strand(90, false, Fades()) + Tool(SCISSORS));
    CutAt(90, 50);
    Tap(scene->btn_clear);
    ASSERT_EQ(SceneAfter(), PLAYED);
    CutAt(90, 100);
    const int coins = SavedData::coins;
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, coins + 25);
    // The green picture reaches 30 above ROOT and the hair 100 below. About 80 would mean that the
    // first cut survived Clear, about 230 that the fading piece was kept as well.
    EXPECT_NEAR(ResourceList::GetResource(GREEN)->new_bitmap_data->Height(), 30 + 100, 3);
}

TEST_F(Template52Test, TheHandPointsAtNextAfterARest)
{
    Play("", Strand(90) + Tool(RAZOR));
    const auto is_shown = [&] { return bool(scene->hint->activeAnimation); };
    EXPECT_FALSE(Await(is_shown, 8));
    Stroke(Shelf(RAZOR), {700, 500});
    // The stroke has to start the wait anew: without that the hand would show here, since 16
    // seconds of rest are enough below.
    EXPECT_FALSE(Await(is_shown, 8));
    EXPECT_TRUE(Await(is_shown, 8));
    EXPECT_EQ(scene->hint->activeObj, scene->btn_next);
}

TEST_F(Template52Test, TheClearButtonStillStartsAgainWhileTheCoinsFly)
{
    Play(Setting("give_coins", "25"), Strand(90) + Tool(RAZOR));
    Tap(scene->btn_next);
    ASSERT_EQ(scene->state, TemplatePlay::STAT_GAME_FINISHED);
    Tap(scene->btn_clear);
    EXPECT_EQ(SceneAfter(), PLAYED);
}

TEST_F(Template52Test, AfterThePhotoOnlyBackAndNextAnswerAndItIsNotCompleted)
{
    LockALink();
    for (const bool goes_back : {true, false}) {
        Play(Fixed() + On("click_to_complete"), Strand(90) + Tool(SCISSORS));
        Tap(scene->photo.btn_take_photo);
        // Neither the scissors nor Clear may work now, so the tip at 190 is still there and the
        // scene still waits.
        CutAt(90, 100);
        Tap(scene->btn_clear);
        EXPECT_EQ(scene->state, TemplatePlay::STAT_WAITING_NEXT);
        EXPECT_EQ(ColourAt(90, 190), BROWN);
        Tap(goes_back ? scene->photo.btn_back : scene->btn_next);
        EXPECT_EQ(SceneAfter(), goes_back ? PLAYED : NEXT);
        EXPECT_FALSE(OpensTheLink());
    }
}

TEST_F(Template52Test, SurvivesRoughPlay)
{
    // Strands of both orientations meet every kind of tool but the reset, so random fingers can
    // comb, blow and dye hair that is already cut.
    Play(Fixed() + On("play_cut_animation"),
         Strand(30) + Strand(200, true) + Tool(COMB, On("flip_hair") + Setting("max_rotation", "20")) +
             Tool(RAZOR) + Tool(DRYER) + Tool(SHAPER) + Dye({100, 0}) + Tool(SCISSORS));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
