/*
 * Draws a countdown as a turning hand with a sector made of lines behind it. The subclasses
 * subtract frame time from `time_left` and pass the share that is gone to `ShowHand`. Their `Init`
 * must run first, because `MakeSector` creates the circle, without which `ShowHand` does nothing.
 */
#include "framework/LockWithVideo/ClockFace.h"

#include "runtime/base/Numbers.h"
#include "runtime/picture/Drawing.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<VideoAdClockObj> REGISTERED("Velm.Kivoro.VideoAdClockObj");
const ClipClass<RestartClockObj> REGISTERED_RESTART("Velm.Kivoro.RestartClockObj");

constexpr double SECTOR_REACH = 0.85; // of the hand's length
constexpr double SECTOR_LINE = 2;
constexpr uint32_t SECTOR_COLOUR = 0xFFFFFF;

// Hours appear only when there are some: 247 seconds give "4:07", and 3909 give 1 hour, 65 % 60 =
// 5 minutes and 9 seconds, so "1:05:09". Negative times count as 0.
std::string TimeText(double seconds)
{
    const auto two_digits = [](int value) { return (value < 10 ? "0" : "") + Numbers::ToText(value); };
    const int whole = std::max(0, Numbers::ToInt(seconds));
    const int hours = whole / 3600, minutes = whole / 60 % 60;
    return (hours > 0 ? Numbers::ToText(hours) + ":" + two_digits(minutes) : Numbers::ToText(minutes)) + ":" +
           two_digits(whole % 60);
}

} // namespace

ClockFace::ClockFace(const Symbol& art)
    : Clip(art)
    , arrow(RequiredChild("arrow"))
{
}

void ClockFace::MakeSector()
{
    arrow->SetRotation(0); // to measure it
    clock_radius = SECTOR_REACH * arrow->Height();
    if (!circle)
        circle = Make<Shape>();
    circle->SetPosition(arrow->Position());
    Add(circle);
    // Added after the circle, so that the hand lies above the sector.
    Add(arrow);
}

void ClockFace::ShowHand(double share)
{
    if (!circle)
        return;
    const double angle = share * 360;
    arrow->SetRotation(angle);
    Drawing& sector = circle->GetDrawing();
    sector.Clear();
    // Written as a negation so that NaN, which 0 / 0 seconds would give, also ends here instead of
    // reaching the loop.
    if (!(angle <= 360))
        return;
    sector.LineStyle(SECTOR_LINE, SECTOR_COLOUR, 1, Drawing::Caps::NONE);
    // One line from the centre for each degree, clockwise from the top. A share of 0.25 gives an
    // angle of 90 and thus 91 lines, the last pointing right.
    for (int degree = 0; degree <= angle; degree++) {
        sector.MoveTo(0, 0);
        sector.LineTo(clock_radius * std::sin(degree * PI / 180),
                      -clock_radius * std::cos(degree * PI / 180));
    }
}

VideoAdClockObj::VideoAdClockObj(const Symbol& art)
    : ClockFace(art)
    , t_time(RequiredChild<TextField>("t_time"))
{
}

void VideoAdClockObj::Init(double left, double total)
{
    time_previous = total_time = total;
    time_left = left;
    MakeSector();
    Draw();
}

void VideoAdClockObj::Update(double dt)
{
    time_left -= dt;
    // After a redraw at 9.7 seconds the limit is 9, so the next one comes when the time falls
    // below 9. At 0 the drawing stays as it is.
    if (time_left > 0 && time_left < time_previous) {
        time_previous = std::floor(time_left);
        Draw();
    }
}

void VideoAdClockObj::Draw()
{
    t_time->SetText(TimeText(time_left));
    ShowHand(1 - time_left / total_time);
}

void RestartClockObj::Init(double left)
{
    time_left = left;
    MakeSector();
    ShowHand(1 - time_left / anim_time);
}

// Only the sector is cleared here; the hand moves to its new place in the next `Update`.
void RestartClockObj::RestartAnim(double time)
{
    time_left = time;
    timer_end = false;
    if (circle)
        circle->GetDrawing().Clear();
}

void RestartClockObj::Update(double dt)
{
    time_left -= dt;
    if (time_left > 0)
        ShowHand(1 - time_left / anim_time);
    else
        timer_end = true;
}

} // namespace Velm::Kivoro
