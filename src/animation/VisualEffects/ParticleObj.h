#pragma once

#include "animation/ObjectPooling/ObjectPooling.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class Resource;
struct ParticlePreset;

/// The clip of a particle. It shows an image, or by default the star from its own art.
class ParticleMc : public Runtime::Clip
{
public:
    static constexpr double MAX_SIZE = 50; // larger images are scaled down

    explicit ParticleMc(const Runtime::Symbol& art);

    void AddImage(const Runtime::Ref<Resource>& image);

    Runtime::Ref<Resource> resource; // null for the star

protected:
    ~ParticleMc() override;
};

/// One particle. It moves one step per frame, regardless of `dt`, but its lifetime is in seconds.
class ParticleObj : public PoolObject
{
public:
    explicit ParticleObj(const Runtime::Ref<Resource>& image);

    static inline int count = 0; // all that exist, in any system

    int GetResourceID() const override;

    /// Starts the particle at `place`. `width` is the length of its longer side; a negative value keeps its
    /// natural size.
    void Emit(Runtime::Point place, double width);
    void Update(double dt, const ParticlePreset& preset);
    bool IsFadedOut() const;

    const Runtime::Ref<ParticleMc> clip;
    Runtime::Point velocity; // pixels per frame at normal speed
    double gravity = 0;
    double speed = 1; // affects how fast it shrinks
    double velocity_speed = 1;
    double current_life_time = 0; // seconds
    bool swinging = false;

protected:
    ~ParticleObj() override;

private:
    void Resize(double shrink);
    bool IsWithinStage() const;

    double swing_phase = 0;
    bool initialy_in_bounds = false; // true if it was on the stage in the last frame
    Runtime::Rect stage_bounds;
};

} // namespace Velm::Kivoro
