#pragma once

#include "animation/AnimationController/AnimatedObject.h"
#include "core/Input/TouchTransform.h"

namespace Runtime
{
class Bitmap;
}

namespace Velm::Kivoro
{

class Resource;

/// What a scene and the builder have in common in their objects: an image at a place of its own, and how well
/// a touch hits it.
class ObjectBase : public AnimatedObject, public ImageHolder
{
public:
    enum // how well a touch hits
    {
        TOUCH_NO,
        TOUCH_PARTIAL, // inside the box around it only
        TOUCH_FULL     // on its drawn shape, or on a solid pixel of its picture
    };

    using AnimatedObject::AnimatedObject;

    /// Whether a touch is on the image, or on the whole object when there is none: on its shape, or in its
    /// box.
    virtual bool ObjHitTest(const InputPoint& touch, bool shape);
    virtual int TestTouch(const Runtime::Ref<InputPoint>& touch);
    void SetImage(const Runtime::Ref<Resource>&) override {}

    const TouchTransform* Transform() const override { return transf.Get(); }
    Runtime::DisplayObject* Image() const override { return image_obj.Get(); }

    Runtime::Ref<TouchTransform> transf; // where it belongs, apart from what animations add
    Runtime::Ref<Runtime::DisplayObject> image_obj;
    int depth_index = 0;
    bool clickable_transparent_part = false; // every pixel of its picture counts as solid

private:
    int TestPixel(const Runtime::Bitmap& bitmap, Runtime::Point touch) const;
};

} // namespace Velm::Kivoro
