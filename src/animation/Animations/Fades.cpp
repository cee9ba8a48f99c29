#include "animation/Animations/Fades.h"

namespace Velm::Kivoro
{

void Animation_fade::PlayFrame(double)
{
    progress.alpha = amount / 100 * (1 - progress.Real());
}

void Animation_fade::Preheat()
{
    CheckProgress();
    progress.alpha = invert ? 0 : 1;
    if (invert)
        ObjectAnimation::Preheat();
}

void Animation_hide::PlayFrame(double)
{
    if (progress.timeout > 0)
        return;
    progress.alpha = invert ? 1 : 0;
    ForceFinish();
    progress.bounce = false; // there is no way back to play
}

void Animation_hide::Preheat()
{
    CheckProgress();
    progress.alpha = invert ? 0 : 1;
    if (!IsPlaying()) // a playing one may be waiting for its timeout
        Activate();
}

bool Animation_hide::AcceptsTouches() const
{
    return (invert || progress.alpha != 0) && ObjectAnimation::AcceptsTouches();
}

void Animation_blink::PlayFrame(double)
{
    progress.alpha = progress.Real() < 0.5 ? 1 : 0;
}

} // namespace Velm::Kivoro
