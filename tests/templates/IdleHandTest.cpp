#include "templates/PlayedBranch.h"

namespace Velm::Kivoro
{
namespace
{

/// What the hand shows in the kinds of scene that give it no steps of their own.
struct IdleHandTest : PlayedBranch<TemplatePlay>
{
    bool Comes(double seconds)
    {
        return Await([&] { return bool(scene->hint->activeAnimation); }, seconds);
    }
};

TEST_F(IdleHandTest, PointsAtTheNextButtonAfterTenSecondsWhereOneMayLeaveAtAnyTime)
{
    const std::string panel = Tag("categories", Tag("category", Tag("category_img_id", "res1")));
    for (const int kind : {31, 33, 45, 52}) {
        Play(kind, "", Object("image", 0, RED, {500, 300}), panel); // it needs something to point at
        EXPECT_FALSE(Comes(9)) << kind;
        ASSERT_TRUE(Comes(2)) << kind;
        EXPECT_EQ(scene->hint->activeObj, scene->btn_next) << kind;
    }
}

TEST_F(IdleHandTest, ComesAlsoWhileAFingerRestsInTheSalon)
{
    Play(52, "", Object("image", 0, RED, {500, 300}));
    Hold({500, 300});
    EXPECT_TRUE(Comes(12));
}

TEST_F(IdleHandTest, StaysAwayWhereTheSceneHasNothingToShow)
{
    const std::string things =
        Object("gameplay_obj", 2, RED, {300, 300}) + Object("target", 25, RED, {300, 300});
    for (const int kind : {49, 55, 57}) {
        Play(kind, Setting("must_click_in_sequence", "0"), things);
        EXPECT_FALSE(Comes(12)) << kind;
    }
}

} // namespace
} // namespace Velm::Kivoro
