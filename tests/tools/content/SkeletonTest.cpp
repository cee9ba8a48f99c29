/*
 * Turns a small figure described in XML into a package, plays it with the runtime, and compares
 * single pixels or animation keys with expected ones. Each test passes its animations as text,
 * which Make joins with the shared bones into a rig and packs. Build loads a skeleton from that
 * package, and Draw renders it for the pixel checks. The descriptions are found by relative paths,
 * so the fixture has to move the whole process into its folder first.
 */
#include "runtime/skeleton/Skeleton.h"

#include "TemporaryFolder.h"
#include "content/Workshop.h"

#include "runtime/files/Archive.h"
#include "runtime/picture/Picture.h"
#include "runtime/skeleton/Armature.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

/// A small project with a figure that has a red body, two arms, and a leg on a foot.
class SkeletonKind : public testing::Test
{
public:
    // The palette in figure.clips.xml has no sun, so the figure depends on palettes of other files
    // being found. Leg is red and Knight.Leg blue, which shows in a drawing whose leg was taken.
    SkeletonKind()
    {
        std::filesystem::current_path(project.path);
        Files::WriteText("content/palette.clips.xml", "<clips><palette sun='#ff0000'/></clips>");
        Files::WriteText("content/figure.clips.xml",
                         "<clips><palette sleeve='#00ff00'/>"
                         "<clip name='Body'><rect x='-10' y='-40' width='20' height='40' fill='sun'/></clip>"
                         "<clip name='Arm'><rect x='-3' width='6' height='30' fill='sleeve'/></clip>"
                         "<clip name='Leg'><rect x='-2' width='4' height='20' fill='sun'/></clip>"
                         "<clip name='Knight.Leg'><rect x='-2' width='4' height='20' fill='#0000ff'/></clip>"
                         "</clips>");
    }
    // Runs before the members are destroyed, so the process has left the folder by the time
    // project goes.
    ~SkeletonKind() override { std::filesystem::current_path(before); }

    // Y grows downwards. The foot stands outside the body, so it stays when the body moves and the
    // leg must reach for it.
    static constexpr const char* BONES =
        "<bone name='foot' y='20'/>"
        "<bone name='body'><part name='body' pictures='Body'/>"
        "  <bone name='leg' tip='0 20' reaches='foot'><part name='leg' pictures='Leg'/></bone>"
        "  <bone name='arm' sides='yes' x='20' y='-40' tip='0 30'><part name='arm' pictures='Arm'/></bone>"
        "  <bone name='tail' tip='0 -10' swing='2'/>"
        "</bone>";

    static Bytes Make(const std::string& rig, const std::string& look = "")
    {
        Files::WriteText("content/rig.xml", "<rig density='2'>" + std::string(BONES) + rig + "</rig>");
        const auto element = Content::Element::Read(
            "content/content.xml",
            "<skeleton name='knight' look='Knight' rig='rig.xml' art='figure.clips.xml'>" + look +
                "</skeleton>");
        Content::Workshop workshop;
        return Content::Kind::Find("skeleton")->make(element, workshop);
    }

    static Ref<Armature> Build(const std::string& rig, const std::string& look = "")
    {
        // Make is the fixture's own here and hides the runtime's, which therefore needs its
        // namespace below.
        const auto archive = Archive::Open(Make(rig, look));
        const auto read = [&](const char* name) { return archive->Read(archive->Find(name)); };
        const auto text = [&](const char* name) {
            const Bytes bytes = read(name);
            return std::string(bytes.begin(), bytes.end());
        };
        return Runtime::Make<Skeleton>(text("knight_ske.json"), text("knight_tex.json"),
                                       Picture::Decode(read("knight_tex.png")))
            ->Build();
    }

    /// What it looks like, the figure's origin in the middle.
    static Ref<Picture> Draw(Armature& armature)
    {
        const auto picture = Runtime::Make<Picture>(200, 200);
        picture->Draw(armature, Matrix().Translate(100, 100));
        return picture;
    }

    const TemporaryFolder project;
    // Initialized before the constructor's body changes the directory, so it still holds the old
    // one.
    const std::filesystem::path before = std::filesystem::current_path();
};

constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF;

} // namespace

TEST_F(SkeletonKind, ThePackagePlays)
{
    const auto armature = Build("<animation name='duck' frames='60'>"
                                "  <body y='0 30:10'/>"
                                "  <arm.right rotation='0 30:-90'/>"
                                "</animation>"
                                "<animation name='kcud' mirrors='duck'/>");
    const auto at_rest = Draw(*armature);
    // With the origin at 100, 100 the body covers x 90 to 110 and y 60 to 100, and the right arm
    // hangs from 120, 60 down to y 90.
    EXPECT_EQ(at_rest->Pixel(100, 80), RED);
    EXPECT_EQ(at_rest->Pixel(120, 80), GREEN);
    EXPECT_EQ(at_rest->Pixel(80, 80), GREEN);
    EXPECT_EQ(at_rest->Pixel(100, 101), BLUE); // the look's own leg
    EXPECT_EQ(at_rest->Pixel(100, 118), BLUE);

    armature->Player().Play("duck");
    // Half a second has to reach the keys at frame 30, where the body is 10 lower and the arm
    // turned by -90 degrees.
    armature->Advance(0.5);
    const auto ducked = Draw(*armature);
    EXPECT_EQ(ducked->Pixel(120, 95), 0u) << "the right arm points to the right";
    // The arm's joint is now at 120, 70, so it reaches right to x 150. Hanging, it would have
    // covered y 95 at x 120.
    EXPECT_EQ(ducked->Pixel(145, 70), GREEN);
    EXPECT_EQ(ducked->Pixel(80, 95), GREEN);
    EXPECT_EQ(ducked->Pixel(100, 118), BLUE) << "the foot stays where it was";
    // A leg that merely followed the body would reach y 130 and cover this pixel.
    EXPECT_EQ(ducked->Pixel(100, 122), 0u);

    armature->Player().Play("kcud");
    armature->Advance(0.5);
    // The mirror image of 145 about the middle: 200 - 145 = 55.
    EXPECT_EQ(Draw(*armature)->Pixel(55, 70), GREEN);
}

TEST_F(SkeletonKind, LoopsEndAsTheyBeginWithAllThatSwings)
{
    const auto armature =
        Build("<animation name='shake' frames='20' loop='yes'><body x='0 10:30'/></animation>");
    const AnimationData& shake = *armature->Player().Find("shake");
    ASSERT_GE(shake.tracks.size(), 2u); // the body and its tail
    // A difference between the first and last key would show as a jump at each repeat.
    for (const PoseTrack& track : shake.tracks)
        for (int i = 0; i < track.size; i++)
            EXPECT_NEAR(track.Key(0)[i], track.Key(track.keys.Count() - 1)[i], 0.01);
}

TEST_F(SkeletonKind, MistakesAreReportedWithTheirPlace)
{
    struct
    {
        const char* rig;
        const char* look;
        const char* said;
    } const cases[] = {
        {"<animation name='a' frames='9'><leg.right x='1'/></animation>", "", "no bone"},
        {"<animation name='a' frames='9'><body x='0 5:1 5:2'/></animation>", "", "no later frame"},
        {"<animation name='a' frames='9'><body x='far'/></animation>", "", "no number"},
        {"<animation name='a' frames='9'><body shows='Hat'/></animation>", "", "no picture Hat"},
        {"<animation name='a' mirrors='b'/>", "", "no animation b"},
        {"", "<bone name='wing'/>", "no bone wing"},
        {"", "<animation name='fly'/>", "no animation fly"},
    };
    for (const auto& wrong : cases)
        try {
            Make(wrong.rig, wrong.look);
            ADD_FAILURE() << wrong.rig << wrong.look;
        } catch (const Content::DescriptionError& error) {
            EXPECT_NE(error.Message().find(wrong.said), std::string::npos) << error.Message();
            // The message has to begin with the file's path, for mistakes in the rig and in the
            // look alike.
            EXPECT_EQ(error.Message().find("content/"), 0u) << error.Message();
        }
}
