#include "templates/Template28/Template28Clock.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

const ClipClass<Template28Clock> REGISTERED("Velm.Kivoro.Template28.Template28Clock");

Template28Clock::Template28Clock(const Symbol& art)
    : ClockFace(art)
{
    constexpr double OVERHANG = 2;
    SetScaleX(-ScaleX()); // so that the wedge lies counter-clockwise from the top
    MakeSector();
    clock_radius = RequiredChild("bg")->Width() / 2 + OVERHANG;
}

void Template28Clock::Update(double fraction)
{
    const double degrees = std::floor(fraction * 360);
    if (std::exchange(shown_degrees, degrees) == degrees)
        return;
    ShowHand(fraction); // the sector shows the time that is left, not the time that is gone
}

} // namespace Velm::Kivoro
