/*
 * Plays a drawing scene in which brush stamps colour a layer, and checks the strokes, the sources
 * of the colour and the way the scene ends. Pots, tools and a scrolling list of swatches all set
 * the brush colour of the one scene, so much of the file settles which of them wins. Page gives
 * the pixels of the first layer; its corner is at (400, 200), so MIDDLE is pixel (100, 100). The
 * tests compare exact colours and rectangles, which depend on a full brush radius of 50 and on the
 * order of the taps.
 */
#include "core/Math/XorRandom.h"
#include "framework/Locks/LockController.h"
#include "templates/PaintedBranch.h"
#include "templates/Template44/Template44Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template44Test : PaintedBranch<Template44Play>
{
    static constexpr int HALF = 9; // a white sheet whose right half is transparent
    static constexpr Point RED_POT = {300, 600}, MAGIC_POT = {400, 600}, CRAYON = {600, 600};

    Template44Test()
    {
        const auto half = Make<Picture>(200, 200);
        half->Fill({0, 0, 100, 200}, WHITE_PIXEL);
        AddFile("9.png", half->EncodePng());
    }
    void Play(const std::string& settings, const std::string& objects, const std::string& more = "")
    {
        PlayedBranch::Play(44, settings, objects, more);
    }
    static std::string Sheet(const std::string& settings = "")
    {
        return Layer(WHITE_SHEET, On("hardEdges") + settings);
    }
    static std::string Pots()
    {
        // The second pot has the blue picture, but its magic setting makes the colour change while
        // painting.
        return Object("palette", 24, RED, RED_POT) + Object("palette", 24, BLUE, MAGIC_POT, On("magic"));
    }
    static std::string Color(const std::string& text) { return Setting("color", text, "color"); }
    static std::string List(int width, int height, int type = 0, const std::string& locked = "")
    {
        return Tag("color_container", Tag("container_pos_x", 20) + Tag("container_pos_y", 200) +
                                          Tag("container_width", width) + Tag("container_height", height) +
                                          Tag("container_scroll_type", type) + Tag("locked_colors", locked));
    }
    static std::string WithSlider()
    {
        // With this indicator a slider sets the brush size, and tools no longer do.
        return Setting("color_indicator_type", Template44Play::INDICATOR_INTERACTIVE);
    }

    Picture& Page() const { return *scene->layers[0]->layer_bitdata; }
    uint32_t PaintAtMiddle()
    {
        Tap(MIDDLE);
        return Page().Pixel(100, 100);
    }
};

TEST_F(Template44Test, AFingerThatLeavesAPotInItsFirstFrameTakesItsColour)
{
    Play("", Sheet() + Pots());
    // The finger is down and moves away before a frame has passed. The pot must still notice the
    // press, or quick children would get no colour.
    Press(RED_POT);
    Move(MIDDLE);
    Frames();
    EXPECT_EQ(scene->currentBrushColor, RED_PIXEL & 0xFFFFFF);
}

// The layer

TEST_F(Template44Test, AStrokeStartsInItsSecondFrameAndStaysInsideThePicture)
{
    Play("", Layer(HALF, Hum("erase_sound")) + Pots());
    // Column 100 is the first of the transparent half. It has an alpha of 1 out of 255, and
    // painting below must not raise it.
    EXPECT_EQ(PaintAtMiddle() >> 24, 1u);
    EXPECT_EQ(Page().Pixel(90, 100), WHITE_PIXEL) << "no colour is chosen yet";
    Tap(RED_POT);
    Press({460, 300});
    Frames();
    // The stroke is held back for a frame. Once it begins, a resting finger adds one stamp and no
    // more, however many frames pass.
    EXPECT_EQ(Page().Pixel(60, 100), WHITE_PIXEL);
    Frames(5);
    // One stamp covers a fifth: green and blue go from 255 to 204, which is 0xCC.
    EXPECT_EQ(Page().Pixel(60, 100), 0xFFFFCCCCu) << "one soft stamp";

    Page().changed = {};
    Slide({497, 300});
    // The finger goes 37 units from column 60, which gives stamps at 64, 68 and so on up to 96.
    // Each reaches 51 to every side, so the changed columns are 13 to 146 and the rows 49 to 150.
    EXPECT_EQ(Page().changed, (Rect{13, 49, 134, 102})) << "nine stamps, 4 apart";
    EXPECT_EQ(Page().Pixel(120, 100) >> 24, 1u);
    EXPECT_TRUE(IsHumming(*scene->layers[0]));
    Page().changed = {};
    Wait(0.2);
    EXPECT_TRUE(Page().changed.IsEmpty());

    // The second finger touches and lifts far from the page while the first one stays down. The
    // first then goes on to pixel (20, 20), whose stamp reaches the corner that is checked.
    Hold({900, 60}, 2);
    LetGo({900, 60}, 2);
    Slide({420, 220});
    EXPECT_NE(Page().Pixel(10, 10), WHITE_PIXEL) << "a tap elsewhere doesn't end the stroke";
    EXPECT_TRUE(IsHumming(*scene->layers[0]));
}

TEST_F(Template44Test, TheBrushIsRoundOnAStretchedAndMirroredLayerAlsoForAMirroredTool)
{
    // The tool gives a radius of 40, 0.8 of the full 50. The layer is stretched to twice its
    // width, so the mark has to be 40 wide and 80 high in pixels to look round on the stage. The
    // negative scales must not turn the size negative.
    Play("", Layer(WHITE_SHEET, On("hardEdges"), MIDDLE,
                   Tag("scale_x", -2) + Tag("scale_y", 1) + Tag("rotation", 90)) +
                 Tool(CRAYON, 0.8, Color("0"), Tag("scale_x", -1) + Tag("scale_y", 1)));
    Tap(CRAYON);
    EXPECT_EQ(PaintAtMiddle(), 0xFF000000u) << "black as the first colour";
    EXPECT_EQ(Page().Find(0x808080, 0), (Rect{80, 60, 40, 80}));
}

TEST_F(Template44Test, AFilmIsTranslucentAndTheClearButtonTakesItOff)
{
    Play("", Sheet(On("solidOpacity")) + Pots());
    Tap(RED_POT);
    // The alpha 0x99 is 60 percent of 255. It belongs to the film as a whole, so painted and
    // unpainted pixels share it and the paint itself stays pure red.
    EXPECT_EQ(PaintAtMiddle(), 0x99FF0000u);
    EXPECT_EQ(Page().Pixel(0, 0), 0x99FFFFFFu);
    Tap(scene->btn_clear);
    // This looks for pixels that are not white and finds none. The next line shows that clearing
    // leaves the chosen colour alone.
    EXPECT_EQ(Page().Find(0xFFFFFF, 0xFFFFFF, false), Rect{});
    EXPECT_EQ(PaintAtMiddle(), 0x99FF0000u);
}

TEST(Template44MagicColor, DriftsSmoothlyBetweenRedGreenAndBlue)
{
    // A fixed seed makes the random walk repeat itself, so a failure can be reproduced.
    XorRandom::SetSeed(5);
    MagicColor magic;
    std::set<uint32_t> seen;
    uint32_t rgb = MagicColor::Any();
    for (int stamp = 0; stamp < 20000; stamp++) {
        const uint32_t next = magic.After(rgb);
        for (const int bit : {0, 8, 16}) {
            // A channel that ran over its byte would show here as a large jump. At these steps it
            // takes at least 51 stamps to rise from 0 to 255 and 255 to fall back, so the many
            // stamps are needed to see all three pure colours.
            const int change = int(next >> bit & 255) - int(rgb >> bit & 255);
            ASSERT_TRUE(change == 0 || change == 5 || change == -1) << change;
        }
        seen.insert(rgb = next);
    }
    for (const uint32_t colour : {0xFF0000, 0x00FF00, 0x0000FF})
        EXPECT_TRUE(seen.contains(colour));
}

// Where the colour comes from

TEST_F(Template44Test, APaletteGoesBeforeAToolAndTheListCancelsBoth)
{
    Play(On("color_scroll_list"), Sheet() + Pots() + Tool(CRAYON, 0.4, Color("0x00FF00")), List(130, 450));
    // The list has picked a colour by itself before anything is tapped.
    EXPECT_EQ(PaintAtMiddle(), 0xFF000000 | scene->color_scroll->picked_color);
    Tap(RED_POT);
    Tap(CRAYON);
    // The pot keeps its red against the green of the crayon, which still changes the size to 0.4
    // of 50.
    EXPECT_EQ(PaintAtMiddle(), RED_PIXEL);
    EXPECT_EQ(scene->currentBrushSize, 20);

    Tap(MAGIC_POT);
    Tap(CRAYON);
    EXPECT_TRUE(scene->layers[0]->magicColor && scene->btn_magic->IsVisible());
    Tap(scene->color_scroll->color_shapes[2]);
    EXPECT_FALSE(scene->btn_magic->IsVisible());
    // The crayon comes after the swatch here, and its green must not replace the colour from the
    // list. The swatch keeps its mark too.
    Tap(CRAYON);
    EXPECT_EQ(PaintAtMiddle(), 0xFFFA02B0u);
    EXPECT_TRUE(scene->color_scroll->color_shapes[2]->active_selection);
}

TEST_F(Template44Test, PickingTheSameColourAgainEndsTheMagic)
{
    for (const std::string& indicator : {std::string(), WithSlider()}) {
        Play(On("color_scroll_list") + indicator, Sheet() + Pots(), List(130, 450));
        Tap(scene->color_scroll->color_shapes[2]);
        const uint32_t colour = PaintAtMiddle();
        Tap(MAGIC_POT);
        ASSERT_TRUE(scene->layers[0]->magicColor) << indicator;
        // The swatch already counts as picked, so a list that ignored a second pick would leave
        // the magic running. Both indicators are tried.
        Tap(scene->color_scroll->color_shapes[2]);
        EXPECT_FALSE(scene->layers[0]->magicColor) << indicator;
        EXPECT_EQ(PaintAtMiddle(), colour) << indicator;
    }
}

TEST_F(Template44Test, AHeldToolPaintsAtItsTipAndALockedOneOnlyOnceItIsBought)
{
    const std::string locked = Color("16711680") + On("lock_with_coins") + Setting("price_coins", "5");
    Play("", Sheet() + Tool(CRAYON, 0.2, Color("0x0000FF"), Tag("area_y", -80)) + Tool(RED_POT, 0.2, locked));
    Hold(CRAYON);
    Slide({600, 330});
    Slide({500, 330});
    // The finger is at height 330, pixel row 130, but the tip is 80 above it, in row 50. Only the
    // tip paints.
    EXPECT_EQ(Page().Pixel(100, 50), BLUE_PIXEL);
    EXPECT_EQ(Page().Pixel(100, 130), WHITE_PIXEL);
    LetGo({500, 330});

    Tap(RED_POT);
    // The locked tool has been tapped, yet the blue of the crayon stays. Unlocking it below takes
    // its red without another tap.
    EXPECT_EQ(scene->currentBrushColor, 0x0000FFu);
    scene->tools[1]->lock_controller->Unlock();
    EXPECT_TRUE(Await([&] { return scene->currentBrushColor == 0xFF0000; }));
}

TEST_F(Template44Test, WhileAThumbRestsOnAToolTheOtherHandPaints)
{
    Play("", Sheet() + Tool(CRAYON, 0.2, Color("0x0000FF"), Tag("area_y", -80)));
    Hold(CRAYON, 1);
    Hold({450, 300}, 2);
    Slide({550, 300}, 2);
    EXPECT_EQ(Page().Pixel(100, 100), BLUE_PIXEL);
}

TEST_F(Template44Test, TheListIsLaidOutInLines)
{
    // Swatches are 115 apart along a line, so the tenth in a single column stands at 9 x 115 =
    // 1035. Thirty in two columns put the last one at 14 x 115 = 1610. With a scroll type of 1 the
    // lines are rows, and swatch 6 is the second of the second row. With the frame picture the
    // distance is 215.
    const struct
    {
        std::string settings, list;
        size_t swatch;
        Point place;
    } cases[] = {
        {"", List(150, 450), 9, {0, 1035}},
        {"", List(350, 450), 4, {115, 0}}, // 4, 3 and 3
        {"", List(350, 450), 7, {230, 0}},
        {"", List(450, 300, 1), 6, {115, 130}},
        {Setting("color_count", "template_44_setting_color_count_30"), List(250, 450), 29, {115, 1610}},
        {Setting("color_frame", "res6"), List(450, 450), 6, {215, 215}}};
    for (const auto& c : cases) {
        Play(On("color_scroll_list") + c.settings, Sheet(), c.list);
        EXPECT_EQ(scene->color_scroll->color_shapes.at(c.swatch)->Position(), c.place) << c.list;
    }
}

TEST_F(Template44Test, TheListPicksOnlyWhatIsSeenUnlockedAndTapped)
{
    std::string locked;
    for (const int colour : {0xFFD504, 0xFA02B0, 0xB326FF, 0x2577FF, 0x04DFFF, 0x00BF83, 0x98E302, 0xB36A26})
        locked += Tag("color", colour);
    Play(On("color_scroll_list") + On("scroll_buttons"), Sheet(), List(130, 300, 0, locked));
    const auto list = scene->color_scroll;
    // Eight of the ten colours are locked, so the list's own pick has to be one of the two open
    // ones.
    EXPECT_TRUE(list->picked_color == 0xFF032C || list->picked_color == 0);
    Tap(list->color_shapes[1]);
    Tap(list->color_shapes[0]);
    // The list is 300 high, and the last swatch lies at 1035, far below what is seen. The swatch
    // tapped before it is locked, so the colour of the first tap remains.
    Tap(list->color_shapes[9]);
    EXPECT_EQ(scene->currentBrushColor, 0xFF032Cu);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);

    const Point arrow = scene->arrows.btn_scroll_down->BoundsIn(nullptr).Centre();
    EXPECT_EQ(arrow, (Point{85, 536}));
    Hold(arrow);
    Wait(1.5);
    LetGo(arrow);
    // Six units of movement are too much for a tap, so nothing is picked. The tap at the same
    // place then takes the last swatch, which the arrow has brought into view.
    Drag({85, 435}, {91, 435});
    EXPECT_EQ(scene->currentBrushColor, 0xFF032Cu);
    Tap(Point{85, 435});
    EXPECT_EQ(PaintAtMiddle(), 0xFF000000u);
}

TEST_F(Template44Test, AWatchedVideoUnlocksAColour)
{
    Play(On("color_scroll_list"), Sheet(), List(130, 300, 0, Tag("color", 0xFFD504)));
    const auto swatch = scene->color_scroll->color_shapes[0];
    Config::editor_mode = true; // in which every video counts as watched
    Tap(swatch);
    EXPECT_FALSE(swatch->locked);
    // The key is the colour written in decimal: 0xFFD504 is 16766212.
    EXPECT_EQ(SavedData::Get("16766212").ToText(), "0") << "videos left";
    Tap(swatch);
    EXPECT_EQ(PaintAtMiddle(), 0xFFFFD504u);
}

TEST_F(Template44Test, TheSliderSetsTheSizeAndToolsDoNot)
{
    Play(On("color_scroll_list") + WithSlider(),
         Sheet() + Tool(CRAYON, 2) + Object("color_slider", 0, 0, {300, 700}), List(130, 300));
    EXPECT_FALSE(scene->color_shape->IsVisible());
    // The first two drags go far beyond the ends of the slider and stop at the radii 50 and 12.5.
    // The third ends between them. The crayon is tapped each time because its size of 2 would
    // otherwise set a radius of 100.
    for (const auto& [knob, to, radius] :
         {std::tuple(400., 900., 50.), {500, 100, 12.5}, {310, 410, 28.125}}) {
        Drag({knob, 700}, {to, 700});
        Tap(CRAYON);
        EXPECT_EQ(scene->currentBrushSize, radius);
    }
}

// The end

TEST_F(Template44Test, NextPaysOnceAndCountsAsCompletedButNotAfterAPhoto)
{
    LockALink();
    Play(On("click_to_complete"), Sheet(Coins(5)) + Sheet() + Pots());
    Tap(scene->photo.btn_take_photo);
    Tap(scene->photo.btn_back);
    EXPECT_EQ(SceneAfter(), PLAYED);
    Tap(scene->photo.btn_take_photo);
    // Next is tapped while the photo is shown. The scene goes on, but it neither pays nor counts
    // as completed.
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_FALSE(OpensTheLink());
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_FALSE(Photos().empty());

    // Two layers are on the stage, and the coins come once.
    Play("", Sheet(Coins(5)) + Sheet());
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_TRUE(OpensTheLink());
    EXPECT_EQ(SavedData::coins, 5);
}

TEST_F(Template44Test, SurvivesRoughPlay)
{
    Play(On("color_scroll_list") + On("scroll_buttons") + On("click_to_complete") +
             Setting("color_frame", "res1"),
         Layer(HALF, On("solidOpacity") + Setting("brushOpacity", "50"), MIDDLE, Tag("scale_x", 1)) + Pots() +
             Tool(CRAYON, 1, On("magic"), Tag("scale_x", 1)),
         List(300, 130, 1, Tag("color", 0)));
    ExpectToSurviveRandomFingers(20);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
