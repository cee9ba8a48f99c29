#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

#include <array>

namespace Velm::Quibbo
{

/// One of the numbers that the gate offers.
class ChildLockNumber : public Button
{
public:
    explicit ChildLockNumber(const Runtime::Symbol& art);

    int GetInt() const;

    const Runtime::Ref<Runtime::TextField> _text;
};

/// The gate before what is meant for grown-ups: a sum, and one tap to answer it.
///
///     ChildLock::SetCorrectCallback({this, &AppIcon::OpenStore});
///     ChildLock::Show();
class ChildLock : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED // the shell gives it every new touch
    };

    explicit ChildLock(const Runtime::Symbol& art); // hidden

    static void SetCorrectCallback(const Runtime::Callback<>& action); // it stays for later questions
    static void Show();                                                // with a new question
    static void Close();
    /// Any touch closes the gate; that on the right number runs the action first. True for one on a number.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);

    static inline int state = STAT_DISABLED;
    static inline Runtime::Weak<ChildLock> child_lock; // the one there is

    int answer = 0;
    const Runtime::Ref<Runtime::TextField> _question;
    const Runtime::Ref<Button> btn_close;
    std::array<Runtime::Ref<ChildLockNumber>, 6> answers;

private:
    void Ask();

    static inline Runtime::Callback<> correct_callback;
};

} // namespace Velm::Quibbo
