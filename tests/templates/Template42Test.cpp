/*
 * Plays a scene in which a finger or a knife cuts pictures into pieces, and checks what the cuts
 * leave behind. A test describes the scene as text with Play, sends finger movements frame by
 * frame with Stroke or Trace, and then reads the layers, the coins and the scene that follows. The
 * pictures are 200 units wide and high, so one at (500, 400) covers 400 to 600 across and 300 to
 * 500 down, which the coordinates of the strokes rely on.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template42/Template42Play.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

constexpr int SQUARE = 5, ARMS = 6; // pictures of 200 x 200
constexpr Point MIDDLE = {500, 400}, KNIFE = {900, 600};

struct Template42Test : PlayedBranch<Template42Play>
{
    Template42Test()
    {
        AddFile("5.png", Png(200, 200, 0xFFFF8000));
        const auto arms = Make<Picture>(200, 200, 0xFFFF8000);
        // At MIDDLE the notch covers 480 to 520 across and 300 to 450 down. Below it a base 50
        // high still joins the two arms.
        arms->Fill({80, 0, 40, 150}, 0); // the shape of a U
        AddFile("6.png", arms->EncodePng());
    }
    static std::string Layer(int image, Point at = MIDDLE) { return Object("layer", 2, image, at); }
    static std::string Knife()
    {
        // The area tags put the blade 100 above the middle of the tool, so a knife held at height
        // 550 cuts at 450.
        return Object("tool", 8, RED, KNIFE, "", Tag("area_x", 0) + Tag("area_y", -100));
    }

    void Play(int slices, const std::string& objects, const std::string& settings = "")
    {
        PlayedBranch::Play(42, Setting("slices", std::to_string(slices)) + settings, objects);
    }
    /// Moves the finger along the way, ten units a frame, and leaves it down.
    void Trace(const std::vector<Point>& way)
    {
        Hold(way[0]);
        for (size_t leg = 1; leg < way.size(); leg++) {
            const Point step = way[leg] - way[leg - 1];
            // The length is cut down to whole frames, and dividing by their number makes the last
            // one land exactly on the corner. A leg of 300 takes 30 frames; one shorter than 10
            // would take none and send no movement.
            const int frames = int(step.Length() / 10);
            for (int frame = 1; frame <= frames; frame++, Frames())
                Move(way[leg - 1] + step * (double(frame) / frames));
        }
    }
    void Stroke(const std::vector<Point>& way)
    {
        Trace(way);
        LetGo(way.back());
    }
};

TEST_F(Template42Test, AStrokeMakesTwoPiecesThatDriftApart)
{
    Play(5, Layer(SQUARE) + Object("image", 0, RED, {100, 100}));
    Stroke({{350, 350}, {650, 350}});
    Wait(1);
    ASSERT_EQ(scene->layers.size(), 2u);
    const Rect upper = scene->layers[0]->BoundsIn(nullptr), lower = scene->layers[1]->BoundsIn(nullptr);
    // The line at 350 leaves 50 above it and 150 below. Within the second the upper piece rises by
    // 17 and the lower one sinks by as much.
    EXPECT_NEAR(upper.height, 50, 1);
    EXPECT_NEAR(lower.height, 150, 1);
    EXPECT_NEAR(upper.Top(), 300 - 17, 1);
    EXPECT_NEAR(lower.Top(), 350 + 17, 1);
    EXPECT_EQ(scene->obj_cont->IndexOf(scene->layers[1].Get()), 0) << "still behind the image";
    EXPECT_EQ(scene->obj_cont->IndexOf(scene->layers[0].Get()), 1);
    EXPECT_FALSE(scene->CheckTouch(Make<InputPoint>(MIDDLE))) << "the whole picture is gone";
}

TEST_F(Template42Test, APictureThatIsStillFadingInIsCutAtFullStrength)
{
    const std::string slowly = "<setting keyword='appear_ani'><item name='keyword' value='fade_in'/>"
                               "<item name='speed' value='0.1'/></setting>";
    Play(2, Object("layer", 2, SQUARE, MIDDLE, slowly));
    // The stroke has to begin while the picture is still faint, or the test would prove nothing.
    // Afterwards neither the piece nor the pixels copied into it may carry the weak alpha.
    ASSERT_LT(scene->layers[0]->Alpha(), 0.5);
    Stroke({{350, 350}, {650, 350}});
    ASSERT_EQ(scene->layers.size(), 2u);
    EXPECT_EQ(scene->layers[0]->Alpha(), 1);
    const auto piece = scene->layers[0]->image_obj.As<Bitmap>();
    EXPECT_EQ(piece->GetPicture()->Pixel(100, 20), 0xFFFF8000u);
}

TEST_F(Template42Test, OnlyAStrokeThatEntersAndLeavesCuts)
{
    // In the third case only the way back from 700 to 300 crosses the picture. The way down the
    // gap ends at 440, 10 above its floor, and never touches the shape. The way through one arm
    // leaves it at 480, into the gap, and that is enough. The last way bends through the base and
    // is expected to cut nothing, although it enters and leaves.
    const struct
    {
        const char* name;
        int image;
        std::vector<Point> way;
        size_t pieces;
    } CASES[] = {
        {"from inside", SQUARE, {MIDDLE, {700, 400}}, 1},
        {"ends inside", SQUARE, {{300, 400}, MIDDLE}, 1},
        {"out and through", SQUARE, {MIDDLE, {700, 400}, {300, 400}}, 2},
        {"down the gap", ARMS, {{500, 250}, {500, 440}}, 1},
        {"through one arm", ARMS, {{350, 350}, {500, 350}}, 2},
        {"round the gap", ARMS, {{350, 320}, {440, 320}, {440, 480}, {560, 480}, {560, 320}, {650, 320}}, 1}};
    for (const auto& [name, image, way, pieces] : CASES) {
        Play(5, Layer(image));
        Stroke(way);
        EXPECT_EQ(scene->layers.size(), pieces) << name;
    }
}

TEST_F(Template42Test, OnlyTheFirstOfTwoMovingFingersCuts)
{
    Play(5, Layer(SQUARE));
    Hold({300, 350}, 1);
    Slide({350, 350}, 1);
    // The second finger passes below the picture. If its positions were mixed into the way of the
    // first, the line would jump between heights 350 and 700 in each frame.
    Hold({300, 700}, 2);
    for (double x = 350; x <= 700; x += 10, Frames()) {
        Move({x, 350}, 1);
        Move({x, 700}, 2);
    }
    EXPECT_EQ(scene->layers.size(), 2u);
}

TEST_F(Template42Test, PaysWhenEveryPictureIsCutAndEndsWhenTheFingerIsLifted)
{
    Play(2, Layer(SQUARE, {200, 400}) + Layer(SQUARE, {700, 400}), Setting("coin_value", "7"));
    Stroke({{200, 250}, {200, 550}});
    Stroke({{50, 400}, {350, 400}});
    // The first picture is in at least three pieces now, which makes four layers with the other
    // one. Nothing is paid yet, because the second picture is still whole.
    EXPECT_GE(scene->layers.size(), 4u);
    EXPECT_EQ(SavedData::coins, 0);
    // Trace leaves the finger down, which shows that the last cut pays at once while the scene
    // waits for the finger to lift. The coins are read again at the end to catch a second payment.
    Trace({{700, 250}, {700, 550}});
    EXPECT_EQ(SavedData::coins, 7);
    Wait(3);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    LetGo({700, 550});
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 7);
}

TEST_F(Template42Test, WhereNothingMustBeCutItEndsAtTheFirstTap)
{
    for (const std::string& knife : {std::string(), Knife()}) {
        // A whole picture already is the one slice that is asked for. The scene still waits for a
        // tap, and the tap lies away from both picture and knife.
        Play(1, Layer(SQUARE) + knife);
        EXPECT_EQ(SceneAfter(3), PLAYED);
        Tap(Point{200, 650});
        EXPECT_EQ(SceneAfter(), NEXT);
    }
}

TEST_F(Template42Test, TheKnifeCutsWithItsBladeAndSlidesHome)
{
    Play(5, Layer(SQUARE) + Knife());
    Stroke({{350, 400}, {650, 400}});
    EXPECT_EQ(scene->layers.size(), 1u) << "a bare finger";
    // The finger runs at 550, so the blade cuts at 450 and leaves 50 of the picture below. The
    // stroke goes from right to left, and the lower piece comes first in the list; in the first
    // test, from left to right, it was the upper one.
    Stroke({KNIFE, {900, 550}, {300, 550}});
    Wait(1);
    ASSERT_EQ(scene->layers.size(), 2u);
    EXPECT_NEAR(scene->layers[0]->Height(), 50, 1);
    EXPECT_EQ(scene->tool->Position(), KNIFE);
}

TEST_F(Template42Test, TheOtherHandTakesTheKnifeFromAThumbThatRestsOnIt)
{
    Play(2, Layer(SQUARE) + Knife());
    Hold(KNIFE, 1);
    Hold(KNIFE + Point{10, 0}, 2);
    for (double x = 900; x >= 200; x -= 20)
        Slide({x, 500}, 2);
    LetGo({200, 500}, 2);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template42Test, TheFingerCutsIfTheKnifeIsHiddenByItsRules)
{
    const std::string later =
        Markup::Items("action_on_scene_complete", {{"value", To(OTHER)}, {"second_value", "show"}});
    // The rule shows the tool only once another scene is complete, which it is not here. The scene
    // could never be finished if it insisted on the knife.
    Play(2, Layer(SQUARE) + Object("tool", 8, RED, KNIFE, later));
    Stroke({{350, 400}, {650, 400}});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template42Test, WithoutAPictureItGoesOnUnpaid)
{
    Play(5, Layer(0) + Knife());
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(Template42Test, SurvivesRoughPlay)
{
    const std::string settings = Markup::Items("idle_ani", {{"keyword", "swing"}, {"repeat", "0"}}) +
                                 Markup::Items("brush_visual_effect", {{"keyword", "sparkle"}});
    Play(50, Layer(ARMS) +
                 Object("layer", 2, SQUARE, {250, 300}, settings, Tag("scale_x", 2) + Tag("scale_y", -2)));
    ExpectToSurviveRandomFingers();
    Play(3, Layer(ARMS) + Knife());
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
