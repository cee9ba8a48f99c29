/*
 * Plays a colouring page that is filled region by region, and checks the flood fill, the payment
 * and the two places where the page is stored, the photo and the smart object. The page is 200 by
 * 200 pixels with its corner at (400, 200), so a tap at (450, 300) meets pixel (50, 100). Fill
 * takes a colour from a pot, taps the page and waits for the layer, since a fill is spread over
 * frames. GenerateSmartObj stores a finished page and KeepWork an unfinished one, and several
 * tests settle which may replace what was stored before.
 */
#include "templates/PaintedBranch.h"
#include "templates/Template43/Template43Play.h"

#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"

#include <csignal>
#include <sys/resource.h>
#include <sys/wait.h>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template43Test : PaintedBranch<Template43Play>
{
    static constexpr int PAGE = 9, BLACK = 10, SMART = 11;
    static constexpr Point RED_POT = {300, 600}, BLUE_POT = {400, 600}, BLACK_POT = {500, 600};
    static constexpr Point LEFT = {450, 300}, RIGHT = {550, 300};

    /// The page has two halves, with a line between them that is just dark enough. Its top row is
    /// translucent.
    Template43Test()
    {
        const auto page = Make<Picture>(200, 200, WHITE_PIXEL);
        // Column 100 stops a fill, while column 50, lighter by a single step of red, lets it pass.
        // The pair pins the threshold from both sides.
        page->Fill({100, 0, 1, 200}, 0xFF790000);
        page->Fill({50, 0, 1, 200}, 0xFF7A0000);
        page->Fill({0, 0, 200, 1}, 0xF9FFFFFF);
        AddFile("9.png", page->EncodePng());
        AddFile("10.png", Png(60, 60, 0xFF000000));
        // The entry for this picture is written by hand in PlayWithSmartObject, because it needs
        // the smart_object mark.
        Put("11.png", Png(200, 200, 0));
    }
    static std::string Things(const std::string& more = "")
    {
        return Layer(PAGE, Coins(7)) + Object("palette", 24, RED, RED_POT) +
               Object("palette", 24, BLUE, BLUE_POT) + Object("palette", 24, BLACK, BLACK_POT) + more;
    }
    void Play(const std::string& settings = "", const std::string& more = "")
    {
        PlayedBranch::Play(43, settings, Things(more));
    }
    /// The page is drawn into a smart object, which the next scene shows.
    void PlayWithSmartObject()
    {
        std::string resources = Resources(files);
        // The last '<' opens the closing tag of the list, so the new entry becomes its last child.
        resources.insert(resources.rfind('<'), "<resource id='11' smart_object='1'>11.png</resource>");
        Open(Scene(START, FIRST, PLAYED) +
             Scene(43, PLAYED, NEXT, On("click_to_complete"),
                   Object("smart_obj", 29, SMART, MIDDLE) + Things(), resources) +
             Scene(ABOUT, NEXT, PLAYED, "", Object("image", 0, SMART, MIDDLE), resources));
    }

    uint32_t Pixel(int x, int y) const { return scene->layers[0]->layer_bitdata->Pixel(x, y); }
    void Fill(Point pot, Point at)
    {
        Tap(pot);
        Tap(at);
        EXPECT_TRUE(Await([&] { return !scene->layers[0]->IsFilling(); }));
    }
};

TEST(Template43FloodFill, TheGeneratorLosesItsLowBitsAsDoublesDo)
{
    int32_t seed = 123456789;
    // Each result is the seed of the next call, so one wrong bit spoils the rest of the row. A
    // double has 53 significant bits and rounds larger numbers, which exact integer arithmetic
    // would not reproduce.
    for (const int32_t next : {231794736, 1305586880, 1634287104, 2125698560, -1372910080, 446244352})
        EXPECT_EQ(seed = Template43PlayLayer::NextSeed(seed), next);
}

TEST_F(Template43Test, ATapFillsUpToTheDarkLinesOverSeveralFrames)
{
    Play();
    Tap(RED_POT);
    Tap(BLACK_POT); // which is no colour
    Tap(LEFT);
    // The tap lands on the lighter line in column 50 and colours it at once, while the far corner
    // shows that the fill has not finished within the frames of the tap.
    EXPECT_EQ(Pixel(50, 100), RED_PIXEL);
    EXPECT_EQ(Pixel(0, 199), WHITE_PIXEL);
    Wait(0.5);
    // The red covers columns 0 to 99 and rows 1 to 199. It stops before the dark column 100 and
    // leaves out the translucent top row.
    EXPECT_EQ(scene->layers[0]->layer_bitdata->Find(~0u, RED_PIXEL), (Rect{0, 1, 100, 199}));

    Fill(BLUE_POT, LEFT);
    EXPECT_EQ(scene->layers[0]->layer_bitdata->Find(~0u, RED_PIXEL), Rect{});
    EXPECT_EQ(Pixel(150, 100), WHITE_PIXEL);
}

TEST_F(Template43Test, ATapOnTheLastColumnStartsNothingAtTheOtherEdge)
{
    Play();
    // This is 199.5 on the page, in its last column. Rounded up to 200, it would be the index of
    // column 0 in the next row, and the left half would turn red.
    Fill(RED_POT, {599.5, 300});
    EXPECT_EQ(scene->layers[0]->layer_bitdata->Find(~0u, RED_PIXEL), Rect{});
}

TEST_F(Template43Test, TwoFillsShareAFramesStepsAndRespectEachOther)
{
    Play();
    const auto layer = scene->layers[0];
    // Both fills start in the left half, 160 rows apart, so they have to share the steps of a
    // frame and later meet. Neither may paint over the place where the other began.
    layer->ReplaceColor({450, 220}, 0xFF0000);
    layer->ReplaceColor({450, 380}, 0x0000FF);
    Frames();
    const uint32_t* pixels = layer->layer_bitdata->Data();
    for (const uint32_t colour : {RED_PIXEL, BLUE_PIXEL})
        EXPECT_NEAR(std::count(pixels, pixels + 200 * 200, colour), 800, 200)
            << "a pixel takes up to four steps";
    Wait(0.2);
    EXPECT_EQ(Pixel(50, 20), RED_PIXEL);
    EXPECT_EQ(Pixel(50, 180), BLUE_PIXEL);
    EXPECT_TRUE(Await([&] { return !layer->IsFilling(); }));
}

TEST_F(Template43Test, NextPaysAlsoAfterAPhotoAndBackStartsAgain)
{
    Play(On("click_to_complete"));
    Fill(RED_POT, LEFT);
    Tap(scene->photo.btn_take_photo);
    Tap(RIGHT);
    EXPECT_EQ(Pixel(150, 100), WHITE_PIXEL) << "the gallery covers the page";
    Tap(scene->photo.btn_back);
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_EQ(Pixel(20, 100), WHITE_PIXEL);
    ASSERT_EQ(Photos().size(), 1u);
    // Stage position 420 is column 20 of the page and column 323 of the photo. The photo keeps the
    // red although the page itself began again in white.
    EXPECT_EQ(Picture::Decode(Files::Read(Photos()[0]))->Pixel(420 - 97, 300), RED_PIXEL);

    Tap(scene->photo.btn_take_photo);
    // Nothing is painted on this second page and the gallery is open, yet Next pays the coins of
    // the layer.
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 7);
}

TEST_F(Template43Test, OnTheRealClockTheNextSceneShowsThePage)
{
    PlayWithSmartObject();
    Fill(RED_POT, LEFT);
    Clock::Reset(); // no frame waits for loads and decodes from here on
    Tap(scene->btn_next);
    // The clock runs by itself now, so the short sleep gives the background work real time between
    // two looks. The comma discards its result, and only the condition after it counts.
    Await([&] { return usleep(1000), window->game != scene && window->state == GamePlay::STAT_PLAY; }, 300);
    ASSERT_EQ(window->game->template_data->scene_id, NEXT);
    EXPECT_EQ(window->game->objects.at(0)->image_obj.As<Bitmap>()->GetPicture()->Pixel(20, 100), RED_PIXEL);
}

TEST_F(Template43Test, NeitherAnEmptyNorAnUnfinishedPageReplacesAnEarlierPicture)
{
    const auto drawn = [&](int x) {
        return ResourceList::GetResource(SMART)->new_bitmap_data->Pixel(x, 100);
    };
    PlayWithSmartObject();
    // An empty page is stored only because there is nothing it could displace.
    scene->GenerateSmartObj();
    EXPECT_EQ(drawn(20), WHITE_PIXEL); // there was none
    Fill(RED_POT, LEFT);
    scene->GenerateSmartObj();
    EXPECT_EQ(drawn(20), RED_PIXEL);

    PlayWithSmartObject();
    // White on white leaves the page as empty as before, even though the child has tapped it. The
    // red picture has to survive.
    Tap({420, 300}); // with the white that the brush begins with
    Wait(1);
    scene->GenerateSmartObj();
    EXPECT_EQ(drawn(20), RED_PIXEL);
    Fill(BLUE_POT, RIGHT);
    scene->KeepWork();
    EXPECT_EQ(drawn(20), RED_PIXEL) << "the new page is unfinished";
    // The same page that KeepWork had to hold back replaces the red one as soon as it counts as
    // finished.
    scene->GenerateSmartObj();
    EXPECT_EQ(drawn(20), WHITE_PIXEL);
    EXPECT_EQ(drawn(150), BLUE_PIXEL);
}

TEST_F(Template43Test, AnUnfinishedPageReplacesABlankAndAnUnfinishedOne)
{
    PlayWithSmartObject();
    scene->GenerateSmartObj();
    // The first round puts red in place of the blank, the second puts blue in place of the
    // unfinished red. Neither of the earlier pictures was a finished one with colour.
    for (const auto& [pot, colour] : {std::pair(RED_POT, RED_PIXEL), {BLUE_POT, BLUE_PIXEL}}) {
        PlayWithSmartObject();
        Fill(pot, LEFT);
        scene->KeepWork();
        EXPECT_EQ(ResourceList::GetResource(SMART)->new_bitmap_data->Pixel(20, 100), colour);
    }
}

TEST_F(Template43Test, AFinishedPageStaysAlsoIfTheChildGoesBackFromItsPhoto)
{
    for (const Point pot : {RED_POT, BLUE_POT}) {
        PlayWithSmartObject();
        Fill(pot, LEFT);
        // The red page is finished by TimeOut, and the state is then set as it is after going
        // back. The blue page is merely kept, so it must not replace the red one.
        if (pot == RED_POT) {
            scene->TimeOut();
            scene->state = TemplatePlay::STAT_FAILED;
        }
        scene->KeepWork();
    }
    EXPECT_EQ(ResourceList::GetResource(SMART)->new_bitmap_data->Pixel(20, 100), RED_PIXEL);
}

TEST_F(Template43Test, APageThatIsLeftWhileItFillsShowsTheWholeRegion)
{
    PlayWithSmartObject();
    Tap(RED_POT);
    // The fill starts at pixel (5, 5), and the pixel checked is near the opposite end of the same
    // half. KeepWork therefore has to complete the region before it stores the page.
    Tap(Point{405, 205});
    ASSERT_TRUE(scene->layers[0]->IsFilling());
    scene->KeepWork();
    EXPECT_EQ(ResourceList::GetResource(SMART)->new_bitmap_data->Pixel(95, 195), RED_PIXEL);
}

/// A limit on the size of files stops a write in its middle. It kills the process, or fails as a full disk
/// does.
TEST_F(Template43Test, AWriteThatIsCutShortCostsNoEarlierPicture)
{
    PlayWithSmartObject();
    Fill(RED_POT, LEFT);
    scene->GenerateSmartObj();
    scene->photo.TakeSnapShot();
    const std::string smart = ResourceList::GetResource(SMART)->SmartObjPath(), photo = Photos().at(0);
    const Bytes smart_before = Files::Read(smart), photo_before = Files::Read(photo);

    for (const bool is_killed : {true, false})
        for (const bool is_photo : {true, false}) {
            // The blue makes the page differ from what is stored, so a write that went through
            // would change the bytes compared below. Every turn needs it, because the scene is
            // opened afresh at its end.
            Fill(BLUE_POT, RIGHT);
            Wait(1);
            // A fork copies only the calling thread. Work that is still queued for other threads
            // would never be done in the child.
            Runtime::Background::WaitUntilIdle(); // the child has no threads to finish a write
            const pid_t child = fork();
            if (child == 0) {
                const rlimit no_core = {0, 0}, short_files = {100, 100};
                setrlimit(RLIMIT_CORE, &no_core);
                setrlimit(RLIMIT_FSIZE, &short_files);
                // A write beyond the limit raises this signal. By default it ends the process in
                // the middle of the write; when it is ignored, the write returns an error and the
                // program goes on to the normal exit.
                std::signal(SIGXFSZ, is_killed ? SIG_DFL : SIG_IGN);
                is_photo ? scene->photo.TakeSnapShot() : scene->GenerateSmartObj();
                // This leaves at once, without the exit handlers and buffered output that the
                // child has inherited from the test program.
                _exit(0);
            }
            int status = 0;
            waitpid(child, &status, 0);
            EXPECT_EQ(WIFSIGNALED(status) ? WTERMSIG(status) : status, is_killed ? SIGXFSZ : 0);

            PlayWithSmartObject();
            EXPECT_EQ(Files::Read(smart), smart_before);
            EXPECT_EQ(Files::Read(photo), photo_before);
            // Still one file in the folder means that the broken photo left no partial file
            // behind.
            EXPECT_EQ(Files::List(ImageFileList::SceneFolder(7, PLAYED)).size(), 1u);
        }
}

TEST_F(Template43Test, SurvivesRoughPlay)
{
    Play(On("click_to_complete"), Object("photo_frame", 40, PAGE, MIDDLE, "", Tag("scale_x", 1)));
    ExpectToSurviveRandomFingers(20);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
