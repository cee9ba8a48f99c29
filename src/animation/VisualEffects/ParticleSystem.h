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
    double effectTime; // seconds that a continuous effect keeps emitting after a trigger
    double velocityX;  // pixels per frame, if the setting gives no direction
    double velocityY;
    double minScale; // the range of a particle's random size factor
    double maxScale;
    double dragX; // velocity factors per frame
    double dragY;
    double gravity;
    double shrink;  // size factor per frame; above 1 it grows
    double fade;    // it fades out unless this is 0
    double maxXpos; // the size of the box in which particles start
    double maxYpos;
    double initNum;  // particles per emission of a continuous effect
    double slowdown; // unless this is 1, drag is inverted and speeds it up
};

/// The particle parameters from an effect setting.
struct ParticleData
{
    double size = 10; // 10 is 50 pixels
    double amount = 50;
    double speed = 50; // 50 is normal speed
};

/// Emits the particles of one effect and moves them. Its owner triggers it, and updates it every frame:
///
///     const auto snow = Make<ParticleSystem>("snow", 1024, 100);
///     snow->AddParticles({512, 0}, {0, 2}, {1024, 100});
///     ...
///     snow->Update(dt);
///
/// A one-shot effect emits one burst per trigger; a continuous one emits for a while after each trigger.
/// Particles are pooled and reused.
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

    /// `width` and `height` are the size of the box in which particles start.
    ParticleSystem(const std::string& keyword, double width, double height, const ParticleData& data = {},
                   bool randomise_color = false);

    /// Returns null for an effect without particles. `maxXpos` and `maxYpos` are 1 or 0 here, and the
    /// constructor multiplies them by the box's size.
    static const ParticlePreset* GetPresetData(std::string_view keyword);

    void SetData(const ParticleData& data);
    /// Triggers the effect around `point`.
    void AddParticles(Runtime::Point point, Runtime::Point velocity, Runtime::Point box_size);
    void Update(double dt);
    bool IsCompleted() const; // true if no particle is alive
    void Destroy();           // removes it from the stage permanently

    State state = STAT_NEUTRAL;
    const std::string keyword;
    ParticlePreset values;
    Runtime::Ref<Resource> resource;                  // the image of new particles; null for a small star
    bool randomise_color = false;                     // tints each particle with one of six colours
    bool preview_mode = false;                        // particles stay alive outside the stage
    std::vector<Runtime::Ref<ParticleObj>> particles; // those that are alive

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
    double speed = 1; // affects shrinking and the time of emission
    double velocity_speed = 1;
    Runtime::Point origin;
    Runtime::Point velocity;
    double display_time = 0;      // seconds to emit after a trigger
    double system_delta_time = 0; // seconds since the last trigger
    double time_out = 0;          // seconds since the last emission
};

} // namespace Velm::Kivoro
