#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// What outlives its scene or its object. Where two scenes in a row show the same background, or the same
/// image at the same place, the second one takes it over as it is; what it has no use for plays its way out.
/// The game window hands them on.
class SceneCarryOver
{
public:
    explicit SceneCarryOver(TemplatePlay& scene)
        : scene(scene)
    {
    }

    // While the scene is built, in this order
    void TransferAllReusableObjects();
    void InitBackground(const Runtime::Xml& scene_xml); // the one before, or a new one
    bool IsObjectReusable(const Runtime::Xml& xml);     // true: an object was taken over for this element
    void DisappearNonReusables();

    /// Takes an object out of the picture; its particles fly on.
    void Dismiss(PlayObj& object);
    void UpdateParticles(double dt);
    void UpdateNonReusables(double dt);

private:
    bool IsBackgroundReusable() const;
    void RemoveBackground();
    void ReuseObject(const Runtime::Ref<PlayObj>& object);

    TemplatePlay& scene;
    std::vector<Runtime::Ref<PlayObj>> leaving; // they take no touches, and the scene doesn't wait for them
    std::vector<Runtime::Ref<ParticleSystem>> particles;
};

} // namespace Velm::Kivoro
