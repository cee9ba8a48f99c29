/*
 * Runs the photo gallery against real picture files in a test folder and checks the saved photos,
 * the cards and the files that remain. Open writes the stored photos, starts a scene and
 * initialises the gallery in it. ShowGallery then takes a photo of the scene, saves it and shows
 * it as the last card after the stored ones. Falling and closing up take time, so tests call Run
 * before they look at the result.
 */
#include "framework/PhotoGallery/PhotoGallery.h"

#include "core/Storage/SavedData.h"
#include "core/UI/ButtonsController.h"
#include "framework/PhotoGallery/ImageFileList.h"
#include "framework/Scene/SceneRig.h"

#include "runtime/loop/Clock.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

struct PhotoGalleryTest : SceneRig
{
    PhotoGalleryTest() { ButtonsController::Init(); }
    ~PhotoGalleryTest() override { ButtonsController::Init(); }

    // Adding 100 gives the names equal length, so their order as text is also their order by
    // number. Number 0 is the oldest.
    std::string Stored(int number) const
    {
        return photos + "/photo_" + std::to_string(100 + number) + ".png";
    }
    void Open(int stored, const std::string& objects = "")
    {
        for (int i = 0; i < stored; i++)
            Files::Write(Stored(i), Png(8, 4, 0));
        Start(objects);
        scene->Add(scene->photo_gallery = gallery = Make<PhotoGallery>());
        gallery->Init(scene->template_data);
        Beat(2);
    }
    // The gallery gets its update by hand, after the scene and the buttons have had theirs.
    void Run(int frames)
    {
        for (int i = 0; i < frames; i++) {
            Beat();
            ButtonsController::Update(DT);
            gallery->Update(DT);
        }
    }
    // Reads the picture back from its file, so the tests see what was stored, not what the card
    // displays. The newest card must have a file.
    Ref<Picture> NewPhoto() const { return Picture::Decode(Files::Read(gallery->photos.back()->file)); }

    const std::string photos = folder + "/home/Game_7/Template12";
    Ref<PhotoGallery> gallery;
};

} // namespace

TEST_F(PhotoGalleryTest, APhotoShowsThePartOfTheScreenAndStandsBesideTheEarlierOnes)
{
    Data::border_x = 171;
    for (const int stored : {0, 12}) {
        // Removes the photo of the first round, so that exactly 12 stored ones precede the new one
        // and index 11 is the last of them.
        Files::Delete(photos);
        Open(stored, Image(1, 147, 50));
        EXPECT_FALSE(gallery->CheckTouch(Finger({0, 0})));
        scene->hint_cont->Add(ResourceList::GetResource(3)->GetBitmap());
        gallery->ShowGallery(162);
        EXPECT_EQ(NewPhoto()->Bounds(), (Rect{0, 0, 765, 768}));
        EXPECT_EQ(NewPhoto()->Find(~0u, RED), (Rect{0, 0, 100, 100}));
        EXPECT_EQ(NewPhoto()->Pixel(300, 300), 0u);
        EXPECT_EQ(gallery->cont->Position(), (Point{0, 0}));
        EXPECT_TRUE(gallery->CheckTouch(Finger({1190, 760})));
    }
    EXPECT_EQ(gallery->photos[11]->Position(), (Point{0, 384}));
    EXPECT_EQ(gallery->photos[11]->image->GetPicture()->Pixel(0, 0), 0xFFFFFFFF);
    // The stored file is only 8 pixels wide; its image is enlarged to the width of the new photo.
    EXPECT_EQ(gallery->photos[11]->image->Width(), 765);

    gallery->ShowGallery(); // in the same second, and without the gallery in it
    // A second photo within the same second adds no card: 12 stored and one new still make 13.
    EXPECT_EQ(gallery->photos.size(), 13u);
    EXPECT_EQ(NewPhoto()->Pixel(300, 300), 0u);
}

TEST_F(PhotoGalleryTest, AFrameGivesAnUprightPictureOfItsSize)
{
    const auto turned = [](const char* scale_x) {
        return Tag("rotation", "30") + Tag("scale_x", scale_x) + Tag("scale_y", "3");
    };
    // The picture is 40 x 20, so scales of -5 and 3 give 200 x 60, without the mirroring or the
    // tilt. A scale of 100 would give 4000 and is cut to 2880, and a width of zero falls back to
    // the 765 of a photo without a frame. Both are logged.
    Open(0, Image(2, 400, 300, "", turned("-5")) + Image(2, -9000, 0, "", turned("100")) +
                Image(2, 9, 9, "", turned("0")));
    gallery->ShowGallery(0, scene->objects[0]);
    EXPECT_EQ(NewPhoto()->Bounds(), (Rect{0, 0, 200, 60}));
    for (const auto& [x, y] : {std::pair{3, 3}, {196, 3}, {3, 56}, {196, 56}})
        EXPECT_EQ(NewPhoto()->Pixel(x, y), GREEN);

    gallery->ShowGallery(0, scene->objects[1]);
    EXPECT_EQ(NewPhoto()->Width(), 2880);
    gallery->ShowGallery(0, scene->objects[2]);
    EXPECT_EQ(NewPhoto()->Width(), 765);
    EXPECT_EQ(Logged("frame width exceeds limits"), 2);
}

TEST_F(PhotoGalleryTest, ThePaperHasTheShapeOfThePhoto)
{
    Open(1, Image(2, 400, 300, "", Tag("scale_x", "4") + Tag("scale_y", "4"))); // twice as wide as high
    gallery->ShowGallery(0, scene->objects[0]);
    Run(60);
    for (const Ref<PhotoGalleryCard>& card : gallery->photos) {
        const Rect photo = card->image->BoundsIn(card.Get());
        EXPECT_NEAR(photo.width / photo.height, 2, 0.2); // the new one is tilted
        const Rect sheet = card->RequiredChild<Clip>("paper")->RequiredChild("sheet")->BoundsIn(card.Get());
        EXPECT_NEAR(photo.Top() - sheet.Top(), photo.Left() - sheet.Left(), 12);
        EXPECT_LT(card->delete_btn->Y(), sheet.Bottom());
        EXPECT_GT(card->delete_btn->Y(), photo.Bottom());
    }
}

TEST_F(PhotoGalleryTest, TheThirtyFirstPhotoTakesThePlaceOfTheOldest)
{
    Open(30);
    gallery->ShowGallery();
    // The falling card still holds index 0, so index 1 means Stored(1). Of 31 cards 29 remain, and
    // Stored(2) must not be deleted in its place.
    gallery->DeleteImage(1); // while the oldest still falls
    Run(60);
    EXPECT_EQ(gallery->photos.size(), 29u);
    EXPECT_EQ(Files::List(photos).size(), 29u);
    EXPECT_EQ(gallery->photos[0]->file, Stored(2));
    EXPECT_TRUE(Files::Exists(Stored(2)));
}

TEST_F(PhotoGalleryTest, AReplayThatBeginsInTheSceneLeavesTheDevicesPhotosAlone)
{
    Open(30);
    // Scratch mode begins after the gallery has found the device's photos. From here neither the
    // new photo, the overflow nor the deletion may change that folder.
    SavedData::BeginScratch("org.replayed");
    gallery->ShowGallery();
    gallery->DeleteImage(5);
    SavedData::EndScratch();
    EXPECT_EQ(Files::List(photos).size(), 30u);
    EXPECT_TRUE(Files::Exists(Stored(0)) && Files::Exists(Stored(5)));
}

TEST_F(PhotoGalleryTest, ADeletedCardFallsOutAndThoseBeforeItCloseTheGap)
{
    Open(7);
    gallery->ShowGallery();
    const auto cards = gallery->photos;
    std::vector<double> before;
    for (const auto& card : cards)
        before.push_back(card->X());
    cards[4]->delete_btn->SetClicked();
    // The time limit ends the loop even if the deletion never starts.
    while (gallery->state == PhotoGallery::STAT_ENABLED && Files::Exists(Stored(4)) &&
           Clock::Milliseconds() < 5000)
        Run(1);
    EXPECT_EQ(gallery->state, PhotoGallery::STAT_DELETING);
    Run(15);
    scene->Deactivate();
    // Run keeps updating the gallery while the scene is inactive, so the eighth card shows that
    // the fall is paused.
    Run(60);
    EXPECT_EQ(gallery->photos.size(), 8u);
    scene->Activate();
    Run(60);

    EXPECT_EQ(gallery->photos.size(), 7u);
    EXPECT_FALSE(cards[4]->Parent());
    EXPECT_FALSE(Files::Exists(Stored(4)));
    EXPECT_EQ(Files::List(photos).size(), 7u);
    // The four cards before the gap move 490 to the right and those after it stay. The deleted
    // card keeps its X too, as it falls straight down.
    for (size_t i = 0; i < cards.size(); i++)
        EXPECT_NEAR(cards[i]->X() - before[i], i < 4 ? 490 : 0, 42);
}

TEST_F(PhotoGalleryTest, WithoutItsFolderItDoesNothingAndWithoutAFileItDeletesNone)
{
    Files::WriteText(photos, "in the way");
    Open(0);
    scene->Deactivate();
    scene->Activate();
    gallery->ShowGallery();
    EXPECT_FALSE(gallery->is_showing);

    Files::Delete(photos);
    Open(1);
    // A folder with this name blocks the file the photo is first written to, so saving fails. The
    // card appears without a file, and deleting it must not touch the stored photo.
    Files::MakeFolder(ImageFileList::NewPhotoIn(photos) + ".new");
    gallery->ShowGallery();
    EXPECT_EQ(Logged("File Stream: Failed to open file"), 1);
    ASSERT_EQ(gallery->photos.size(), 2u);
    gallery->DeleteImage(1);
    EXPECT_TRUE(Files::Exists(Stored(0)));
}

TEST_F(PhotoGalleryTest, AFullDeviceCostsNoStoredPhoto)
{
    Open(30);
    FillDevice();
    gallery->ShowGallery();
    EXPECT_EQ(Logged("SaveImage. Not enough space"), 1);
    // With no new file saved, the oldest photo isn't dropped, although there are now more than 30
    // cards.
    EXPECT_EQ(gallery->photos.size(), 31u); // the new one is shown all the same
    EXPECT_EQ(gallery->photos.back()->file, "");
    EXPECT_TRUE(Files::Exists(Stored(0)));

    EXPECT_FALSE(ImageFileList::GetAllImageFiles());
    Open(0);
    EXPECT_EQ(gallery->state, PhotoGallery::STAT_DISABLED);
    EXPECT_EQ(Logged("Init(). Not enough space"), 1);
}

TEST_F(PhotoGalleryTest, AllPhotosAreThoseOfThisBranchThatCanBeRead)
{
    for (const char* name : {"Game_7/Template3/a.png", "Game_7/Template3/b.PNG", "Game_7/Other/c.png",
                             "Game_8/Template3/d.png", "Game_7/Template4/e.png"})
        Files::Write(folder + "/home/" + name, Png(4, 4));
    Files::WriteText(photos + "/empty.png", "");
    Files::WriteText(photos + "/torn.png", "no picture");
    Start("")->Add(gallery = Make<PhotoGallery>());
    gallery->ShowAllPhotos(scene->template_data);
    Run(2);

    // The three are a.png, b.PNG and e.png: the ending may be in capitals, but the folder must be
    // a template of Game_7. The empty and the torn file get no card.
    ASSERT_EQ(gallery->photos.size(), 3u);
    EXPECT_EQ(gallery->photos[0]->state, PhotoGalleryCard::STAT_LOADING);
    EXPECT_TRUE(gallery->CheckTouch(Finger(gallery->photos[2]->ToStage({}))));
    EXPECT_FALSE(gallery->CheckTouch(Finger({1000, 20})));
}
