/*
 * Works out how an element is placed at a given frame and looks up what a frame does. `Track::At`
 * finds the keys on both sides of the frame and mixes their placings by the weight that `Eased`
 * gives for the time between them. Both lookups are binary searches, so keys and actions must be
 * in ascending frame order. `TextPart::New` makes a new field from text data that instances share.
 */
#include "runtime/display/Timeline.h"

#include <algorithm>
#include <cmath>

namespace Runtime
{

namespace
{

double Bounce(double time)
{
    constexpr double STEEPNESS = 7.5625, SPAN = 2.75;
    if (time < 1 / SPAN)
        return STEEPNESS * time * time;
    // Three bounces of decreasing height, each given by its end time and its middle.
    for (const auto& [end, middle] : {std::pair{2.0, 1.5}, {2.5, 2.25}, {2.75, 2.625}}) {
        if (time >= end / SPAN)
            continue;
        // Each arc is 1 at both ends and dips between them: the first, with half = 0.5 / 2.75,
        // falls to 1 - 0.25 = 0.75 at its middle.
        const double from_middle = time - middle / SPAN, half = (end - middle) / SPAN;
        return 1 - STEEPNESS * (half * half - from_middle * from_middle);
    }
    return 1;
}

} // namespace

double Eased(Ease ease, double time)
{
    // The formulas alone would miss the end: HOLD would stay at 0 and ELASTIC would stop near
    // 1.0005.
    if (time <= 0 || time >= 1)
        return time <= 0 ? 0 : 1;
    const double left = 1 - time;
    switch (ease) {
    case Ease::LINEAR:
        return time;
    case Ease::HOLD:
        return 0;
    case Ease::IN:
        return time * time * time;
    case Ease::OUT:
        return 1 - left * left * left;
    case Ease::IN_OUT:
        return time < 0.5 ? 4 * time * time * time : 1 - 4 * left * left * left;
    case Ease::BACK: {
        constexpr double OVERSHOOT = 1.70158; // overshoots by 10%
        return 1 - left * left * ((OVERSHOOT + 1) * left - OVERSHOOT);
    }
    case Ease::BOUNCE:
        return Bounce(time);
    case Ease::ELASTIC:
        return 1 + std::exp2(-10 * time) * std::sin((10 * time - 0.75) * 2 * PI / 3);
    }
    return time;
}

// `tinted` has to look at `this->keys`, as the parameter of the same name has been moved from by
// then.
Track::Track(std::vector<KeyFrame> keys)
    : keys(std::move(keys))
    , tinted(std::any_of(this->keys.begin(), this->keys.end(),
                         [](const KeyFrame& key) { return key.placing[Placing::TINT] != 0; }))
{
}

Placing Track::At(int frame) const
{
    const auto next = std::upper_bound(keys.begin(), keys.end(), frame,
                                       [](int frame, const KeyFrame& key) { return frame < key.frame; });
    if (next == keys.begin())
        return keys.front().placing;
    const KeyFrame& from = *(next - 1);
    if (next == keys.end() || from.frame == frame)
        return from.placing;
    // With keys at 1 and 11, frame 6 is 5 / 10 of the way. Angles are mixed as plain numbers, so
    // 350 to 10 degrees turns back through 180.
    const double way = Eased(next->ease, double(frame - from.frame) / (next->frame - from.frame));
    Placing placing = from.placing;
    for (size_t i = 0; i < placing.values.size(); i++)
        placing.values[i] += (next->placing.values[i] - placing.values[i]) * way;
    return placing;
}

Ref<TextField> TextPart::New() const
{
    Ref<TextField> field = Make<TextField>(format);
    field->SetBox(width, height);
    field->SetWrap(wrap);
    if (input)
        field->SetInput(true, wrap);
    field->SetText(text);
    return field;
}

const FrameAction* Timeline::ActionAt(int frame) const
{
    const auto found =
        std::lower_bound(actions.begin(), actions.end(), frame,
                         [](const FrameAction& action, int frame) { return action.frame < frame; });
    return found != actions.end() && found->frame == frame ? &*found : nullptr;
}

} // namespace Runtime
