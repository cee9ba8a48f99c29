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

/// The base class of objects in scenes and in the builder: an image, a resting position and hit testing.
class ObjectBase : public AnimatedObject, public ImageHolder
{
public:
    enum // results of `TestTouch`
    {
        TOUCH_NO,
        TOUCH_PARTIAL, // inside the bounding box only
        TOUCH_FULL     // on its drawn shape, or on a solid pixel of its picture
    };

    using AnimatedObject::AnimatedObject;

    /// Returns true if the touch is on the image, or on the whole object if it has no image. Tests the drawn
    /// shape if `shape` is true, otherwise the bounding box.
    virtual bool ObjHitTest(const InputPoint& touch, bool shape);
    virtual int TestTouch(const Runtime::Ref<InputPoint>& touch);
    void SetImage(const Runtime::Ref<Resource>&) override {}

    const TouchTransform* Transform() const override { return transf.Get(); }
    Runtime::DisplayObject* Image() const override { return image_obj.Get(); }

    /// The resting position, scale and rotation, to which animations add their offsets.
    Runtime::Ref<TouchTransform> transf;
    Runtime::Ref<Runtime::DisplayObject> image_obj;
    int depth_index = 0;
    bool clickable_transparent_part = false; // transparent pixels of its picture take touches too

private:
    int TestPixel(const Runtime::Bitmap& bitmap, Runtime::Point touch) const;
};

} // namespace Velm::Kivoro
