#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A clock with the time that is left beside it. It grows restless in the last quarter and rings at the end.
/// The scene does the counting. Its origin is its upper left corner.
class PlayTimer : public PlayObj
{
public:
    explicit PlayTimer(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));
    static constexpr const char* SYMBOL = "Velm.Kivoro.PlayTimer";

    void Update(double dt) override; // stays on top
    void UpdateProgress(double seconds_left, int total_seconds);
    void SetTime(int seconds); // the text alone
    void ResetTimer();
    void RunHands(bool run); // they stand while the game does

    bool time_ended = false;
    const Runtime::Ref<Clip> clock;
    const Runtime::Ref<Clip> time_field;

private:
    void Warn();

    bool left_25_percent = false; // it has warned
};

} // namespace Velm::Kivoro
