/*
 * Chooses what a slot shows, moves it with its bone, and draws or hit-tests it. Attach runs when
 * the display changes and settles on a child node, a mesh or a plain region of the sheet. Place
 * then applies the armature's current bones and pose, so it has to run again whenever those
 * change. Paint, Covers and BoundsThrough only read the result. In matrix products the left factor
 * is applied first.
 */
#include "Slot.h"

#include "Armature.h"
#include "Skeleton.h"

#include "runtime/display/Bitmap.h"
#include "runtime/picture/Drawing.h"
#include "runtime/picture/PicturePainter.h"

namespace Runtime
{

namespace
{

/// Computes a point's barycentric weights for the second and third vertex. Returns false outside the
/// triangle.
bool FindInTriangle(Point point, const MeshPoint* const corners[3], double& second, double& third)
{
    const Point from = {corners[0]->x, corners[0]->y};
    const Point a = Point{corners[1]->x, corners[1]->y} - from,
                b = Point{corners[2]->x, corners[2]->y} - from;
    // This is twice the signed area. Its sign cancels out in the divisions, so both windings work,
    // and 0 means that the corners lie on one line. For corners (0,0), (4,0), (0,2) and the point
    // (1,1) it is 8, and the weights are 0.25 and 0.5, which is inside.
    const double area = a.x * b.y - a.y * b.x;
    if (area == 0)
        return false;
    point = point - from;
    second = (point.x * b.y - point.y * b.x) / area;
    third = (a.x * point.y - a.y * point.x) / area;
    return second >= 0 && third >= 0 && second + third <= 1;
}

bool IsSolid(const Picture& sheet, Point pixel)
{
    return sheet.IsSolid(int(pixel.x), int(pixel.y));
}

/// From the pixels of a sheet with that scale to those of the atlas.
Matrix Enlarging(double sheet_scale)
{
    // At a sheet scale of 0.5, pixel 10 of the sheet is pixel 20 of the atlas.
    return {1 / sheet_scale, 0, 0, 1 / sheet_scale, 0, 0};
}

Rect Around(const std::vector<MeshPoint>& corners, const Matrix& matrix)
{
    if (corners.empty())
        return {};
    Point least = matrix.Apply(Point{corners[0].x, corners[0].y}), most = least;
    for (const MeshPoint& corner : corners) {
        const Point place = matrix.Apply(Point{corner.x, corner.y});
        least = {std::min(least.x, place.x), std::min(least.y, place.y)};
        most = {std::max(most.x, place.x), std::max(most.y, place.y)};
    }
    return {least.x, least.y, most.x - least.x, most.y - least.y};
}

} // namespace

Slot::Slot(Armature& armature, int number)
    : armature(armature)
    , number(number)
    , data(armature.data.slots[size_t(number)])
{
    // The entries point into the armature's data, which must therefore stay in place as long as
    // the slot lives.
    for (const DisplayData& display : data.displays)
        displays.push_back({&display, nullptr, nullptr});
}

// Displays

void Slot::SetDisplayIndex(int value)
{
    // With three displays, 2 is kept, while 3 and -5 both become -1.
    value = value < DisplayCount() ? std::max(value, -1) : -1;
    if (index == value)
        return;
    index = value;
    Attach();
}

const std::string& Slot::DisplayName(int display) const
{
    static const std::string NONE;
    const bool is_named = display >= 0 && display < DisplayCount() && displays[size_t(display)].data;
    return is_named ? displays[size_t(display)].data->name : NONE;
}

Ref<Armature> Slot::NestedArmature(int display) const
{
    return display >= 0 && display < DisplayCount() ? displays[size_t(display)].nested : nullptr;
}

Rect Slot::Region() const
{
    const Entry* const entry = Shown();
    if (!entry || !entry->data || !entry->data->region)
        return {};
    const Rect& area = entry->data->region->area;
    // The atlas gives areas in its own pixels, and the loaded sheet may be smaller or larger by
    // this factor.
    const double scale = armature.sheet_scale;
    return {area.x * scale, area.y * scale, area.width * scale, area.height * scale};
}

void Slot::SetDisplay(const Ref<DisplayObject>& object)
{
    if (displays.empty()) {
        if (!object)
            return;
        displays.emplace_back();
        index = 0;
    }
    // At index -1 the object goes to the first entry, and stays hidden until that index is chosen.
    displays[size_t(std::max(index, 0))].object = object;
    Attach();
}

Ref<Armature> Slot::ShownArmature() const
{
    const Entry* const entry = Shown();
    return entry && !entry->object ? entry->nested : nullptr;
}

/// Returns false if there is no node, or if code has moved it to another parent.
bool Slot::HoldsNode() const
{
    return node && node->Parent() == &armature;
}

/// Makes the current display a child of the armature, if it is a separate object.
void Slot::Attach()
{
    const Entry* const entry = Shown();
    Ref<DisplayObject> next;
    if (entry)
        next = entry->object ? entry->object : Ref<DisplayObject>(entry->nested);
    // A separate object takes precedence, so `node` and `mesh` are never both set.
    mesh = entry && !next && entry->data && entry->data->mesh >= 0
               ? &armature.data.meshes[size_t(entry->data->mesh)]
               : nullptr;
    // If the object is the same as before, it stays attached and a nested animation runs on
    // without a restart.
    if (next != node) {
        // A node that code has moved to another parent must not be taken away from there.
        if (HoldsNode())
            armature.Remove(node);
        node = next;
        if (next)
            armature.Add(next);
        if (const Ref<Armature> nested = ShownArmature())
            if (!nested->Player().Play(entry->data->animation))
                nested->Player().Play(nested->Player().DefaultName());
    }
    // Until this runs, `corners` still belongs to the former mesh, while Paint and Covers would
    // index it with the new mesh's triangles.
    Place();
    armature.SizeChanged();
}

Ref<DisplayObject> Slot::Display() const
{
    if (displays.empty())
        return nullptr;
    const Entry& entry = displays[size_t(std::max(index, 0))];
    if (entry.object)
        return entry.object;
    if (entry.nested)
        return entry.nested;
    const auto shape = Make<Shape>();
    // `mesh` is set only while a display is shown, so DrawMesh can use Shown() without a check.
    if (mesh) {
        DrawMesh(*shape);
    } else if (entry.data && entry.data->region && armature.sheet) {
        const Rect& area = entry.data->region->area;
        const Matrix& image = entry.data->image;
        // The picture's matrix goes from sheet pixels to atlas pixels, then moves the region's
        // corner to the origin. At a scale of 0.5 and an area that starts at x 100, sheet pixel 60
        // becomes 120 and then 20.
        shape->GetDrawing().FillWithPicture(image.Apply(Rect{0, 0, area.width, area.height}), armature.sheet,
                                            Enlarging(armature.sheet_scale).Translate(-area.x, -area.y) *
                                                image);
    }
    return shape;
}

/// Draws the mesh in its current pose into a new picture, which `shape` then shows.
void Slot::DrawMesh(DisplayObject& shape) const
{
    // The corners are in the armature's coordinates. The inverse takes the bone's transform out
    // again, so that the snapshot is in the slot's own coordinates.
    const Matrix to_slot = MatrixOf(*Shown()).Inverted();
    const Rect bounds = Around(corners, to_slot);
    const double density = 1 / Shown()->data->region->scale; // pixels for each unit
    // Rounding up keeps a partly filled last pixel. A width of 10.2 at density 2 gives 21 pixels.
    const double width = std::ceil(bounds.width * density), height = std::ceil(bounds.height * density);
    // A mesh that has collapsed to a line or outgrown the largest picture leaves the shape empty.
    if (!armature.sheet || !(std::min(width, height) >= 1 && std::max(width, height) <= Picture::MAX_SIDE))
        return;
    const auto picture = Make<Picture>(width, height);
    PicturePainter painter(*picture, {0, 0, picture->Width(), picture->Height()});
    painter.DrawMesh(*armature.sheet, corners.data(), int(corners.size()), mesh->triangles.data(),
                     int(mesh->triangles.size()),
                     (to_slot * Matrix().Translate(-bounds.x, -bounds.y)).Scale(density, density), {});
    shape.GetDrawing().FillWithPicture(
        bounds, picture, Matrix().Scale(1 / density, 1 / density).Translate(bounds.x, bounds.y));
}

// The pose

Matrix Slot::MatrixOf(const Entry& entry) const
{
    const Matrix& bone = armature.bones[data.bone];
    // An object in an entry without data sits directly at the bone's origin.
    return entry.data ? entry.data->matrix * bone : bone;
}

Matrix Slot::FromRegion() const
{
    // This needs a shown display with a region. Callers make sure of that by testing Region() for
    // emptiness first.
    return Enlarging(armature.sheet_scale) * Shown()->data->image * MatrixOf(*Shown());
}

void Slot::Place()
{
    const float* const offsets = armature.pose[armature.data.ColourOf(number)];
    const ColorTransform& rest = data.colour;
    colour = {rest.red + offsets[0],         rest.green + offsets[1],       rest.blue + offsets[2],
              rest.alpha + offsets[3],       rest.red_offset + offsets[4],  rest.green_offset + offsets[5],
              rest.blue_offset + offsets[6], rest.alpha_offset + offsets[7]};
    // A plain region needs no step here, since FromRegion computes its matrix at each use.
    if (HoldsNode()) {
        node->SetMatrix(MatrixOf(*Shown()));
        node->SetColour(colour);
    } else if (mesh) {
        PlaceCorners();
    }
}

void Slot::PlaceCorners()
{
    // Each pose starts from the rest corners. Adding to the previous result would pile up the
    // offsets.
    corners = mesh->corners;
    const float* const push = armature.pose[mesh->channel];
    for (size_t i = 0; i < corners.size(); i++) {
        // The channel holds an x and a y for each corner, so corner 3 reads numbers 6 and 7.
        corners[i].x += push[2 * i];
        corners[i].y += push[2 * i + 1];
        corners[i].u *= float(armature.sheet_scale);
        corners[i].v *= float(armature.sheet_scale);
    }
    if (mesh->joints.empty()) {
        const Matrix matrix = MatrixOf(*Shown());
        for (MeshPoint& corner : corners) {
            const Point place = matrix.Apply(Point{corner.x, corner.y});
            corner.x = float(place.x);
            corner.y = float(place.y);
        }
        return;
    }
    joints.clear();
    // The corner first goes from the rest pose into the joint's coordinates, then to where the
    // bone is now.
    for (const MeshData::Joint& joint : mesh->joints)
        joints.push_back(joint.from_rest * armature.bones[joint.bone]);
    pulled = corners;
    // The corners become sums, so their unweighted places are read from `pulled`. Weights of 0.75
    // and 0.25 on joints that put a corner at x 10 and 20 give 12.5. A corner without any pull
    // would end up at the origin.
    for (MeshPoint& corner : corners)
        corner.x = corner.y = 0;
    for (const MeshData::Pull& pull : mesh->pulls) {
        const MeshPoint& from = pulled[pull.corner];
        const Point place = joints[pull.joint].Apply(Point{from.x, from.y});
        corners[pull.corner].x += pull.weight * float(place.x);
        corners[pull.corner].y += pull.weight * float(place.y);
    }
}

// Drawing

Rect Slot::BoundsThrough(const Matrix& matrix) const
{
    // The corners already include the bones, so only the caller's matrix is left to apply.
    if (mesh)
        return Around(corners, matrix);
    const Rect region = Region();
    // Region() still reports the picture when an object set by code replaces it, hence the test of
    // `node`.
    if (node || region.IsEmpty() || !armature.sheet)
        return {};
    return (FromRegion() * matrix).Apply(Rect{0, 0, region.width, region.height});
}

void Slot::Paint(Painter& painter, const Matrix& matrix, const ColorTransform& look) const
{
    // The slot's own picture stays hidden even when the node has moved to another parent. A held
    // node got its colour in Place, so only `look` is passed on.
    if (node) {
        if (HoldsNode())
            node->PaintInParent(painter, matrix, look);
        return;
    }
    const Rect region = Region();
    if (region.IsEmpty() || !armature.sheet || armature.sheet->IsFreed())
        return;
    Picture& sheet = *armature.sheet;
    const ColorTransform with = colour.IsPlain() ? look : colour.Then(look);
    if (mesh) {
        painter.DrawMesh(sheet, corners.data(), int(corners.size()), mesh->triangles.data(),
                         int(mesh->triangles.size()), matrix, with);
        return;
    }
    const Matrix placed = FromRegion() * matrix;
    if (!painter.DrawsCoverage()) {
        painter.DrawPicture(sheet, region, placed, with, true);
        return;
    }
    // In a mask, only its visible pixels must count, not its whole rectangle.
    const float width = float(region.width), height = float(region.height);
    // Positions start at 0, as FromRegion expects, while the texture coordinates include the
    // region's place on the sheet.
    const float left = float(region.x), top = float(region.y);
    const MeshPoint box[4] = {{0, 0, left, top},
                              {width, 0, left + width, top},
                              {width, height, left + width, top + height},
                              {0, height, left, top + height}};
    // Two triangles share the diagonal from corner 0 to corner 2.
    const uint16_t halves[6] = {0, 1, 2, 0, 2, 3};
    painter.DrawMesh(sheet, box, 4, halves, 6, placed, with);
}

bool Slot::Covers(Point point) const
{
    const Rect region = Region();
    if (node || region.IsEmpty() || !armature.sheet)
        return false;
    if (!mesh) {
        const Matrix placed = FromRegion();
        const Point pixel = placed.Inverted().Apply(point);
        // A bone scaled to zero has no inverse, so the determinant decides before `pixel` counts.
        return placed.Determinant() != 0 && Rect{0, 0, region.width, region.height}.Contains(pixel) &&
               IsSolid(*armature.sheet, pixel + Point{region.x, region.y});
    }
    for (size_t i = 0; i < mesh->triangles.size(); i += 3) {
        const MeshPoint* const triangle[3] = {&corners[mesh->triangles[i]], &corners[mesh->triangles[i + 1]],
                                              &corners[mesh->triangles[i + 2]]};
        double second, third;
        if (!FindInTriangle(point, triangle, second, third))
            continue;
        const Point first = {triangle[0]->u, triangle[0]->v};
        // The weights that locate the point among the corners also locate its pixel on the sheet.
        // For u values of 100, 120 and 100 and weights 0.25 and 0.5, u is 105.
        const Point pixel = first + (Point{triangle[1]->u, triangle[1]->v} - first) * second +
                            (Point{triangle[2]->u, triangle[2]->v} - first) * third;
        // A transparent pixel doesn't end the search, because another triangle may overlap this
        // one.
        if (IsSolid(*armature.sheet, pixel))
            return true;
    }
    return false;
}

} // namespace Runtime
