/*
 * Holds the transform, look, mask and parent link of an object, and paints, measures and hit-tests
 * with them. Setters store a value and then drop the cached boxes that depend on it and raise one
 * shared flag if the change can be seen; `TakeStageChanged` reads and clears that flag. Painting
 * carries matrices and colours down the tree, while picking carries the point down through
 * inverted matrices. The flag, the bounds age and the list of released objects are shared without
 * a lock, so all of this belongs on one thread.
 */
#include "runtime/display/DisplayObject.h"

#include "runtime/display/Container.h"
#include "runtime/picture/Drawing.h"
#include "runtime/picture/Painter.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace Runtime
{

namespace
{

bool stage_changed = false;
uint32_t bounds_age = 0; // incremented to invalidate all cached bounds

/// The objects without a `Ref` that will be freed at the end of the beat. The list is never destroyed,
/// because objects are still released while the program exits.
std::vector<DisplayObject*>& Waiting()
{
    static auto* const objects = new std::vector<DisplayObject*>;
    return *objects;
}

// Tells whether the field was written. A NaN differs from every value, so it takes the second test
// to keep it out.
bool Change(double& field, double value)
{
    if (value == field || !std::isfinite(value))
        return false;
    field = value;
    return true;
}

/// Unit vector of an angle, exact for quarter turns.
Point Direction(double degrees)
{
    if (degrees == 0)
        return {1, 0};
    if (degrees == 90)
        return {0, 1};
    if (degrees == -90)
        return {0, -1};
    if (std::abs(degrees) == 180)
        return {-1, 0};
    return {std::cos(ToRadians(degrees)), std::sin(ToRadians(degrees))};
}

/// Marks a mask as in use, so that masks that mask each other don't recurse forever.
class MaskUse
{
public:
    explicit MaskUse(bool& flag)
        : flag(flag)
    {
        flag = true;
    }
    ~MaskUse() { flag = false; }

private:
    bool& flag;
};

// Keeps a mask pushed until the end of the scope, even if painting throws. The flag is set only
// during `PushMask`, so an object painted under the mask may use the same mask again.
class PushedMask
{
public:
    PushedMask(Painter& painter, DisplayObject& mask, const Matrix& matrix, bool& in_use)
        : painter(painter)
    {
        const MaskUse use(in_use);
        painter.PushMask(mask, matrix);
    }
    ~PushedMask() { painter.PopMask(); }

private:
    Painter& painter;
};

} // namespace

DisplayObject::DisplayObject() = default;

DisplayObject::~DisplayObject()
{
    // An object only still has a parent here if its constructor threw after adding it to one.
    if (parent)
        parent->Take(size_t(parent->IndexOf(this)));
    if (mask)
        std::erase(mask->masked, this);
}

void DisplayObject::Released() noexcept
{
    // An object can get a new `Ref` while it waits and lose it again; the flag keeps it from being
    // listed and freed twice.
    if (std::exchange(released, true))
        return;
    Waiting().push_back(this);
}

void DisplayObject::FreeReleased()
{
    std::vector<DisplayObject*> objects;
    // Freeing an object can release others, such as its mask, which then join the list. Swapping
    // the list out keeps the batch steady, and the loop runs until no more arrive.
    while (!Waiting().empty()) {
        objects.clear();
        objects.swap(Waiting());
        for (DisplayObject* object : objects) {
            object->released = false;
            if (!object->IsHeld())
                object->Free();
        }
    }
}

// Transform and appearance

void DisplayObject::SetX(double value)
{
    SetPosition(value, Y());
}

void DisplayObject::SetY(double value)
{
    SetPosition(X(), value);
}

void DisplayObject::SetPosition(double x, double y)
{
    placed_by_code = true;
    // Not `||`, which would skip the second call: a move in both directions would then change only
    // x.
    if (Change(matrix.tx, x) | Change(matrix.ty, y))
        Moved();
}

void DisplayObject::SetScaleX(double value)
{
    SetScale(value, scale_y);
}

void DisplayObject::SetScaleY(double value)
{
    SetScale(scale_x, value);
}

void DisplayObject::SetScale(double both)
{
    SetScale(both, both);
}

void DisplayObject::SetScale(double x, double y)
{
    placed_by_code = true;
    if (!(Change(scale_x, x) | Change(scale_y, y)))
        return;
    matrix_stale = true;
    Moved();
}

void DisplayObject::SetRotation(double degrees)
{
    placed_by_code = true;
    // `std::remainder` brings 270 to -90; 180 and -180 stay as they are.
    if (!Change(rotation, std::abs(degrees) > 180 ? std::remainder(degrees, 360) : degrees))
        return;
    matrix_stale = true;
    Moved();
}

const Matrix& DisplayObject::GetMatrix() const
{
    if (matrix_stale) {
        const Point across = Direction(rotation);
        const Point down = skew == 0 ? across : Direction(rotation + ToDegrees(skew));
        // The x axis goes to (a, b) and the y axis to (c, d), which is its direction turned by a
        // further quarter. Rotation 90 with scales 2 and 3 gives a = 0, b = 2, c = -3, d = 0.
        matrix.a = across.x * scale_x;
        matrix.b = across.y * scale_x;
        matrix.c = -down.y * scale_y;
        matrix.d = down.x * scale_y;
        matrix_stale = false;
    }
    return matrix;
}

void DisplayObject::SetMatrix(const Matrix& value)
{
    placed_by_code = true;
    // `GetMatrix` also clears `matrix_stale`. If it stayed set, the next call would overwrite the
    // new matrix from the old scale and rotation.
    const Matrix old = GetMatrix();
    if (value == old || !std::isfinite(value.a + value.b + value.c + value.d + value.tx + value.ty))
        return;
    matrix = value;
    Moved();
    if (value.a != old.a || value.b != old.b || value.c != old.c || value.d != old.d)
        ReadMatrix();
}

/// Finds the scale, rotation and skew that make up the matrix.
void DisplayObject::ReadMatrix()
{
    skew = 0;
    if (matrix.IsUpright()) {
        scale_x = matrix.a;
        scale_y = matrix.d;
        rotation = 0;
        return;
    }
    // A matrix can be decomposed in two ways, so keep a horizontally mirrored object mirrored.
    const double side = scale_x < 0 ? -1 : 1;
    scale_x = side * matrix.ScaleX();
    scale_y = matrix.ScaleY();
    // Both angles reverse the formulas in `GetMatrix`. A scale of 0 leaves no angle in its axis,
    // so x borrows the angle of y, and for y the skew stays 0.
    const double down = std::atan2(-matrix.c, matrix.d);
    const double across = scale_x == 0 ? down : std::atan2(side * matrix.b, side * matrix.a);
    rotation = ToDegrees(across);
    if (scale_y == 0)
        return;
    skew = std::remainder(down - across, 2 * PI);
    // More than a quarter turn between the axes means that y is mirrored. If the object wasn't
    // mirrored before, a = 0, b = 1, c = 1, d = 0 gives the angles 90 for x and -90 for y, so the
    // skew of half a turn becomes `scale_y` = -1 and skew 0.
    if (std::abs(skew) > PI / 2) {
        scale_y = -scale_y;
        skew = std::remainder(skew + PI, 2 * PI);
    }
    constexpr double ROUNDING = 1e-12;
    if (std::abs(skew) < ROUNDING)
        skew = 0;
}

void DisplayObject::SetAlpha(double value)
{
    placed_by_code = true;
    const double old = alpha;
    if (!Change(alpha, value))
        return;
    alpha = std::max(old, value); // so that a fade to 0 also causes a redraw
    MarkStage();
    alpha = value;
}

void DisplayObject::SetVisible(bool value)
{
    if (visible == value)
        return;
    // `IsSeen` is false for a hidden object, so the mark is made with the flag on, for hiding as
    // well as for showing.
    visible = true;
    MarkStage();
    visible = value;
}

void DisplayObject::SetColour(const ColorTransform& value)
{
    if (colour == value)
        return;
    colour = value;
    MarkStage();
}

void DisplayObject::SetMotion(const Motion& value)
{
    if (!motion)
        motion = std::make_unique<Motion>();
    else if (motion->matrix == value.matrix && motion->alpha == value.alpha)
        return;
    *motion = value;
    Moved();
}

Matrix DisplayObject::ShownMatrix() const
{
    return motion ? GetMatrix() * motion->matrix : GetMatrix();
}

double DisplayObject::Width() const
{
    return BoundsThrough(GetMatrix()).width;
}

double DisplayObject::Height() const
{
    return BoundsThrough(GetMatrix()).height;
}

void DisplayObject::SetWidth(double value)
{
    const double own = Bounds().width;
    // For an unscaled width of 50 and a value of 100 the scale is 2, or -2 if it was mirrored. The
    // test also keeps out NaN and a division by 0.
    if (own > 0 && value >= 0)
        SetScaleX(std::copysign(value / own, scale_x));
}

void DisplayObject::SetHeight(double value)
{
    const double own = Bounds().height;
    if (own > 0 && value >= 0)
        SetScaleY(std::copysign(value / own, scale_y));
}

void DisplayObject::SetMask(const Ref<DisplayObject>& value)
{
    if (mask == value)
        return;
    if (mask) {
        std::erase(mask->masked, this);
        mask->MarkStage(); // the old mask may become visible
    }
    if (value) {
        // Marked while it is still drawn on its own, since it vanishes once it is a mask. For the
        // old mask above, the order is the reverse.
        value->MarkStage();
        value->masked.push_back(this);
    }
    mask = value;
    MarkStage();
}

Drawing& DisplayObject::GetDrawing()
{
    if (!drawing)
        drawing = std::make_unique<Drawing>(*this);
    return *drawing;
}

DisplayObject::PointerSignals& DisplayObject::Pointer()
{
    if (!pointer)
        pointer = std::make_unique<PointerSignals>();
    return *pointer;
}

// Parents

Ref<Container> DisplayObject::Parent() const
{
    return parent;
}

void DisplayObject::RemoveFromParent()
{
    if (parent)
        parent->Remove(this);
}

bool DisplayObject::IsWithin(const DisplayObject* ancestor) const
{
    const DisplayObject* object = this;
    while (object && object != ancestor)
        object = object->parent;
    return object;
}

void DisplayObject::SetOnStage(bool value)
{
    if (on_stage == value)
        return;
    on_stage = value;
    (value ? on_added : on_removed)();
}

// Changes

void DisplayObject::LookChanged()
{
    MarkStage();
}

void DisplayObject::SizeChanged()
{
    DropBounds();
    MarkStage();
}

void DisplayObject::DropBounds()
{
    // Can stop at the first stale object, as those above it are stale too. That holds because
    // computing a container's box also computes those of its children.
    for (DisplayObject* object = this; object && !object->bounds_stale; object = object->parent)
        object->bounds_stale = true;
}

void DisplayObject::Moved()
{
    if (parent)
        parent->DropBounds();
    MarkStage();
}

void DisplayObject::MarkStage()
{
    stage_changed = stage_changed || IsSeen();
}

/// Returns false if a change to the object can't be visible, because it is off the stage or hidden. A part of
/// a mask is visible through the objects that it masks. Nested masks are not followed and count as visible.
bool DisplayObject::IsSeen(bool through_mask) const
{
    bool transparent = false;
    const DisplayObject* object = this;
    while (true) {
        // Tested before the object's own visibility and alpha, because a mask shows its effect
        // through the objects it masks.
        if (object->IsMask())
            return through_mask ||
                   std::any_of(object->masked.begin(), object->masked.end(),
                               [](const DisplayObject* other) { return other->IsSeen(true); });
        if (!object->visible)
            return false;
        // Only remembered, since a mask further up makes it irrelevant: coverage is painted
        // without alpha.
        transparent = transparent || object->alpha <= 0;
        // Only the topmost object's `on_stage` counts, so `Insert` can mark a child before
        // `SetOnStage` has reached it.
        if (!object->parent)
            return object->on_stage && !transparent;
        object = object->parent;
    }
}

bool DisplayObject::TakeStageChanged()
{
    return std::exchange(stage_changed, false);
}

void DisplayObject::PictureChanged()
{
    stage_changed = true;
}

void DisplayObject::PictureFreed()
{
    stage_changed = true;
    ++Runtime::bounds_age;
}

// Bounds and coordinates

Rect DisplayObject::Bounds() const
{
    if (bounds_stale || bounds_age != Runtime::bounds_age) {
        bounds = ContentBounds();
        if (drawing)
            bounds = bounds.Union(drawing->Bounds());
        bounds_stale = false;
        bounds_age = Runtime::bounds_age;
    }
    return bounds;
}

Rect DisplayObject::BoundsThrough(const Matrix& through) const
{
    return through.Apply(Bounds());
}

Rect DisplayObject::BoundsIn(const DisplayObject* space) const
{
    return BoundsThrough(space ? MatrixTo(space) : MatrixToStage());
}

Matrix DisplayObject::MatrixUpTo(const DisplayObject* ancestor) const
{
    Matrix result;
    // `ancestor` must be null or in the chain of parents, which starts with this object; its own
    // matrix is left out.
    for (const DisplayObject* object = this; object != ancestor; object = object->parent)
        result.Concat(object->ShownMatrix());
    return result;
}

/// Returns the matrix from this object's coordinates to those of `space`. It goes through their nearest
/// common ancestor, because an object above that may have a scale of 0.
Matrix DisplayObject::MatrixTo(const DisplayObject* space) const
{
    const DisplayObject* shared = space;
    // For siblings A and B in P, the search from B stops at P. The result is A's matrix times the
    // inverse of B's, and P's isn't used.
    while (shared && !IsWithin(shared))
        shared = shared->parent;
    Matrix result = MatrixUpTo(shared);
    return shared == space ? result : result.Concat(space->MatrixUpTo(shared).Inverted());
}

Matrix DisplayObject::MatrixToStage() const
{
    return MatrixUpTo(nullptr);
}

Point DisplayObject::ToStage(Point own) const
{
    return MatrixToStage().Apply(own);
}

Point DisplayObject::FromStage(Point stage) const
{
    return MatrixToStage().Inverted().Apply(stage);
}

// Hits

bool DisplayObject::HitsBox(Point stage) const
{
    return BoundsIn(nullptr).Contains(stage);
}

bool DisplayObject::HitsBox(const DisplayObject& other) const
{
    return BoundsIn(nullptr).Intersects(other.BoundsIn(nullptr));
}

bool DisplayObject::HitsShape(Point stage)
{
    return HitsThrough(MatrixToStage(), stage);
}

/// Hit-tests a point given in the coordinates that `through` maps to. An object of scale 0 is never hit.
bool DisplayObject::HitsThrough(const Matrix& through, Point point)
{
    if (through.Determinant() == 0)
        return false;
    const Point own = through.Inverted().Apply(point);
    // The box comes first, since `ContentHits` expects a point inside it.
    return Bounds().Contains(own) && PassesMask(own) &&
           ((drawing && drawing->Covers(own)) || ContentHits(own));
}

bool DisplayObject::PassesMask(Point own)
{
    if (!mask)
        return true;
    if (mask->mask_in_use)
        return false;
    const MaskUse use(mask->mask_in_use);
    return mask->HitsThrough(mask->MatrixTo(this), own);
}

/// Returns the object that takes the pointer at a point in the parent's coordinates: this one, a descendant,
/// or null.
DisplayObject* DisplayObject::Pick(Point in_parent, bool whole)
{
    const Matrix shown = ShownMatrix();
    if (!visible || IsMask() || !(touchable || whole) || shown.Determinant() == 0)
        return nullptr;
    const Point own = shown.Inverted().Apply(in_parent);
    const Ref<DisplayObject> area = HitArea();
    if (area ? !area->HitsThrough(area->MatrixTo(this), own) : !Bounds().Contains(own))
        return nullptr;
    if (!PassesMask(own))
        return nullptr;
    const bool one_thing = whole || !children_touchable;
    // A container asks its children from the top down. If none takes the point, a hit area is
    // enough; without one only what the drawing covers counts, so gaps let the pointer through.
    if (DisplayObject* picked = PickContent(own, one_thing))
        return one_thing ? this : picked;
    return area || (drawing && drawing->Covers(own)) ? this : nullptr;
}

DisplayObject* DisplayObject::PickContent(Point own, bool)
{
    return ContentHits(own) ? this : nullptr;
}

// Painting

void DisplayObject::Paint(Painter& painter, const Matrix& own, const ColorTransform& with)
{
    if (drawing)
        drawing->Paint(painter, own, with);
    PaintContent(painter, own, with);
}

void DisplayObject::PaintInParent(Painter& painter, const Matrix& in, const ColorTransform& with)
{
    const Matrix shown = ShownMatrix();
    if (!visible || IsMask() || shown.Determinant() == 0)
        return;
    ColorTransform look = with;
    // For coverage neither alpha nor colour is applied, so a transparent part of a mask still
    // clips.
    if (!painter.DrawsCoverage()) {
        const double shown_alpha = motion ? alpha * motion->alpha : alpha;
        // `SetAlpha` takes values outside 0 to 1, and only the product is clamped: 2 times a
        // motion of 0.25 shows as 0.5.
        look = colour.Then(ColorTransform::Alpha(std::clamp(shown_alpha, 0.0, 1.0))).Then(with);
        if (look.alpha <= 0 && look.alpha_offset <= 0)
            return;
    }
    const Matrix own = shown * in;
    if (!mask) {
        Paint(painter, own, look);
        return;
    }
    if (mask->mask_in_use)
        return;
    // The mask has its own place, so its matrix is taken relative to the parent and not through
    // this object. It is popped after the painting below.
    const PushedMask pushed(painter, *mask, mask->MatrixTo(parent) * in, mask->mask_in_use);
    Paint(painter, own, look);
}

} // namespace Runtime
