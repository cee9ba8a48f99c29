#pragma once

#include "animation/ObjectPooling/ObjectPooling.h"

#include "runtime/display/Container.h"

#include <string>
#include <string_view>
#include <vector>

namespace Velm::Kivoro
{

class ParticleObj;
class Resource;

/// How the particles of one effect behave.
struct ParticlePreset
{
    double lifeTime;   // seconds
    double effectTime; // seconds that a continuous effect emits for after each trigger
    double velocityX;  // pixels a frame, for settings that don't say where to
    double velocityY;
    double minScale; // of a particle's size
    double maxScale;
    double dragX; // velocity factors of each frame
    double dragY;
    double gravity;
    double shrink;  // size factor of each frame; above 1 it grows
    double fade;    // not 0: it fades
    double maxXpos; // how far from the effect's corner it may start
    double maxYpos;
    double initNum;  // particles at a time
    double slowdown; // not 1: drag speeds it up
};

/// What an effect setting says of its particles.
struct ParticleData
{
    double size = 10; // 10 is 50 pixels
    double amount = 50;
    double speed = 50; // 50 is the usual one
};

/// Emits the particles of one effect and moves them. Its owner triggers it, and updates it every frame:
///
///     const auto snow = Make<ParticleSystem>("snow", 1024, 100);
///     snow->AddParticles({512, 0}, {0, 2}, {1024, 100});
///     ...
///     snow->Update(dt);
///
/// One-shot effects emit one burst for each trigger, continuous ones for a while after it. Particles are kept
/// and used again.
class ParticleSystem : public Runtime::Container
{
public:
    enum State
    {
        STAT_NEUTRAL,
        STAT_EMIT_ALWAYS,
        STAT_EMIT_ONCE,
        STAT_COMPLETE // destroyed
    };

    /// The size is that of the box in which particles start.
    ParticleSystem(const std::string& keyword, double width, double height, const ParticleData& data = {},
                   bool randomise_color = false);

    /// None for an effect without particles. The start box is 1 wide and high where it has a size.
    static const ParticlePreset* GetPresetData(std::string_view keyword);

    void SetData(const ParticleData& data);
    /// A trigger: emits around the point.
    void AddParticles(Runtime::Point point, Runtime::Point velocity, Runtime::Point box_size);
    void Update(double dt);
    bool IsCompleted() const; // no particle lives
    void Destroy();           // takes it off the stage for good

    State state = STAT_NEUTRAL;
    const std::string keyword;
    ParticlePreset values;
    Runtime::Ref<Resource> resource;                  // what new particles show; a small star for none
    bool randomise_color = false;                     // each in one of six colours
    bool preview_mode = false;                        // particles live on beyond the stage
    std::vector<Runtime::Ref<ParticleObj>> particles; // that live

protected:
    ~ParticleSystem() override;

private:
    void EmitAlways();
    void Emit(int count, bool turned);
    Runtime::Ref<ParticleObj> FreeParticle();
    bool Step(ParticleObj& particle, double dt);

    ObjectPooling pool;
    double size = 1;
    double amount = 1;
    double speed = 1; // of shrinking and of effect times
    double velocity_speed = 1;
    Runtime::Point origin;
    Runtime::Point velocity;
    double display_time = 0;      // seconds that it emits for
    double system_delta_time = 0; // since the last trigger
    double time_out = 0;          // since the last emission
};

} // namespace Velm::Kivoro
