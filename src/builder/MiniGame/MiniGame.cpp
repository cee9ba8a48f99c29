/*
 * Plays a tap game in which one randomly chosen figure at a time rises, waits and sinks. MiniGame
 * picks the figure and waits until it is hidden again, while each GameFigure steps through its
 * states by watching the frame labels of its own animation. A hit reaches the score through the
 * callback given in Init, which therefore has to run before any touch.
 */
#include "builder/MiniGame/MiniGame.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<GameFigure> REGISTERED_FIGURE("Velm.Kivoro.GameFigure");
const ClipClass<MiniGame> REGISTERED("Velm.Kivoro.MiniGame");
} // namespace

void GameFigure::Init(const Callback<>& on_hit, double seconds_up)
{
    CallbackHit = on_hit;
    time_out = seconds_up;
    time = 0;
    GoToAndStop("out");
    state = STAT_HIDDEN;
}

void GameFigure::Hit()
{
    CallbackHit();
    state = STAT_HIT;
}

void GameFigure::CheckTouch(const Ref<InputPoint>& point)
{
    // Hit leaves STAT_SHOWING at once, so a figure scores only once each time it comes up.
    if (state == STAT_SHOWING && HitsBox(point->Position()))
        Hit();
}

void GameFigure::Update(double dt)
{
    const std::string label = FrameLabel();
    switch (state) {
    case STAT_HIDDEN:
        time = 0;
        break;
    case STAT_SHOWING:
        time += dt;
        if (time > time_out)
            Hide();
        break;
    // Starts the animation from the resting frame "out", then waits for "in". Only from there on
    // does the figure count time and accept touches.
    case STAT_SHOW:
        if (label == "out")
            GoToAndPlay("ani_in");
        else if (label == "in")
            state = STAT_SHOWING;
        break;
    case STAT_HIDE:
    case STAT_HIT:
        // Both ways down start at "in" but play different animations. Either one ends by returning
        // to "out", where the next rise has to start.
        if (label == "in") {
            GoToAndPlay(state == STAT_HIT ? "ani_hit" : "ani_out");
        } else if (label == "out" || label == "hit_out") {
            GoToAndStop("out");
            state = STAT_HIDDEN;
        }
        break;
    }
}

MiniGame::MiniGame(const Symbol& art)
    : Clip(art)
    , figures{RequiredChild<GameFigure>("fig_0"), RequiredChild<GameFigure>("fig_1"),
              RequiredChild<GameFigure>("fig_2"), RequiredChild<GameFigure>("fig_3")}
    , close_btn(RequiredChild<Button>("close_btn"))
{
    Hide();
}

void MiniGame::Init()
{
    for (const Ref<GameFigure>& figure : figures)
        figure->Init({this, &MiniGame::FigureHit}, SECONDS_UP);
    current_figure = nullptr;
    current_score = 0;
    SetVisible(true);
    state = STAT_ENABLED;
}

void MiniGame::Hide()
{
    SetVisible(false);
    state = STAT_DISABLED;
}

bool MiniGame::CheckTouch(const Ref<InputPoint>& point)
{
    if (state == STAT_ENABLED)
        for (const Ref<GameFigure>& figure : figures)
            figure->CheckTouch(point);
    return HitsBox(point->Position());
}

void MiniGame::Update(double dt)
{
    if (state != STAT_ENABLED)
        return;
    RequiredChild<TextField>("best_score_txt")->SetText("Best: " + Numbers::ToText(best_score));
    RequiredChild<TextField>("current_score_txt")->SetText(Numbers::ToText(current_score));
    if (close_btn->Clicked())
        Hide();
    if (!current_figure) {
        // Needs a random number below 1: 0.6 gives 2.4, cut to figure 2. The same figure may come
        // up twice in a row.
        current_figure = figures[size_t(Runtime::Random::Next() * double(figures.size()))];
        current_figure->Show();
    }
    // A figure chosen just above is already in STAT_SHOW, so it isn't dropped here. After one has
    // sunk, the next is picked in the following call.
    if (current_figure->state == GameFigure::STAT_HIDDEN)
        current_figure = nullptr;
    // Also reached in the call in which the button hides the game, so the last hits still count.
    best_score = std::max(best_score, current_score);
    for (const Ref<GameFigure>& figure : figures)
        figure->Update(dt);
}

} // namespace Velm::Kivoro
