#pragma once

#include "framework/Scene/TemplatePlay.h"

#include <vector>

namespace Velm
{
struct WholeHub;
}

namespace Velm::Kivoro
{

/// Fingers that rest on the glass while a child plays with another one. They go down with the methods below,
/// and stay down until `Lift`.
class RestingFingers
{
public:
    explicit RestingFingers(WholeHub& hub)
        : hub(hub)
    {
    }

    /// Rests one finger before the scene begins, while the screen is dark.
    void RestBefore();
    /// Rests one finger where the scene has nothing to touch. Returns false if it fills the screen.
    bool RestOnNothing(const TemplatePlay& scene);
    /// Rests one finger on a plain picture, at best on the friend. Returns false if the scene has none.
    bool RestOnPicture(const TemplatePlay& scene);
    void Lift();

private:
    void Rest(Runtime::Point at);
    Runtime::Ref<PlayObj> TopObjectAt(const TemplatePlay& scene, Runtime::Point at) const;

    WholeHub& hub;
    std::vector<Runtime::Point> resting;
};

} // namespace Velm::Kivoro
