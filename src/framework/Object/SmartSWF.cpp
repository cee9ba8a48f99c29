/*
 * Replaces the only child of a matching clip with a resource's bitmap, once, while the clip is
 * being constructed.
 */
#include "framework/Object/SmartSWF.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "data/Resources/ResourceList.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr std::string_view PREFIX = "smart_";
// Constructing this object registers the class for symbol names that start with the prefix.
const ClipClass<SmartSWF> REGISTERED(std::string(PREFIX) + "*");
} // namespace

SmartSWF::SmartSWF(const Symbol& art)
    : Clip(art)
{
    // The name "smart_42" gives id 42. A symbol with no child or several keeps its content.
    if (SymbolName().starts_with(PREFIX) && Count() == 1)
        ReplaceImage(Numbers::Integer(SymbolName().substr(PREFIX.size())));
}

void SmartSWF::ReplaceImage(int resource_id)
{
    const Ref<Resource> resource = ResourceList::GetResource(resource_id);
    if (!resource) {
        ErrorLog::Trace("SmartSWF.ReplaceImage: Resource is null");
        return;
    }
    // A vector clip would contain itself recursively.
    if (!resource->new_bitmap_data || !resource->movie_clip_class.IsAbsent())
        return;
    const Ref<DisplayObject> picture = resource->GetBitmap();
    if (!picture) {
        ErrorLog::Trace("SmartSWF.ReplaceImage: Bitmap not received");
        return;
    }
    // Undoes the global asset scale: at 2, the picture is drawn at half its size.
    const double scale = 1 / Config::global_assets_scale;
    picture->SetScale(picture->ScaleX() * scale, picture->ScaleY() * scale);

    // Measured before the child is removed, since the picture takes over its place.
    const Rect place = First()->BoundsIn(this);
    RemoveAt(0);
    picture->SetPosition(place.x, place.y);
    // With an offset the middles are aligned: centre 200, offset 10, global scale 2 and a scaled
    // width of 100 give x = 200 + 5 - 50 = 155.
    if (resource->center_diff)
        picture->SetPosition(place.Centre() + *resource->center_diff * scale -
                             Point{picture->Width(), picture->Height()} * 0.5);
    Add(picture);
}

} // namespace Velm::Kivoro
