/*
 * Maps the progress between two keys to the share of the change that has happened. Simple easings
 * blend a fixed formula with the straight line by `amount`, while curves are sampled once into a
 * table that At interpolates and copies share. At expects a progress from 0 to 1.
 */
#include "KeyEase.h"

#include "runtime/base/Geometry.h"

#include <algorithm>
#include <cmath>

namespace Runtime
{

namespace
{

double Cubic(double a, double b, double c, double d, double t)
{
    const double u = 1 - t;
    return u * u * u * a + 3 * u * u * t * b + 3 * u * t * t * c + t * t * t * d;
}

} // namespace

KeyEase KeyEase::Quadratic(double amount)
{
    KeyEase ease;
    if (amount < 0) {
        ease.kind = Kind::IN;
        ease.amount = float(std::min(-amount, 1.0));
    } else if (amount > 1) {
        ease.kind = Kind::IN_OUT;
        // What exceeds 1 is the strength: 1.5 eases both ways at 0.5.
        ease.amount = float(std::min(amount - 1, 1.0));
    } else {
        ease.kind = amount > 0 ? Kind::OUT : Kind::LINEAR;
        ease.amount = float(amount);
    }
    return ease;
}

KeyEase KeyEase::Curve(std::vector<double> pairs)
{
    // Without its end points a chain of n curves has 6n - 2 numbers, and with them 6n + 2, so a
    // single curve has 4 or 8.
    if (pairs.size() % 6 == 4) {
        pairs.insert(pairs.begin(), {0, 0});
        pairs.insert(pairs.end(), {1, 1});
    }
    if (pairs.size() % 6 != 2 || pairs.size() < 8)
        return Quadratic(0);

    // Follows the curves in small steps and records y at evenly spaced values of x.
    const auto samples = std::make_shared<Samples>();
    // The next sample to write. It only moves forward, so each sample is written once even where x
    // runs back.
    int noted = 0;
    Point last = {pairs[0], pairs[1]};
    for (size_t i = 0; i + 8 <= pairs.size(); i += 6)
        for (int step = 1; step <= STEPS; step++) {
            const double t = double(step) / STEPS;
            const Point next = {Cubic(pairs[i], pairs[i + 2], pairs[i + 4], pairs[i + 6], t),
                                Cubic(pairs[i + 1], pairs[i + 3], pairs[i + 5], pairs[i + 7], t)};
            for (; noted <= STEPS && noted <= next.x * STEPS; noted++) {
                const double way = next.x > last.x ? (double(noted) / STEPS - last.x) / (next.x - last.x) : 1;
                (*samples)[size_t(noted)] = float(last.y + (next.y - last.y) * std::max(way, 0.0));
            }
            last = next;
        }
    // Samples that the curves' x never reached take the last y.
    for (; noted <= STEPS; noted++)
        (*samples)[size_t(noted)] = float(last.y);

    KeyEase ease;
    ease.kind = Kind::CURVE;
    ease.samples = samples;
    return ease;
}

double KeyEase::At(double progress) const
{
    double full = progress; // as it would be at an amount of 1
    switch (kind) {
    case Kind::HOLD:
        return 0;
    case Kind::LINEAR:
        return progress;
    case Kind::IN:
        full = progress * progress;
        break;
    case Kind::OUT:
        full = 1 - (1 - progress) * (1 - progress);
        break;
    case Kind::IN_OUT:
        full = (1 - std::cos(progress * PI)) / 2;
        break;
    case Kind::CURVE: {
        const double place = progress * STEPS;
        // At a progress of 1 the step stays 31 and the fraction becomes 1, which yields the last
        // sample without reading past it.
        const int step = std::clamp(int(place), 0, STEPS - 1);
        const float from = (*samples)[size_t(step)], to = (*samples)[size_t(step) + 1];
        return from + (to - from) * (place - step);
    }
    }
    return progress + (full - progress) * amount;
}

} // namespace Runtime
