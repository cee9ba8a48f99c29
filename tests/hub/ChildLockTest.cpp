/*
 * Checks the sums that the gate asks and what a tap on it does. Show is static and acts on the
 * gate that the fixture has made, so the tests read question, answers and visibility from that
 * object. Taps go straight to CheckTouch, at positions looked up from the current answers.
 */
#include "hub/ChildLock/ChildLock.h"

#include "core/UI/Art.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>
#include <set>

using namespace Runtime;
using namespace Velm;
using Quibbo::ChildLock;

namespace
{

struct Feature : Object
{
    void Run() { runs++; }
    int runs = 0;
};

struct ChildLockTest : testing::Test
{
    bool Tap(Point at) { return gate->CheckTouch(Make<InputPoint>(at)); }
    // Finds the first button whose number is right, or the first whose number is wrong, as asked.
    // Without a match it returns the default point.
    Point PlaceOf(bool right_answer) const
    {
        for (const auto& button : gate->answers)
            if ((button->GetInt() == gate->answer) == right_answer)
                return button->Position();
        return {};
    }

    TestApplication test;
    Art art;
    const Ref<ChildLock> gate = Symbol::Named("Velm.Quibbo.ChildLock").New<ChildLock>();
};

} // namespace

TEST_F(ChildLockTest, EveryQuestionHasSixDifferentNumbersAndItsAnswerOnOneOfTheFirstFive)
{
    std::set<int> places, sums;
    for (int i = 0; i < 1000; i++) {
        ChildLock::Show();
        int a = 0, b = 0;
        ASSERT_EQ(std::sscanf(gate->_question->Text().c_str(), "%d + %d = ?", &a, &b), 2);
        std::set<int> numbers;
        for (int place = 0; place < 6; place++) {
            numbers.insert(gate->answers[place]->GetInt());
            if (gate->answers[place]->GetInt() == a + b)
                places.insert(place);
        }
        ASSERT_EQ(numbers.size(), 6u);
        // The set is sorted, so its first and last elements are the smallest and the largest
        // number.
        ASSERT_TRUE(numbers.contains(a + b) && *numbers.begin() >= 1 && *numbers.rbegin() <= 20);
        sums.insert(a + b);
    }
    // The sixth place never holds the answer, and a thousand questions are enough to see the other
    // five used.
    EXPECT_EQ(places, (std::set<int>{0, 1, 2, 3, 4}));
    // Sums lie within 1 to 20, so 19 different ones leave out a single value.
    EXPECT_EQ(sums.size(), 19u);
}

TEST_F(ChildLockTest, AnyTapClosesItAndOnlyTheRightOneRunsTheAction)
{
    const auto feature = Make<Feature>();
    ChildLock::SetCorrectCallback({feature, &Feature::Run});
    // The place is a function because Show asks a new question: a position worked out before it
    // would belong to the old answers.
    const auto answer = [&](const std::function<Point()>& place) {
        ChildLock::Show();
        test.Beat(20);
        EXPECT_TRUE(gate->IsVisible());
        const bool taken = Tap(place());
        EXPECT_FALSE(gate->IsVisible());
        EXPECT_EQ(ChildLock::state, ChildLock::STAT_DISABLED);
        return taken;
    };
    EXPECT_TRUE(answer([&] { return PlaceOf(false); }));
    EXPECT_FALSE(answer([&] { return Point{20, 20}; }));
    EXPECT_FALSE(Tap(PlaceOf(true))); // it is closed
    EXPECT_EQ(feature->runs, 0);
    EXPECT_TRUE(answer([&] { return PlaceOf(true); }));
    EXPECT_TRUE(answer([&] { return PlaceOf(true); }));
    // The action was set once and ran at both right answers, so it outlasts a closing.
    EXPECT_EQ(feature->runs, 2);
}
