#include "data/AppData/AppData.h"

#include "ads/Notifications/NotificationsController.h"
#include "core/Config.h"
#include "core/Data.h"
#include "core/ErrorLog.h"
#include "core/ImageLoader.h"
#include "core/Translations.h"
#include "data/Resources/Resource.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

class PlayReward : public Object
{
};

AppData::AppData()
    : title(Translations::Get("app_data_new_game"))
    , version(Config::version)
    , visual_effects_enabled(Data::particles_enabled)
{
}

AppData::~AppData() = default;

/// So far the entries of lists of games, which have no scenes.
void AppData::InitWithXML(const Xml& xml)
{
    Config::level_screen_pop_up = true;
    if (!xml)
        return ErrorLog::Report("AppData.InitWithXML: no xml");
    const Xml app = xml.Child("app_data") ? xml.Child("app_data") : xml;
    id = Numbers::ToInt(Numbers::LeadingInteger(app.Child("id").Text()));
    title = app.Child("title").Text();
    if (const Xml icon = app.Child("icon"))
        icon_url = icon.Text();
}

} // namespace Velm::Kivoro
