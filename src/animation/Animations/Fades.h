#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Animations that show and hide their object.
namespace Velm::Kivoro
{

/// Fades the object out, or in when inverted.
class Animation_fade : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;
    static constexpr const char* KEYWORD_VALUE = "fade";

    /// Gives the object the alpha that it will have when the fade starts.
    void Preheat() override;

protected:
    void SetStartValues() override { progress.alpha = invert ? 0 : 1; }
    void PlayFrame(double dt) override;
};

/// Hides the object at once, or shows it when inverted.
class Animation_hide : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;
    static constexpr const char* KEYWORD_VALUE = "hide";

    void Preheat() override;
    bool AcceptsTouches() const override;

protected:
    void PlayFrame(double dt) override;
};

/// Shows the object for half of each cycle.
class Animation_blink : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
