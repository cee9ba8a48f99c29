/*
 * Follows single resources from listing through loading and display to retirement, for pictures,
 * sounds, clips and skeleton archives. The tests put bytes into the content folder of an
 * OpenBranch, or serve them from a TestServer, and then call Load, which beats until the state is
 * no longer STAT_LOADING or 100 beats have passed. The file name settles type, format and
 * extension, while the bytes settle what is shown. Several tests hold on to the objects they get,
 * because limits and lifetimes depend on what is still in use.
 */
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"
#include "data/Resources/OpenBranch.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/PopUps/GuiPause.h"

#include "runtime/display/Bitmap.h"
#include "runtime/loop/Clock.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// Null when the resource is shown as something other than a Bitmap, such as a clip or a skeleton,
// so callers use it for resources whose content or placeholder is a plain picture.
Ref<Bitmap> Shown(const Ref<Resource>& resource)
{
    return resource->GetBitmap().As<Bitmap>();
}

} // namespace

TEST(Resource, IsLoadedByItsNameAndItsBytes)
{
    struct Case
    {
        const char* name;
        uint32_t type;
        int format;
        const char* extension;
        int width; // 0: can't be loaded
    };
    const Case cases[] = {
        {"101_rabbit.png", Resource::TYPE_BITMAP, Resource::FORMAT_PNG, "png", 30},
        {"102_meadow.jpg", Resource::TYPE_BITMAP, Resource::FORMAT_JPG, "jpg", 64},
        {"103_carrot.gif", Resource::TYPE_BITMAP, Resource::FORMAT_GIF, "gif", 5},
        {"104_broken.png", Resource::TYPE_BITMAP, Resource::FORMAT_PNG, "png", 0},
        {"107_flower.swf", Resource::TYPE_SWF, Resource::FORMAT_SWF, "swf", 10},
        {"109_dog.zip", Resource::TYPE_DRAGON_BONES, Resource::FORMAT_DRAGON_BONES, "zip", 20},
        {"112 bemaltes H\xC3\xA4schen.png", Resource::TYPE_BITMAP, Resource::FORMAT_PNG, "png", 24},
        // A name tells the kind in any case, and the bytes what is shown.
        {"zip", Resource::TYPE_DRAGON_BONES, Resource::FORMAT_DRAGON_BONES, "zip", 20},
        {"names/Lie.JPEG", Resource::TYPE_BITMAP, Resource::FORMAT_JPG, "jpg", 7},
        {"lie.webp", Resource::TYPE_BITMAP, Resource::FORMAT_PNG, "png", 7},
        {"lie.swf", Resource::TYPE_SWF, Resource::FORMAT_SWF, "swf", 7},
        // What editors leave around a name, and before the markup of a clip.
        {"\n\t107_flower.swf \r\n", Resource::TYPE_SWF, Resource::FORMAT_SWF, "swf", 10},
        {"marked.swf", Resource::TYPE_SWF, Resource::FORMAT_SWF, "swf", 10},
        {"spaced.swf", Resource::TYPE_SWF, Resource::FORMAT_SWF, "swf", 10},
        {"page.png", Resource::TYPE_BITMAP, Resource::FORMAT_PNG, "png", 0},
        {"text.mp3", Resource::TYPE_SOUND, Resource::FORMAT_MP3, "mp3", 0},
    };
    OpenBranch branch;
    branch.PutSample();
    // A name without a dot counts as its own extension, so "zip" is read as a skeleton archive.
    branch.Put("zip", MakeArchive(DogFiles()));
    // PNG bytes under three other names: type and format follow the name, yet the width of 7 shows
    // that the decoder went by the bytes. With "lie.webp" even the reported extension becomes
    // "png".
    for (const char* const name : {"names/Lie.JPEG", "lie.webp", "lie.swf"})
        branch.Put(name, Png(7, 7));
    const Bytes clip = FiveFrames();
    const std::string markup = "<?xml version='1.0'?>" + std::string(clip.begin(), clip.end());
    // A byte order mark, or the blanks of the next file, may precede the XML declaration, where a
    // strict parser would refuse it.
    branch.Put("marked.swf", ToBytes("\xEF\xBB\xBF" + markup));
    branch.Put("spaced.swf", ToBytes("\r\n " + markup));
    branch.Put("page.png", ToBytes("<html/>"));
    branch.Put("text.mp3", ToBytes("no sound"));
    int id = 1;
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        // The log is shared by the whole loop, so it is emptied for the count below to cover this
        // case alone.
        ErrorLog::FlushLog();
        // A fresh id for each case gives a fresh resource; with a repeated id the list would hand
        // back the one of the case before, with its state and its used-up attempts.
        const Ref<Resource> resource = branch.Load(id++, each.name);
        EXPECT_EQ(resource->type, each.type);
        EXPECT_EQ(resource->format, each.format);
        EXPECT_EQ(resource->extension, each.extension);
        EXPECT_EQ(resource->state, each.width ? Resource::STAT_LOADED : Resource::STAT_EMPTY);
        EXPECT_EQ(resource->img_width, each.width);
        // Bytes that are there but wrong are not asked for again.
        EXPECT_EQ(branch.Logged("Resource load error, id: "), each.width ? 0 : 1);
    }
}

TEST(Resource, SoundsPlayAndAreNotShown)
{
    OpenBranch branch;
    branch.PutSample();
    const Ref<Resource> sound = branch.Load(1, "106_tune.mp3");
    ASSERT_EQ(sound->state, Resource::STAT_LOADED);
    // The 44100 samples of the tune last about 500 ms, that is, two channels of 22050 each. The
    // tolerance leaves room for the padding that MP3 encoding adds.
    EXPECT_NEAR(sound->sound->Length(), 500, 50);
    EXPECT_FALSE(sound->GetBitmap());
    EXPECT_FALSE(sound->GetBitmapData());
}

TEST(Resource, AsksFiveTimesThenOnceMoreForEachCall)
{
    const Bytes no_skeleton = SampleContent()["110_no_skeleton.zip"];
    // Three ways to fail: an error status, an empty body, and an archive that arrives whole but
    // lacks its skeleton. They differ in what is logged, not in how often the server is asked.
    const TestAnswer answers[] = {{404}, {200}, {200, {no_skeleton.begin(), no_skeleton.end()}}};
    for (const TestAnswer& answer : answers) {
        TestServer server({answer});
        OpenBranch branch;
        // Must come after the branch is made, because its constructor points resources_path at the
        // local folder.
        Config::resources_path = server.address;
        const Ref<Resource> resource = branch.Load(1, "dog.zip");
        EXPECT_EQ(server.Count(), 5u);
        EXPECT_EQ(resource->state, Resource::STAT_EMPTY);
        // The same id gives the same resource, whose five attempts are used up, so this call adds
        // a single request: 5 + 1 = 6.
        branch.Load(1, "dog.zip");
        EXPECT_EQ(server.Count(), 6u);
        // Retiring at age 0 succeeds at once and gives back the five attempts, hence 6 + 5 = 11
        // requests after the next load.
        resource->Retire(0);
        branch.Load(1, "dog.zip");
        EXPECT_EQ(server.Count(), 11u);
        EXPECT_EQ(branch.Logged("Resource load error: 1, "), answer.status == 404 ? 11 : 0);
    }
}

TEST(Resource, FindsNothingOutsideTheContentFolder)
{
    OpenBranch branch;
    branch.Put("in/here.png", Png(3, 3));
    // Lands beside the content folder, at the path that is built as absolute below. The file does
    // exist, so the loads fail because of their names and not for want of a file.
    branch.Put("../secret.png", Png(3, 3));
    EXPECT_EQ(branch.Load(1, "in/here.png")->state, Resource::STAT_LOADED);
    const std::string absolute = branch.folder + "/app/branches/garden/secret.png";
    for (const std::string& name : {std::string("../secret.png"), std::string("in/../../secret.png"),
                                    std::string("%2e%2e/secret.png"), absolute, "file://" + absolute})
        EXPECT_EQ(branch.Load(2, name)->state, Resource::STAT_EMPTY) << name;
    EXPECT_EQ(branch.Load(3, "")->state, Resource::STAT_EMPTY);
    // The doubled slash in the requested name leads to this same folder. A scheme counts as an
    // address at the start of a name, not in the middle of it.
    branch.Put("in/http:/here.png", Png(3, 3));
    EXPECT_EQ(branch.Load(4, "in/http://here.png")->state, Resource::STAT_LOADED) << "is no address";
}

TEST(Resource, ShowsThePlaceholderUntilItIsLoaded)
{
    OpenBranch branch;
    branch.Put("hat.png", Png(30, 20));
    branch.Put("clip.swf", FiveFrames());
    branch.Put("dog.zip", MakeArchive(DogFiles()));
    const Ref<Resource> hat = branch.List(1, "hat.png"), clip = branch.List(2, "clip.swf"),
                        dog = branch.List(3, "dog.zip");
    // Loading has begun but no beat has passed, so what follows sees the resources in
    // STAT_LOADING.
    for (const Ref<Resource>& resource : {hat, clip, dog})
        resource->TryLoad();
    for (const Ref<Resource>& resource : {hat, clip}) {
        const Ref<Picture> placeholder = Shown(resource)->GetPicture();
        EXPECT_EQ(placeholder->Bounds(), (Rect{0, 0, 256, 256}));
        EXPECT_EQ(placeholder->Pixel(0, 0), 0xFFFF0000);
        // The placeholder is red, so white pixels can only come from writing on it.
        EXPECT_FALSE(placeholder->Find(0xFFFFFFFF, 0xFFFFFFFF).IsEmpty()) << "it has a text";
        EXPECT_EQ(resource->img_width, 256);
    }
    // A skeleton gets no placeholder picture but an empty object until its archive is unpacked.
    EXPECT_EQ(dog->GetBitmap()->Width(), 0);
    EXPECT_EQ(branch.Logged("Resource.GetBitmap data is null, id: 2"), 1);
    // This one was listed but never asked to load, and it still answers with the placeholder.
    EXPECT_EQ(branch.List(4, "late.swf")->GetBitmapData()->Pixel(0, 0), 0xFFFF0000);

    branch.Beat(5);
    EXPECT_EQ(Shown(hat)->GetPicture()->Width(), 30);
    EXPECT_EQ(hat->img_width, 30);
    EXPECT_TRUE(clip->GetBitmap().As<Clip>());
    EXPECT_EQ(clip->GetBitmapData()->Width(), 10);
    // The head of 20 stands on the body of 30, which makes 50.
    EXPECT_EQ(dog->GetBitmap()->Height(), 50);
}

TEST(Resource, GivesClipsOfTheirOwnAndPlainOnes)
{
    OpenBranch branch;
    branch.Put("clip.swf", FiveFrames());
    const Ref<Resource> resource = branch.Load(1, "clip.swf");
    const Ref<Clip> first = resource->GetBitmap().As<Clip>(), second = resource->GetBitmap().As<Clip>();
    ASSERT_TRUE(first && second);
    // The clip in the file bears the name of the program's class GuiPause. Content must not get an
    // instance of that class by naming it, so a plain Clip is expected.
    EXPECT_FALSE(first.As<GuiPause>()) << "what is downloaded is data";
    EXPECT_EQ(first->TotalFrames(), 5);
    // Frame n is n x 10 wide, so frame 4 gives 40. The second clip and the still picture stay at
    // 10, which shows that playback is not shared.
    first->GoToAndStop(4);
    EXPECT_EQ(first->Width(), 40);
    EXPECT_EQ(second->Width(), 10);
    EXPECT_EQ(resource->GetBitmapData()->Width(), 10);
    EXPECT_EQ(resource->swf_base_obj->First().As<Clip>()->IsPlaying(), false);
}

TEST(Resource, ShowsALimitedNumberOfSkeletonParts)
{
    std::string bones;
    for (int i = 0; i < 10'000; i++)
        bones += "{\"name\": \"" + std::to_string(i) + "\"}, ";
    PackageFiles files = DogFiles();
    std::string skeleton(files[0].second.begin(), files[0].second.end());
    // The bones go in front of the root bone of the first armature, so this depends on that text
    // standing in DogFiles exactly as searched for.
    files[0].second = ToBytes(skeleton.insert(skeleton.find("{\"name\": \"root\"}"), bones));
    OpenBranch branch;
    branch.Put("dog.zip", MakeArchive(files));
    const Ref<Resource> dog = branch.Load(1, "dog.zip");
    std::vector<Ref<DragonBonesObject>> shown;
    // The vector keeps the objects in use, so their parts add up. With some 10,000 bones apiece
    // the fourth still gets an armature and the sixth does not, which puts the limit between about
    // 40,000 and 60,000 bones.
    for (int i = 0; i < 10; i++)
        shown.push_back(dog->GetBitmap().As<DragonBonesObject>());
    // The fifth is left unchecked, so the exact limit may move a little without breaking the test.
    EXPECT_TRUE(shown[3]->armature);
    EXPECT_FALSE(shown[5]->armature);
}

TEST(Resource, ShowsALimitedNumberOfClipObjects)
{
    std::string crowd;
    for (int i = 0; i < 10'000; i++)
        crowd += "<clip/>";
    const std::string letter = "<text wrap='yes' width='500'>" + std::string(20'000, 'a') + "</text>";
    // Many small objects and one very long wrapped text must both count against the limit;
    // counting children alone would let the text through.
    for (const std::string& contents : {crowd, letter}) {
        OpenBranch branch;
        branch.Put("crowd.swf", ToBytes("<clips><clip name='Crowd'>" + contents + "</clip></clips>"));
        const Ref<Resource> resource = branch.Load(1, "crowd.swf");
        std::vector<Ref<DisplayObject>> shown;
        // Each call makes another object and keeps it in the vector, so calling it also uses up
        // part of the limit.
        const auto has_content = [&] {
            return shown.emplace_back(resource->GetBitmap()).As<Clip>()->Count() > 0;
        };
        for (int i = 0; i < 5; i++)
            EXPECT_TRUE(has_content()) << i;
        EXPECT_FALSE(has_content());
        // Releasing the objects and letting one beat pass frees their share; the resource itself
        // is not loaded again.
        shown.clear();
        branch.Beat();
        EXPECT_TRUE(has_content()) << "those that are gone don't count";
    }
}

TEST(Resource, GoesOnceNoSceneHasUsedItForLong)
{
    OpenBranch branch;
    branch.Put("hat.png", Png(30, 20));
    const Ref<Resource> hat = branch.Load(1, "hat.png");
    const Ref<Bitmap> shown = Shown(hat);
    // Retire takes a resource whose age has reached the limit: 9 is too young for 10, and 10 is
    // enough unless do_not_age is set.
    hat->resource_age = 9;
    EXPECT_FALSE(hat->Retire(10));
    hat->resource_age = 10;
    hat->do_not_age = true;
    EXPECT_FALSE(hat->Retire(10));
    hat->do_not_age = false;
    EXPECT_TRUE(hat->Retire(10));
    EXPECT_EQ(hat->state, Resource::STAT_EMPTY);
    EXPECT_EQ(hat->resource_age, 0);
    EXPECT_EQ(shown->Width(), 30) << "who shows it keeps it";

    branch.Load(1, "hat.png");
    EXPECT_EQ(Shown(hat)->Width(), 30);
    // Delete differs from Retire: it empties the picture even for those who still show it, so the
    // width drops from 30 to 0.
    const Ref<Bitmap> gone = Shown(hat);
    hat->Delete();
    EXPECT_EQ(gone->Width(), 0);

    hat->TryLoad();
    hat->Delete(); // while it loads
    EXPECT_EQ(hat->state, Resource::STAT_EMPTY);
    // No second TryLoad is made, yet the resource ends up loaded after these beats, so code that
    // calls Delete during a load can't count on STAT_EMPTY lasting.
    branch.Beat(5);
    EXPECT_EQ(hat->state, Resource::STAT_LOADED);
}

TEST(Resource, UnpacksSkeletons)
{
    auto files = DogFiles();
    // These two go in front of the real files, the skin first of all. Unpacking must therefore not
    // take the first picture or the first "_tex.json" in the archive for the main one.
    files.insert(files.begin(), {"old_tex.json", ToBytes("{}")});
    files.insert(files.begin(), {"winter_skin.png", Png(40, 30, 0xFFEEEEEE)});
    files.push_back({"broken_skin.png", ToBytes("no picture")});
    files.push_back({"smart.txt", ToBytes("head 12 remove\r\nbody 13")});
    // The literal is split because the "e" of "eyes" is a hex digit and would be read as part of
    // the escape before it. The byte order mark must not end up in the first line.
    files.push_back({"status.txt", ToBytes("\xEF\xBB\xBF"
                                           "eyes hunger;")});
    files.push_back({"readme", ToBytes("hello")});
    OpenBranch branch;
    branch.Put("dog.zip", MakeArchive(files));
    const Ref<Resource> dog = branch.Load(1, "dog.zip");
    branch.Beat(5);
    ASSERT_EQ(dog->state, Resource::STAT_LOADED);
    EXPECT_EQ(branch.Logged("Resource load error, id: 1"), 1) << "the broken skin";
    // The main sheet and the winter skin. The broken skin is logged and left out without failing
    // the whole skeleton.
    ASSERT_EQ(dog->dragon_bones_textures.size(), 2u);
    EXPECT_EQ(dog->dragon_bones_textures[0], dog->dragon_bones_texture);
    EXPECT_EQ(dog->dragon_bones_texture->Pixel(0, 0), 0xFF902040);
    // Lines are split at the line feed alone, so the carriage return stays at the end of the first
    // one and readers of the list have to cope with it.
    EXPECT_EQ(dog->dragon_bones_smart_info, (std::vector<std::string>{"head 12 remove\r", "body 13"}));
    EXPECT_EQ(dog->dragon_bones_status_info, std::vector<std::string>{"eyes hunger;"});

    // The still picture has all of it, though it stands on its origin.
    EXPECT_EQ(dog->GetBitmapData()->Bounds(), (Rect{0, 0, 20, 50}));
    EXPECT_EQ(dog->img_height, 50);
    const Ref<DragonBonesObject> first = dog->GetBitmap().As<DragonBonesObject>(),
                                 second = dog->GetBitmap().As<DragonBonesObject>();
    // Separate armatures let two objects move independently, while the shared factory spares
    // reading the JSON again.
    EXPECT_NE(first->armature, second->armature);
    EXPECT_EQ(first->factory, second->factory) << "the documents are read once";
}

TEST(Resource, UnpacksNoSkeletonThatIsMuchLargerThanItsFile)
{
    // Trailing blanks leave the JSON valid and pack to almost nothing, so the two cases differ in
    // unpacked size alone: half a million is accepted, 7.9 million is refused.
    for (const auto& [blanks, state] :
         {std::pair(500'000, Resource::STAT_LOADED), {7'900'000, Resource::STAT_EMPTY}}) {
        auto files = DogFiles();
        files.front().second.insert(files.front().second.end(), size_t(blanks), ' ');
        OpenBranch branch;
        branch.Put("dog.zip", MakeArchive(files));
        const Ref<Resource> dog = branch.Load(1, "dog.zip");
        branch.Beat(5);
        EXPECT_EQ(dog->state, state) << blanks;
    }
}

TEST(Resource, IsLoadedOnlyWhenAllOfItHasArrived)
{
    constexpr int LARGE = 1500; // its decode ends long after that of a small picture
    auto files = DogFiles();
    files.push_back({"winter_skin.png", Png(LARGE, LARGE)});
    files.push_back({"summer_skin.png", Png(41, 30)});
    OpenBranch branch;
    branch.Put("dog.zip", MakeArchive(files));
    branch.Put("frame.png", Png(30, 20));
    branch.Put("broken.png", ToBytes("no picture"));
    Clock::Reset(); // under the simulated clock decodes end in the order in which they began
    const auto load = [&](const Ref<Resource>& resource) {
        resource->TryLoad();
        // Waits by the clock instead of counting beats as Load does, because a large decode takes
        // real time. The bound of 20,000 ms keeps a stuck load from hanging the test.
        for (const double start = Clock::Milliseconds();
             resource->state == Resource::STAT_LOADING && Clock::Milliseconds() < start + 20'000;)
            branch.application->Beat(1.0 / 60, false);
        return resource;
    };

    const Ref<Resource> dog = load(branch.List(1, "dog.zip"));
    std::vector<int> widths;
    for (const Ref<Picture>& sheet : dog->dragon_bones_textures)
        widths.push_back(sheet->Width());
    // The main sheet comes first and the skins follow in archive order, although the large one
    // finishes after the small one. Appending sheets as they finish would give 40, 41, LARGE.
    EXPECT_EQ(widths, (std::vector{40, LARGE, 41}));

    // A readable saved picture is shown even where the branch's own file is broken or missing, but
    // the state follows the branch's file. An unreadable saved picture falls back to the frame,
    // hence the width of 30 in the second case.
    const struct
    {
        const char* name;
        Bytes saved;
        int state, width;
    } cases[] = {{"frame.png", Png(LARGE, LARGE), Resource::STAT_LOADED, LARGE},
                 {"frame.png", ToBytes("no picture"), Resource::STAT_LOADED, 30},
                 {"broken.png", Png(LARGE, LARGE), Resource::STAT_EMPTY, LARGE},
                 {"missing.png", Png(LARGE, LARGE), Resource::STAT_EMPTY, LARGE}};
    int id = 2;
    for (const auto& each : cases) {
        const Ref<Resource> frame = branch.List(id++, each.name);
        // The mark and the saved file must both be in place before loading begins, since that is
        // when the saved picture is looked for.
        frame->smart_object = 1;
        Files::Write(frame->SmartObjPath(), each.saved);
        EXPECT_EQ(load(frame)->state, each.state) << frame->id;
        EXPECT_EQ(Shown(frame)->Width(), each.width) << frame->id;
    }
}

TEST(Resource, FetchesWhatTheChildHasMade)
{
    OpenBranch branch;
    SavedData::Init("com.example.garden");
    branch.Put("frame.png", Png(30, 20));
    const Ref<Resource> frame = branch.List(7, "frame.png");
    EXPECT_EQ(frame->SmartObjPath(), branch.folder + "/home/branches/garden/content/SmartObj/smartObj_7.png");
    frame->smart_object = 1;
    Files::Write(frame->SmartObjPath(), Png(12, 12));
    // No offset is stored for y, so it comes out as 0 in center_diff below.
    SavedData::Set("resource_7_offset_x", -3.5);
    branch.Load(7, "frame.png");
    branch.Beat(5);
    EXPECT_EQ(Shown(frame)->GetPicture()->Width(), 12);
    EXPECT_EQ(frame->center_diff, (Point{-3.5, 0}));
    frame->resource_age = 10;
    EXPECT_FALSE(frame->Retire(10)) << "a scene will want it again";

    // What a scene has drawn in the meantime is newer than the file.
    const auto drawn = Make<Picture>(15, 15);
    frame->new_bitmap_data = nullptr;
    frame->LoadSmartObj();
    // Set after the load has begun and before it ends. The arriving file of 12 x 12 must not
    // replace the drawing of 15 x 15, or the child's latest strokes would be lost.
    frame->new_bitmap_data = drawn;
    branch.Beat(5);
    EXPECT_EQ(frame->GetBitmapData(), drawn);
}

} // namespace Velm::Kivoro
