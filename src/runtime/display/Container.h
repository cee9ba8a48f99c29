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
    /// Puts a child on top, out of the parent that it had; a child already here moves to the top.
    void Add(const Ref<DisplayObject>& child);
    /// Puts it at an index of the list as it is without that child. Throws for an index beyond the list.
    void AddAt(const Ref<DisplayObject>& child, int index);
    /// Throws when the object is no child of this one.
    void Remove(const Ref<DisplayObject>& child);
    void RemoveAt(int index);
    void RemoveAll();
    void Swap(const Ref<DisplayObject>& a, const Ref<DisplayObject>& b);

    int Count() const { return int(children.size()); }
    Ref<DisplayObject> At(int index) const;        // throws beyond the list
    Ref<DisplayObject> First() const;              // none when empty
    int IndexOf(const DisplayObject* child) const; // -1 when it is none
    bool Holds(const DisplayObject* child) const { return IndexOf(child) >= 0; }
    bool Contains(const DisplayObject* object) const; // itself or at any depth
    const std::vector<Ref<DisplayObject>>& Children() const { return children; }

    /// The first child of that name, or none when there is none or it is of another class.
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
    Ref<DisplayObject> Take(size_t index); // out of the list; it still counts as on the stage

    std::vector<Ref<DisplayObject>> children;
};

} // namespace Runtime
