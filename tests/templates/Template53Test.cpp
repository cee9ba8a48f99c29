/*
 * Saves photos to the folders of an app and scene id, plays a scene of kind 53 and checks what its
 * gallery shows and how it takes touches.
 */
#include "framework/PhotoGallery/ImageFileList.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "templates/PlayedBranch.h"
#include "templates/Template53/Template53Play.h"

#include "runtime/files/Files.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

struct Template53Test : PlayedBranch<Template53Play>
{
    static void SavePhoto(int app_id, int scene_id)
    {
        const std::string folder = ImageFileList::SceneFolder(app_id, scene_id);
        Files::MakeFolder(folder);
        Files::Write(ImageFileList::NewPhotoIn(folder), Png(76, 76));
    }
    static std::string Door(Point at)
    {
        return Object("image", 0, RED, at, Setting("scene_link", To(OTHER)));
    }
};

} // namespace

TEST_F(Template53Test, ShowsTheBranchsOwnPhotosWhichKeepTouchesFromWhatLiesBeneath)
{
    // Three photos are saved but two are expected, so the gallery must leave one out.
    SavePhoto(7, 3);
    SavePhoto(7, 4);
    SavePhoto(8, 3);
    Play(53, "", Door({512, 384}) + Door({950, 735}));
    Wait(1);
    const auto& photos = scene->photo_gallery->photos;
    ASSERT_EQ(photos.size(), 2u);
    const Point on_photo = photos[0]->ToStage({});
    // The first door is moved under a photo. A tap there would lead to OTHER if the touch went
    // through.
    scene->objects[0]->transf->SetPos(on_photo.x, on_photo.y);
    Tap(on_photo);
    EXPECT_EQ(SceneAfter(1), PLAYED);
    Tap(Point{950, 755});
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template53Test, SurvivesRoughPlayWithAndWithoutPhotos)
{
    Play(53, "", Door({950, 735}));
    // Nothing has been saved in this test yet, so the gallery has to cope with an empty list.
    EXPECT_TRUE(scene->photo_gallery->photos.empty());
    SavePhoto(7, 3);
    SavePhoto(7, 4);
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
}

} // namespace Velm::Kivoro
