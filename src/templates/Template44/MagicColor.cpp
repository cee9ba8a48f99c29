/*
 * Moves a colour towards a rainbow colour, one stamp at a time, and draws a new target when the
 * old one is reached exactly. Only the target is kept here; the caller passes the last colour back
 * in.
 */
#include "templates/Template44/MagicColor.h"

#include "core/Math/XorRandom.h"

#include <cmath>
#include <iterator>

namespace Velm::Kivoro
{

namespace
{

constexpr uint32_t RAINBOW[] = {0xFF0000, 0xFFFF00, 0x00FF00, 0x00FFFF, 0x0000FF, 0xFF00FF};
constexpr size_t COUNT = std::size(RAINBOW);
// 255 is a multiple of RISE, so a channel climbs from 0 to exactly 255 in 51 stamps. Another step
// could pass 255 and spill into the next channel.
constexpr int RISE = 5, FALL = 1;   // of a channel, at each stamp
constexpr int TOO_BRIGHT = 3 * 220; // the sum of the channels of two colours

int Brightness(uint32_t rgb)
{
    return int((rgb >> 16) + (rgb >> 8 & 255) + (rgb & 255));
}

} // namespace

void MagicColor::ChooseFirstTarget()
{
    target = size_t(std::lround(XorRandom::Random() * (COUNT - 1)));
}

uint32_t MagicColor::Any()
{
    return RAINBOW[XorRandom::Index(COUNT)];
}

uint32_t MagicColor::After(uint32_t rgb)
{
    if (rgb == RAINBOW[target]) {
        target = XorRandom::Index(COUNT);
        // With red reached and yellow drawn, 255 + 510 exceeds 660, so green is taken instead.
        if (Brightness(rgb) + Brightness(RAINBOW[target]) > TOO_BRIGHT)
            target = (target + 1) % COUNT;
    }
    uint32_t next = 0;
    for (const int bit : {0, 8, 16}) {
        const uint32_t goal = RAINBOW[target] >> bit & 255;
        uint32_t channel = rgb >> bit & 255;
        if (channel < goal)
            channel += RISE;
        if (channel > goal)
            channel -= FALL;
        next |= channel << bit;
    }
    return next;
}

} // namespace Velm::Kivoro
