#pragma once

#include "runtime/display/DisplayObject.h"

#include <string_view>
#include <vector>

namespace Runtime
{

/// A display object with children. The order of the children is the order of drawing, index 0 first.
class Container : public DisplayObject
{
public:
    /// Adds a child on top and removes it from its previous parent. An existing child moves to the top.
    void Add(const Ref<DisplayObject>& child);
    /// Inserts a child at `index`, counted in the list without that child. Throws if it is out of range.
    void AddAt(const Ref<DisplayObject>& child, int index);
    /// Throws if the object is not a child of this container.
    void Remove(const Ref<DisplayObject>& child);
    void RemoveAt(int index);
    void RemoveAll();
    void Swap(const Ref<DisplayObject>& a, const Ref<DisplayObject>& b);

    int Count() const { return int(children.size()); }
    Ref<DisplayObject> At(int index) const;        // throws if out of range
    Ref<DisplayObject> First() const;              // null when empty
    int IndexOf(const DisplayObject* child) const; // -1 if it isn't a child
    bool Holds(const DisplayObject* child) const { return IndexOf(child) >= 0; }
    bool Contains(const DisplayObject* object) const; // true for itself and for any descendant
    const std::vector<Ref<DisplayObject>>& Children() const { return children; }

    /// Returns the first child with that name, or null if there is none or it is of another class.
    template <class T = DisplayObject>
    Ref<T> Child(std::string_view name) const
    {
        return FindChild(name).template As<T>();
    }

protected:
    ~Container() override;
    Rect ContentBounds() const override;
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override;
    bool ContentHits(Point point) override;
    void SetOnStage(bool value) override;
    Rect BoundsThrough(const Matrix& matrix) const override;
    DisplayObject* PickContent(Point own, bool whole) override;

private:
    friend class DisplayObject;

    Ref<DisplayObject> FindChild(std::string_view name) const;
    void Insert(const Ref<DisplayObject>& child, size_t index);
    Ref<DisplayObject> Take(size_t index); // removes it from the list, but leaves `on_stage` set

    std::vector<Ref<DisplayObject>> children;
};

} // namespace Runtime
