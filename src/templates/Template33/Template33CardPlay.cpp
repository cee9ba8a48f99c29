/*
 * Reads a sticker's price and locks from its element and writes the card's picture back as XML.
 */
#include "templates/Template33/Template33CardPlay.h"

#include "framework/CategoryPanel/ItemVideoLocks.h"
#include "framework/IAPShop/IAPList.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<Template33CardPlay> REGISTERED(Template33CardPlay::SYMBOL);
}

void Template33CardPlay::Init(const Xml& xml)
{
    data = xml;
    settings = Make<SettingDataList>();
    settings->InitWithXML(xml.Child("settings"));
    const bool is_locked = settings->GetInt("locked", "value", 0) > 0;
    // The sticker's own setting is not enough: both global switches must be on as well. A video
    // lock that applies takes the place of the coin lock.
    locked_with_video =
        settings->GetInt("lock_with_video", "value", 0) > 0 && IAPList::ads_locks_enabled && item_video_locks;
    locked_with_coins = is_locked && !locked_with_video;
    price_coins = settings->GetInt("price", "value", 0);
}

std::string Template33CardPlay::GetXML() const
{
    return "<card>" + (resource ? "<img_id>" + resource->GetIDString() + "</img_id>" : "") + "</card>";
}

} // namespace Velm::Kivoro
