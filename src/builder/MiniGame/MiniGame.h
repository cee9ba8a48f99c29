#pragma once

#include "core/UI/Button.h"

#include <array>

namespace Velm::Kivoro
{

/// An animal that pops out of its hole for a moment, and can be tapped while it is fully up.
class GameFigure : public Runtime::Clip
{
public:
    enum
    {
        STAT_HIDDEN,
        STAT_SHOWING, // up
        STAT_SHOW,    // on its way up
        STAT_HIDE,
        STAT_HIT
    };

    using Clip::Clip;

    void Init(const Runtime::Callback<>& on_hit, double seconds_up = 1);
    void Show() { state = STAT_SHOW; }
    void Hide() { state = STAT_HIDE; }
    void Hit();
    void CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_HIDDEN;

private:
    Runtime::Callback<> CallbackHit;
    double time_out = 1;
    double time = 0; // seconds for which it has been up
};

/// A tap game to pass the time while a game loads: four figures pop up one at a time, and each hit scores.
class MiniGame : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED
    };
    static constexpr double SECONDS_UP = 0.5;

    explicit MiniGame(const Runtime::Symbol& art); // hidden

    void Init(); // starts a game; the best score stays
    void Hide();
    void FigureHit() { current_score++; }
    bool CheckTouch(const Runtime::Ref<InputPoint>& point); // true within its bounds, enabled or not
    void Update(double dt);

    int state = STAT_DISABLED;
    int current_score = 0;
    int best_score = 0;
    Runtime::Ref<GameFigure> current_figure; // null while the next one is due

private:
    const std::array<Runtime::Ref<GameFigure>, 4> figures;
    const Runtime::Ref<Button> close_btn;
};

} // namespace Velm::Kivoro
