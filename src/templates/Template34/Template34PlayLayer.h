#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/Scene/Reward.h"

namespace Velm::Kivoro
{

class Template34Play;

/// An object whose "interactive_ani" plays while it is rubbed and pauses otherwise. It becomes `used` when
/// the animation has ended or has carried it off the screen.
class Template34PlayLayer : public PlayObj
{
public:
    explicit Template34PlayLayer(const Runtime::Weak<Template34Play>& scene);

    void Init(const Runtime::Xml& xml = {}) override;
    void InitMovements() override;
    /// Takes the touch only if the scene has no tool.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    /// Begins to follow a finger, or the finger that holds the tool.
    void OnTouchFocus(const Runtime::Ref<InputPoint>& touch);
    /// Plays or pauses the animation, according to `brush_active` and the movement of the layer's touch.
    void OnTouch();

    Runtime::Ref<ObjectAnimation> animation; // may be null
    Reward reward = {};
    Runtime::Ref<PlaySound> erase_sound;
    Runtime::Ref<PlaySound> correct_sound;
    bool brush_active = false; // a finger or the tool is over it
    bool on_hold = true;       // a resting finger counts as rubbing
    bool rewarded = false;

private:
    bool IsFinished() const;
    void Rest();

    const Runtime::Weak<Template34Play> scene;
    Runtime::Ref<SettingData> brush_effect;
    double sensitivity = 0; // the movement in one frame that counts as rubbing
    bool was_in_screen_area = false;
};

} // namespace Velm::Kivoro
