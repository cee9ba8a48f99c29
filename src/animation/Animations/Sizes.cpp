/*
 * Each frame, these methods turn the progress of the cycle into a change of scale and an offset,
 * and two of them also into an alpha. The results go into `progress`, and no method keeps fields
 * of its own between frames.
 */
#include "animation/Animations/Sizes.h"

#include "animation/Animations/Paths.h"

using namespace Runtime;

namespace Velm::Kivoro
{

void Animation_scale::PlayFrame(double)
{
    constexpr double VANISHED = -0.99;
    // An amount of 0 grows linearly and 50 grows by the cube, so that only 0.125 of the change is
    // done halfway.
    const double grown = std::pow(progress.Real(), (amount + 25) / 25);
    progress.scale = scale * grown;
    progress.position = direction * grown;
    progress.alpha = progress.scale.x <= VANISHED && progress.scale.y <= VANISHED ? 0 : 1;
}

void Animation__pulsate::PlayFrame(double)
{
    const double r = progress.Real();
    progress.scale = scale * (r * amount * 0.2);
    progress.position = direction * r;
}

void Animation_bounce::PlayFrame(double)
{
    // Without the absolute value, the wobble would carry the object past its base position to the
    // other side.
    const double height = std::abs(Paths::Wobble(progress.Real(), amount));
    progress.scale = scale * height;
    progress.position = direction * height;
}

void Animation_jump::PlayFrame(double)
{
    constexpr double CROUCHED = 0.4, IN_THE_AIR = 0.6; // fractions of the cycle
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner)
        return;
    const double r = progress.Real();
    if (r > IN_THE_AIR) {
        progress.position = direction * std::sin((r - IN_THE_AIR) / (1 - IN_THE_AIR) * PI / 2);
        return;
    }
    // Squash it along the direction of the jump, and keep its feet in place.
    const double squash = r <= CROUCHED ? r : CROUCHED - (r - CROUCHED) * 2;
    // Only the proportions of `direction` count: (0, -10) with an amount of 50 gives (0, -0.5). At
    // the end of the crouch, the height then shrinks by 0.2 of itself, and the offset is half of
    // that.
    const Point toward = direction * (amount / 100 / (std::abs(direction.x) + std::abs(direction.y)));
    const Rect own = OwnBounds(*owner);
    progress.scale = {-squash * std::abs(toward.x), -squash * std::abs(toward.y)};
    progress.position = {-squash / 2 * own.width * toward.x, -squash / 2 * own.height * toward.y};
}

void Animation_smoke::PlayFrame(double)
{
    const double r = progress.Real();
    progress.scale = scale * r;
    progress.position = direction * r;
    // Zero at both ends. Squaring `r` delays the peak to about 0.71 of the cycle.
    progress.alpha = std::sin(r * r * PI) * amount / 100;
}

} // namespace Velm::Kivoro
