#pragma once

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
    double lifeTime = 1;   // seconds
    double effectTime = 0; // seconds that a continuous effect emits for after each trigger
    double velocityX = 0;  // where to, in pixels a frame, when a setting doesn't say
    double velocityY = 0;
    double minScale = 0.1; // of a particle's size
    double maxScale = 1.5;
    double dragX = 1; // velocity factors of each frame
    double dragY = 1;
    double gravity = 0;
    double shrink = 0.99; // a factor of each frame; above 1 it grows
    double fade = 0;      // not 0: it fades
    double minXpos = 0;   // where it starts, from the effect's origin
    double maxXpos = 0;
    double minYpos = 0;
    double maxYpos = 0;
    double initNum = 1;  // particles at a time
    double slowdown = 1; // not 1: drag speeds it up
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
        STAT_COMPLETE
    };

    /// The size is that of the box in which particles start.
    ParticleSystem(const std::string& keyword, double width, double height, const ParticleData& data = {},
                   bool randomise_color = false);

    /// None for an effect without particles.
    static const ParticlePreset* GetPresetData(std::string_view keyword);

    void SetData(const ParticleData& data);
    void AddParticles(Runtime::Point point, Runtime::Point velocity, Runtime::Point box_size);
    void Update(double dt);
    bool IsCompleted() const; // no particle lives
    void Destroy();           // for good

    State state = STAT_NEUTRAL;
    const std::string keyword;
    ParticlePreset values;
    Runtime::Ref<Resource> resource; // what the particles show; a small star for none
    bool randomise_color = false;
    bool preview_mode = false;
    std::vector<Runtime::Ref<ParticleObj>> particles; // that live

protected:
    ~ParticleSystem() override;
};

} // namespace Velm::Kivoro
