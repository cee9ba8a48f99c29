/*
 * Plays scenes whose layers are rubbed away by fingers or by a tool, and checks which pixels go,
 * when a layer counts as gone and when the scene is won. A test builds its scene from objects
 * written as text, moves fingers over it, then reads the picture through AlphaAt or the state of
 * the scene. Points are given on the stage, so the same expectations hold for a layer in another
 * pose. Time counts as much as strokes do, because a small rest is forgiven only after a pause.
 */
#include "templates/PaintedBranch.h"
#include "templates/Template23/Template23Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template23Test : PaintedBranch<Template23Play>
{
    void Play(const std::string& objects) { PlayedBranch::Play(23, "", objects); }
    // Maps the stage point into the picture's own pixels and shifts the colour out, which leaves
    // the alpha: 0 is erased, 255 untouched. The point has to lie on the picture.
    uint32_t AlphaAt(Point at, size_t layer = 0) const
    {
        const Bitmap& view = *scene->layers[layer]->bmp;
        const Point pixel = view.FromStage(at);
        return view.GetPicture()->Pixel(int(pixel.x), int(pixel.y)) >> 24;
    }
};

TEST_F(Template23Test, EachFingerErasesItsOwnChainOfDiscsHoweverTheLayerLies)
{
    // The second pose mirrors, doubles and turns the layer. The same stage points must still give
    // the same answers, so the discs are measured on the stage and not in the picture.
    for (const std::string& pose :
         {std::string(), Tag("scale_x", -2) + Tag("scale_y", 2) + Tag("rotation", 30)}) {
        Play(Layer(RED_SHEET, Hum("erase_sound"), MIDDLE, pose));
        Hold({430, 240}, 1);
        Hold({430, 360}, 2);
        EXPECT_FALSE(IsHumming(*scene->layers[0])) << "before the first whole step";
        // The finger goes 115 units. With 15 of them left over, the last disc is centred at 430 +
        // 100 = 530, so a point 20 further on is erased and one 30 further on is not.
        Slide({545, 240}, 1);
        Slide({545, 360}, 2);
        EXPECT_TRUE(IsHumming(*scene->layers[0]));
        for (const double y : {240, 360}) {
            EXPECT_EQ(AlphaAt({440, y + 18}), 0u) << "between two stamps";
            EXPECT_EQ(AlphaAt({550, y}), 0u);
            EXPECT_EQ(AlphaAt({560, y}), 255u) << "the last 15 units are less than a step";
        }
        EXPECT_EQ(AlphaAt({490, 300}), 255u) << "between the fingers";
        LetGo({545, 240}, 1);
        LetGo({545, 360}, 2);
        EXPECT_FALSE(IsHumming(*scene->layers[0]));
    }
}

TEST_F(Template23Test, IsWonWhenEveryLayerIsGoneAndALayerWithoutAPictureDoesNotCount)
{
    // Coins are paid layer by layer: 7 after the first, 7 + 20 = 27 after the second.
    Play(Layer(RED_SHEET, Coins(7)) + Layer(BLUE_SHEET, Coins(20), {800, 300}) + Layer(0));
    Wait(5);
    Hold(CORNER);
    Scrub(40);
    EXPECT_TRUE(Await([&] { return scene->layers[0]->completed; }));
    Wait(0.3);
    EXPECT_EQ(scene->layers[0]->Alpha(), 0);
    EXPECT_EQ(SavedData::coins, 7);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    Scrub(40, {700, 200});
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 27);

    Play("");
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template23Test, ASparseOrPalePictureDoesNotVanishByItself)
{
    // 30 of 200 rows are filled, 15 percent of the sheet, and the alpha 0x26 is 38 of 255, about
    // as little. Neither may be mistaken for the small rest of a full sheet.
    const auto sparse = Make<Picture>(200, 200);
    sparse->Fill({0, 0, 200, 30}, RED_PIXEL);
    AddFile("9.png", sparse->EncodePng());
    AddFile("10.png", Png(200, 200, 0x26FF0000));
    for (const int picture : {9, 10}) {
        Play(Layer(picture));
        Tap(CORNER + Point{100, 15});
        Wait(30);
        EXPECT_FALSE(scene->layers[0]->completed) << picture;
        Hold(CORNER);
        Scrub(40);
        LetGo(CORNER);
        EXPECT_EQ(SceneAfter(8), NEXT) << picture;
    }
}

TEST_F(Template23Test, ATransparentPictureIsNotWaitedFor)
{
    AddFile("9.png", Png(200, 200, 0));
    Play(Layer(9) + Layer(RED_SHEET));
    EXPECT_EQ(scene->layers.size(), 1u);
    Play(Layer(9));
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template23Test, ASmallRestIsForgivenOnlyAfterAPause)
{
    constexpr Point ASIDE = {900, 700};
    for (const bool has_thumb : {false, true}) {
        Play(Layer(RED_SHEET));
        if (has_thumb)
            Hold(ASIDE, 2);
        Hold(CORNER);
        Slide(CORNER + Point{30, 0});
        // Leaves 34 of 200 rows, 17 percent. They must stay while the finger is down and for 1.3
        // seconds after it lifts, and a thumb resting elsewhere must not hold up that pause.
        scene->layers[0]->bmp->GetPicture()->Fill({0, 0, 200, 166}, 0);
        Wait(4);
        EXPECT_FALSE(scene->layers[0]->completed);
        LetGo(CORNER);
        Wait(1.3);
        EXPECT_FALSE(scene->layers[0]->completed);
        EXPECT_EQ(SceneAfter(8), NEXT) << has_thumb;
        LetGo(ASIDE, 2);
    }
}

TEST_F(Template23Test, ATakenToolFindsItsPartUnderItsPicture)
{
    Play(Layer(RED_SHEET) + Part({800, 300}) +
         Object("tool", 8, GREEN, {200, 300}, "",
                Tag("area_x", 0) + Tag("area_y", -68) + Tag("area_scale", 1)));
    Hold({200, 300});
    Slide({800, 300});
    EXPECT_TRUE(scene->tool->picked_obj);
}

TEST_F(Template23Test, TheToolErasesStrokesOnlyWithItsPart)
{
    Play(Layer(RED_SHEET) + Part({800, 300}) + Tool({200, 300}, 0.6));
    Drag({500, 380}, {500, 220});
    EXPECT_EQ(AlphaAt(MIDDLE), 255u) << "a bare finger";
    Hold({200, 300});
    Slide({740, 300});
    EXPECT_EQ(AlphaAt(MIDDLE), 255u);
    Slide({750, 250});
    ASSERT_TRUE(scene->tool->picked_obj);
    Slide({750, 380});
    EXPECT_EQ(scene->tool_part->Position(), (Point{750, 380}));
    Slide({300, 380});
    // The part has swept along y = 380: 25 units above that line is erased, 35 units above is not.
    EXPECT_EQ(AlphaAt({500, 355}), 0u);
    EXPECT_EQ(AlphaAt({500, 345}), 255u);

    // The tool is let go at {900, 120} and taken again at {200, 300}. A stroke that joined the two
    // would cross x = 500 at 120 + 180 * 400 / 700, about 223, the point checked on the refilled
    // sheet.
    Slide({500, 120});
    Slide({900, 120});
    LetGo({900, 120});
    scene->layers[0]->bmp->GetPicture()->Fill({0, 0, 200, 200}, RED_PIXEL);
    Wait(2);
    Hold({200, 300});
    Slide({200, 100});
    EXPECT_EQ(AlphaAt({500, 223}), 255u) << "a new stroke begins where the tool is";
}

TEST_F(Template23Test, SurvivesRoughPlay)
{
    Play(Layer(RED_SHEET, Hum("erase_sound"), MIDDLE, Tag("scale_x", 1) + Tag("scale_y", 1)) +
         Layer(BLUE_SHEET));
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
    Play(Layer(RED_SHEET) + Part({600, 300}) + Tool({200, 300}, 1));
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
