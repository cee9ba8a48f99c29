/*
 * Builds small clips from XML text, moves them on by hand and checks the frame they are on, the
 * children they show and where those lie. A test usually gets its clip from New, lets time pass
 * with Beat and then compares. Clips in one test share a clock, since a beat advances them
 * together. Door and Guard look from inside: Door is bound to names in the XML and records what
 * its constructor can see, while Guard is called from a frame. Class bindings and the application
 * library are global, so the test that sets the library clears it again.
 */
#include "runtime/display/Clip.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

// Goes through ReadOwn, which makes a Door of a clip with that class's full name.
// ClipLibrary::Read, used further down, leaves such a clip plain.
Ref<ClipLibrary> Read(const std::string& clips)
{
    const std::string text = "<clips>" + clips + "</clips>";
    return ClipLibrary::ReadOwn(Bytes(text.begin(), text.end()));
}

// The Ref to the library ends with this statement, so the clip has to work on without its caller
// holding the library.
Ref<Clip> New(const std::string& contents)
{
    return Read("<clip name='Tested'>" + contents + "</clip>")->Find("Tested").New();
}

// Zero or less does nothing. The call names no clip, so clips made earlier in the same test move
// on too.
void Beat(int times = 1)
{
    while (times-- > 0)
        Clip::AdvanceAll();
}

/// Sees its children in its constructor, and its own place.
struct Door : Clip
{
    // Members are initialised in the order of their declaration and after Clip(art), so the three
    // values are taken before the body writes anything. For "moved", x_at_start is 9 although X is
    // 500 afterwards.
    explicit Door(const Symbol& art)
        : Clip(art)
        , handle(Child<Clip>("handle"))
        , x_at_start(X())
        , name_at_start(name)
    {
        if (name == "shy")
            SetVisible(false);
        if (name == "moved")
            SetX(500);
    }
    void Created() override { created = true; }

    Ref<Clip> handle;
    double x_at_start;
    std::string name_at_start;
    bool created = false;
};
// These two objects do their work by being constructed: one binds Door to a full name, the other
// to names that begin with "secret_".
const ClipClass<Door> DOOR("Test.House.Door");
const ClipClass<Door> SECRET_DOORS("secret_*");

struct Guard : Object
{
    // Notes the frame before it sends the other clip away. Two arrivals on frame 3 read "3 3 ".
    void Arrived()
    {
        seen += std::to_string(clip->CurrentFrame()) + " ";
        if (sends)
            sends->GoToAndPlay(1);
    }
    Ref<Clip> clip, sends;
    std::string seen;
};

} // namespace

// "bar" exists but is a plain Container, so asking for it as a Clip fails with the same message as
// asking for "btn_ok", which is not there at all.
TEST(RequiredChild, NamesTheClipAndTheChildThatIsMissingOrOfAnotherClass)
{
    const auto clip = Make<Clip>();
    clip->name = "panel";
    const auto child = Make<Container>();
    child->name = "bar";
    clip->Add(child);
    EXPECT_EQ(clip->RequiredChild<Container>("bar"), child);
    for (const std::string name : {"bar", "btn_ok"}) {
        try {
            clip->RequiredChild<Clip>(name);
            // Reached when nothing was thrown; without it a call that returned quietly would pass.
            ADD_FAILURE() << name;
        } catch (const Error& error) {
            EXPECT_NE(error.Message().find("\"panel\" has no child \"" + name), std::string::npos);
        }
    }
}

TEST(Clip, PlaysAFrameABeatAndWraps)
{
    const auto clip = New("<frame/><frame/><frame/>");
    EXPECT_EQ(clip->TotalFrames(), 3);
    std::string seen;
    for (int i = 0; i < 5; i++) {
        // The frame is read before the beat, so the first digit is the frame on which a new clip
        // starts.
        seen += std::to_string(clip->CurrentFrame());
        Beat();
    }
    EXPECT_EQ(seen, "12312");

    // A clip without frame elements still has one frame. It counts as playing and as being on its
    // last frame at once, and wraps from 1 to 1.
    const auto still = New("");
    Beat(3);
    EXPECT_TRUE(still->IsPlaying() && still->IsOnLastFrame());
    EXPECT_EQ(still->CurrentFrame(), 1);
}

TEST(Clip, StopsActOnArrival)
{
    // The highest "at" gives the length, here 7 frames, with stops on 1 and 5.
    const auto clip = New("<frame do='stop'/><frame at='3' label='in'/><frame at='5' do='stop'/>"
                          "<frame at='7'/>");
    Beat(2);
    EXPECT_EQ(clip->CurrentFrame(), 1);
    clip->Play(); // leaves the frame on which it rests
    // Plays 2, 3, 4, 5 and rests there; the other five beats change nothing.
    Beat(9);
    EXPECT_EQ(clip->CurrentFrame(), 5);
    clip->GoToAndPlay(5); // already there
    // Going to the frame it is on is no arrival, so the stop on 5 does not act again: it plays 6,
    // 7 and then 1, where the next stop holds it.
    Beat(9);
    EXPECT_EQ(clip->CurrentFrame(), 1) << "wraps and stops on frame 1";
    clip->GoToAndPlay(5); // arrives by a jump
    EXPECT_FALSE(clip->IsPlaying());

    clip->AddStop(4);
    // "in" is frame 3, so a single beat reaches the stop that code has just put on 4.
    clip->GoToAndPlay("in");
    Beat(9);
    EXPECT_EQ(clip->CurrentFrame(), 4);
    // An unknown label does not set the resting clip in motion.
    clip->GoToAndPlay("no such label");
    EXPECT_FALSE(clip->IsPlaying());
    // A number past the end counts as the last frame, and NextFrame does not wrap from there as
    // playing does.
    clip->GoToAndStop(99);
    EXPECT_EQ(clip->CurrentFrame(), 7);
    clip->NextFrame();
    EXPECT_EQ(clip->CurrentFrame(), 7);
    clip->PreviousFrame();
    EXPECT_EQ(clip->CurrentFrame(), 6);

    const auto stopped = New("<frame/><frame/>");
    stopped->AddStop(1); // as a constructor does it
    // The clip was on frame 1 before the stop was added, yet the stop has to hold it there.
    Beat();
    EXPECT_EQ(stopped->CurrentFrame(), 1);
}

TEST(Clip, FrameActions)
{
    // Plays to 4, hides there and goes back to rest on 1, which shows it again when it plays on.
    const auto clip = New("<frame/><frame do='show'/><frame at='4' do='hide stop' go='1'/>");
    Beat(3);
    EXPECT_FALSE(clip->IsVisible());
    EXPECT_EQ(clip->CurrentFrame(), 1);
    // The jump back came with a stop, so frame 1 is a place of rest and another beat must not
    // leave it.
    Beat();
    EXPECT_EQ(clip->CurrentFrame(), 1);
    clip->Play();
    Beat();
    EXPECT_TRUE(clip->IsVisible());

    const auto loop = New("<frame/><frame label='idle'/><frame/><frame go='idle'/>");
    // The third beat reaches frame 4 and its jump is done within that beat, so frame 4 is never
    // seen from outside. Without a stop the clip plays on from 2.
    Beat(3);
    EXPECT_EQ(loop->CurrentFrame(), 2);
    EXPECT_TRUE(loop->IsPlaying());
}

// CurrentLabel gives the latest label at or before the frame, FrameLabel just one that stands on
// the frame itself. On frame 3 the first is still "in" and the second empty.
TEST(Clip, TwoLabelTests)
{
    const auto clip =
        New("<frame at='2' label='in'/><frame at='4' label='twice'/><frame at='5' label='twice'/>");
    const struct
    {
        int frame;
        const char *current, *exact;
    } CASES[] = {{1, "", ""}, {2, "in", "in"}, {3, "in", ""}, {4, "twice", "twice"}, {5, "twice", "twice"}};
    for (const auto& expected : CASES) {
        clip->GoToAndStop(expected.frame);
        EXPECT_EQ(clip->CurrentLabel(), expected.current) << expected.frame;
        EXPECT_EQ(clip->FrameLabel(), expected.exact) << expected.frame;
    }
    // A label used twice is listed twice, and a jump to it takes the first, frame 4.
    ASSERT_EQ(clip->Labels().size(), 3u);
    clip->GoToAndStop("twice");
    EXPECT_EQ(clip->CurrentFrame(), 4);
}

TEST(Clip, JumpShowsTheFramesChildrenAtOnce)
{
    const auto clip = New("<frame label='idle' do='stop'><clip frames='5'/></frame>"
                          "<frame label='fall'><clip frames='7'/></frame>");
    // This Ref keeps the first child alive after it has been replaced, so the comparison further
    // down cannot be fooled by a new object at the same address.
    const auto idle = clip->First().As<Clip>();
    Beat(3);
    EXPECT_EQ(idle->CurrentFrame(), 4) << "a nested clip plays on while its parent rests";
    clip->GoToAndStop("fall");
    // No beat has passed since the jump: the old child is already gone and the new one stands on
    // its own frame 1.
    ASSERT_EQ(clip->Count(), 1);
    EXPECT_EQ(clip->First().As<Clip>()->TotalFrames(), 7);
    EXPECT_EQ(clip->First().As<Clip>()->CurrentFrame(), 1);
    clip->GoToAndStop("idle");
    EXPECT_NE(clip->First(), idle) << "a fresh one";
    Beat();
    EXPECT_EQ(clip->First().As<Clip>()->CurrentFrame(), 2);
}

TEST(Clip, NamedChildrenPersistAndKeepTheirOrder)
{
    const auto clip = New("<clip name='low'/><clip name='middle' from='2' to='3'/><clip name='high' to='3'/>"
                          "<frame at='4'/>");
    // Lists the children in their order in the container, which is the order of the XML and not
    // that of their coming: "middle" appears on frame 2 but goes below "high".
    const auto names = [&clip] {
        std::string names;
        for (const auto& child : clip->Children())
            names += child->name + " ";
        return names;
    };
    const auto low = clip->Child("low"), high = clip->Child("high");
    EXPECT_EQ(names(), "low high ");
    Beat();
    EXPECT_EQ(names(), "low middle high ");
    EXPECT_EQ(clip->Child("high"), high);
    // Frame 4 lies outside both "from 2 to 3" and "to 3", which leaves "low". The next beat wraps
    // to 1, where "high" begins again while "low" has stayed the same object throughout.
    Beat(2);
    EXPECT_EQ(names(), "low ");
    Beat();
    EXPECT_EQ(names(), "low high ");
    EXPECT_EQ(clip->Child("low"), low);

    // What code has taken away stays away until its frames begin anew.
    clip->Child("high")->RemoveFromParent();
    // Frames 2 and 3 are still part of the stretch in which "high" was removed. It comes back when
    // the clip wraps to frame 1 two beats later.
    Beat(2);
    EXPECT_EQ(names(), "low middle ");
    Beat(2);
    EXPECT_EQ(names(), "low high ");
}

TEST(Clip, TweensUntilCodeWrites)
{
    const auto clip =
        New("<clip name='a'><key/><key at='11' x='100' alpha='0.5'/></clip>"
            "<clip name='b' x='7'><key/><key at='11' x='107' scale='3 1' rotation='90'/></clip>");
    const auto a = clip->Child("a"), b = clip->Child("b");
    // Five beats lead to frame 6, halfway between the keys at 1 and 11. The clip's own x is where
    // its first key starts, so b is at 7 + 100 / 2 = 57.
    Beat(5);
    EXPECT_DOUBLE_EQ(a->X(), 50);
    EXPECT_DOUBLE_EQ(a->Alpha(), 0.75);
    EXPECT_DOUBLE_EQ(b->X(), 57);
    EXPECT_DOUBLE_EQ(b->ScaleX(), 2);
    EXPECT_DOUBLE_EQ(b->Rotation(), 45);
    a->SetVisible(false); // is no placing
    // Writing one coordinate ends the whole tween of b: its x stays at 57 too, while a, which was
    // merely hidden, goes on to 100.
    b->SetY(30);
    Beat(5);
    EXPECT_DOUBLE_EQ(a->X(), 100);
    EXPECT_DOUBLE_EQ(b->X(), 57);
}

TEST(Clip, TurnsWithoutAHitch)
{
    // The last key stands on 5, one past the four frames, so that a full turn is cut into steps of
    // 90 and frame 4 does not repeat frame 1. A rotation of 270 reads as -90.
    const auto wheel = New("<clip frames='4'><clip><key/><key at='5' rotation='360'/></clip></clip>");
    const auto turned = wheel->First().As<Clip>()->First();
    for (const double degrees : {0, 90, 180, -90, 0, 90}) {
        EXPECT_DOUBLE_EQ(turned->Rotation(), degrees);
        Beat();
    }
}

TEST(Clip, GroupMovesAsOneAndLeavesItsChildrenTheirPlaces)
{
    const auto clip = New("<group x='100' y='0'><key scale='0.5' alpha='0'/><key at='11'/>"
                          "<clip name='button' x='140' y='20'/></group>");
    const auto button = clip->Child("button");
    EXPECT_EQ(button->Position(), (Point{140, 20})) << "the place that code reads and writes";
    // The group scales about its own place: 100 + 0.5 * (140 - 100) = 120 across and 0.5 * 20 = 10
    // down.
    EXPECT_EQ(button->ToStage({0, 0}), (Point{120, 10}));
    button->SetX(180);
    // On frame 6 the group's scale is 0.75, and 100 + 0.75 * 80 = 160. Unlike a tween of the child
    // itself, the group goes on moving it after code has written its x.
    Beat(5);
    EXPECT_EQ(button->ToStage({0, 0}), (Point{160, 15}));
    Beat(5);
    EXPECT_EQ(button->ToStage({0, 0}), (Point{180, 20}));
    // Back at scale 0.5, so that the next check can tell whether the group still acts on a child
    // that has left for another container.
    clip->GoToAndStop(1);
    const auto elsewhere = Make<Container>();
    elsewhere->Add(button);
    EXPECT_EQ(button->ToStage({0, 0}), (Point{180, 20}));
}

TEST(Clip, ClassesAndTheirConstructors)
{
    // "Door" is found from within Test.House.Room as Test.House.Door, both as a class and as a
    // clip to use.
    const auto library = Read("<clip name='Test.House.Door'><clip name='handle'/></clip>"
                              "<clip name='Test.House.Room'>"
                              "  <clip name='inner' class='Door' x='5'><clip name='handle'/></clip>"
                              "  <use name='outer' clip='Door' x='7'/>"
                              "  <use name='shy' clip='Door' x='8'><key/><key at='3' x='28'/></use>"
                              "  <use name='moved' clip='Door' x='9'/>"
                              "</clip>");
    const auto room = library->Find("Test.House.Room").New();
    for (const auto& [name, x] : {std::pair{"inner", 5}, {"outer", 7}, {"shy", 8}, {"moved", 9}}) {
        const auto door = room->Child<Door>(name);
        // Asserted, since the lines below would follow a null Ref.
        ASSERT_TRUE(door) << name;
        EXPECT_TRUE(door->handle && door->created) << name;
        EXPECT_EQ(door->x_at_start, x) << name;
        EXPECT_EQ(door->name_at_start, name);
    }
    EXPECT_EQ(room->Child<Door>("outer")->SymbolName(), "Test.House.Door");
    // "inner" is drawn in place and merely takes the class, so it has no symbol name, unlike
    // "outer", which uses the named clip.
    EXPECT_EQ(room->Child<Door>("inner")->SymbolName(), "");
    EXPECT_FALSE(room->Child("shy")->IsVisible());
    EXPECT_EQ(room->Child("moved")->X(), 500) << "what a constructor writes stays";
    // Hiding "shy" in its constructor does not end its tween: frame 3 puts it at 28.
    Beat(2);
    EXPECT_EQ(room->Child("shy")->X(), 28);
}

TEST(Clip, DataIsPlainClipsButForClaimedNames)
{
    const std::string text = "<clips><clip name='Test.House.Door'/><clip name='secret_7'/></clips>";
    const auto library = ClipLibrary::Read(Bytes(text.begin(), text.end()));
    // New gives an empty Ref when the clip made is not of the class asked for.
    EXPECT_FALSE(library->Find("Test.House.Door").New<Door>());
    EXPECT_TRUE(library->Find("secret_7").New<Door>());
    EXPECT_EQ(library->Root().Name(), "secret_7");
    // "Test.House" is only the beginning of a name and finds nothing. An absent symbol can still
    // be made and gives a plain clip of one frame.
    EXPECT_TRUE(library->Find("Test.House").IsAbsent());
    EXPECT_EQ(library->Find("Test.House").New()->TotalFrames(), 1);

    ClipLibrary::SetApplication(Read(""));
    const Symbol not_drawn = Symbol::Named("Test.House.Door");
    // There is no drawing of that name, but the class is registered for it, so a Door without
    // children comes about.
    EXPECT_TRUE(not_drawn.IsAbsent() && not_drawn.New<Door>());
    // Global state: later tests must not find this library.
    ClipLibrary::SetApplication(nullptr);
}

TEST(Clip, FrameCodeRunsAfterAllHaveMovedOn)
{
    const auto clip = New("<frame at='4'/>"), other = New("<frame at='9'/>");
    const auto guard = Make<Guard>();
    guard->clip = clip;
    guard->sends = other;
    clip->AddFrameAction(3, {guard, &Guard::Arrived});
    // Both clips reach frame 3 before the code runs and sends the other to 1. Had it run in
    // between, the other would have moved on to 2 in the same beat.
    Beat(2);
    EXPECT_EQ(other->CurrentFrame(), 1) << "the frame that the code chose is seen";
    Beat();
    EXPECT_EQ(other->CurrentFrame(), 2);
    // A jump runs the frame's code as well, without a beat.
    clip->GoToAndStop(3);
    EXPECT_EQ(guard->seen, "3 3 ");
}

// Checks by not crashing. The clip is first held by its container alone, then released but not yet
// freed, then freed, and a beat is run in each state.
TEST(Clip, MayVanishWhileItPlays)
{
    auto clip = New("<frame at='4'/>");
    const auto holder = Make<Container>();
    holder->Add(clip);
    clip = nullptr;
    Beat();
    holder->RemoveAll();
    Beat();
    DisplayObject::FreeReleased();
    Beat();
}
