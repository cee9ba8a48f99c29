/*
 * Keeps an ordered list of children and passes stage changes, bounds, painting and hits on to
 * them. Each child points back to its container, so the list, that pointer and the cached bounds
 * change together. Adding goes through `Insert`; `Take` unlinks a child without telling it that it
 * left the stage, and `RemoveAt` does that afterwards. When children are added or removed,
 * listeners run after the links are changed, because they may change the tree again.
 */
#include "runtime/display/Container.h"

#include "runtime/picture/Drawing.h"

#include <algorithm>

namespace Runtime
{

Container::~Container()
{
    // The children survive if something else holds a `Ref` to them.
    for (const Ref<DisplayObject>& child : children) {
        // The pointer is cleared before `SetOnStage`, so a listener can't reach the container that
        // is being destroyed through it.
        child->parent = nullptr;
        child->motion = nullptr;
        child->SetOnStage(false);
    }
}

void Container::Add(const Ref<DisplayObject>& child)
{
    // The comparison counts as 1 for a child that is already here: moving one of three children to
    // the top gives index 2.
    Insert(child, children.size() - (child->parent == this));
}

void Container::AddAt(const Ref<DisplayObject>& child, int index)
{
    const size_t others = children.size() - (child->parent == this);
    if (index < 0 || size_t(index) > others)
        throw Error("RangeError", "no place " + std::to_string(index) + " among " + std::to_string(others));
    Insert(child, size_t(index));
}

void Container::Insert(const Ref<DisplayObject>& child, size_t index)
{
    // True if the child is this container or one above it. The parent links would then form a
    // ring, and walks up to the topmost object would never end.
    if (IsWithin(child.Get()))
        throw Error("ArgumentError", "a container cannot be put into itself");
    // NOLINTNEXTLINE(performance-unnecessary-copy-initialization)
    const Ref<DisplayObject> held = child; // a copy, since `child` may refer into the list that changes
    held->placed_by_code = true;
    if (held->parent == this) {
        const size_t from = size_t(IndexOf(held.Get()));
        if (from == index)
            return;
        const auto at = children.begin();
        // In A B C D, moving A to 2 rotates the first three to give B C A D; moving D to 1 rotates
        // the last three to give A D B C.
        if (from < index)
            std::rotate(at + from, at + from + 1, at + index + 1);
        else
            std::rotate(at + index, at + from, at + from + 1);
        held->MarkStage();
        return;
    }
    // `Take` leaves `on_stage` as it is, so a move between two containers on the stage raises
    // neither `on_removed` nor `on_added`. It also clears `parent`, so the new parent is set after
    // it.
    children.insert(children.begin() + index, held);
    if (held->parent)
        held->parent->Take(size_t(held->parent->IndexOf(held.Get())));
    held->parent = this;
    held->Moved();
    held->SetOnStage(IsOnStage());
}

void Container::Remove(const Ref<DisplayObject>& child)
{
    const int index = IndexOf(child.Get());
    if (index < 0)
        throw Error("ArgumentError", "the object is no child of this container");
    RemoveAt(index);
}

void Container::RemoveAt(int index)
{
    const Ref<DisplayObject> child = At(index);
    Take(size_t(index));
    child->placed_by_code = true;
    child->SetOnStage(false);
}

void Container::RemoveAll()
{
    const std::vector<Ref<DisplayObject>> gone = std::move(children);
    children.clear();
    for (const Ref<DisplayObject>& child : gone) {
        // Needs the parent link to find out whether the child was seen, so it comes before the
        // link is cleared.
        child->MarkStage();
        child->parent = nullptr;
        child->motion = nullptr;
        child->placed_by_code = true;
    }
    DropBounds();
    for (const Ref<DisplayObject>& child : gone)
        if (!child->parent) // a listener may have put it elsewhere
            child->SetOnStage(false);
}

Ref<DisplayObject> Container::Take(size_t index)
{
    Ref<DisplayObject> child = children[index];
    child->MarkStage();
    children.erase(children.begin() + index);
    child->parent = nullptr;
    child->motion = nullptr;
    DropBounds();
    return child;
}

void Container::Swap(const Ref<DisplayObject>& a, const Ref<DisplayObject>& b)
{
    const int first = IndexOf(a.Get()), second = IndexOf(b.Get());
    if (first < 0 || second < 0)
        throw Error("ArgumentError", "only children of this container can change places");
    std::swap(children[size_t(first)], children[size_t(second)]);
    LookChanged();
}

Ref<DisplayObject> Container::At(int index) const
{
    if (index < 0 || index >= Count())
        throw Error("RangeError", "no child " + std::to_string(index) + " of " + std::to_string(Count()));
    return children[size_t(index)];
}

Ref<DisplayObject> Container::First() const
{
    return children.empty() ? nullptr : children.front();
}

int Container::IndexOf(const DisplayObject* child) const
{
    if (!child || child->parent != this)
        return -1;
    return int(std::find(children.begin(), children.end(), child) - children.begin());
}

bool Container::Contains(const DisplayObject* object) const
{
    return object && object->IsWithin(this);
}

Ref<DisplayObject> Container::FindChild(std::string_view name) const
{
    for (const Ref<DisplayObject>& child : children)
        if (child->name == name)
            return child;
    return nullptr;
}

void Container::SetOnStage(bool value)
{
    if (IsOnStage() == value)
        return;
    DisplayObject::SetOnStage(value);
    // Walk a copy, because listeners may change the list or remove this container again. The copy is on a
    // stack shared by all containers, so that adding and removing objects doesn't allocate.
    static auto& stack = *new std::vector<Ref<DisplayObject>>;
    // A nested call appends above this range and cuts the stack back to it. With two children the
    // range is 0 to 2, and a child with three of its own uses 2 to 5. The stack may be reallocated
    // meanwhile, so the loop holds each child in a `Ref` of its own.
    const size_t first = stack.size();
    stack.insert(stack.end(), children.begin(), children.end());
    for (size_t i = first, end = stack.size(); i < end; i++)
        if (const Ref<DisplayObject> child = stack[i]; child->parent == this)
            child->SetOnStage(IsOnStage());
    stack.resize(first);
}

Rect Container::ContentBounds() const
{
    Rect bounds;
    for (const Ref<DisplayObject>& child : children)
        bounds = bounds.Union(child->BoundsThrough(child->ShownMatrix()));
    return bounds;
}

Rect Container::BoundsThrough(const Matrix& matrix) const
{
    // Without rotation, transforming the cached box is exact.
    if (matrix.IsUpright() || children.empty() || Bounds().IsEmpty())
        return DisplayObject::BoundsThrough(matrix);
    // A 10 by 10 child turned by 45 degrees has a box about 14.1 wide. Turning that box back by 45
    // degrees would give 20, while combining the matrices first gives the true 10.
    Rect bounds;
    if (drawing)
        bounds = matrix.Apply(drawing->Bounds());
    for (const Ref<DisplayObject>& child : children)
        bounds = bounds.Union(child->BoundsThrough(child->ShownMatrix() * matrix));
    return bounds;
}

void Container::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    for (size_t i = 0; i < children.size(); i++)
        children[i]->PaintInParent(painter, matrix, colour);
}

bool Container::ContentHits(Point point)
{
    return std::any_of(children.rbegin(), children.rend(), [point](const Ref<DisplayObject>& child) {
        return !child->IsMask() && child->HitsThrough(child->ShownMatrix(), point);
    });
}

DisplayObject* Container::PickContent(Point own, bool whole)
{
    // Goes from the top down; a child that returns null lets the pointer through to the one
    // beneath it.
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (DisplayObject* picked = (*child)->Pick(own, whole))
            return picked;
    return nullptr;
}

} // namespace Runtime
