#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Carries things over from the previous scene. If two consecutive scenes have the same background, or the
/// same image at the same position, the second scene reuses it as it is. Objects that it doesn't reuse play
/// their disappear animation. The game window passes them from scene to scene.
class SceneCarryOver
{
public:
    explicit SceneCarryOver(TemplatePlay& scene)
        : scene(scene)
    {
    }

    // Called while the scene is built, in this order
    void TransferAllReusableObjects();
    /// Reuses the previous background, or creates a new one.
    void InitBackground(const Runtime::Xml& scene_xml);
    /// Returns true if an object of the previous scene matches this element. Side effect: adds that object to
    /// the scene and applies the element to it.
    bool IsObjectReusable(const Runtime::Xml& xml);
    void DisappearNonReusables();

    void UpdateNonReusables(double dt);

private:
    bool IsBackgroundReusable() const;
    void RemoveBackground();
    void ReuseObject(const Runtime::Ref<PlayObj>& object);

    TemplatePlay& scene;
    /// Objects that are disappearing. They take no touches, and the scene doesn't wait for them.
    std::vector<Runtime::Ref<PlayObj>> leaving;
};

} // namespace Velm::Kivoro
