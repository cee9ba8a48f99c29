#pragma once

#include "framework/Object/PlayObj.h"

#include <algorithm>

namespace Velm::Kivoro::Template45
{

/// The bin of decorate mode. It fades in while an item is held and out when the item is released, and has no
/// animations, effects or touches of its own.
class TrashBinPlay : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml = {}) override
    {
        PlayObj::Init(xml);
        SetAlpha(0);
    }

    void AnimateIn() { Fade(0, OPACITY_STEP); }
    void AnimateOut() { Fade(1, -OPACITY_STEP); }

    void Update(double dt) override
    {
        if (time_left <= 0)
            return;
        time_left -= dt;
        SetAlpha(std::clamp(Alpha() + step, 0.0, 1.0));
    }

private:
    static constexpr double FADE_SECONDS = 0.75;
    static constexpr double OPACITY_STEP = 0.1; // a frame

    void Fade(double from, double by)
    {
        SetAlpha(from);
        step = by;
        time_left = FADE_SECONDS;
    }

    double step = 0;
    double time_left = 0;
};

} // namespace Velm::Kivoro::Template45
