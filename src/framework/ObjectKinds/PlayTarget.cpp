/*
 * Loads only what a target needs from its element, and matches cards to it by the id of their
 * image resource.
 */
#include "framework/ObjectKinds/PlayTarget.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PlayTarget::PlayTarget(const Symbol& art)
    : PlayObj(art)
{
    type = ObjectTypes::TYPE_TARGET;
    subtype = ObjectSubType::TYPE_TARGET;
}

void PlayTarget::Init(const Xml& xml)
{
    related_obj_id = ResourceUtils::ParseID(xml.Child("img_id").Text());
    settings = Make<SettingDataList>();
    settings->InitWithXML(xml.Child("settings"));
    transf = Make<TouchTransform>(this);
    transf->InitWithXML(xml);
}

bool PlayTarget::HasImageOf(const PlayObj& object) const
{
    // An object without an image resource never matches, and different objects that share a
    // resource all do.
    return object.img_res && object.img_res->id == related_obj_id;
}

} // namespace Velm::Kivoro
