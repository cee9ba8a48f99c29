#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A clock with the remaining time beside it. It plays a warning animation in the last quarter and rings at
/// the end. The scene counts the time. The origin is the upper left corner.
class PlayTimer : public PlayObj
{
public:
    explicit PlayTimer(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    static constexpr const char* SYMBOL = "Velm.Kivoro.PlayTimer";

    void Update(double dt) override; // also keeps the clock in front of its siblings
    /// Shows the remaining time and starts the warning when it is due. Sets `time_ended` when the time is up.
    void UpdateProgress(double seconds_left, int total_seconds);
    void SetTime(int seconds);                // changes only the text
    static std::string TimeText(int seconds); // "59", then "1:00"
    void ResetTimer();
    /// Starts or stops the clock's hands, for example while the game is paused.
    void RunHands(bool run);

    bool time_ended = false;
    const Runtime::Ref<Clip> clock;
    const Runtime::Ref<Clip> time_field;

private:
    void Warn();

    bool left_25_percent = false; // the warning has started
};

} // namespace Velm::Kivoro
