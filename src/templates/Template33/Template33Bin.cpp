/*
 * Swaps the trash bin's art for a picture from the resources and writes the bin's settings back as
 * XML.
 */
#include "templates/Template33/Template33Bin.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template33Bin> REGISTERED("Velm.Kivoro.Template33.Template33Bin");

constexpr double PICTURE_SCALE = 0.5;

} // namespace

void Template33Bin::AddImage(const Ref<Resource>& picture)
{
    const Ref<DisplayObject> image = picture ? picture->GetBitmap() : nullptr;
    // Leaves before RemoveAll, so a picture without a bitmap costs the bin neither its present art
    // nor its resource.
    if (!image)
        return;
    resource = picture;
    image->SetScale(PICTURE_SCALE);
    image->SetPosition(-image->Width() / 2, -image->Height() / 2);
    RemoveAll();
    Add(image);
}

std::string Template33Bin::GetXML() const
{
    std::string content;
    if (resource)
        content += "<img_id>" + resource->GetIDString() + "</img_id>";
    if (click_sound)
        content += "<click_sound>" + click_sound->GetIDString() + "</click_sound>";
    return content.empty() ? "" : "<trash_bin>" + content + "</trash_bin>";
}

} // namespace Velm::Kivoro
