/*
 * Plays the swipe sound when the finger moves fast enough in a frame, then draws the trail.
 */
#include "templates/Template41/Template41SliceController.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
// A diagonal move of 35 by 35 stays silent, although it is about 49 long.
constexpr double SWIPE_DISTANCE = 40; // along one axis in one frame
}

void Template41SliceController::Update()
{
    const Ref<InputPoint>& touch = finger.touch;
    if (touch && swipe_sound && std::max(std::abs(touch->dx), std::abs(touch->dy)) > SWIPE_DISTANCE)
        swipe_sound->Play();
    DrawTrail();
}

void Template41SliceController::StopSwipeSound()
{
    if (const auto sound = std::exchange(swipe_sound, nullptr))
        sound->Stop();
}

} // namespace Velm::Kivoro
