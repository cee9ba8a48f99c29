/*
 * Asks for the sum of two random numbers and runs a stored action if the right button is tapped.
 * Show finds the instance through the weak child_lock that the constructor sets, Ask fills the
 * buttons, and CheckTouch judges a single touch and closes the lock.
 */
#include "hub/ChildLock/ChildLock.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <set>

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{

const ClipClass<ChildLock> REGISTERED("Velm.Quibbo.ChildLock");
const ClipClass<ChildLockNumber> REGISTERED_NUMBER("Velm.Quibbo.ChildLockNumber");

constexpr int LARGEST_TERM = 10;
constexpr int PLACES_OF_ANSWER = 5; // the last button is never right

int DrawUpTo(int largest)
{
    // Gives whole numbers from 1 up: a draw of 0.37 with a largest of 10 is 1 + int(3.7) = 4.
    return 1 + int(Random::Next() * largest);
}

} // namespace

ChildLockNumber::ChildLockNumber(const Symbol& art)
    : Button(art)
    , _text(RequiredChild<TextField>("_text"))
{
}

int ChildLockNumber::GetInt() const
{
    return Numbers::Integer(_text->Text());
}

ChildLock::ChildLock(const Symbol& art)
    : Clip(art)
    , _question(RequiredChild<TextField>("_question"))
    , btn_close(RequiredChild<Button>("btn_close"))
{
    for (size_t i = 0; i < answers.size(); i++)
        answers[i] = RequiredChild<ChildLockNumber>("ans_" + std::to_string(i + 1));
    child_lock = this;
    state = STAT_DISABLED;
    correct_callback = nullptr;
    SetVisible(false);
}

void ChildLock::SetCorrectCallback(const Callback<>& action)
{
    correct_callback = action;
}

void ChildLock::Show()
{
    if (const Ref<ChildLock> gate = child_lock.Lock()) {
        gate->Ask();
        state = STAT_ENABLED;
    }
}

void ChildLock::Ask()
{
    const int a = DrawUpTo(LARGEST_TERM);
    const int b = DrawUpTo(LARGEST_TERM);
    answer = a + b;
    _question->SetText(Numbers::ToText(a) + " + " + Numbers::ToText(b) + " = ?");

    // The answer is taken from the start, so each button's first attempt fails and a wrong number
    // is drawn. All six differ, and the loop ends because the 20 possible numbers are more than
    // enough.
    std::set<int> taken = {answer};
    for (const Ref<ChildLockNumber>& button : answers) {
        int number = answer;
        while (!taken.insert(number).second)
            number = DrawUpTo(2 * LARGEST_TERM);
        button->_text->SetText(Numbers::ToText(number));
    }
    // Replaces one wrong number with the answer; the index runs from 0 to 4.
    answers[size_t(DrawUpTo(PLACES_OF_ANSWER) - 1)]->_text->SetText(Numbers::ToText(answer));
    GoToAndPlay(1);
    SetVisible(true);
}

void ChildLock::Close()
{
    state = STAT_DISABLED;
    const Ref<ChildLock> gate = child_lock.Lock();
    if (!gate)
        return;
    gate->SetVisible(false);
    gate->btn_close->Reset();
    for (const Ref<ChildLockNumber>& button : gate->answers)
        button->Reset();
}

bool ChildLock::CheckTouch(const Ref<InputPoint>& point)
{
    for (const Ref<ChildLockNumber>& button : answers) {
        if (state != STAT_ENABLED || !button->CheckTouch(point))
            continue;
        // The action runs before Close, so a question asked by the action itself would be closed
        // as well.
        if (button->GetInt() == answer)
            Guarded(correct_callback); // an action that fails must not leave the answer on the screen
        Close();
        return true;
    }
    btn_close->SetClicked();
    Close();
    return false;
}

} // namespace Velm::Quibbo
