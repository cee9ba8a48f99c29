#pragma once

#include "framework/Object/PlayObj.h"

#include <functional>
#include <vector>

namespace Velm::Kivoro
{

class TemplatePlay;

/// What a scene that has ended still waits for: sounds with `end_check` and animations, if they end by
/// themselves.
///
/// The list is closed when the scene ends. Whatever the child starts or restarts afterwards plays on, but the
/// scene doesn't wait for it.
class Farewell
{
public:
    /// Takes everything that the scene is playing now. Only the first call counts.
    void Begin(const TemplatePlay& scene);
    /// Adds what the scene itself starts when it disappears.
    void AddDisappearance(const TemplatePlay& scene);
    void Add(const Runtime::Ref<ObjectAnimation>& animation);

    void Update(double dt);
    bool SoundsAndAnimationsEnded() const { return awaited.empty(); }

private:
    /// Returns the seconds until the end, which may be infinite, or a negative number while it is paused.
    using Clock = std::function<double()>;
    struct Awaited
    {
        Clock seconds_left;
        double limit; // seconds; a restart doesn't lengthen it
    };

    void Add(const Runtime::Ref<PlaySound>& sound);
    void AddImage(const Runtime::Ref<PlayObj>& object);
    void AddAll(const Runtime::Ref<PlayObj>& object);
    /// Adds nothing if it takes longer than `longest` seconds.
    void AddClock(double longest, Clock clock);

    std::vector<Awaited> awaited;
    bool has_begun = false;
};

} // namespace Velm::Kivoro
