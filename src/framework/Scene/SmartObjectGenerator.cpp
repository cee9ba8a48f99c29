/*
 * Draws groups of a scene's objects into pictures and stores them as PNG files. `GenerateN` sorts
 * the objects by the smart object they belong to, has each group measured and drawn in the smart
 * object's own coordinates, and then saves the results. The resource of a smart object carries the
 * picture and its centre from the drawing step to the saving step, so a smart object without a
 * resource isn't drawn.
 */
#include "framework/Scene/SmartObjectGenerator.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/ObjectTypes.h"
#include "data/Resources/Resource.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// With 10, a PNG of 2 MB is written only if at least 20 MB are free.
constexpr uint64_t SPACE_MARGIN = 10; // times a file's size must be free

std::string KeyOf(const Resource& resource, const char* ending)
{
    return "resource_" + Numbers::ToText(resource.id) + ending;
}

/// Returns the bounds of all the objects, with the edges truncated to integers.
Rect BoundsAround(const std::vector<Ref<PlayObj>>& objects, const DisplayObject& space)
{
    const auto cut = [](double edge) { return double(Numbers::ToInt(edge)); };
    Point low, high;
    for (size_t i = 0; i < objects.size(); i++) {
        const Rect box = objects[i]->BoundsIn(&space);
        const Point from = {cut(box.Left()), cut(box.Top())}, to = {cut(box.Right()), cut(box.Bottom())};
        // The first box replaces the initial points. Otherwise 0, 0 would count as a corner, and a
        // single box from 50 to 80 would give bounds from 0 to 80.
        low = i == 0 ? from : Point{std::min(low.x, from.x), std::min(low.y, from.y)};
        high = i == 0 ? to : Point{std::max(high.x, to.x), std::max(high.y, to.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Ref<Picture> Draw(const std::vector<Ref<PlayObj>>& objects, const DisplayObject& space, const Rect& bounds)
{
    const double width = bounds.width + 1, height = bounds.height + 1;
    // One factor for both sides keeps the proportions. Bounds of 8191 by 1023 become 8192 by 1024
    // with the added pixel, and `shown` is 4096, so the picture measures 4096 by 512. The minimum
    // of 1 keeps a very thin picture from losing a side.
    const double longer = std::max(width, height);
    const double shown = std::min<double>(longer, SmartObjectGenerator::MAX_SIZE);
    const auto side = [&](double length) { return std::max(1.0, length * shown / longer); };
    auto picture = Make<Picture>(side(width), side(height));

    // Leads from the common parent's space into the smart object's, then moves the corner of the
    // bounds to 0, 0 and scales. The offset is in unscaled units, so it has to be applied before
    // the scaling.
    Matrix into_picture = space.GetMatrix().Inverted();
    into_picture.Translate(-bounds.x, -bounds.y).Scale(shown / longer, shown / longer);
    for (const Ref<PlayObj>& object : objects)
        picture->Draw(*object, {object->GetMatrix() * into_picture, ColorTransform::Alpha(object->Alpha())});
    return picture;
}

std::string WriteFailure(const Error& error)
{
    switch (error.Id()) {
    case Files::NO_ACCESS:
        return "SecurityError detected when writing to file.";
    case Files::NOT_FOUND:
    case Files::NO_SPACE:
    case Files::IO_FAILED:
        return "IOError detected when writing to file. ";
    default:
        return "Unknown error detected.";
    }
}

void Write(const Resource& resource, const Bytes& png)
{
    try {
        Files::Write(resource.SmartObjPath(), png);
    } catch (const Error& error) {
        ErrorLog::Trace("SmartObjectGenerator.SaveToFile: " + WriteFailure(error) + error.Message(),
                        ErrorLog::INFORMATION);
        return;
    }
    const Point centre = resource.center_diff.value_or(Point{});
    SavedData::Set(KeyOf(resource, "_offset_x"), centre.x);
    SavedData::Set(KeyOf(resource, "_offset_y"), centre.y);
    SavedData::Save();
}

} // namespace

void SmartObjectGenerator::GenerateN(const std::vector<Ref<PlayObj>>& objects)
{
    std::vector<Ref<PlaySmartObj>> smart_objects;
    for (const Ref<PlayObj>& object : objects)
        if (object->type == ObjectTypes::TYPE_SMART_OBJECT)
            if (const auto smart = object.As<PlaySmartObj>())
                smart_objects.push_back(smart);
    if (smart_objects.empty())
        return;

    for (const Ref<PlaySmartObj>& smart : smart_objects) {
        std::vector<Ref<PlayObj>> drawn;
        for (const Ref<PlayObj>& object : objects) {
            const std::string& named = object->should_draw_into_smart2;
            // The conditional covers the whole `&&`: with a single smart object, an object that
            // names none goes by its flag, and in the other cases the name has to equal the id.
            // With two smart objects, the flag isn't looked at.
            if (smart_objects.size() == 1 && named.empty() ? object->should_draw_into_smart
                                                           : named == smart->id)
                drawn.push_back(object);
        }
        GenerateFromSorted(*smart, drawn);
    }
    SaveToFile(smart_objects);
}

bool SmartObjectGenerator::HasDrawing(const std::vector<Ref<PlayObj>>& objects)
{
    return std::ranges::any_of(objects, [](const Ref<PlayObj>& object) {
        return object->type == ObjectTypes::TYPE_SMART_OBJECT && object->img_res &&
               object->img_res->new_bitmap_data;
    });
}

void SmartObjectGenerator::GenerateFromSorted(PlaySmartObj& smart, const std::vector<Ref<PlayObj>>& objects)
{
    const Ref<Resource> resource = smart.img_res;
    if (!resource)
        return;
    // Effects are taken off before the measuring, so that they neither widen the bounds nor appear
    // in the picture. They are put back at the end.
    for (const Ref<PlayObj>& object : objects)
        if (object->obj_effects)
            object->obj_effects->RemoveFromParent();

    const Rect bounds = BoundsAround(objects, smart);
    if (bounds.width < 2 || bounds.height < 2)
        ErrorLog::Trace("SmartObjectGenerator.Generate: wrong bounds");
    resource->new_bitmap_data = Draw(objects, smart, bounds);
    resource->center_diff = bounds.Centre();
    SavedData::Set(KeyOf(*resource, "_multipler"), smart.custom_scale);

    for (const Ref<PlayObj>& object : objects)
        if (object->obj_effects)
            object->Add(object->obj_effects);
}

void SmartObjectGenerator::SaveToFile(const std::vector<Ref<PlaySmartObj>>& smart_objects)
{
    for (const Ref<PlaySmartObj>& smart : smart_objects) {
        if (!smart->save_to_device)
            continue;
        uint64_t free_space = 0;
        try {
            // Asked again for each picture, since the files written before it have used up space.
            // Without this figure the whole saving ends, while a picture that can't be encoded is
            // merely skipped.
            free_space = Files::FreeSpace(Files::StorageFolder());
        } catch (const Error& error) {
            return ErrorLog::Report("SmartObjectGenerator.SaveToFile: no storage folder: " + error.Message());
        }
        Bytes png;
        try {
            png = smart->img_res->new_bitmap_data->EncodePng();
        } catch (const Error& error) {
            ErrorLog::Report("SmartObjectGenerator.SaveToFile: error creating PNG: " + error.Message());
            continue;
        }
        if (free_space < SPACE_MARGIN * png.size())
            return ErrorLog::Report("SmartObjectGenerator.SaveToFile Not enough space in device storage");
        if (!Config::SAVE_DATA)
            return;
        Write(*smart->img_res, png);
    }
}

} // namespace Velm::Kivoro
