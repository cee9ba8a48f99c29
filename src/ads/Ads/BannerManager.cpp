/*
 * Decides for one scene object at a time whether a banner along the bottom of the screen may be
 * shown. CanShowBanner first rules out whole templates, then asks IsNeeded whether the player has
 * to see or tap the object, and only then has LowestPoint build its picture to compare the bottom
 * edge with banner_line. Each answer covers one object, so a caller with a whole scene has to ask
 * about each of its objects.
 */
#include "ads/Ads/BannerManager.h"

#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/ObjectKinds/PlayImage.h"

#include "runtime/base/Numbers.h"

#include <cmath>
#include <numbers>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Type = ObjectTypes;
using Subtype = ObjectSubType;

// No banner is shown on these templates, whatever the object is.
constexpr int TEMPLATES_WITHOUT_BANNER[] = {0, 1, 2, 3, 25, 32};

// An object of another type never blocks the banner, whatever its subtype.
constexpr const char* TESTED_TYPES[] = {Type::TYPE_IMAGE,          Type::TYPE_GAMEPLAY_OBJECT,
                                        Type::TYPE_CORRECT_OBJECT, Type::TYPE_WRONG_OBJECT,
                                        Type::TYPE_LAYER,          Type::TYPE_TOOL,
                                        Type::TYPE_PLAYER,         Type::TYPE_LIVE,
                                        Type::TYPE_BULLET,         Type::TYPE_FOREGROUND,
                                        Type::TYPE_TARGET,         Type::TYPE_TOOL_PART,
                                        Type::TYPE_MEMORY_CARD,    Type::TYPE_PALETTE,
                                        Type::TYPE_PROGRESS_BAR};

// TYPE_IMAGE is not listed because IsNeeded judges it by its settings instead.
constexpr int NEEDED_SUBTYPES[] = {
    Subtype::TYPE_GAME_OBJECT,    Subtype::TYPE_TARGET,         Subtype::TYPE_CORRECT_OBJECT,
    Subtype::TYPE_WRONG_OBJECT,   Subtype::TYPE_TOOL,           Subtype::TYPE_TOOL_PART,
    Subtype::TYPE_FOREGROUND,     Subtype::TYPE_PLAYER,         Subtype::TYPE_LIVE,
    Subtype::TYPE_CARD_COVER,     Subtype::TYPE_CARD_FRONT,     Subtype::TYPE_BONUS_CARD,
    Subtype::TYPE_LAYER,          Subtype::TYPE_STICKER,        Subtype::TYPE_PALETTE,
    Subtype::TYPE_CATEGORY,       Subtype::TYPE_ITEM,           Subtype::TYPE_CUP,
    Subtype::TYPE_CLIENT,         Subtype::TYPE_ORDER_CARD,     Subtype::TYPE_TOP_FOOD_STUFF,
    Subtype::TYPE_MID_FOOD_STUFF, Subtype::TYPE_BOT_FOOD_STUFF, Subtype::TYPE_MONEY,
    Subtype::TYPE_TRASH_BIN,      Subtype::TYPE_BULLET,         Subtype::TYPE_PROGRESS_BAR,
    Subtype::TYPE_HAIR_PART,      Subtype::TYPE_COMB,           Subtype::TYPE_SCISSORS,
    Subtype::TYPE_RAZOR};

/// True for a setting that links an image to a scene or lets a tap hide it.
bool MakesTappable(const Xml& setting)
{
    if (setting.Attribute("keyword") == "scene_link")
        return setting.Child("item").Attribute("value") != "0";
    // Both attributes must match on the same item.
    return setting.Attribute("keyword") == "click_ani" &&
           std::ranges::any_of(setting.Children("item"), [](const Xml& item) {
               return item.Attribute("name") == "keyword" && item.Attribute("value") == "hide_click";
           });
}

bool IsNeeded(const Xml& object)
{
    if (std::ranges::count(TESTED_TYPES, object.Child("type").Text()) == 0)
        return false;
    const int subtype = Numbers::Integer(object.Child("subtype").Text());
    // A plain image counts only if one of its settings makes it tappable; other subtypes are
    // judged by the list alone.
    if (subtype == Subtype::TYPE_IMAGE)
        return std::ranges::any_of(object.Child("settings").Children("setting"), MakesTappable);
    return std::ranges::count(NEEDED_SUBTYPES, subtype) > 0;
}

/// Returns the bottom edge of the object's turned picture, or not a number when it has none.
double LowestPoint(const Xml& object)
{
    const auto image = Make<PlayImage>();
    image->Init(object);
    // The image is built only to be measured and must not be heard.
    image->StopSounds();
    if (!image->image_obj)
        return Numbers::NONE;
    const auto read = [&](const char* name, double fallback) {
        return Numbers::Or(Numbers::LeadingReal(object.Child(name).Text()), fallback);
    };
    const double angle = read("rotation", 0) * std::numbers::pi / 180;
    // This is the height of the upright box around the turned picture. The absolute values keep
    // negative scales and angles beyond 90 degrees from shrinking it. An unscaled picture of 200
    // by 100 turned by 90 degrees gives 200 + 0 = 200.
    const double height = std::abs(image->image_obj->Width() * read("scale_x", 1) * std::sin(angle)) +
                          std::abs(image->image_obj->Height() * read("scale_y", 1) * std::cos(angle));
    // The position is taken as the picture's centre: with pos_y 500 and a height of 200 the bottom
    // edge is at 600.
    return read("pos_y", 0) + height / 2;
}

} // namespace

BannerManager::BannerManager()
    : banner_line(Data::default_height - BANNER_HEIGHT)
{
}

bool BannerManager::CanShowBanner(int template_number, const Xml& object) const
{
    if (!object || std::ranges::count(TEMPLATES_WITHOUT_BANNER, template_number) > 0)
        return false;
    // An object without a picture gives not a number, which makes the comparison false and so
    // allows the banner. A bottom edge exactly on the line leaves room too.
    return !(IsNeeded(object) && LowestPoint(object) > banner_line);
}

} // namespace Velm::Kivoro
