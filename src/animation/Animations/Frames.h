#pragma once

#include "animation/Animations/ObjectAnimation.h"

/// The base of animations that switch the frame of the object's clip, or the animation of its skeleton, at
/// the end of each cycle.
namespace Velm::Kivoro
{

class FrameAnimation : public ObjectAnimation
{
public:
    using ObjectAnimation::ObjectAnimation;

protected:
    void SetInitValues() override;
    void PlayFrame(double dt) override;
    virtual int Next() = 0;

    int first_frame = 1; // clip frames count from 1, skeleton animations from 0
    int last_frame = 1;
};

/// Steps through the frames in order, or backwards when inverted.
class Animation_change_frame : public FrameAnimation
{
public:
    using FrameAnimation::FrameAnimation;

protected:
    int Next() override;
};

class Animation_random_frame : public FrameAnimation
{
public:
    using FrameAnimation::FrameAnimation;

protected:
    int Next() override;
};

} // namespace Velm::Kivoro
