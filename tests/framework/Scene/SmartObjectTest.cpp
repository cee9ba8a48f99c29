/*
 * Checks how a scene turns the pictures that a child has laid on a smart object into one new
 * picture. Generating it, directly or through Disappear, leaves the picture and the shift of its
 * centre in the resource and normally on the device too, from where LoadSmartObj brings them back.
 * The tests compare sizes, pixels and saved values, since the shift and the picture are only right
 * together. The sizes below are those of the layout plus one pixel.
 */
#include "framework/Scene/SceneRig.h"
#include "framework/Scene/SmartObjectGenerator.h"

#include "runtime/display/Bitmap.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

struct SmartObject : SceneRig
{
    static std::string Smart(int picture, const std::string& settings = "")
    {
        // Centred at (500, 400), so the red picture of 100 x 100 covers x from 450 to 550 and y
        // from 350 to 450.
        return Thing("smart_obj", picture, 500, 400, settings, Tag("subtype", "29"));
    }
    static std::string Saved(const char* ending)
    {
        return SavedData::Get(std::string("resource_1") + ending).ToText();
    }

    // The base class has already painted these when the members are initialised.
    const Ref<Resource> red = ResourceList::GetResource(1), blue = ResourceList::GetResource(3);
    const std::string FLAGGED = Setting("draw_into_smart_object", "1");
};

} // namespace

TEST_F(SmartObject, WhatTheChildMadeIsShownLaterAndAfterARestart)
{
    // The left green picture begins at 399.3 and the red one ends at 550, which gives a width of
    // 150.7, rounded up to 151 with the extra pixel. The blue picture has no flag, and would make
    // the result far larger if it were drawn.
    Start(Smart(1) + Image(2, 419.3, 400, FLAGGED) + Image(2, 500, 400, FLAGGED) + Image(3, 0, 9))
        ->Disappear();
    const Ref<Picture> picture = red->new_bitmap_data;
    EXPECT_EQ(picture->Bounds(), (Rect{0, 0, 151, 101}));
    EXPECT_EQ(picture->Pixel(10, 50), GREEN);
    // Left of the red picture and above the green one, where nothing was laid, the result stays
    // transparent.
    EXPECT_EQ(picture->Pixel(10, 10), 0u);
    EXPECT_EQ(picture->Pixel(100, 50), GREEN);
    EXPECT_EQ(picture->Pixel(100, 10), RED);
    // Drawing must leave the child's pictures where they belong in the scene.
    EXPECT_EQ(scene->objects[1]->obj_effects->Parent(), scene->objects[1].Get());

    // Forgets what is in memory, as a restart would, so that what is found below comes from the
    // device.
    red->new_bitmap_data = nullptr;
    red->center_diff.reset();
    red->LoadSmartObj();
    Beat(3);
    EXPECT_EQ(red->center_diff, (Point{-25, 0}));
    EXPECT_EQ(red->new_bitmap_data->Pixel(10, 50), GREEN);

    // It begins from its own picture again; one that goes on from it, from the child's.
    Paint(5, 8, 8, BLUE)->smart_object = 1;
    Paint(6, 8, 8, BLUE)->smart_object = 3;
    blue->new_bitmap_data = picture;
    blue->center_diff = Point{-25, 0};
    Start(Smart(1) + Smart(6));
    EXPECT_EQ(scene->objects[0]->image_obj->BoundsIn(nullptr), (Rect{450, 350, 100, 100}));
    // The centre moves from 500 to 475, and half of 151 to its left is 399.5. Vertically, 400 -
    // 50.5 = 349.5.
    EXPECT_EQ(scene->objects[1]->image_obj->BoundsIn(nullptr), (Rect{399.5, 349.5, 151, 101}));
}

TEST_F(SmartObject, AmongSeveralEachTakesThoseThatNameIt)
{
    // The last picture is flagged but names neither object, so it goes into none of them. Nothing
    // is drawn for "a", which leaves a single pixel and a message.
    Start(Smart(1, Setting("smart_id", "a")) +
          Smart(3, Setting("smart_id", "b") + Setting("custom_scale", "50")) +
          Image(2, 500, 400, Setting("draw_into_smart_object2", "b")) + Image(1, 900, 400, FLAGGED));
    Frame();
    scene->GenerateSmartObj();
    EXPECT_EQ(red->new_bitmap_data->Bounds(), (Rect{0, 0, 1, 1}));
    EXPECT_EQ(Logged("wrong bounds"), 1);
    // The green picture of 40 x 20 at half scale is 20 x 10. The blue picture of the object itself
    // is not part of it here.
    EXPECT_EQ(blue->new_bitmap_data->Bounds(), (Rect{0, 0, 21, 11}));
    EXPECT_EQ(SavedData::Get("resource_3_multipler").ToText(), "0.5");
}

TEST_F(SmartObject, AHugeLayoutIsDrawnSmaller)
{
    // The green picture ends 8191 pixels to the right of the red one's left edge. With the extra
    // pixel the layout is 8192 wide, so it is halved to 4096, and its height of 101 becomes 50.
    Start(Smart(1, Setting("save_to_device", "0")) + Image(2, 500 - 50 + 8191 - 20, 400, FLAGGED))
        ->GenerateSmartObj();
    EXPECT_EQ(red->new_bitmap_data->Bounds(), (Rect{0, 0, 4096, 50}));
    EXPECT_EQ(red->new_bitmap_data->Pixel(4090, 25), GREEN);
    EXPECT_FALSE(Files::Exists(red->SmartObjPath()));
}

TEST_F(SmartObject, AFailedWriteLeavesTheOldPictureWithItsCentre)
{
    Start(Smart(1) + Image(2, 600, 400, FLAGGED))->GenerateSmartObj();
    const Bytes old = Files::Read(red->SmartObjPath());
    // The layout reaches from 450 to 620. Its middle is 535, which is 35 to the right of the
    // object.
    EXPECT_EQ(Saved("_offset_x"), "35");

    // A folder in the place of the temporary file makes the next write fail.
    Files::MakeFolder(red->SmartObjPath() + ".new");
    Start(Smart(1) + Image(2, 400, 400, FLAGGED))->GenerateSmartObj();
    EXPECT_EQ(Logged("detected when writing to file"), 1);
    EXPECT_EQ(red->center_diff, (Point{-35, 0}));
    // The new shift of -35 holds only in memory. Saved beside the old picture, it would put that
    // picture in the wrong place after a restart.
    EXPECT_EQ(Files::Read(red->SmartObjPath()), old);
    EXPECT_EQ(Saved("_offset_x"), "35");
}

TEST_F(SmartObject, OnAFullDeviceThePicturesLastForThisRun)
{
    Start(Smart(1, Setting("smart_id", "a")) + Smart(3, Setting("smart_id", "b")) +
          Image(2, 600, 400, Setting("draw_into_smart_object2", "a")));
    // Filled only after the scene has started, so just the saving is affected. The message comes
    // once although there are two smart objects.
    FillDevice();
    scene->Disappear();
    EXPECT_EQ(Logged("SaveToFile Not enough space"), 1);
    EXPECT_EQ(red->new_bitmap_data->Pixel(5, 5), GREEN);
    // No shift is saved, because there is no file that it would belong to.
    EXPECT_TRUE(SavedData::Get("resource_1_offset_x").IsNone());
}

TEST_F(SmartObject, OneWithoutAPictureOrASizeDoesNotStopTheOthers)
{
    // The first has no picture and the second no width. The third stands behind them to show that
    // it is still drawn and saved.
    Start(Smart(0) + Thing("smart_obj", 3, 9, 9, "", Tag("scale_x", "0")) + Smart(1));
    Frame();
    scene->Disappear();
    EXPECT_EQ(Logged("error creating PNG"), 1);
    EXPECT_TRUE(Files::Exists(red->SmartObjPath()));
}

TEST_F(SmartObject, APartOfAVectorClipShowsItInPlaceOfItsOwnArt)
{
    const auto library = ClipLibrary::Read(
        ToBytes("<clips><clip name='smart_1'><rect x='10' y='20' width='60' height='40'/></clip></clips>"));
    EXPECT_EQ(library->Root().New()->Bounds(), (Rect{10, 20, 60, 40}));

    red->new_bitmap_data = Make<Picture>(20, 10, GREEN);
    red->center_diff = Point{3, -1};
    Config::global_assets_scale = 0.5;
    // At a scale of 0.5 the picture of 20 x 10 is shown as 40 x 20. The middle of the old art,
    // (40, 40), is moved by (3, -1) / 0.5 = (6, -2) to (46, 38), so the corner lies at (26, 28).
    EXPECT_EQ(library->Root().New()->Bounds(), (Rect{26, 28, 40, 20}));
    // Put back by hand, as the fixture doesn't keep this setting. The check above is an EXPECT, so
    // this line is reached even if it fails.
    Config::global_assets_scale = 1;
}
