#pragma once

#include "runtime/input/Input.h"
#include "runtime/loop/Application.h"

#include <random>

/// Taps, drags, leans on the screen with the other hand, presses the back key and leaves the foreground, a
/// few times a second. For a screen of 1366 x 768; the same seed gives the same play.
class Toddler
{
public:
    Toddler(Runtime::Application& application, unsigned seed)
        : application(application)
        , chance(seed)
    {
    }

    void Play(int seconds)
    {
        for (const int last = beats + 60 * seconds; beats < last; Pass(Below(20))) {
            if (const int choice = Below(100); choice < 1)
                PressBack();
            else if (choice < 3)
                LookAway();
            else if (choice < 10)
                Lean();
            else
                Stroke(choice < 40 ? 12 : 0);
        }
    }

    /// Leaves the branch that is open or opening, and lets the map come to rest.
    void GoBackToMap()
    {
        if (is_leaning)
            Lean();
        for (int second = 0; second < 10; second++, Pass(60))
            PressBack();
    }

    bool draws = false; // a picture each second

private:
    static constexpr int FINGER = 1, OTHER_HAND = 2;

    int Below(int limit) { return int(chance() % unsigned(limit)); }
    Runtime::Point Anywhere() { return {Below(1366) - 171.0, double(Below(768))}; }
    void Pass(int count)
    {
        for (int i = 0; i < count; i++)
            application.Beat(1.0 / 60, ++beats % 60 == 0 && draws);
    }
    static void PressBack()
    {
        Runtime::Input::KeyPress(Runtime::Key::BACK, 0);
        Runtime::Input::KeyRelease(Runtime::Key::BACK);
    }
    void LookAway()
    {
        application.SetForeground(false);
        Pass(3);
        application.SetForeground(true);
    }
    void Lean()
    {
        is_leaning = !is_leaning;
        if (is_leaning)
            Runtime::Input::TouchBegin(OTHER_HAND, leans_at = Anywhere());
        else
            Runtime::Input::TouchEnd(OTHER_HAND, leans_at);
    }
    void Stroke(int steps)
    {
        const Runtime::Point from = Anywhere(), to = steps ? Anywhere() : from;
        Runtime::Input::TouchBegin(FINGER, from);
        Pass(Below(3));
        for (int step = 1; step <= steps; step++, Pass(1))
            Runtime::Input::TouchMove(FINGER, from + (to - from) * (double(step) / steps));
        Runtime::Input::TouchEnd(FINGER, to);
    }

    Runtime::Application& application;
    std::mt19937 chance;
    int beats = 0;
    bool is_leaning = false;
    Runtime::Point leans_at;
};
