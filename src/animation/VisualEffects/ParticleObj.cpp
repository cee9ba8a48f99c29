/*
 * A particle owns a clip, which shows an image or the star, and moves it by its own velocity,
 * gravity and drag. `Emit` resets what an earlier life left on the clip, and `Update` then
 * advances it by one frame and notes when it leaves the stage. The owner reads the bound state,
 * the lifetime and `IsFadedOut` to decide when it ends.
 */
#include "animation/VisualEffects/ParticleObj.h"

#include "animation/VisualEffects/GlobalEffects.h"
#include "animation/VisualEffects/ParticleSystem.h"
#include "core/Storage/Data.h"
#include "data/Resources/Resource.h"

#include <cmath>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

const ClipClass<ParticleMc> REGISTERED("particle_mc");

/// Returns the visible area of the scene, widened if the background extends beyond the screen.
Rect StageBounds()
{
    Rect stage = {-Data::border_x, 0, double(Data::final_width), Data::default_height + Data::border_y};
    const Ref<EffectScene> scene = GlobalEffects::Scene();
    if (const DisplayObject* background = scene ? scene->Background() : nullptr) {
        if (background->X() < 0)
            stage.x = background->X();
        // A background at -100 with a width of 1200 moves the left edge to -100 and makes the area
        // at least 1200 wide.
        stage.width = std::max(stage.width, background->Width());
    }
    return stage;
}

} // namespace

ParticleMc::ParticleMc(const Symbol& art)
    : Clip(art)
{
    GoToAndStop(1);
}

ParticleMc::~ParticleMc() = default;

void ParticleMc::AddImage(const Ref<Resource>& image)
{
    resource = image; // even if it has no bitmap, or the pool would never reuse this particle
    const Ref<DisplayObject> view = image->GetBitmap();
    if (!view)
        return;
    RemoveAll();
    Add(view);
    const double side = view->Height() > MAX_SIZE ? view->Height() : view->Width();
    if (side > MAX_SIZE)
        view->SetScale(view->ScaleX() * MAX_SIZE / side, view->ScaleY() * MAX_SIZE / side);
    // Centres the image on the clip's origin, which `IsWithinStage` relies on. This has to follow
    // the scaling, which changes the bounds.
    view->SetPosition(view->Position() - view->BoundsIn(this).Centre());
}

ParticleObj::ParticleObj(const Ref<Resource>& image)
    : clip(Symbol::Named("particle_mc").New<ParticleMc>())
    , stage_bounds(StageBounds())
{
    count++;
    if (image)
        clip->AddImage(image);
}

ParticleObj::~ParticleObj()
{
    count--;
}

int ParticleObj::GetResourceID() const
{
    // `ParticleSystem` asks its pool for the same -1 when it has no image.
    return clip->resource ? clip->resource->GetID() : -1;
}

void ParticleObj::Emit(Point place, double width)
{
    const Rect own = clip->Bounds();
    const double scale = width / std::max(own.width, own.height);
    // A clip of 40 by 20 and a width of 10 give 0.25. Empty bounds give no finite scale, so they
    // fall back to 1 like a negative width.
    clip->SetScale(scale >= 0 && std::isfinite(scale) ? scale : 1);
    clip->SetAlpha(1);
    clip->SetRotation(0);
    clip->SetPosition(place);
    current_life_time = 0;
    state = STAT_IN_USE;
    // Needs the new position and scale.
    initialy_in_bounds = IsWithinStage();
}

void ParticleObj::Update(double dt, const ParticlePreset& preset)
{
    current_life_time += dt;
    Point place = clip->Position() + velocity * velocity_speed;
    if (swinging) {
        place = place + Point{std::cos(swing_phase), std::sin(swing_phase)};
        swing_phase += dt;
    }
    clip->SetPosition(place);

    const bool slows_down = preset.slowdown == 1;
    // A drag of 0.95 slows the particle by 5% per frame, or else speeds it up by about 5%. It must
    // not be 0 in the second case.
    velocity.x *= slows_down ? preset.dragX : 1 / preset.dragX;
    velocity.y *= slows_down ? preset.dragY : 1 / preset.dragY;
    velocity.y += gravity;
    Resize(preset.shrink);
    if (preset.fade != 0)
        clip->SetAlpha(clip->Alpha() - velocity_speed / 100);

    const bool is_within = IsWithinStage();
    // Only a particle that was inside can leave, so one that starts outside has time to fly in.
    if (initialy_in_bounds && !is_within)
        bound_state = OUT_OF_BOUNDS;
    initialy_in_bounds = is_within;
}

void ParticleObj::Resize(double shrink)
{
    constexpr double FULL_GROWN = 800;
    // The condition keeps the factor from exceeding 1, so this branch never enlarges the particle.
    if (shrink < 1 && speed >= shrink)
        clip->SetScale(clip->ScaleX() * shrink / speed, clip->ScaleY() * shrink / speed);
    else if (shrink > 1 && clip->Width() < FULL_GROWN)
        clip->SetScale(clip->ScaleY() + (shrink - 1) * velocity_speed);
}

bool ParticleObj::IsWithinStage() const
{
    Rect box = clip->GetMatrix().Apply(clip->Bounds());
    // The matrix gives the size of the rotated and scaled box, which is then centred on the clip's
    // position.
    box.x = clip->X() - box.width / 2;
    box.y = clip->Y() - box.height / 2;
    return box.Intersects(stage_bounds);
}

bool ParticleObj::IsFadedOut() const
{
    constexpr double NOTHING = 0.01;
    return clip->Alpha() < NOTHING || (clip->ScaleX() < NOTHING && clip->ScaleY() < NOTHING);
}

} // namespace Velm::Kivoro
