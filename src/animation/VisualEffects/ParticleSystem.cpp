/*
 * Emits particles for one effect and runs them until they fade, expire or leave the stage.
 * `AddParticles` only sets the origin and arms the system; the next `Update` emits, either one
 * burst or batches at intervals. Each `Update` first steps the living particles, and those that
 * end become free for reuse in the system's own pool. A preview bypasses that pool and lets
 * particles live outside the stage. `Destroy` is final: after it, `AddParticles` and `Update` do
 * nothing.
 */
#include "animation/VisualEffects/ParticleSystem.h"

#include "animation/VisualEffects/ParticleObj.h"
#include "animation/VisualEffects/VisualEffects.h"
#include "data/Resources/Resource.h"

#include "runtime/base/Random.h"

#include <cmath>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// clang-format off
constexpr std::pair<std::string_view, ParticlePreset> PRESETS[] = {
//                 times     velocity  scales     drag        gravity shrink fade  box   count slowdown
    {"sparkle",   {2, 0.5,   0, 0,     1, 2,      1, 1,       0,      0.9,   0.01,  1, 1,  1,  1}},
    {"explode",   {1, 0.02,  0, 0,     -12, 1.8,  0.99, 0.99, 0,      0.9,   0,     1, 1,  20, 1}},
    {"bubble",    {2, 0.2,   0, 0,     0.6, 1,    0.99, 0.99, 0,      0.95,  0.005, 1, 1,  1,  0}},
    {"fireworks", {2, 0.02,  0, -10,   0.9, 1.2,  0.99, 0.99, 0.9,    0.99,  0,     0, 0,  5,  1}},
    {"burst",     {2, 0.2,   -5, 0,    0.4, 0.6,  0.95, 1,    0,      0.999, 0.01,  1, 1,  4,  0}},
    {"smoke",     {1, 0.2,   0, -5,    0.4, 1,    0.99, 0.99, 0,      1.02,  0.02,  1, 1,  2,  1}},
    {"spray",     {2, 0.2,   -5, 0,    0.4, 0.5,  0.99, 1,    0,      1.05,  0.2,   0, 0,  1,  1}},
    {"watter",    {4, 0.2,   0, 2,     0.4, 1,    1, 1,       0,      1,     0.01,  1, 1,  2,  1}},
    {"snow",      {5, 0.2,   0, 2,     0.4, 1,    1, 1,       0,      1,     0,     1, 1,  1,  1}},
    {"stream",    {4, 0.2,   0, 5,     0.7, 1,    1, 1,       0.9,    1,     0.05,  1, 0,  1,  1}},
};
// For keywords that have no row in the table.
constexpr ParticlePreset DEFAULTS = {1, 0, 0, 0,  0.1, 1.5,  1, 1,    0,      0.99,  0,     0, 0,  1,  1};
// clang-format on

constexpr uint32_t COLOURS[] = {0xFCFF5C, 0xFFFFF0, 0xFF0263, 0xB703FF, 0x23DDF5, 0x08FFC9};

/// Settings can ask for more particles than the memory holds. These are all that exist at a time, those in
/// the pools included: enough for fifty objects that explode at once, or ten heavy rains.
constexpr int MOST_PARTICLES = 3000;

// The bounds may come in either order, which the fireworks need when their velocity is negative.
double Between(double low, double high)
{
    return low + (high - low) * Random::Next();
}

template <size_t N>
bool IsAmong(std::string_view keyword, const std::array<std::string_view, N>& keywords)
{
    return std::find(keywords.begin(), keywords.end(), keyword) != keywords.end();
}

/// The effects that emit from a single point, and those whose particles are not rotated.
constexpr std::array<std::string_view, 3> FROM_ONE_POINT = {
    VisualEffects::EFFECT_STREAM, VisualEffects::EFFECT_SMOKE, VisualEffects::EFFECT_ROCKET};
constexpr std::array<std::string_view, 3> UPRIGHT = {VisualEffects::EFFECT_RAIN, VisualEffects::EFFECT_SNOW,
                                                     VisualEffects::EFFECT_STREAM};

} // namespace

ParticleSystem::ParticleSystem(const std::string& keyword, double width, double height,
                               const ParticleData& data, bool randomise_color)
    : keyword(keyword)
    , values(GetPresetData(keyword) ? *GetPresetData(keyword) : DEFAULTS)
    , randomise_color(randomise_color)
{
    // `values` is this system's own copy, so scaling it leaves the table intact. The preset's box
    // is a fraction of the given size: 1 spreads particles over all of it, and 0 over none.
    values.maxXpos *= width;
    values.maxYpos *= height;
    SetData(data);
}

ParticleSystem::~ParticleSystem() = default;

const ParticlePreset* ParticleSystem::GetPresetData(std::string_view keyword)
{
    for (const auto& [name, preset] : PRESETS)
        if (name == keyword)
            return &preset;
    return nullptr;
}

void ParticleSystem::SetData(const ParticleData& data)
{
    size = data.size;
    amount = data.amount;
    // A setting of 50 gives a velocity factor of 1 and a `speed` of 1.05.
    velocity_speed = data.speed / 50;
    speed = 0.9 + data.speed * 0.003;
}

void ParticleSystem::AddParticles(Point point, Point new_velocity, Point box_size)
{
    if (state == STAT_COMPLETE)
        return;
    state = IsAmong(keyword, VisualEffects::EFFECTS_MULTIPLE) ? STAT_EMIT_ALWAYS : STAT_EMIT_ONCE;
    system_delta_time = 0;
    display_time = values.effectTime / speed;
    velocity = new_velocity;
    if (keyword == VisualEffects::EFFECT_FIREWORKS) {
        // A box 100 wide puts the origin up to 50 units to either side of the point.
        origin.x = point.x + Between(-0.5, 0.5) * box_size.x;
        origin.y = point.y + Between(-0.5, 0.5) * box_size.y;
        return;
    }
    if (IsAmong(keyword, FROM_ONE_POINT))
        origin = {point.x + box_size.x / 2, point.y};
    else
        origin = GetPresetData(keyword) ? point - box_size * 0.5 : point;
    if (box_size.x != 0 && box_size.y != 0) {
        values.maxXpos = box_size.x;
        values.maxYpos = box_size.y;
    }
}

void ParticleSystem::Update(double dt)
{
    if (state == STAT_COMPLETE)
        return;
    system_delta_time += dt;
    time_out += dt;
    // `Step` does the work as well as the test, so it must run exactly once for each particle.
    std::erase_if(particles, [&](const Ref<ParticleObj>& particle) { return !Step(*particle, dt); });
    // Dropping the idle ones lowers the count, which includes pooled particles. Those in use stay,
    // because they are still shown and can be reused later.
    if (ParticleObj::count > MOST_PARTICLES / 2) // leave some for other effects
        std::erase_if(pool.objects, [](const auto& each) { return each->state != PoolObject::STAT_IN_USE; });

    if (state == STAT_EMIT_ONCE) {
        // One particle for each 5 units of the amount, rounded up: 12 gives 3. The clamp keeps a
        // huge or negative amount within what the loop should handle.
        Emit(int(std::clamp(std::ceil(amount / 5), 0.0, double(MOST_PARTICLES))), true);
        state = STAT_NEUTRAL;
    } else if (state == STAT_EMIT_ALWAYS) {
        EmitAlways();
    }
}

/// Updates a particle. At the end of its life, removes it from the display and returns false.
bool ParticleSystem::Step(ParticleObj& particle, double dt)
{
    // In a preview, a particle outside the stage keeps moving, since it may still come back into
    // view.
    if (particle.bound_state == PoolObject::IN_BOUNDS || preview_mode)
        particle.Update(dt, values);
    const bool is_gone = particle.bound_state == PoolObject::OUT_OF_BOUNDS && !preview_mode;
    if (!is_gone && !particle.IsFadedOut() && particle.current_life_time <= values.lifeTime)
        return true;
    // The pool still holds the particle, so this state is what allows `GetObject` to hand it out
    // again.
    particle.state = PoolObject::STAT_READY_TO_USE;
    particle.clip->RemoveFromParent();
    return false;
}

void ParticleSystem::EmitAlways()
{
    constexpr double TOO_SHORT = 0.02;
    // The time counts from the last `AddParticles`, so calling that again prolongs the effect.
    if (display_time <= TOO_SHORT || system_delta_time >= display_time)
        return;
    // Halving on each frame doubles the interval below each time, so the rocket's trail quickly
    // thins out.
    if (keyword == VisualEffects::EFFECT_ROCKET)
        amount /= 2; // reset by the next `SetData`
    // An amount of 50 at normal velocity gives a batch every 0.04 seconds, or one per frame if
    // frames are longer.
    if (time_out > 2 / (amount * velocity_speed))
        Emit(int(values.initNum), !IsAmong(keyword, UPRIGHT));
}

void ParticleSystem::Emit(int count, bool turned)
{
    time_out = 0;
    for (int i = 0; i < count; i++) {
        const Ref<ParticleObj> particle = FreeParticle();
        // At the limit, the rest of the batch is dropped.
        if (!particle)
            return;
        particles.push_back(particle);
        Add(particle->clip);
        const Point place = origin + Point{Between(0, values.maxXpos), Between(0, values.maxYpos)};
        // A size of 10 with scales from 0.4 to 1 gives a longer side of 20 to 50 units.
        particle->Emit(place, size * 5 * Between(values.minScale, values.maxScale));
        if (randomise_color)
            particle->clip->SetColour(
                ColorTransform::Tint(COLOURS[int(Random::Next() * double(std::size(COLOURS)))]));
        // Has to follow `Emit`, which sets the rotation to 0.
        if (turned)
            particle->clip->SetRotation(std::floor(Between(0, 360)));

        // Copied at birth, so a later `SetData` changes only the particles emitted after it.
        particle->speed = speed;
        particle->velocity_speed = velocity_speed;
        particle->velocity = velocity;
        particle->gravity = values.gravity;
        particle->swinging = keyword == VisualEffects::EFFECT_SNOW;
        // Different weights pull the particles of a stream apart as they fall.
        if (keyword == VisualEffects::EFFECT_STREAM)
            particle->gravity = Between(values.gravity / 2, values.gravity);
        else if (keyword == VisualEffects::EFFECT_FIREWORKS)
            particle->velocity = {Between(-10, 10), Between(0, velocity.y)};
    }
}

/// Returns a pooled particle with the same image, or a new one. Returns null if there are too many.
Ref<ParticleObj> ParticleSystem::FreeParticle()
{
    // Reuse comes before the limit, because it doesn't add to the count.
    if (const Ref<PoolObject> used =
            preview_mode ? nullptr : pool.GetObject(resource ? resource->GetID() : -1))
        return used.As<ParticleObj>();
    if (ParticleObj::count >= MOST_PARTICLES)
        return nullptr;
    if (preview_mode)
        return Make<ParticleObj>(resource);
    Ref<ParticleObj> particle = Make<ParticleObj>(resource);
    // It is not yet marked as in use; `Emit` on the particle does that.
    pool.AddObject(particle);
    return particle;
}

bool ParticleSystem::IsCompleted() const
{
    // Also true before the first particle is emitted, so it says nothing about whether the effect
    // has started.
    return particles.empty();
}

void ParticleSystem::Destroy()
{
    // Unlike the neutral state after a burst, this one can't be left through `AddParticles`.
    state = STAT_COMPLETE;
    RemoveAll();
    particles.clear();
    RemoveFromParent();
}

} // namespace Velm::Kivoro
