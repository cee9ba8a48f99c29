#pragma once

#include "animation/ObjectPooling/ObjectPooling.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class Resource;
struct ParticlePreset;

/// What a particle shows: an image, or the star of its own art.
class ParticleMc : public Runtime::Clip
{
public:
    static constexpr double MAX_SIZE = 50; // of an image

    explicit ParticleMc(const Runtime::Symbol& art);

    void AddImage(const Runtime::Ref<Resource>& image);

    Runtime::Ref<Resource> resource; // none for the star

protected:
    ~ParticleMc() override;
};

/// One particle. It moves by a step in each frame, whatever time that took, and lives for a while in seconds.
class ParticleObj : public PoolObject
{
public:
    explicit ParticleObj(const Runtime::Ref<Resource>& image);

    int GetResourceID() const override;

    /// Begins a life at a place. `width` is that of its longer side; a negative one leaves it as it is.
    void Emit(Runtime::Point place, double width);
    void Update(double dt, const ParticlePreset& preset);
    bool IsFadedOut() const;

    const Runtime::Ref<ParticleMc> clip;
    Runtime::Point velocity; // pixels a frame at the usual speed
    double gravity = 0;
    double speed = 1; // of shrinking
    double velocity_speed = 1;
    double current_life_time = 0; // seconds
    bool swinging = false;

protected:
    ~ParticleObj() override;

private:
    void Resize(double shrink);
    bool IsWithinStage() const;

    double swing_phase = 0;
    bool initialy_in_bounds = false; // has been seen: once it leaves the stage it is of no more use
    Runtime::Rect stage_bounds;
};

} // namespace Velm::Kivoro
