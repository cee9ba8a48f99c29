#pragma once

#include "ArmatureData.h"

#include "runtime/display/DisplayObject.h"

namespace Runtime
{

class Armature;

/// A place on a bone of an armature that shows one of a few displays, or nothing: a picture of the sheet, a
/// nested armature, or any object put there by code. It lives as long as its armature.
class Slot
{
public:
    const std::string& Name() const { return data.name; }

    /// Which display it shows, -1 for none. An animation that has keys for the slot chooses anew at each key.
    int DisplayIndex() const { return index; }
    void SetDisplayIndex(int value);
    int DisplayCount() const { return int(displays.size()); }
    const std::string& DisplayName(int display) const; // "" beyond the list
    Ref<Armature> NestedArmature(int display) const;   // none for every other display

    /// Where its picture lies on the sheet; empty when it shows none.
    Rect Region() const;

    /// What draws the slot. For a picture of the sheet that is a shape with its drawing as it looks now, to
    /// copy from. While the slot shows nothing, its first display counts, as it does for `SetDisplay`.
    Ref<DisplayObject> Display() const;
    /// Shows an object in place of the display. From then on its transform and colour are the slot's; its
    /// origin lies where the pivot of the picture was. None brings the skeleton's own display back.
    void SetDisplay(const Ref<DisplayObject>& object);

private:
    friend class Armature;

    struct Entry
    {
        const DisplayData* data = nullptr; // none for one that only code has put there
        Ref<Armature> nested;
        Ref<DisplayObject> object; // put there by code
    };

    Slot(Armature& armature, int number);

    const Entry* Shown() const { return index < 0 ? nullptr : &displays[size_t(index)]; }
    Ref<Armature> ShownArmature() const;       // only one of the skeleton's own
    Matrix MatrixOf(const Entry& entry) const; // from the entry's own coordinates to the armature's
    Matrix FromRegion() const;                 // from the pixels of the region shown
    bool HoldsNode() const;
    void Attach();

    void Place();
    void PlaceCorners();
    Rect BoundsThrough(const Matrix& matrix) const;
    void Paint(Painter& painter, const Matrix& matrix, const ColorTransform& look) const;
    bool Covers(Point point) const;
    void DrawMesh(DisplayObject& shape) const;

    Armature& armature;
    const int number; // among the armature's slots
    const SlotData& data;
    std::vector<Entry> displays;
    int index = -1;
    ColorTransform colour;
    Ref<DisplayObject> node;        // the armature's child that the slot shows
    const MeshData* mesh = nullptr; // or the mesh
    std::vector<MeshPoint> corners; // of the mesh, in the armature's coordinates
    std::vector<MeshPoint> pulled;  // the same before bones have pulled them
    std::vector<Matrix> joints;
};

} // namespace Runtime
