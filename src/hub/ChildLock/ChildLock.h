#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

#include <array>

namespace Velm::Quibbo
{

/// One of the answers that the child lock offers.
class ChildLockNumber : public Button
{
public:
    explicit ChildLockNumber(const Runtime::Symbol& art);

    int GetInt() const;

    const Runtime::Ref<Runtime::TextField> _text;
};

/// Guards actions that are meant for adults. It shows a sum, which must be answered with one tap.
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

    explicit ChildLock(const Runtime::Symbol& art); // starts hidden

    static void SetCorrectCallback(const Runtime::Callback<>& action); // it stays set for later questions
    static void Show();                                                // asks a new question
    static void Close();
    /// Any touch closes the lock; a touch on the right number runs the action first. Returns true if a number
    /// was hit.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);

    static inline int state = STAT_DISABLED;
    static inline Runtime::Weak<ChildLock> child_lock; // the single instance

    int answer = 0;
    const Runtime::Ref<Runtime::TextField> _question;
    const Runtime::Ref<Button> btn_close;
    std::array<Runtime::Ref<ChildLockNumber>, 6> answers;

private:
    void Ask();

    static inline Runtime::Callback<> correct_callback;
};

} // namespace Velm::Quibbo
