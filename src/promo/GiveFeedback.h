#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm
{
class DataLoader;
class TextObj;
} // namespace Velm

namespace Velm::Quibbo
{

/// Asks a grown-up for feedback and sends the typed text to the maker. Nothing in the hub shows it.
class GiveFeedback : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ANIM_IN = 1,
        STAT_GIVE_FEEDBACK = 2, // the question is showing
        STAT_SUBMIT_FORM = 3,
        STAT_ANIM_OUT = 5
    };
    static constexpr const char* feedback_key = "quibbo_feedback_given";

    explicit GiveFeedback(const Runtime::Symbol& art); // starts hidden

    /// Returns whether it opened. It never does unless the game list allows it, and automatically only until
    /// it has been closed once.
    bool Show(bool automatic = true);
    void Close();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    bool feedback_given = false; // an automatic `Show` has found the saved key

protected:
    ~GiveFeedback() override;

private:
    void Send();
    void WatchRequest();

    const Runtime::Ref<TextObj> feedback_field;
    Runtime::Ref<DataLoader> request; // may continue after the dialog has closed
};

} // namespace Velm::Quibbo
