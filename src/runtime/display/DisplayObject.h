#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Signal.h"

#include <memory>
#include <string>
#include <vector>

namespace Runtime
{

class Container;
class Drawing;
class Painter;
class Stage;

/// A touch or mouse event on a display object. It bubbles from the topmost object under the point up through
/// its parents, until a listener calls `Stop`.
struct PointerEvent : Event
{
    Point position; // in stage coordinates
    int wheel = 0;  // notches, up is positive
};

/// The base class of everything that can be on the stage. It has a transform, a colour and a parent. x runs
/// to the right and y down; rotation is in degrees, clockwise.
///
/// An object keeps all its state while it is off the stage, and can still be measured, hit-tested and drawn
/// into a picture. When its last `Ref` is gone it is freed at the end of the beat, so a method may safely
/// continue after it has closed its own window.
class DisplayObject : public Object
{
public:
    DisplayObject();

    std::string name;

    double X() const { return matrix.tx; }
    double Y() const { return matrix.ty; }
    Point Position() const { return {matrix.tx, matrix.ty}; }
    double ScaleX() const { return scale_x; }
    double ScaleY() const { return scale_y; }
    double Rotation() const { return rotation; } // -180 to 180
    double Alpha() const { return alpha; }
    bool IsVisible() const { return visible; } // its own flag, regardless of its parents
    /// Values that are not finite are ignored.
    void SetX(double value);
    void SetY(double value);
    void SetPosition(double x, double y);
    void SetPosition(Point point) { SetPosition(point.x, point.y); }
    void SetScaleX(double value);
    void SetScaleY(double value);
    void SetScale(double both);
    void SetScale(double x, double y);
    void SetRotation(double degrees);
    void SetAlpha(double value);
    void SetVisible(bool value);

    /// The complete transform, including skew.
    const Matrix& GetMatrix() const;
    void SetMatrix(const Matrix& matrix);

    /// The size of its bounds in the parent's coordinates, including scale, rotation and hidden children. A
    /// setter changes only the scale of that axis, computed from the unscaled size, so a width of 0 can be
    /// undone. Negative and non-finite sizes are ignored, and so is setting the size of an empty object.
    double Width() const;
    double Height() const;
    virtual void SetWidth(double value);
    virtual void SetHeight(double value);

    const ColorTransform& Colour() const { return colour; }
    void SetColour(const ColorTransform& value);

    /// Clips this object to the area that `mask` covers; null removes the mask. A mask is not drawn and keeps
    /// its own position. An empty mask hides everything. Several objects may share one mask.
    void SetMask(const Ref<DisplayObject>& mask);
    Ref<DisplayObject> Mask() const { return mask; }

    Ref<Container> Parent() const;
    void RemoveFromParent(); // does nothing if it has no parent
    bool IsOnStage() const { return on_stage; }

    /// Returns the bounding box in its own coordinates. It includes hidden children, but not masks.
    Rect Bounds() const;
    /// Returns the bounding box in the coordinates of `space`, or of the stage if `space` is null.
    Rect BoundsIn(const DisplayObject* space) const;

    Point ToStage(Point own) const;
    Point FromStage(Point stage) const;
    Matrix MatrixToStage() const; // to its topmost ancestor, even if that is not the stage

    // Hit tests. They also work off the stage, and ignore visibility and alpha.
    /// Tests a stage point against the object's axis-aligned bounding box on the stage.
    bool HitsBox(Point stage) const;
    /// Tests whether the axis-aligned bounding boxes of both objects overlap on the stage.
    bool HitsBox(const DisplayObject& other) const;
    /// Tests a stage point against the actual shape: pixels that are not nearly transparent and filled vector
    /// areas, clipped by their masks.
    bool HitsShape(Point stage);

    /// Returns the object's canvas for drawing from code. It is shown beneath the children.
    Drawing& GetDrawing();
    bool HasDrawing() const { return drawing != nullptr; }

    struct PointerSignals
    {
        Signal<PointerEvent&> over, out, press, release, click, move, wheel;
    };
    PointerSignals& Pointer();
    /// When false, the pointer ignores the object and its children.
    void SetTouchable(bool value) { touchable = value; }
    /// When false, the children count as parts of this object and get no pointer events of their own.
    void SetChildrenTouchable(bool value) { children_touchable = value; }
    /// Makes the pointer hit this object only where `child` is.
    void SetHitArea(const Ref<DisplayObject>& child) { hit_area = child; }
    Ref<DisplayObject> HitArea() const { return hit_area.Lock(); }
    void SetHandCursor(bool value) { hand_cursor = value; }
    bool HasHandCursor() const { return hand_cursor; }

    /// Raised when the object enters or leaves the stage, by itself or with an ancestor.
    Signal<> on_added;
    Signal<> on_removed;

    /// Draws the object and its children. `matrix` and `colour` must already include the object's own
    /// transform and alpha.
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour);
    /// Like `Paint`, but applies the object's own transform, colour, visibility and mask, as its parent does.
    void PaintInParent(Painter& painter, const Matrix& parent, const ColorTransform& colour);

    /// Frees the objects whose last `Ref` is gone. The main loop calls it at the end of each beat.
    static void FreeReleased();
    /// Returns true if anything on the stage has changed its appearance since the last call.
    static bool TakeStageChanged();
    /// `Picture` calls the first when it changes pixels that the screen has shown, and the second when it
    /// frees them.
    static void PictureChanged();
    static void PictureFreed();

protected:
    ~DisplayObject() override;
    void Released() noexcept override;

    /// Subclasses override these to measure, draw and hit-test their own content, apart from the `Drawing`.
    virtual Rect ContentBounds() const { return {}; }
    virtual void PaintContent(Painter&, const Matrix&, const ColorTransform&) {}
    virtual bool ContentHits(Point) { return false; } // the point is in local coordinates, inside the bounds

    /// Subclasses call the first when their appearance has changed, and the second when their bounds have.
    void LookChanged();
    void SizeChanged();

    virtual void SetOnStage(bool value);
    /// Returns the bounding box after applying `matrix`. A rotated container unites the transformed boxes of
    /// its children instead of transforming its own box.
    virtual Rect BoundsThrough(const Matrix& matrix) const;
    /// Returns the object that takes the pointer at a point in local coordinates: this one, a descendant, or
    /// null. With `whole`, the children count as parts of one object and their touchable flags are ignored.
    virtual DisplayObject* PickContent(Point own, bool whole);

    /// True once code has set the transform, alpha or parent. From then on the timeline doesn't change them.
    bool placed_by_code = false;

private:
    friend class Container;
    friend class Clip;
    friend class Drawing;
    friend class Stage;

    /// A timeline's animation, applied on top of the object's own transform and alpha without changing them.
    struct Motion
    {
        Matrix matrix;
        double alpha = 1;
    };
    void SetMotion(const Motion& value);
    Matrix ShownMatrix() const; // including the motion

    void ReadMatrix();
    void Moved();
    void DropBounds();
    bool IsSeen(bool through_mask = false) const;
    bool IsMask() const { return !masked.empty(); }
    void MarkStage();
    Matrix MatrixTo(const DisplayObject* space) const;
    Matrix MatrixUpTo(const DisplayObject* ancestor) const;
    bool IsWithin(const DisplayObject* ancestor) const; // also true for the object itself
    bool HitsThrough(const Matrix& through, Point point);
    bool PassesMask(Point own);
    DisplayObject* Pick(Point in_parent, bool whole);

    double scale_x = 1, scale_y = 1;
    double rotation = 0;
    double skew = 0; // the y axis's rotation minus the x axis's, in radians
    double alpha = 1;
    bool visible = true;
    bool touchable = true;
    bool children_touchable = true;
    bool hand_cursor = false;
    bool on_stage = false;
    bool released = false;             // waiting for `FreeReleased`
    bool mask_in_use = false;          // set while it is being used as a mask, to stop recursion
    mutable bool matrix_stale = false; // a, b, c and d are out of date; the translation never is
    mutable bool bounds_stale = true;  // if set, it is also set in all ancestors
    mutable uint32_t bounds_age = 0;
    mutable Matrix matrix;
    mutable Rect bounds;
    ColorTransform colour;
    Container* parent = nullptr;
    Ref<DisplayObject> mask;
    std::vector<DisplayObject*> masked; // the objects that use this one as their mask
    Weak<DisplayObject> hit_area;
    std::unique_ptr<Motion> motion;
    std::unique_ptr<Drawing> drawing;
    std::unique_ptr<PointerSignals> pointer;
};

/// A display object with nothing but its drawing.
class Shape : public DisplayObject
{
};

} // namespace Runtime
