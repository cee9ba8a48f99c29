#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// Kinds that show and hide their object.
namespace Velm::Kivoro
{

/// Out, or in when inverted.
class Animation_fade : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;
    static constexpr const char* KEYWORD_VALUE = "fade";

    /// A fade that has not begun shows the object as it will be then.
    void Preheat() override;

protected:
    void SetStartValues() override { progress.alpha = invert ? 0 : 1; }
    void PlayFrame(double dt) override;
};

/// Hides it at once, or shows it when inverted.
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

/// Seen for half of the cycle.
class Animation_blink : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void PlayFrame(double dt) override;
};

} // namespace Velm::Kivoro
