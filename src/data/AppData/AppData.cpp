#include "data/AppData/AppData.h"

#include "core/Config.h"
#include "core/ErrorLog.h"
#include "core/Translations.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

using namespace Runtime;

AppData::AppData()
    : title(Translations::Get("app_data_new_game"))
{
}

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
