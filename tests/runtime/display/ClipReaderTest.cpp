/*
 * Tests the way of a clip from markup to a drawn object. Some tests give markup straight to
 * ClipLibrary::Read, others pack it first together with a palette and icons and then read the
 * packed bytes. The results are compared as error messages, as positions and bounds of children,
 * or as pixels of a picture. Two more tests run ClipTrial, which tells whether shapes can be drawn
 * within limits of time and memory.
 */
#include "TemporaryFolder.h"

#include "runtime/display/Clip.h"
#include "runtime/display/ClipPacker.h"
#include "runtime/display/ClipTrial.h"
#include "runtime/display/TextField.h"
#include "runtime/loop/Background.h"
#include "runtime/picture/Picture.h"

#include <atomic>
#include <cmath>
#include <gtest/gtest.h>
#include <librsvg/rsvg.h>

using namespace Runtime;

namespace
{

Bytes File(const std::string& clips)
{
    const std::string text = "<clips>" + clips + "</clips>";
    return Bytes(text.begin(), text.end());
}

// Returns the message of the Error, or an empty string when reading succeeds, so a case that is
// wrongly accepted shows up as a mismatch.
std::string ErrorOf(const std::string& clips)
{
    try {
        ClipLibrary::Read(File(clips));
    } catch (const Error& error) {
        return error.Message();
    }
    return "";
}

// The clip has the same name throughout, which is why the expected messages speak of Hat.
std::string InClip(const std::string& contents)
{
    return "<clip name='Hat'>" + contents + "</clip>";
}

/// A red square, whatever the name.
std::string Icon(const std::string& name)
{
    // An empty answer means that there is no such icon; the packer reports it by name.
    return name == "none" ? "" : "<rect width='32' height='32' fill='#f00'/>";
}

// Packs the clips after a palette that defines the colour sun, the gradient sea, the look bar and
// the motion pop, then reads the result back and returns a new instance of its root. The clips go
// under the name folder + "/a", so without a folder messages begin with "/a", and with one
// pictures are looked for in it.
Ref<Clip> Packed(const std::string& clips, const std::string& folder = "")
{
    const std::string palette =
        "<clips><palette sun='#ffcc00'><linearGradient id='sea'>"
        "<stop stop-color='sun'/><stop offset='1' stop-color='#00f'/></linearGradient>"
        "<look name='bar' height='10' fill='sun'/>"
        "<motion name='pop'><key at='in' alpha='0'/><key at='in+4'/></motion>"
        "</palette></clips>";
    return ClipLibrary::Read(
               PackClips({{"palette", palette}, {folder + "/a", "<clips>" + clips + "</clips>"}}, Icon))
        ->Root()
        .New();
}

// Catches errors of packing as well as of reading what was packed, since Packed does both.
std::string PackingErrorOf(const std::string& clips)
{
    try {
        Packed(clips);
    } catch (const Error& error) {
        return error.Message();
    }
    return "";
}

// Gives the object's own position and, after it, its bounds in the parent's coordinates, so the
// object must have a parent. The two differ where the origin isn't the upper left corner, as with
// a circle.
std::string Describe(const Ref<DisplayObject>& object)
{
    const Rect box = object->BoundsIn(object->Parent().Get());
    char text[100];
    std::snprintf(text, sizeof(text), "%s at %g %g from %g %g to %g %g", object->name.c_str(), object->X(),
                  object->Y(), box.Left(), box.Top(), box.Right(), box.Bottom());
    return text;
}

} // namespace

TEST(ClipReader, ErrorsNameTheClip)
{
    std::string deep, wide;
    for (int i = 0; i < 100; i++)
        deep += "<clip>";
    for (int i = 0; i < 100; i++)
        deep += "</clip>";
    // Each clip uses the one before it ten times. W4 unfolds to 10 + 100 + 1000 + 10000 = 11110
    // objects and still passes; W5 comes to 111110 and is the first beyond 20000.
    for (int i = 0; i < 12; i++) {
        const std::string inner = "<use clip='W" + std::to_string(i) + "'/>";
        std::string ten;
        for (int j = 0; j < 10; j++)
            ten += inner;
        wide += "<clip name='W" + std::to_string(i + 1) + "'>" + ten + "</clip>";
    }

    // Faults in a nested element are reported under the path of named clips around it: the bad
    // scale sits inside a, hence Hat/a, while the bad x belongs to a itself and is reported under
    // Hat. Frames without a number follow one another, so the two with go send the clip from 1 to
    // 2 and back.
    const std::pair<std::string, std::string> CASES[] = {
        {"<clip name='A'><use clip='B'/></clip><clip name='B'><clip><use clip='A'/></clip></clip>",
         "the clip A contains itself"},
        {"<clip name='W0'/>" + wide, "W5: has more than 20000 objects"},
        {InClip("") + InClip(""), "there are two clips Hat"},
        {InClip("<frame at='1000000'/>"), "Hat: there is no frame 1000000"},
        {InClip("<frame at='0'/>"), "Hat: there is no frame 0"},
        {InClip("<frame at='3'/><frame at='3'/>"), "Hat: frame 3 stands after frame 3"},
        {"<clip name='Hat' frames='2'><frame at='3'/></clip>", "Hat: frame 3 stands after the last"},
        {InClip("<frame go='2'/><frame go='1'/>"), "Hat: frame 1 sends the clip round in a circle"},
        {InClip("<frame do='dance'/>"), "Hat: no frame can do \"dance\""},
        {InClip("<clip name='a'><key/><key at='5' ease='wobble'/></clip>"), "Hat: there is no ease wobble"},
        {InClip("<clip><key at='5'/></clip>"), "Hat: one key alone moves nothing"},
        {InClip("<clip><key at='5'/><key at='4'/></clip>"), "Hat: the key at frame 4 stands too late"},
        {InClip("<clip><key/><key at='inn'/></clip>"), "Hat: there is no label inn"},
        {InClip("<clip name='a'/><clip name='a'/>"), "Hat: has two elements named a"},
        {InClip("<clip mask='a'/>"), "Hat: there is no a for a mask"},
        {InClip("<clip name='a' x='left'/>"), "Hat: x=\"left\" is no number"},
        {InClip("<clip name='a' colour='red'/>"), "Hat: <clip> knows no colour"},
        {InClip("<clip name='a'><clip scale='1 2 3'/></clip>"),
         "Hat/a: scale=\"1 2 3\" is neither one number nor two"},
        {InClip("<use clip='Shoe'/>"), "Hat: there is no clip Shoe"},
        {InClip("<use picture='0'/>"), "Hat: the picture 0 is there only when the file is packed"},
        {InClip("<button/>"), "Hat: there is no element <button>"},
        {InClip("<clip motion='pop'/>"), "Hat: there is no motion pop"},
    };
    for (const auto& [clips, message] : CASES)
        EXPECT_EQ(ErrorOf(clips), message);
    // Only part of the message is compared, as the place where the nesting becomes too deep stands
    // before it.
    EXPECT_NE(ErrorOf(InClip(deep)).find("clips are nested too deeply"), std::string::npos);
    EXPECT_THROW(ClipLibrary::Read({}), Error);
}

TEST(ClipReader, SmallFilesThatUnfoldToLargeOnes)
{
    std::string keys, users, rectangles;
    // The motion has 2999 keys and is written once, but 400 clips use it. At the 34th use the
    // count reaches 101966 and passes the limit, though the file itself is short.
    for (int i = 1; i < 3000; i++)
        keys += "<key at='" + std::to_string(i) + "'/>";
    for (int i = 0; i < 400; i++) {
        users += "<clip motion='long'/>";
        rectangles += "<rect name='' fill='wide'/>";
    }
    EXPECT_EQ(ErrorOf("<palette><motion name='long'>" + keys + "</motion></palette>" + InClip(users)),
              "Hat: the file has more than 100000 elements and keys");
    // The same idea with length instead of number: a gradient of over 100000 characters, repeated
    // for 400 rectangles, would come to some 40 million.
    EXPECT_EQ(ErrorOf("<palette><linearGradient id='wide' a='" + std::string(100'000, 'a') + "'/></palette>" +
                      InClip(rectangles)),
              "Hat: its looks and gradients unfold to too much");
    // No clip here holds more than one element, but each leads to the one before. The reader has
    // to stop at C60 instead of following the chain through all 19000.
    std::string chain = "<clip name='C0'/>";
    for (int i = 1; i < 19'000; i++)
        chain +=
            "<clip name='C" + std::to_string(i) + "'><use clip='C" + std::to_string(i - 1) + "'/></clip>";
    EXPECT_EQ(ErrorOf(chain), "C60: clips are nested too deeply");
    EXPECT_THROW(ClipLibrary::Read(Bytes{'c', 'l', 'i', 'p', 's', ' ', '1', '\n', 7}), Error);
}

/// Returns whether a hub could draw these shapes. Each trial ends after ten seconds.
TEST(ClipTrial, FindsWhatWouldEndOrFreezeTheHub)
{
    const auto times = [](int count, const std::string& text) {
        std::string all;
        for (int i = 0; i < count; i++)
            all += text;
        return all;
    };
    // Point i lies at the angle 0.001 * i * reach in radians, on a radius of 500. A reach of 20
    // makes short steps of about ten units along the rim, while 2000 jumps two radians each time,
    // so that thousands of long lines cross one another.
    const auto path = [](int lines, int reach) { // its points lie in a circle, each `reach` from the last
        std::string data = "<path stroke='red' d='M0 0";
        for (int i = 0; i < lines; i++)
            data += "L" + std::to_string(int(500 * std::cos(0.001 * i * reach))) + " " +
                    std::to_string(int(500 * std::sin(0.001 * i * reach)));
        return data + "'/>";
    };
    // The kernel of order 50 needs 50 * 50 = 2500 numbers, and whether it can be drawn depends on
    // the librsvg the test is built with. In the last case each half-transparent group needs a
    // surface of its own: 4000 * 4000 pixels of four bytes are 64 MB, and forty of them 2.56 GB.
    const struct
    {
        const char* what;
        std::string shapes;
        bool can_be_drawn;
    } CASES[] = {
        {"a traced drawing", times(100, path(300, 20)), true},
        {"a tangle", path(30'000, 2000), false},
        {"some soft shadows",
         "<svg><filter id='f'><feGaussianBlur stdDeviation='5'/></filter>" +
             times(50, "<rect width='99' height='99' filter='url(#f)'/>") + "</svg>",
         true},
        {"what an older librsvg can't take",
         "<svg><filter id='f'><feConvolveMatrix order='50' kernelMatrix='" + times(2500, "1 ") +
             "'/></filter><rect width='9' height='9' filter='url(#f)'/></svg>",
         LIBRSVG_CHECK_VERSION(2, 60, 0)},
#ifndef __SANITIZE_ADDRESS__ // with which the trial has no limit of memory
        {"more than a gigabyte of surfaces",
         times(40, "<g opacity='0.5'>") + "<rect width='4000' height='4000'/>" + times(40, "</g>"), false},
#endif
    };
    for (const auto& [what, shapes, can_be_drawn] : CASES)
        EXPECT_EQ(ClipTrial::CanBeDrawn(File(InClip(shapes))), can_be_drawn) << what;
}

// A trial that starts while the background is already ending must give up with an Error. The work
// therefore signals that it runs, waits for the end to begin, and only then starts its trial.
TEST(ClipTrial, IsBrokenOffWhenTheHubIsClosed)
{
    std::atomic<bool> has_begun = false;
    std::string fault;
    const auto work = [&] {
        has_begun = true;
        has_begun.notify_one();
        // Holds the trial back until Reset has begun; started earlier, it could finish in the
        // ordinary way and leave fault empty.
        while (!Background::IsEnding()) {
        }
        try {
            ClipTrial::CanBeDrawn(File(InClip("<rect width='9' height='9'/>")));
        } catch (const Error& error) {
            fault = error.Message();
        }
    };
    Background::Run(work, [] {});
    // Without this wait, Reset could come before the work has started at all.
    has_begun.wait(false);
    // The work refers to locals of this test, and fault is read right after, so this relies on
    // Reset returning only when the work is done.
    Background::Reset();
    EXPECT_EQ(fault, "the hub was closed during a trial");
}

// Named shapes become children of their own, while neighbours without a name are drawn together as
// one. The first rectangle and the icon share a child from 0 -4 to 44 10, because an icon is
// centred on its place: size 8 at x 40 spans 36 to 44. The last rectangle can't join them, as it
// has to lie above the named children between.
TEST(ClipPacker, ShapesAndIconsBecomeChildren)
{
    const auto clip = Packed(InClip("<rect width='10' height='10'/><use icon='x' size='8' x='40'/>"
                                    "<rect name='bar' x='-30' y='5' width='60' height='10'/>"
                                    "<circle name='disc' cx='7' cy='8' r='3'/>"
                                    "<use name='icon' icon='x' size='64' x='10' y='20'/>"
                                    "<text name='left' align='left' x='5' width='50' height='20'>1</text>"
                                    "<text name='middle' x='5' width='50' height='20'>1</text>"
                                    "<rect width='4' height='4'/>"));
    // The origin of a shape depends on its kind: the corner for a rectangle, the centre for a
    // circle or an icon. Texts are centred on y, so a height of 20 starts at -10; left begins at
    // its x of 5, and middle starts half its width before it, at -20.
    const std::string CHILDREN[] = {" at 0 0 from 0 -4 to 44 10",
                                    "bar at -30 5 from -30 5 to 30 15",
                                    "disc at 7 8 from 4 5 to 10 11",
                                    "icon at 10 20 from -22 -12 to 42 52",
                                    "left at 5 -10 from 5 -10 to 55 10",
                                    "middle at -20 -10 from -20 -10 to 30 10",
                                    " at 0 0 from 0 0 to 4 4"};
    ASSERT_EQ(clip->Count(), int(std::size(CHILDREN)));
    for (int i = 0; i < clip->Count(); i++)
        EXPECT_EQ(Describe(clip->At(i)), CHILDREN[i]);
}

TEST(ClipPacker, PaletteAndIconsReachEveryShape)
{
    // One shape for each way into the palette: a colour, a gradient, a look, a tint and the colour
    // of a text, with an icon inside a group besides. The attribute with the prefix editor is
    // accepted without complaint.
    const auto clip =
        Packed(InClip("<g editor:id='4'><rect x='-10' width='10' height='10' fill='sun'/></g>"
                      "<rect width='100' height='10' fill='sea'/>"
                      "<rect look='bar' y='20' width='10'/>"
                      "<g transform='translate(0 30)'><use icon='x' size='10' x='5' y='5'/></g>"
                      "<rect name='half' y='40' width='10' height='10' fill='white' tint='sun 0.5'/>"
                      "<text name='text' colour='sun' width='9'/>"));
    const auto picture = Make<Picture>(110, 50);
    // Moved by 10, because the first rectangle begins at x -10 and would lie outside the picture.
    // The x of each pixel below is therefore 10 more than in the clip.
    picture->Draw(*clip, Matrix().Translate(10, 0));
    EXPECT_EQ(picture->Pixel(5, 5), 0xFFFFCC00);
    EXPECT_EQ(picture->Pixel(10, 5) >> 16, 0xFFFEu) << "the gradient begins with the sun";
    EXPECT_LT(picture->Pixel(109, 5) >> 16 & 255, 4u);
    EXPECT_EQ(picture->Pixel(15, 25), 0xFFFFCC00);
    EXPECT_EQ(picture->Pixel(15, 35), 0xFFFF0000);
    // Half white and half sun: green is (255 + 204) / 2, rounded to E6, and blue is (255 + 0) / 2,
    // rounded to 80.
    EXPECT_EQ(picture->Pixel(15, 45), 0xFFFFE680);
    EXPECT_EQ(clip->Child<TextField>("text")->Format().colour, 0xFFCC00u);
}

// Four drawings define a gradient with the same id a, two red and two green, each colour once
// inside <svg> and once without. If the ids were shared across the clip, some squares would take
// the colour of another drawing.
TEST(ClipPacker, PastedDrawingsKeepTheirOwnGradients)
{
    std::string drawings;
    // The letter w occurs once in each drawing, in width, so counting it gives the number of
    // drawings so far and places the squares at x 0, 10, 20 and 30.
    for (const std::string colour : {"#f00", "#0f0"})
        for (const auto& [start, end] : {std::pair("<svg>", "</svg>"), std::pair("", "")})
            drawings += start + ("<defs><linearGradient id='a'><stop stop-color='" + colour) +
                        "'/></linearGradient></defs><rect width='10' height='10' fill='url(#a)' x='" +
                        std::to_string(10 * std::count(drawings.begin(), drawings.end(), 'w')) + "'/>" + end;
    const uint32_t COLOURS[] = {0xFFFF0000, 0xFFFF0000, 0xFF00FF00, 0xFF00FF00};
    for (const std::string& pasted :
         {drawings, "<g>" + drawings + "</g>", "<g name='hat'>" + drawings + "</g>"}) {
        const auto picture = Make<Picture>(40, 10);
        picture->Draw(*Packed(InClip(pasted)));
        for (int i = 0; i < 4; i++)
            EXPECT_EQ(picture->Pixel(10 * i + 5, 5), COLOURS[i]) << i << " of " << pasted;
    }
}

TEST(ClipPacker, PicturesLieBesideTheFile)
{
    const TemporaryFolder folder;
    // Has to be there before Packed runs, since the packer needs the file.
    Files::Write(folder.path + "/wood.png", Make<Picture>(40, 20, 0xFF00FF00)->EncodePng());
    const auto clip = Packed(InClip("<use name='a' picture='wood.png' x='100' rotation='90'/>"
                                    "<use name='b' picture='wood.png'/>"),
                             folder.path);
    // The picture of 40 by 20 is centred on its place. Turned by 90 degrees, its corner at -20 -10
    // moves to 10 -20, which with x 100 gives 110 -20, and the box becomes 20 wide and 40 high.
    EXPECT_EQ(Describe(clip->Child("a")), "a at 110 -20 from 90 -20 to 110 20");
    EXPECT_EQ(Describe(clip->Child("b")), "b at -20 -10 from -20 -10 to 20 10");
}

TEST(ClipPacker, SharedMotionsGoByLabels)
{
    // The label in stands at frame 3, so the keys of pop fall on frames 3 and 7. Frame 5 is
    // halfway from alpha 0 to 1, hence the black at 0x80, and the last key makes the clip 7 frames
    // long.
    const auto clip = Packed(InClip("<frame/><frame at='3' label='in'/><group motion='pop'>"
                                    "<rect name='a' width='10' height='10' fill='#000'/></group>"));
    clip->GoToAndStop(5);
    const auto picture = Make<Picture>(10, 10);
    picture->Draw(*clip);
    EXPECT_EQ(picture->Pixel(5, 5), 0x80000000);
    // The motion fades the group and not what is in it, so the rectangle keeps its full alpha.
    EXPECT_EQ(clip->Child("a")->Alpha(), 1);
    EXPECT_EQ(clip->TotalFrames(), 7);
}

TEST(ClipPacker, AClipWithSeveralNamesIsThereUnderEach)
{
    // White space in the name separates names, line breaks included, and each of them leads to a
    // clip with the same contents.
    const auto library = ClipLibrary::Read(PackClips(
        {{"/a", "<clips><clip name='Cap\n Hat'><rect name='rim' width='9' height='9'/></clip></clips>"}},
        Icon));
    EXPECT_EQ(library->Names(), (std::vector<std::string>{"Cap", "Hat"}));
    for (const char* name : {"Cap", "Hat"})
        EXPECT_TRUE(library->Find(name).New()->Child("rim")) << name;
}

TEST(ClipPacker, ErrorsNameFileAndClip)
{
    // The file comes first, then the clip. Each case has one fault and is otherwise complete: the
    // missing icon does have a size, for instance, so that the size isn't what gets reported. The
    // motion pop fails here because no frame of the clip carries the label in.
    const std::pair<std::string, std::string> CASES[] = {
        {InClip("<use icon='none' size='9'/>"), "/a: Hat: there is no icon none"},
        {InClip("<use icon='x'/>"), "/a: Hat: the icon x needs a size and a place in numbers"},
        {InClip("<use icon='x' size='9' sise='9'/>"), "/a: Hat: an icon knows no sise"},
        {InClip("<rect look='none'/>"), "/a: Hat: there is no look none"},
        {InClip("<svg><g><image href='data:'/></g></svg>"),
         "/a: Hat: a picture embedded in SVG is never shown; keep it in a file, and write <use picture>"},
        {InClip("<g><use clip='Hat'/></g>"),
         "/a: Hat: <use> takes only icons inside <g>; write <group> for the outer element"},
        {InClip("<svg xmlns:svg='http://www.w3.org/2000/svg'><svg:rect/></svg>"),
         "/a: Hat: <svg:rect> is never drawn; write its name without \"svg:\""},
        {InClip("<frame go='lost'/>"), "/a: Hat: there is no label lost"},
        {InClip("<group motion='pop'/>"), "/a: Hat: has none of the labels that the motion pop goes by"},
        {InClip("") + InClip(""), "/a: there is another clip Hat in /a"},
    };
    for (const auto& [clips, message] : CASES)
        EXPECT_EQ(PackingErrorOf(clips), message);
}
