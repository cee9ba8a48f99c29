/*
 * Prepares a smart object for display: Init reads its settings and corrects its scale, and
 * ShowBase then picks the picture it starts with.
 */
#include "framework/ObjectKinds/PlaySmartObj.h"

#include "data/ObjectSubType.h"
#include "data/Resources/ResourceList.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

/// Returns the smart object whose picture this one builds on, or null.
Ref<Resource> ParentOf(const Resource& resource)
{
    // These two values name no parent resource, so no lookup is made.
    if (resource.smart_object == 0 || resource.smart_object == 1)
        return nullptr;
    const Ref<Resource> parent = ResourceList::GetResource(resource.smart_object);
    return parent && parent->state != Resource::STAT_EMPTY ? parent : nullptr;
}

} // namespace

void PlaySmartObj::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    save_to_device = settings->GetValue("save_to_device", "value", "1") == "1";
    id = settings->GetValue("smart_id", "value", "");
    const int percent = settings->GetInt("custom_scale", "value", 100);
    // A setting of 200 gives a scale of 2, and the transform is divided by it, so a scale of 1
    // becomes 0.5. Zero and negative settings count as 1, which also rules out a division by zero.
    custom_scale = percent > 0 ? percent / 100.0 : 1;
    transf->scale_x /= custom_scale;
    transf->scale_y /= custom_scale;
    should_draw_into_smart =
        should_draw_into_smart2.empty() && settings->GetValue("draw_into_smart_object", "value", "1") == "1";
    if (img_res)
        ShowBase();
}

/// Shows the picture that the child starts with, not what was drawn here last time.
void PlaySmartObj::ShowBase()
{
    const Ref<Bitmap> bitmap = image_obj.As<Bitmap>();
    if (!bitmap)
        return;
    Point offset;
    if (subtype == ObjectSubType::TYPE_SMART_OBJECT) {
        const Ref<Resource> parent = ParentOf(*img_res);
        // The parent's picture comes first and brings its own centre offset. Next comes the
        // resource's own bitmap data, with no offset.
        if (const Ref<Picture> picture = parent ? parent->GetBitmapData() : nullptr) {
            bitmap->SetPicture(picture);
            offset = parent->center_diff.value_or(Point{});
        } else if (img_res->bitmap_data) {
            bitmap->SetPicture(img_res->bitmap_data);
        } else if (!parent) {
            // With neither a parent nor bitmap data the bitmap stays as it is, position included.
            return;
        }
    } else if (subtype != ObjectSubType::TYPE_SMART_OBJ_WITHOUT_RES) {
        return;
    }
    // Centres the bitmap on the offset: 100 x 60 without an offset goes to (-50, -30).
    bitmap->SetPosition(offset - Point{bitmap->Width(), bitmap->Height()} * 0.5);
    bitmap->SetSmooth(true);
}

} // namespace Velm::Kivoro
