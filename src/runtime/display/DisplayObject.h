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

/// A finger's or the mouse's doing on a display object. It goes from the topmost object under the point up
/// through its parents; `Stop` ends the way.
struct PointerEvent : Event
{
    Point position; // on the stage
    int wheel = 0;  // notches, up is positive
};

/// Anything that can be on the stage: a place, a look and a parent. Coordinates run right and down, rotation
/// is in degrees and clockwise.
///
/// An object keeps all its state while it is off the stage, and can be measured, hit and drawn into a picture
/// there. The last `Ref` gone, it is freed at the end of the beat, so a method may run on after it has closed
/// its own window.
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
    bool IsVisible() const { return visible; } // its own switch; the parents' are not looked at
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

    /// The whole transform; skew included.
    const Matrix& GetMatrix() const;
    void SetMatrix(const Matrix& matrix);

    /// Size of its bounds in the parent's space: scale, rotation and hidden children included. Setting one
    /// changes the scale of that axis alone, measured from the object's own size, so a width of 0 can be
    /// undone. Negative and non-finite sizes are ignored, and so is any size of an empty object.
    double Width() const;
    double Height() const;
    virtual void SetWidth(double value);
    virtual void SetHeight(double value);

    const ColorTransform& Colour() const { return colour; }
    void SetColour(const ColorTransform& value);

    /// Another object whose covered area clips this one; none takes it off. A mask is not drawn itself, keeps
    /// its own place, and one that covers nothing hides everything. One may serve several objects.
    void SetMask(const Ref<DisplayObject>& mask);
    Ref<DisplayObject> Mask() const { return mask; }

    Ref<Container> Parent() const;
    void RemoveFromParent(); // nothing without one
    bool IsOnStage() const { return on_stage; }

    /// What it covers in its own coordinates, children included; hidden ones count, masks don't.
    Rect Bounds() const;
    /// The same in another object's coordinates, through both chains of parents; in the stage's for none.
    Rect BoundsIn(const DisplayObject* space) const;

    Point ToStage(Point own) const;
    Point FromStage(Point stage) const;
    Matrix MatrixToStage() const; // to the root above it, on the stage or not

    // Hit tests, on the stage or off it. Visibility and alpha don't matter to them.
    /// Stage point against the upright bounding box on the stage.
    bool HitsBox(Point stage) const;
    /// Both objects' upright boxes on the stage.
    bool HitsBox(const DisplayObject& other) const;
    /// Stage point against the shape: pixels that are not quite transparent and covered vector areas, inside
    /// their masks.
    bool HitsShape(Point stage);

    /// What code has drawn onto the object, beneath its children.
    Drawing& GetDrawing();
    bool HasDrawing() const { return drawing != nullptr; }

    struct PointerSignals
    {
        Signal<PointerEvent&> over, out, press, release, click, move, wheel;
    };
    PointerSignals& Pointer();
    /// Off: the pointer sees neither the object nor its children.
    void SetTouchable(bool value) { touchable = value; }
    bool IsTouchable() const { return touchable; }
    /// Off: the children count as parts of this object and hear no pointer events of their own.
    void SetChildrenTouchable(bool value) { children_touchable = value; }
    bool AreChildrenTouchable() const { return children_touchable; }
    /// The pointer hits this object only where that child is.
    void SetHitArea(const Ref<DisplayObject>& child) { hit_area = child; }
    Ref<DisplayObject> HitArea() const { return hit_area.Lock(); }
    void SetHandCursor(bool value) { hand_cursor = value; }
    bool HasHandCursor() const { return hand_cursor; }

    /// The object came onto the stage or left it, by itself or with an ancestor.
    Signal<> on_added;
    Signal<> on_removed;

    /// Draws the object and its children as they stand. The matrix is the object's own space; place and alpha
    /// are already in it and in the colour.
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& colour);
    /// The same with the object's own place, look, visibility and mask, as its parent's drawing does it.
    void PaintInParent(Painter& painter, const Matrix& parent, const ColorTransform& colour);

    /// Frees what has lost its last `Ref`. The beat calls it at its end.
    static void FreeReleased();
    /// True when anything on the stage looks different since the last call.
    static bool TakeStageChanged();
    /// `Picture` calls the first whenever it changes pixels that the screen has shown, and the second when it
    /// gives them back.
    static void PictureChanged();
    static void PictureFreed();

protected:
    ~DisplayObject() override;
    void Released() noexcept override;

    /// What a kind of object covers, draws and is hit by, without its children and its `Drawing`.
    virtual Rect ContentBounds() const { return {}; }
    virtual void PaintContent(Painter&, const Matrix&, const ColorTransform&) {}
    virtual bool ContentHits(Point) { return false; } // its own coordinates, inside the bounds

    /// For derived classes: what is drawn, or how much is covered, has changed.
    void LookChanged();
    void SizeChanged();

    virtual void SetOnStage(bool value);
    /// The bounding box seen through a matrix; turned containers go by each child's box, not by their own.
    virtual Rect BoundsThrough(const Matrix& matrix) const;
    /// What of the content takes the pointer at a point of the object's own coordinates: itself or a child.
    /// With `whole` the children are parts of one thing, whatever their own switches say.
    virtual DisplayObject* PickContent(Point own, bool whole);

    /// True once code has written the transform, alpha or parent: a timeline then leaves them alone.
    bool placed_by_code = false;

private:
    friend class Container;
    friend class Clip;
    friend class Drawing;
    friend class Stage;

    /// What a timeline lays over the object's own place and alpha, which stay as they are.
    struct Motion
    {
        Matrix matrix;
        double alpha = 1;
    };
    void SetMotion(const Motion& value);
    Matrix ShownMatrix() const; // the motion included

    void ReadMatrix();
    void Moved();
    void DropBounds();
    bool IsSeen(bool through_mask = false) const;
    bool IsMask() const { return !masked.empty(); }
    void MarkStage();
    Matrix MatrixTo(const DisplayObject* space) const;
    Matrix MatrixUpTo(const DisplayObject* ancestor) const;
    bool IsWithin(const DisplayObject* ancestor) const; // itself included
    bool HitsThrough(const Matrix& through, Point point);
    bool PassesMask(Point own);
    DisplayObject* Pick(Point in_parent, bool whole);

    double scale_x = 1, scale_y = 1;
    double rotation = 0;
    double skew = 0; // the vertical axis's turn beyond the horizontal one's, in radians
    double alpha = 1;
    bool visible = true;
    bool touchable = true;
    bool children_touchable = true;
    bool hand_cursor = false;
    bool on_stage = false;
    bool released = false;             // waits to be freed
    bool mask_in_use = false;          // its coverage is being found out
    mutable bool matrix_stale = false; // all but its translation
    mutable bool bounds_stale = true;  // then those of all parents are stale too
    mutable uint32_t bounds_age = 0;
    mutable Matrix matrix;
    mutable Rect bounds;
    ColorTransform colour;
    Container* parent = nullptr;
    Ref<DisplayObject> mask;
    std::vector<DisplayObject*> masked; // whose mask this object is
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
