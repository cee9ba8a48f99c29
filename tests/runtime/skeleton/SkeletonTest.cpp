/*
 * Builds small figures from documents written in the tests, moves them on by a given time and
 * compares bones, bounds, pixels and hits with values worked out by hand. Sheet paints the pixels,
 * REGIONS names the parts of it, Flag hangs them on a bone at (10, 10), and Drawn gives a picture
 * whose pixels can be read. The later tests replace displays, nest armatures, use a figure as a
 * mask, and feed in foreign or faulty documents, which must still give an armature.
 */
#include "Figure.h"

#include "runtime/base/Error.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"
#include "runtime/picture/Drawing.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF;

/// The lines logged while it lives.
struct Lines
{
    // The hook keeps a pointer to this object, so the destructor must take it away before the
    // lines are gone, and a copy would not be hooked.
    Lines()
    {
        SetLogHook([this](std::string_view line) { all.emplace_back(line); });
    }
    ~Lines() { SetLogHook(nullptr); }
    std::vector<std::string> all;
};

/// Left half red, right half green, with a blue dot in its left bottom corner; 8 x 4, at (10, 0). Beside it
/// the same a quarter turn clockwise, at (20, 0).
Ref<Picture> Sheet()
{
    const auto sheet = Make<Picture>(32, 16);
    sheet->Fill({10, 0, 4, 4}, RED);
    sheet->Fill({14, 0, 4, 4}, GREEN);
    // Blue breaks the symmetry: with red and green alone, a picture flipped upside down would look
    // the same.
    sheet->SetPixel(10, 3, BLUE);
    sheet->Fill({20, 0, 4, 4}, RED);
    // Turned clockwise, left becomes top and bottom becomes left: red lies above green, and the
    // blue corner moves to the top left.
    sheet->Fill({20, 4, 4, 4}, GREEN);
    sheet->SetPixel(20, 0, BLUE);
    return sheet;
}

// The size of the turned region is the one it has on the sheet, 4 x 8, though it is shown as 8 x
// 4. The trimmed one uses the flag's pixels as part of a 10 x 10 picture, 2 from its left and 4
// from its top.
const char* const REGIONS = "{'name':'flag','x':10,'y':0,'width':8,'height':4},"
                            "{'name':'turned','x':20,'y':0,'width':4,'height':8,'rotated':true},"
                            "{'name':'trimmed','x':10,'y':0,'width':8,'height':4,'frameX':-2,'frameY':-4,'"
                            "frameWidth':10,'frameHeight':10}";

/// One bone at (10, 10) with a slot that has some displays.
std::string Flag(const std::string& displays)
{
    // Displays go in raw, as one or more objects with commas between them. The fields end without
    // a comma, so a caller can add more.
    return "'bone':[{'name':'pole','transform':{'x':10,'y':10}}],'slot':[{'name':'flag','parent':'pole'}],"
           "'skin':[{'slot':[{'name':'flag','display':[" +
           displays + "]}]}]";
}

Ref<Picture> Drawn(const Ref<DisplayObject>& object)
{
    const auto picture = Make<Picture>(40, 20);
    picture->Draw(*object);
    return picture;
}

const char* const HAND = "'slot':[{'name':'hand','parent':'hand'}]";

} // namespace

/// Where the bone "hand" and a point 10 units along it stand, in the middle of an animation or at rest.
TEST(Skeleton, Poses)
{
    // In the skewed case the hand's offset (0, 1) is multiplied by the parent's scY of 3, giving
    // (0, 3); the point 10 along it turns to (0, 10), so it lands at 3 + 30 = 33. Whole transforms
    // add to the rest place and turn but multiply the rest scale: halfway, x is 10 + 10, the turn
    // is 90 degrees and the scale 2 * 2, so the point lies 40 below.
    const struct
    {
        const char* what;
        // What goes inside the bone array. The cases with a reach close that array themselves and
        // open one for 'ik', which the bracket added by the loop then closes.
        const char* bones;
        // An easing of -1 squares the progress: half the time gives 0.25, and 0.25 * 20 = 5. An
        // easing of 0.5 lies midway between even progress, 0.5, and a slow end, 0.75: 0.625 * 20 =
        // 12.5. A scale of 2 stretches the timeline, so frame 5 shows what lies at 2.5.
        const char* timelines; // of an animation of 10 frames, shown at frame 5
        // Two points show the place of the bone and the turn and scale of its x axis. In the
        // two-bone reach, sides of 10 and 10 and a goal at 14.14 make a right angle, which puts
        // the elbow at (7.07, -7.07).
        Point origin, along;
    } cases[] = {
        {"rest",
         "{'name':'arm','transform':{'x':5,'skX':90,'skY':90}},"
         "{'name':'hand','parent':'arm','transform':{'x':10}}",
         "",
         {5, 10},
         {5, 20}},
        {"children listed before their parents",
         "{'name':'hand','parent':'arm','transform':{'x':10}},{'name':'arm','transform':{'x':5}}",
         "",
         {15, 0},
         {25, 0}},
        {"skew and scale of the parent",
         "{'name':'arm','transform':{'scX':2,'scY':3,'skX':0,'skY':0}},"
         "{'name':'hand','parent':'arm','transform':{'y':1,'skX':90,'skY':90}}",
         "",
         {0, 3},
         {0, 33}},
        {"own turn under a turned parent",
         "{'name':'arm','transform':{'skX':90,'skY':90}},"
         "{'name':'hand','parent':'arm','inheritRotation':false,'transform':{'x':10}}",
         "",
         {0, 10},
         {10, 10}},
        {"own turn under a mirrored parent",
         "{'name':'arm','transform':{'scX':-1}},"
         "{'name':'hand','parent':'arm','inheritRotation':0,'transform':{'x':10,'skX':90,'skY':90}}",
         "",
         {-10, 0},
         {-10, 10}},
        {"own scale",
         "{'name':'arm','transform':{'scX':2,'scY':2,'skX':90,'skY':90}},"
         "{'name':'hand','parent':'arm','inheritScale':false,'transform':{'x':10}}",
         "",
         {0, 20},
         {0, 30}},
        {"own scale under a mirrored parent",
         "{'name':'arm','transform':{'scX':-2,'scY':2}},"
         "{'name':'hand','parent':'arm','inheritScale':false,'transform':{'x':10,'skX':90,'skY':90}}",
         "",
         {-20, 0},
         {-20, 10}},
        {"own place",
         "{'name':'arm','transform':{'x':50}},"
         "{'name':'hand','parent':'arm','inheritTranslation':false,'transform':{'x':10}}",
         "",
         {10, 0},
         {20, 0}},
        {"whole transforms, relative to the rest pose",
         "{'name':'hand','transform':{'x':10,'scX':2}}",
         "'bone':[{'name':'hand','frame':[{'duration':10,'tweenEasing':0,'transform':{'x':0}},"
         "{'duration':0,'transform':{'x':20,'skX':180,'skY':180,'scX':3}}]}]",
         {20, 0},
         {20, 40}},
        {"places, turns and scales apart",
         "{'name':'hand','transform':{'x':10}}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':10,'tweenEasing':0},{'duration':0,'x':20}],"
         "'rotateFrame':[{'duration':10,'tweenEasing':0,'rotate':0},{'duration':0,'rotate':180}],"
         "'scaleFrame':[{'duration':10,'tweenEasing':0},{'duration':0,'x':3}]}]",
         {20, 0},
         {20, 20}},
        {"the shorter way round",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','rotateFrame':[{'duration':10,'tweenEasing':0,'rotate':170},"
         "{'duration':0,'rotate':-170}]}]",
         {0, 0},
         {-10, 0}},
        {"a way round with a turn more", // 90 degrees and a whole turn: half of it is 225
         "{'name':'hand'}",
         "'bone':[{'name':'hand','rotateFrame':[{'duration':10,'tweenEasing':0,'clockwise':2},"
         "{'duration':0,'rotate':90}]}]",
         {0, 0},
         {-10 * std::sqrt(0.5), -10 * std::sqrt(0.5)}},
        {"a whole turn and back",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','rotateFrame':[{'duration':2,'clockwise':1},{'duration':6,'rotate':360,"
         "'tweenEasing':0,'clockwise':-1},{'duration':0,'rotate':0}]}]",
         {0, 0},
         {-10, 0}},
        {"no tween without an easing",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':10,'tweenEasing':null,'x':1},"
         "{'duration':0,'x':20}]}]",
         {1, 0},
         {11, 0}},
        {"slow start",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':10,'tweenEasing':-1},{'duration':0,'x':20}]}]",
         {5, 0},
         {15, 0}},
        {"slow end by half",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':10,'tweenEasing':'0.5'},{'duration':0,'x':20}]"
         "}]",
         {12.5, 0},
         {22.5, 0}},
        {"a curve that stands still, leaps and stands still", // through its middle
         "{'name':'hand'}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':10,'curve':[1,0,0,1]},{'duration':0,'x':20}]}"
         "]",
         {10, 0},
         {20, 0}},
        {"two curves in a row",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':10,'curve':[0,0,0.5,1,0.5,1,0.5,1,1,1]},"
         "{'duration':0,'x':20}]}]",
         {20, 0},
         {30, 0}},
        {"a last key that leads back to the first",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','translateFrame':[{'duration':0,'tweenEasing':0,'x':10},"
         "{'duration':10,'tweenEasing':0,'x':20}]}]",
         {15, 0},
         {25, 0}},
        {"a timeline at half speed",
         "{'name':'hand'}",
         "'bone':[{'name':'hand','scale':2,'translateFrame':[{'duration':10,'tweenEasing':0},"
         "{'duration':0,'x':20}]}]",
         {5, 0},
         {15, 0}},
        {"one bone reaches for a target",
         "{'name':'hand','length':10,'transform':{'x':10}},{'name':'goal','transform':{'x':10,'y':-50}}],"
         "'ik':[{'name':'reach','bone':'hand','target':'goal'}",
         "",
         {10, 0},
         {10, -10}},
        {"two bones reach for a target", // a right angle at the elbow, above the line
         "{'name':'arm','length':10},{'name':'hand','parent':'arm','length':10,'transform':{'x':10}},"
         "{'name':'goal','transform':{'x':14.142135623730951}}],"
         "'ik':[{'name':'reach','bone':'hand','target':'goal','chain':1}",
         "",
         {10 * std::sqrt(0.5), -10 * std::sqrt(0.5)},
         {20 * std::sqrt(0.5), 0}},
        {"and bend the other way",
         "{'name':'arm','length':10},{'name':'hand','parent':'arm','length':10,'transform':{'x':10}},"
         "{'name':'goal','transform':{'x':14.142135623730951}}],"
         "'ik':[{'name':'reach','bone':'hand','target':'goal','chain':1,'bendPositive':false}",
         "",
         {10 * std::sqrt(0.5), 10 * std::sqrt(0.5)},
         {20 * std::sqrt(0.5), 0}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        const std::string timelines = *test.timelines ? std::string(",") + test.timelines : "";
        const auto figure =
            BuildFigure(std::string("'bone':[") + test.bones + "]," + HAND +
                        ",'animation':[{'name':'move','duration':10,'playTimes':0" + timelines + "}]");
        const auto hand = Mark(figure, "hand");
        // Nothing calls Play: a new armature plays by itself, and half a second at 10 frames a
        // second is frame 5.
        figure->Advance(0.5);
        const Point origin = hand->GetMatrix().Apply(Point{0, 0}),
                    along = hand->GetMatrix().Apply(Point{10, 0});
        EXPECT_NEAR(origin.x, test.origin.x, 1e-3);
        EXPECT_NEAR(origin.y, test.origin.y, 1e-3);
        EXPECT_NEAR(along.x, test.along.x, 1e-3);
        EXPECT_NEAR(along.y, test.along.y, 1e-3);
    }
}

/// Each shows the flag with its top left corner at the same place, however it lies on the sheet.
TEST(Skeleton, Displays)
{
    const struct
    {
        const char* what;
        // Placed by the region's middle unless a pivot is given: 8 x 4 around (10, 10) starts at
        // (6, 8). The trimmed region is centred by its full 10 x 10 size, from (5, 5), and its
        // visible part starts 2 and 4 further, at (7, 9). A mesh counts its corners from the bone,
        // so it starts at (10, 10).
        const char* display;
        // For the weighted mesh a corner goes through the slot's pose and back through the bone's:
        // 0 + 1 - 2 = -1, so the left edge is at 9. Its weights list, for each corner, a count and
        // then that many pairs of bone and share; the third corner has two halves of the same
        // bone.
        Rect bounds;
    } cases[] = {
        {"its middle on the bone", "{'name':'flag'}", {6, 8, 8, 4}},
        {"by another name", "{'name':'x','path':'flag','type':'image','pivot':{'x':0,'y':1}}", {10, 6, 8, 4}},
        {"turned on the sheet", "{'name':'turned'}", {6, 8, 8, 4}},
        {"trimmed", "{'name':'trimmed'}", {7, 9, 8, 4}},
        {"placed on the bone", "{'name':'flag','transform':{'x':-2,'y':2}}", {4, 10, 8, 4}},
        {"a mesh",
         "{'name':'flag','type':'mesh','vertices':[0,0,8,0,8,4,0,4],'uvs':[0,0,1,0,1,1,0,1],"
         "'triangles':[0,1,2,0,2,3]}",
         {10, 10, 8, 4}},
        {"a mesh over a turned picture",
         "{'name':'turned','type':'mesh','vertices':[0,0,8,0,8,4,0,4],'uvs':[0,0,1,0,1,1,0,1],"
         "'triangles':[0,1,2,0,2,3]}",
         {10, 10, 8, 4}},
        {"a mesh that borrows its corners, and keeps what is sound of them",
         "{'name':'turned','type':'mesh','share':'flag'},{'name':'flag','type':'mesh',"
         "'vertices':[0,0,8,0,8,4,0,4],'uvs':[0,0,1,0,1,1,0,1],'triangles':[0,1,2,0,2,3,0,1,4,-1,0,1,2]}",
         {10, 10, 8, 4}},
        {"a mesh that hangs on the bone", // which stood at (2, 0) when it was bound, and the slot at (1, 0)
         "{'name':'flag','type':'mesh','vertices':[0,0,8,0,8,4,0,4],'uvs':[0,0,1,0,1,1,0,1],"
         "'triangles':[0,1,2,0,2,3],'slotPose':[1,0,0,1,1,0],'bonePose':[0,1,0,0,1,2,0],"
         "'weights':[1,0,1,1,0,1,2,0,0.5,0,0.5,1,0,1]}",
         {9, 10, 8, 4}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        const auto flag = BuildFigure(Flag(test.display), REGIONS, Sheet());
        EXPECT_EQ(flag->Bounds(), test.bounds);
        const auto picture = Drawn(flag);
        const Rect& box = test.bounds;
        EXPECT_EQ(picture->Find(0xFF000000, 0, false), box);
        // Red left, green right and blue at the bottom left together rule out a picture that is
        // mirrored or turned.
        EXPECT_EQ(picture->Pixel(int(box.Centre().x) - 2, int(box.y) + 1), RED);
        EXPECT_EQ(picture->Pixel(int(box.Right()) - 1, int(box.y)), GREEN);
        EXPECT_EQ(picture->Pixel(int(box.x), int(box.Bottom()) - 1), BLUE);
        EXPECT_TRUE(flag->HitsShape(box.Centre()));
        EXPECT_FALSE(flag->HitsShape({box.Right() + 1, box.y + 1}));
    }
}

TEST(Skeleton, SlotsAreDrawnInTheirOrderAndColour)
{
    // One white picture serves three slots, so only their colours differ: b without red is cyan, c
    // without green is magenta.
    const auto sheet = Make<Picture>(8, 4, 0xFFFFFFFF);
    const auto figure =
        BuildFigure("'slot':[{'name':'a'},{'name':'b','color':{'rM':0}},{'name':'c','color':{'gM':0}}],"
                    "'skin':[{'name':'other'},{'name':'','slot':["
                    "{'name':'a','display':[{'name':'dot'}]},{'name':'b','display':[{'name':'dot'}]},"
                    "{'name':'c','display':[{'name':'dot'}]}]}],"
                    "'animation':[{'name':'swap','duration':4,'playTimes':0,"
                    "'zOrder':{'frame':[{'duration':2,'zOrder':[0,2]},{'zOrder':[7,1,0,-1,1,1]}]},"
                    "'slot':[{'name':'a','colorFrame':[{'duration':4,'tweenEasing':0},"
                    "{'duration':0,'value':{'aM':50,'bM':0}}]}]}]",
                    "{'name':'dot','width':8,'height':4}", sheet);
    const auto middle = [&] { return Drawn(figure)->Pixel(1, 1); };
    EXPECT_EQ(middle(), 0xFFFFFFFF); // a lies on top
    figure->Advance(0.1);
    // One frame into a fade of four, a has 87.5 percent alpha and 75 percent blue over magenta c:
    // green is 0.875 * 255 = 223 (DF), blue 0.875 * 191 + 0.125 * 255 = 199 (C7).
    EXPECT_EQ(middle(), 0xFFFFDFC7); // c shines through
    figure->Advance(0.1);
    // Each pair in zOrder is a slot and the places it moves. Slot 7 does not exist and slot 0
    // cannot go below the bottom, so only the last pair, b one place up, counts.
    EXPECT_EQ(middle(), 0xFF00FFFF); // b lies on top, by the only move that can be made
    figure->Player().Play("swap");
    EXPECT_EQ(middle(), 0xFFFFFFFF);
}

TEST(Skeleton, NestedArmaturesPlayWhileTheyAreShown)
{
    // The wheel is hidden for 5 frames, then shown; at frame 10 it gets the order to play 'stop',
    // which is an animation of the wheel and not of the car.
    const auto skeleton = Make<Skeleton>(
        Quoted(
            "{'frameRate':10,'armature':[{'name':'car','slot':[{'name':'wheel','displayIndex':-1}],"
            "'skin':[{'slot':[{'name':'wheel','display':[{'name':'w','path':'wheel','type':'armature'}]}]}],"
            "'animation':[{'name':'drive','duration':20,'slot':[{'name':'wheel','displayFrame':["
            "{'duration':5,'value':-1},{'duration':5,'value':0},{'value':0,'actions':[{'gotoAndPlay':'stop'}]"
            "}]}]}]},"
            "{'name':'wheel','bone':[{'name':'hub'}],'slot':[{'name':'hub','parent':'hub'}],"
            "'animation':[{'name':'turn','duration':10,'playTimes':0,'bone':[{'name':'hub','translateFrame':["
            "{'duration':10,'tweenEasing':0},{'duration':0,'x':10}]}]},{'name':'stop'}]}]}"),
        "{}", nullptr);
    const auto car = skeleton->Build("car");
    Slot& wheel = *car->FindSlot("wheel");
    EXPECT_EQ(wheel.DisplayName(0), "w");
    const Ref<Armature> nested = wheel.NestedArmature(0);
    const auto hub = Mark(nested, "hub");
    car->Advance(0.4);
    // The nested armature exists already, but while it is hidden its time stands still.
    EXPECT_EQ(hub->X(), 0);
    EXPECT_FALSE(nested->Parent());
    car->Advance(0.1); // shown from here on
    EXPECT_EQ(nested->Parent(), car);
    // It takes part in the same beat that shows it: 0.1 seconds are frame 1, so x is 1.
    EXPECT_NEAR(hub->X(), 1, 1e-5);
    car->Advance(0.3);
    EXPECT_NEAR(hub->X(), 4, 1e-5);
    EXPECT_EQ(car->Bounds(), (Rect{hub->X(), 0, 1, 1}));
    EXPECT_EQ(nested->Player().LastName(), "turn");
    car->Advance(0.3);
    // 1.1 seconds in, the key at frame 10 has been passed and the nested armature has carried out
    // its action.
    EXPECT_EQ(nested->Player().LastName(), "stop");
}

TEST(Skeleton, SlotsTakeOtherThings)
{
    const auto flag = BuildFigure(Flag("{'name':'flag'},{'name':'trimmed'}"), REGIONS, Sheet());
    Slot& slot = *flag->FindSlot("flag");
    EXPECT_EQ(flag->FindSlot("mast"), nullptr);
    EXPECT_EQ(slot.DisplayCount(), 2);
    EXPECT_EQ(slot.DisplayName(1), "trimmed");
    EXPECT_EQ(slot.Region(), (Rect{10, 0, 8, 4}));

    // A copy of the slot's own drawing, with something on top.
    const auto both = Make<Container>();
    const auto copy = Make<Shape>();
    // Copied before SetDisplay, after which Display gives the replacement instead of the slot's
    // own drawing.
    copy->GetDrawing().CopyFrom(slot.Display()->GetDrawing());
    both->Add(copy);
    both->Add(Make<Bitmap>(Make<Picture>(2, 2, BLUE)));
    const auto before = Drawn(flag);
    slot.SetDisplay(both);
    EXPECT_EQ(slot.Display(), both);
    // The copy keeps the drawing's offset from the bone, so the bounds stay; the bitmap starts on
    // the bone at (10, 10) and lies within them.
    EXPECT_EQ(flag->Bounds(), (Rect{6, 8, 8, 4}));
    const auto after = Drawn(flag);
    EXPECT_EQ(after->Pixel(10, 10), BLUE);
    EXPECT_EQ(after->Pixel(6, 8), before->Pixel(6, 8));
    EXPECT_TRUE(flag->HitsShape({11, 11}));

    // It stands for the one display alone.
    slot.SetDisplayIndex(1);
    // The replacement belongs to display 0, so it leaves its parent while display 1 shows, and
    // comes back with 0.
    EXPECT_EQ(flag->Bounds(), (Rect{7, 9, 8, 4}));
    EXPECT_FALSE(both->Parent());
    slot.SetDisplayIndex(2);
    EXPECT_EQ(slot.DisplayIndex(), -1);
    EXPECT_TRUE(flag->Bounds().IsEmpty());
    EXPECT_TRUE(slot.Region().IsEmpty());
    slot.SetDisplayIndex(0);
    EXPECT_TRUE(both->Parent());
    slot.SetDisplay(nullptr);
    EXPECT_EQ(Drawn(flag)->Pixel(10, 10), before->Pixel(10, 10));

    flag->SetSheet(Make<Picture>(32, 16, BLUE));
    EXPECT_EQ(Drawn(flag)->Pixel(7, 9), BLUE);
}

TEST(Skeleton, MasksWithWhatItsPicturesCover)
{
    const auto sheet = Sheet();
    // Clears the red half and the blue dot, so that only the right 4 x 4 of the flag covers
    // anything.
    sheet->Fill({10, 0, 4, 4}, 0);
    const auto flag = BuildFigure(Flag("{'name':'flag'}"), REGIONS, sheet);
    const auto root = Make<Container>();
    const auto below = Make<Bitmap>(Make<Picture>(40, 20, BLUE));
    root->Add(below);
    root->Add(flag);
    below->SetMask(flag);
    EXPECT_EQ(Drawn(root)->Find(0xFF000000, 0, false), (Rect{10, 8, 4, 4}));
    EXPECT_FALSE(flag->HitsShape({8, 10}));
    EXPECT_TRUE(flag->HitsShape({12, 10}));

    below->SetMask(nullptr);
    const auto stage = Make<Stage>();
    stage->Add(root);
    EXPECT_EQ(stage->TopmostAt({12, 10}), flag);
    // The flag lies on top, but its clear half lets the point through to what is below.
    EXPECT_EQ(stage->TopmostAt({8, 10}), below);
}

/// Each gives an armature that can be played, drawn and measured like any other, and one line in the log.
TEST(Skeleton, VersionFourTellsDepthsAndHasSoundsOnBones)
{
    const auto figure = BuildFigure(
        "'bone':[{'name':'a'}],'slot':[{'name':'front','parent':'a','z':1},{'name':'back','parent':'a'}],"
        "'animation':[{'name':'ring','duration':10,'frame':[{'duration':5},{'sound':'dong'}],"
        "'bone':[{'name':'a','frame':[{'duration':2},{'sound':'ding'}]}]}]");
    EXPECT_EQ(figure->Slots().front()->Name(), "back");
    const std::vector<EventFrame>& frames = figure->Player().Find("ring")->frames;
    // The sound on the bone at frame 2 and the animation's own at frame 5 form one list in order
    // of time; keys without an event leave no entry.
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].time, 2);
    EXPECT_EQ(frames[0].events.at(0).name, "ding");
}

TEST(Skeleton, ForeignDocuments)
{
    // The last two have bones that are their own ancestors, so no order can put parents before
    // children; not even a sound 'root' beside them saves the figure.
    const char* const documents[] = {
        "",
        "no json",
        "[]",
        "17",
        "{}",
        "{'armature':{}}",
        "{'armature':[]}",
        "{'version':'3.0','armature':[{'name':'a'}]}",
        "{'armature':[{'bone':[{'name':'a','parent':'a'}]}]}",
        "{'armature':[{'bone':[{'name':'root'},{'name':'a','parent':'b'},{'name':'b','parent':'a'}]}]}",
    };
    for (const char* document : documents) {
        SCOPED_TRACE(document);
        Lines lines;
        const auto skeleton = Make<Skeleton>(Quoted(document), "{}", nullptr);
        EXPECT_TRUE(skeleton->IsEmpty());
        EXPECT_EQ(lines.all.size(), 1u);
        // Even an empty skeleton builds an armature that can be used: it has no animations, Play
        // refuses, and its bounds are empty.
        const auto armature = skeleton->Build();
        armature->Advance(1);
        EXPECT_TRUE(armature->Player().Names().empty());
        EXPECT_FALSE(armature->Player().Play(""));
        EXPECT_FALSE(armature->Player().IsPlaying());
        EXPECT_TRUE(armature->Bounds().IsEmpty());
        Drawn(armature);
    }
}

/// What is sound in them still plays.
TEST(Skeleton, FaultyDocuments)
{
    // The armature is called 'figure', so a display of that name nests it in itself; followed
    // without a limit, building would not end. An animation whose frame plays the same animation
    // could likewise go round within one beat.
    const char* const faults[] = {
        "'bone':[{'name':'pole','parent':'nobody'},{'name':'pole'},7,null,[]]",
        "'bone':[{'name':'pole','transform':{'x':1e300,'scX':'much','skX':-1e9}}]",
        "'bone':'pole','slot':7,'skin':'','animation':{'name':'fly'}",
        "'slot':[{'name':'flag','parent':'nobody','displayIndex':1e30}]",
        "'ik':[{'name':'x','bone':'pole','target':'pole','chain':9},{'bone':'nobody'}]",
        "'skin':[{'slot':[{'name':'flag','display':[{'type':'mesh','name':'flag','vertices':[0,0,1],"
        "'uvs':[1e9,-7,0],'triangles':[0,0,0],'weights':[9,9,9],'bonePose':[-1],'slotPose':[0]}]}]}]",
        "'skin':[{'slot':[{'name':'flag','display':[{'type':'armature','name':'figure'},"
        "{'type':'armature','name':'figure'}]}]}]",
        "'animation':[{'name':'fly','duration':-5,'playTimes':-9,'frame':[{'duration':-1,'sound':'x'}],"
        "'bone':[{'name':'pole','translateFrame':[{'duration':-3,'tweenEasing':0,'curve':[1]},{'x':1}]}],"
        "'zOrder':{'frame':[{'zOrder':[-1,5,0]},{'zOrder':[99,-99]}]},"
        "'ffd':[{'slot':'flag','name':'flag','frame':[{'offset':-9,'vertices':[1,2,3]}]}]}]",
        "'animation':[{'name':'fly','frame':[{'action':'fly'}]}]",
    };
    for (const char* fault : faults) {
        SCOPED_TRACE(fault);
        // Added after the flag's own fields, so a fault in 'bone', 'slot' or 'skin' takes their
        // place. The flag region is 8000 wide on a sheet of 32.
        const auto figure =
            BuildFigure(Flag("{'name':'flag'}") + "," + fault, // the last of two fields counts

                        "{'name':'flag','x':30,'width':8000,'height':10},{'name':'x','x':-1}", Sheet());
        for (int beat = 0; beat < 10; beat++)
            figure->Advance(0.1);
        figure->HitsShape({10, 10});
        Drawn(figure);
    }
}
