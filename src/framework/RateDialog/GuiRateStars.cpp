/*
 * Turns the horizontal position of a touch into a rating from 0 to 5, filling the stars that the
 * finger has reached.
 */
#include "framework/RateDialog/GuiRateStars.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<GuiRateStars> REGISTERED("Velm.Kivoro.GuiRateStars");

constexpr int EMPTY_FRAME = 1;
constexpr int FULL_FRAME = 2;

} // namespace

GuiRateStars::GuiRateStars(const Symbol& art)
    : Clip(art)
{
    for (size_t i = 0; i < stars.size(); i++)
        stars[i] = RequiredChild<Clip>("star" + std::to_string(i + 1));
}

bool GuiRateStars::CheckTouch(const Ref<InputPoint>& point)
{
    const double finger = FromStage(point->Position()).x;
    rate = 0;
    for (const Ref<Clip>& star : stars) {
        // A star counts from its left edge: at x 100 and 40 wide, it fills once the finger is past
        // 80.
        const bool is_full = star->X() - star->Width() / 2 < finger;
        star->GoToAndStop(is_full ? FULL_FRAME : EMPTY_FRAME);
        rate += is_full;
    }
    return false;
}

} // namespace Velm::Kivoro
