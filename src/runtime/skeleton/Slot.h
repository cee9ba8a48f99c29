#pragma once

#include "ArmatureData.h"

#include "runtime/display/DisplayObject.h"

namespace Runtime
{

class Armature;

/// An attachment point on a bone. It shows one of several displays, or nothing. A display is a picture from
/// the sheet, a nested armature or any object set by code. A slot lives as long as its armature.
class Slot
{
public:
    const std::string& Name() const { return data.name; }

    /// The index of the display that it shows, or -1. An animation with keys for the slot sets it at each
    /// key.
    int DisplayIndex() const { return index; }
    void SetDisplayIndex(int value);
    int DisplayCount() const { return int(displays.size()); }
    const std::string& DisplayName(int display) const; // "" if out of range
    Ref<Armature> NestedArmature(int display) const;   // null if the display isn't an armature

    /// Returns the area of its picture on the sheet, or an empty rectangle if it shows no picture.
    Rect Region() const;

    /// Returns the object that draws the slot. For a picture from the sheet, that is a shape with a snapshot
    /// of it, to copy from. While the slot shows nothing, this and `SetDisplay` use its first display.
    Ref<DisplayObject> Display() const;
    /// Shows an object instead of the current display. From then on the slot controls its transform and
    /// colour, and its origin lies at the picture's pivot. Null restores the skeleton's own display.
    void SetDisplay(const Ref<DisplayObject>& object);

private:
    friend class Armature;

    struct Entry
    {
        const DisplayData* data = nullptr; // null for an entry that was added by code
        Ref<Armature> nested;
        Ref<DisplayObject> object; // set by code
    };

    Slot(Armature& armature, int number);

    const Entry* Shown() const { return index < 0 ? nullptr : &displays[size_t(index)]; }
    Ref<Armature> ShownArmature() const;       // only an armature from the skeleton's data
    Matrix MatrixOf(const Entry& entry) const; // from the entry's own coordinates to the armature's
    Matrix FromRegion() const;                 // from the shown region's pixels to the armature's coordinates
    bool HoldsNode() const;
    void Attach();

    void Place();
    void PlaceCorners();
    Rect BoundsThrough(const Matrix& matrix) const;
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& look) const;
    bool Covers(Point point) const;
    void DrawMesh(DisplayObject& shape) const;

    Armature& armature;
    const int number; // its index among the armature's slots
    const SlotData& data;
    std::vector<Entry> displays;
    int index = -1;
    ColorTransform colour;
    Ref<DisplayObject> node;        // the armature's child that the slot shows
    const MeshData* mesh = nullptr; // the mesh that it shows instead, or null
    std::vector<MeshPoint> corners; // the mesh's vertices, in the armature's coordinates
    std::vector<MeshPoint> pulled;  // the vertices before the bones' weights are applied
    std::vector<Matrix> joints;
};

} // namespace Runtime
