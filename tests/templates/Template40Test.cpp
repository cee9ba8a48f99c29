/*
 * Plays scenes of template 40, where fingers or tools paint layers, and checks the painted pixels,
 * the rewards and the way each scene ends. The fixture builds layers, tools and parts as markup
 * and ties a tool to its layer by equal relation numbers. The tests cover three set-ups: separate
 * layers that complete one by one, free painting that ends with the next button, on one canvas or
 * on stacked copies, and a scrolling tool bar. Painting is mostly checked through Shown, which
 * draws the visible objects at one point, or through the pixels of a single layer.
 */
#include "templates/PaintedBranch.h"
#include "templates/Template40/Template40Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;
using Bar = Template40PlayToolScrollView;

struct Template40Test : PaintedBranch<Template40Play>
{
    static constexpr Point FIRST_TOOL = {200, 250}, SECOND_TOOL = {200, 350};

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(40, settings, objects);
    }
    // A layer names the tool it belongs to with this, and a tool names its layer with Paints;
    // RedAndBlue pairs 1 with 1 and 2 with 2.
    static std::string For(int relation) { return Setting("tool_relation", std::to_string(relation)); }
    static std::string Paints(int relation) { return Setting("layer_relation", std::to_string(relation)); }
    // Layers no longer complete by themselves here, so the next button is the way out of the
    // scene.
    static std::string Free() { return Setting("auto_complete_layers", "0") + On("next_button"); }
    // The text in tools is added to both tools, which lets a test change them alike.
    static std::string RedAndBlue(double area_scale = 0.6, const std::string& tools = "")
    {
        return Layer(RED_SHEET, For(1)) + Layer(BLUE_SHEET, For(2)) +
               Tool(FIRST_TOOL, area_scale, Paints(1) + tools) +
               Tool(SECOND_TOOL, area_scale, Paints(2) + tools);
    }
    /// Twelve tools, 100 apart in a column that begins at the band's start.
    void PlayWithBar(const std::string& settings = "")
    {
        std::string objects = Layer(RED_SHEET);
        // The centres run from 177 to 1277, far past the visible part of the bar, so there is
        // plenty to scroll.
        for (int i = 0; i < 12; i++)
            objects += Tool({300, 177.0 + 100 * i}, 0.6);
        Play(Free() + settings + Setting("scrollable_tools", Bar::SETTING_TOOL_SCROLL_VERTICAL), objects);
        Wait(0.5);
    }

    /// Returns what the objects show there, tools aside.
    uint32_t Shown(Point at) const
    {
        // Shifting each object by the negative point brings that point onto the only pixel.
        // Objects are drawn in list order, so later ones cover earlier ones. Tools are skipped
        // because a held one would hide the paint beneath it. A result of 0 means that nothing is
        // there.
        const auto pixel = Make<Picture>(1, 1);
        for (const auto& object : scene->objects)
            if (object->IsVisible() && object->type != "tool" && object->type != "tool_part")
                pixel->Draw(*object, Matrix(object->GetMatrix()).Translate(-at.x, -at.y));
        return pixel->Pixel(0, 0);
    }
    // Goes to the start along the tool's own column first and then sideways, so the way there is
    // known and does not cut slantwise across the sheet.
    void Stroke(Point tool, Point from, Point to)
    {
        Hold(tool);
        Slide({tool.x, from.y});
        Slide(from);
        Slide(to);
        LetGo(to);
        Wait(1.2); // it slides home
    }
};

// Separate layers

TEST_F(Template40Test, TheNewestFingerStampsEvery17Units)
{
    Play("", Layer(RED_SHEET, "", MIDDLE, Tag("scale_x", -2) + Tag("scale_y", 1) + Tag("rotation", 90)));
    // The drawn data is as large as the layer appears: a side of 200 stretched by -2 becomes 400,
    // and the quarter turn makes that the height.
    EXPECT_EQ(scene->layers[0]->drawn_data->Bounds(), (Rect{0, 0, 200, 400}));
    Hold({500, 160});
    Slide({500, 200});
    // Starting at 160 with steps of 17, the stamps fall at 177 and 194; the next, at 211, is past
    // the finger at 200. The edge is therefore measured from 194: solid at 45, half clear at 48,
    // empty at 51.
    EXPECT_EQ(Shown({500, 194 + 45}), RED_PIXEL);
    EXPECT_NEAR(Shown({500, 194 + 48}) >> 24, 145, 2) << "in the soft edge";
    EXPECT_EQ(Shown({500, 194 + 51}), 0u);

    Hold({500, 470}, 2);
    Slide({500, 440}, 2);
    EXPECT_EQ(Shown({500, 440}), RED_PIXEL);
    // The first finger's paint ends near 245 and the second's begins near 390, so colour at 330
    // could only come from a line between them.
    EXPECT_EQ(Shown({500, 330}), 0u) << "no line joins two fingers";
    Move({500, 330}, 1);
    Slide({500, 470}, 2);
    EXPECT_EQ(Shown({500, 320}), 0u) << "the first finger paints no more";
}

TEST_F(Template40Test, TwoToolsAtOnceLeaveTheirOwnLinesOnly)
{
    // Runs with separate layers and again with the single canvas, since both must keep the two
    // strokes apart.
    for (const std::string single : {"0", "1"}) {
        Play(Free() + Setting("enable_one_layer", single), RedAndBlue());
        Hold(FIRST_TOOL, 1);
        Hold(SECOND_TOOL, 2);
        Slide({420, 220}, 1);
        Slide({420, 380}, 2);
        // The fingers take turns, so a last point shared between the tools would draw a line
        // through the middle, at 300.
        Slide({580, 220}, 1);
        Slide({580, 380}, 2);
        EXPECT_EQ(Shown({500, 220}), RED_PIXEL) << single;
        EXPECT_EQ(Shown({500, 380}), BLUE_PIXEL) << single;
        EXPECT_EQ(Shown({500, 300}), 0u) << single;
    }
}

TEST_F(Template40Test, ALayerCompletesByItsEstimateOrAfterAPauseAndFillsItselfIn)
{
    // The third layer, with image 0, is never painted; the scene has to end without it.
    Play("", Layer(RED_SHEET, Coins(7)) + Layer(BLUE_SHEET, Coins(20), {800, 300}) + Layer(0));
    Hold(CORNER);
    Scrub(50);
    // The coins arrive before the finger is lifted, so this layer completes while it is still
    // being painted.
    EXPECT_TRUE(Await([&] { return SavedData::coins == 7; }));
    LetGo({600, 400});

    const auto layer = scene->layers[1];
    Hold({700, 240});
    for (const Point to : {Point{900, 240}, Point{900, 290}, Point{700, 290}})
        Slide(to);
    // The blue sheet is only partly covered, and a pause does not count until the finger is up.
    Wait(3);
    EXPECT_FALSE(layer->erased) << "while the finger is down";
    LetGo({700, 290});
    EXPECT_TRUE(Await([&] { return layer->local_state == Template40PlayLayer::STAT_COMPLETED; }));
    // This point lies well below the strokes, so its colour comes from the layer filling itself
    // in. It is caught on the way, at about 231 of 255.
    EXPECT_NEAR(layer->drawn_data->Pixel(100, 195) >> 24, 255 * 29 / 32, 2);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 27);
}

TEST_F(Template40Test, AToolErasesTheLayersOfOthers)
{
    Play("", RedAndBlue());
    Stroke(FIRST_TOOL, {300, 250}, {700, 250});
    EXPECT_EQ(Shown({500, 250}), RED_PIXEL);
    // The second stroke crosses the first at (500, 250).
    Stroke(SECOND_TOOL, {500, 500}, {500, 100});
    EXPECT_EQ(Shown({500, 250}), BLUE_PIXEL);
    // The red is really gone from its own layer, not merely covered by blue; 80 to the side it is
    // still there.
    EXPECT_EQ(scene->layers[0]->drawn_data->Pixel(100, 50), 0u);
    EXPECT_EQ(Shown({420, 250}), RED_PIXEL);
}

TEST_F(Template40Test, ALayerThatIsShownAtTheStartKeepsTheHintAndIsWonByErasing)
{
    // The blue layer is already visible and its relation, 5, matches no tool here, so it can be
    // dealt with by erasing alone.
    Play("", Layer(BLUE_SHEET, For(5) + On("show_on_start") + Coins(7)) + Layer(RED_SHEET, Coins(0)) +
                 Tool(FIRST_TOOL, 1));
    // A layer that is visible from the start must not be taken for painting that has begun, which
    // would do away with the hint.
    EXPECT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }, 30));
    EXPECT_EQ(Shown(MIDDLE), BLUE_PIXEL);
    Hold(FIRST_TOOL);
    Scrub(50);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template40Test, AToolPaintsOnlyWithItsPartAndCarriesIt)
{
    Play("", Layer(RED_SHEET) + Tool(FIRST_TOOL, 0.6) + Part({800, 250}, Setting("on_top", "0")));
    const auto tool = scene->tools[0];
    Hold(FIRST_TOOL);
    // The part is at (800, 250). At 51 to the left it is out of reach; at 50 left and 50 down it
    // is picked up, though that is about 71 away in a straight line, so each axis is judged by
    // itself.
    Slide({749, 250});
    EXPECT_FALSE(tool->picked_obj);
    Slide({750, 300});
    Slide({750, 370});
    Slide({300, 370});
    // The tool passed this point before it had the part and left no paint.
    EXPECT_EQ(Shown({500, 250}), 0u);
    EXPECT_EQ(Shown({500, 370}), RED_PIXEL);
    EXPECT_EQ(tool->picked_obj->Position(), (Point{300, 370}));
    // With on_top at 0 the part lies directly beneath the tool that carries it.
    EXPECT_EQ(scene->obj_cont->IndexOf(tool.Get()), scene->obj_cont->IndexOf(tool->picked_obj.Get()) + 1);
}

TEST_F(Template40Test, ALayerIsNotNeededOnceAnotherToolHasTakenItsPart)
{
    // There is one part for two tools, so once the first tool has it the second cannot paint the
    // blue layer.
    Play("", RedAndBlue(1) + Part({800, 250}));
    Hold(FIRST_TOOL);
    Slide({800, 250});
    EXPECT_TRUE(scene->tools[0]->picked_obj);
    // Taking the part does not end the scene by itself: the red layer still has to be painted.
    EXPECT_EQ(SceneAfter(3), PLAYED);
    Scrub(50);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template40Test, PaintingTimeIsPaidAndLiftingTheFingerForfeitsIt)
{
    Play(Free(), Layer(RED_SHEET, Setting("interaction_to_reward", "0.5") + Coins(3)));
    // At 60 frames a second, 20 frames are a third of a second. Two such strokes would exceed the
    // half second if they were added up, yet they pay nothing; 40 frames in one go do pay.
    for (const int frames : {20, 20, 40}) {
        Hold(MIDDLE);
        for (int i = 1; i <= frames; i++) {
            // Jumps 60 to the right and back in turn, so that the finger moves in each frame.
            Move(MIDDLE + Point{60.0 * (i % 2), 0});
            Frames();
        }
        LetGo(MIDDLE);
        EXPECT_EQ(SavedData::coins, frames == 40 ? 3 : 0);
    }
}

// Free painting

TEST_F(Template40Test, TheSingleCanvasNeedsAllItsConditions)
{
    const std::string between =
        Layer(RED_SHEET) + Object("image", 0, RED, {9, 9}) + Layer(RED_SHEET) + Tool(FIRST_TOOL, 1);
    // The first case meets all the conditions. The others each fail to get the canvas: no free
    // painting, the setting switched off, tools that do not erase, an image between the layers,
    // and no tool.
    const std::tuple<std::string, std::string, bool> cases[] = {
        {Free(), RedAndBlue(), true},
        {"", RedAndBlue(), false},
        {Free() + Setting("enable_one_layer", "0"), RedAndBlue(), false},
        {Free(), RedAndBlue(1, Setting("erase_unrelated", "0")), false},
        {Free(), between, false},
        {Free(), Layer(RED_SHEET), false}};
    for (const auto& [settings, objects, is_single] : cases) {
        Play(settings, objects);
        EXPECT_EQ(bool(scene->main_layer), is_single) << settings << objects;
    }
}

TEST_F(Template40Test, OnTheSingleCanvasABigSoftBrushLeavesNoHoleAndNoDarkRim)
{
    const std::string large = Tag("scale_x", 3) + Tag("scale_y", 3);
    Play(Free() + Setting("drag_tools", "0"), Layer(WHITE_SHEET, "", {600, 350}, large) +
                                                  Tool(FIRST_TOOL, 4, Setting("smoothness", "30")) +
                                                  Tool(SECOND_TOOL, 1, Paints(9)));
    // No layer has relation 9, so this tool has nothing to paint and can only erase.
    Tap(SECOND_TOOL);
    Hold({600, 350}, 2);
    LetGo({600, 350}, 2);
    EXPECT_EQ(scene->main_layer->canvas->Find(0xFF000000, 0, false), Rect{}) << "that is the eraser";
    Tap(FIRST_TOOL);
    // Starts from an empty canvas, so the pixels below come from the next stamp alone.
    scene->main_layer->canvas->Fill(scene->main_layer->canvas->Bounds(), 0);
    Tap(Point{600, 350});
    // With drag_tools off the tool stays in its place while the finger paints.
    EXPECT_EQ(scene->tools[0]->Position(), FIRST_TOOL);
    EXPECT_EQ(Shown({720, 350}), WHITE_PIXEL);
    const uint32_t rim = Shown({775, 350});
    // In the soft edge only the alpha may drop. Blending the colour with empty black pixels would
    // lower these bits and show as a dark rim.
    EXPECT_EQ(rim & 0xFFFFFF, 0xFFFFFFu);
    EXPECT_NEAR(rim >> 24, 110, 60);
    Tap(SECOND_TOOL);
    Tap(Point{600, 350});
    EXPECT_EQ(Shown({600, 350}), 0u);
}

TEST_F(Template40Test, OptimisedStampsAreSquares)
{
    for (const char* single : {"0", "1"}) {
        Play(Free() + On("optimise") + Setting("enable_one_layer", single) + Setting("drag_tools", "0"),
             RedAndBlue(1));
        Tap(FIRST_TOOL);
        Tap(MIDDLE);
        // The corner at (45, 45) is about 64 from the centre, too far for a round stamp of radius
        // 50 but inside a square that reaches 50 each way.
        EXPECT_EQ(Shown(MIDDLE + Point{45, 45}), RED_PIXEL);
        Tap(SECOND_TOOL);
        Tap(MIDDLE);
        EXPECT_EQ(Shown(MIDDLE + Point{45, 45}), BLUE_PIXEL);
        EXPECT_EQ(Shown(MIDDLE + Point{55, 0}), 0u);
    }
}

TEST_F(Template40Test, WhenPaintingOnTopTheLastToolCoversTheOthers)
{
    Play(Free() + On("painted_layer_on_top") + Setting("enable_one_layer", "0"), RedAndBlue());
    // No layer exists until something is painted; each of the three strokes then adds a copy on
    // top.
    EXPECT_TRUE(scene->layers.empty());
    Stroke(FIRST_TOOL, {300, 250}, {700, 250});
    Stroke(SECOND_TOOL, {300, 350}, {700, 350});
    Stroke(FIRST_TOOL, {500, 500}, {500, 100});
    EXPECT_EQ(scene->layers.size(), 3u);
    EXPECT_EQ(Shown({500, 350}), RED_PIXEL);
    // The blue copy keeps its paint under the red one: here a later tool covers and does not
    // erase.
    EXPECT_EQ(scene->layers[1]->drawn_data->Pixel(100, 150), BLUE_PIXEL);
    // Taps with the tools in turn so that new copies keep coming; three exist already, so the
    // limit must hold them back.
    for (size_t i = 0; i < Template40Play::MOST_COPIES; i++)
        Tap(i % 2 ? FIRST_TOOL : SECOND_TOOL);
    EXPECT_EQ(scene->layers.size(), Template40Play::MOST_COPIES);
    EXPECT_EQ(Shown({500, 350}), RED_PIXEL) << "the oldest copies are merged, and still there";
    Stroke(SECOND_TOOL, {300, 350}, {700, 350});
    EXPECT_EQ(Shown({500, 350}), BLUE_PIXEL);
}

TEST_F(Template40Test, ASelectedToolThatHumsDoesNotKeepTheSceneFromEnding)
{
    Play(Free() + Setting("drag_tools", "0"), RedAndBlue(1, Hum("tool_hold_sound")));
    Hold(FIRST_TOOL);
    // Makes sure the sound is playing, or the rest would prove nothing about it.
    EXPECT_TRUE(IsHumming(*scene->tools[0]));
    LetGo(FIRST_TOOL);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template40Test, AfterAPhotoBackStartsAgainAndNextLeavesWithoutCompletingIt)
{
    // The link is the witness: if it does not open at the end, the scene was left without being
    // completed.
    LockALink();
    Play(Free() + On("click_to_complete"), RedAndBlue() + Object("photo_frame", 40, WHITE_SHEET, MIDDLE));
    Stroke(FIRST_TOOL, {300, 250}, {700, 250});
    Tap(scene->photo.btn_take_photo);
    ASSERT_EQ(Photos().size(), 1u);
    const Ref<Picture> taken = Picture::Decode(Files::Read(Photos()[0]));
    // The photo has the size of the frame and not of the scene, so its point (100, 50) is the
    // scene's (500, 250), on the stroke.
    EXPECT_EQ(taken->Bounds(), (Rect{0, 0, 200, 200}));
    EXPECT_EQ(taken->Pixel(100, 50), RED_PIXEL);

    Tap(scene->photo.btn_back);
    EXPECT_EQ(SceneAfter(), PLAYED);
    // The scene that Back starts has none of the earlier paint.
    EXPECT_EQ(Shown({500, 250}), 0u);
    Tap(scene->photo.btn_take_photo);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_FALSE(OpensTheLink());
}

TEST_F(Template40Test, AFinishedPictureCanBePhotographedBesideTheNextButton)
{
    Play(On("click_to_complete") + On("next_button"), Layer(RED_SHEET));
    // Going back comes first, because it starts the same scene again for the second round.
    for (const bool goes_back : {true, false}) {
        Hold(CORNER);
        Scrub(50);
        LetGo({600, 400});
        ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
        Tap(scene->photo.btn_take_photo);
        ASSERT_TRUE(scene->photo.photo_taken);
        Tap(goes_back ? scene->photo.btn_back : scene->btn_next);
        EXPECT_EQ(SceneAfter(), goes_back ? PLAYED : NEXT);
    }
}

// The tool bar

TEST_F(Template40Test, TheBarScrollsAlongItselfAndGivesUpAToolAcross)
{
    PlayWithBar();
    const auto bar = scene->tool_scrollview;
    // The bar is 60 wide and runs from 147 to 621; the first tool, centred at 177, touches its
    // upper end.
    EXPECT_EQ(bar->touch_area->Bounds(), (Rect{270, 147, 60, 474}));
    Tap(Point{300, 640});
    // Tool 5 is centred at 677 and reaches up to 647, so the finger is on it, but past the bar's
    // end at 621.
    Hold({300, 655});
    EXPECT_FALSE(scene->tools[5]->touch) << "it is hidden there";
    LetGo({300, 655});

    const double before = bar->scroll_curr;
    Hold({300, 477});
    for (int frame = 1; frame <= 10; frame++) {
        Move({300, 477.0 - 20 * frame});
        Frames();
    }
    // The finger has moved 200 and the bar 180: the first step of 20 goes into telling a scroll
    // from a drag.
    EXPECT_DOUBLE_EQ(bar->scroll_curr, before - 180);
    EXPECT_TRUE(
        std::ranges::none_of(scene->tools, [](const auto& tool) { return tool->touch || !tool->Mask(); }));
    LetGo({300, 277});
    Wait(1);
    EXPECT_LT(bar->scroll_curr, before - 250) << "it has glided on";
    EXPECT_EQ(bar->current_state, Bar::STAT_STATIC);

    // This tool started at 877, beyond the bar's end, so it can be reached only because the bar
    // has scrolled.
    const auto tool = scene->tools[7];
    const Point slot = tool->Position();
    Hold(slot);
    Slide({500, slot.y});
    EXPECT_EQ(tool->X(), 500);
    // Off the bar the tool must lose its mask, or it would be cut away outside the bar; back in
    // its slot it is masked again.
    EXPECT_FALSE(tool->Mask());
    LetGo({500, slot.y});
    Wait(1.5);
    EXPECT_EQ(tool->Position(), slot);
    EXPECT_TRUE(tool->Mask());
}

TEST_F(Template40Test, AHeldToolStaysVisibleWhenAnotherFingerScrollsTheBar)
{
    PlayWithBar();
    const auto tool = scene->tools[1];
    Hold(tool->Position());
    Slide({600, tool->Y()});
    Hold({300, 477}, 2);
    // A second finger on the bar must not give the mask back to a tool that is being held outside
    // it.
    EXPECT_FALSE(tool->Mask());
    Slide({300, 400}, 2);
    Slide({300, 300}, 2);
    EXPECT_EQ(tool->X(), 600);
    EXPECT_FALSE(tool->Mask());
}

TEST_F(Template40Test, TheBarsButtonsScrollToItsEndsAndTheSelectedToolGoesAlong)
{
    PlayWithBar(Setting("drag_tools", "0"));
    Tap(scene->tools[0]);
    // The last tool ends at 1277 + 30 = 1307 and the bar at 621, so scrolling to the end moves the
    // tools by -686; the other button brings them back to 0.
    for (const auto& [name, offset] :
         {std::pair("btn_scroll_end", 621 - 1307), std::pair("btn_scroll_begin", 0)}) {
        const Point button = scene->Child(name)->BoundsIn(nullptr).Centre();
        Hold(button);
        Wait(2.5);
        LetGo(button);
        Wait(1);
        // Tool 0 is the selected one and has to move with the bar like the unselected tool 11.
        EXPECT_EQ(scene->tools[0]->Y(), 177 + offset);
        EXPECT_EQ(scene->tools[11]->Y(), 1277 + offset);
    }
}

// Odd documents

TEST_F(Template40Test, WithoutLayersTheBranchGoesOn)
{
    // With nothing to paint no layer can ever complete, so the scene has to move on without a
    // touch, whether or not there is a tool.
    for (const std::string& objects : {std::string(), Tool(FIRST_TOOL, 1)}) {
        Play("", objects);
        EXPECT_TRUE(Await([&] { return window->game->template_data->scene_id == NEXT; }));
    }
}

TEST_F(Template40Test, SurvivesRoughPlay)
{
    const std::string soft = Setting("smoothness", "20");
    Play(On("click_to_complete"), RedAndBlue(1, soft) + Part(MIDDLE) +
                                      Layer(RED_SHEET, On("show_on_start"), {800, 300}, Tag("scale_x", 1)));
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
    // The second set-up swaps the parts and completing layers for stacked copies and a horizontal
    // bar.
    Play(Free() + On("painted_layer_on_top") +
             Setting("scrollable_tools", Bar::SETTING_TOOL_SCROLL_HORIZONTAL),
         RedAndBlue(1, soft));
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
