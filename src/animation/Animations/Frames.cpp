/*
 * Switches a clip frame or skeleton animation once per cycle: the range of numbers comes from the
 * object, and `PlayFrame` asks the subclass for the next one when the progress is full.
 */
#include "animation/Animations/Frames.h"

#include "core/Math/XorRandom.h"
#include "framework/Object/DragonBonesObject.h"

using namespace Runtime;

namespace Velm::Kivoro
{

void FrameAnimation::SetInitValues()
{
    const Ref<AnimatedObject> owner = object.Lock();
    const DragonBonesObject* skeleton = owner ? owner->Skeleton() : nullptr;
    if (skeleton) {
        first_frame = 0;
        last_frame = skeleton->AnimationsCount() - 1;
    } else if (const Ref<Clip> clip = object_child.Lock()) {
        first_frame = 1;
        last_frame = clip->TotalFrames();
        clip->GoToAndStop(1);
    }
    progress.frame = first_frame;
}

void FrameAnimation::PlayFrame(double)
{
    // With a `repeat` of 0.5, `Update` holds the progress at a `limit` of 0.5, so the frame
    // doesn't change.
    if (progress.completed >= 1)
        progress.frame = Next();
}

int Animation_change_frame::Next()
{
    const int next = progress.frame + (invert ? -1 : 1);
    if (next > last_frame)
        return first_frame;
    return next < first_frame ? last_frame : next;
}

int Animation_random_frame::Next()
{
    return XorRandom::Range(first_frame, last_frame);
}

} // namespace Velm::Kivoro
