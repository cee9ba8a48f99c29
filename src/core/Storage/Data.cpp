/*
 * Keeps the application's shared state: the screen geometry, the list of apps with the current
 * one, and the analytics. `Initialize` needs a current `Application`; it measures the screen,
 * computes the visible area and starts reading the configuration. A list is loaded by
 * `AskForList`, which empties `apps`, and `AppListLoaded`, which fills it and makes the first app
 * the current one. `CalcSize` takes a limit from the current app, so the visible area follows a
 * change of app only when it is called again.
 */
#include "core/Storage/Data.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Fields.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppConfig.h"
#include "data/AppData/AppData.h"
#include "telemetry/GoogleAnalytics.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/device/Device.h"
#include "runtime/loop/Application.h"
#include "runtime/loop/Clock.h"
#include "runtime/screen/Screen.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;
using Kivoro::AppData;

Ref<AppData> Data::current_app;
Ref<GoogleAnalytics> Data::app_analytics;
Ref<GoogleAnalytics> Data::more_apps_analytics;
std::vector<Ref<AppData>> Data::apps;
Ref<DataLoader> Data::loader;

namespace
{

#define FIELD(name) VELM_FIELD(Data, name)
// `ValueOf` looks names up in this table, so a new member can be read by name only once it is
// listed here. `apps` has an entry of its own because it gives the number of apps.
const Field FIELDS[] = {
    FIELD(default_width),
    FIELD(default_height),
    FIELD(editor_border),
    FIELD(max_width),
    FIELD(size_x),
    FIELD(size_y),
    FIELD(resolution_x),
    FIELD(resolution_y),
    FIELD(diagonal),
    FIELD(border_x),
    FIELD(border_y),
    FIELD(min_x_border),
    FIELD(max_x_border),
    FIELD(min_y_border),
    FIELD(max_y_border),
    FIELD(final_width),
    FIELD(final_height),
    FIELD(current_app),
    FIELD(branch_resouce_path),
    FIELD(current_app_bundle),
    FIELD(app_analytics),
    FIELD(more_apps_analytics),
    FIELD(current_scene_title),
    FIELD(loaded),
    FIELD(load_app),
    FIELD(edit_app),
    FIELD(quibbo_debug_mode),
    FIELD(particles_enabled),
    FIELD(test_template),
    FIELD(active_sesion),
    FIELD(MODE_GAME),
    FIELD(MODE_VIDEO),
    FIELD(current_scene_ID),
    FIELD(same_login),
    FIELD(desktop_builder),
    FIELD(last_final_width),
    FIELD(last_final_height),
    FIELD(loader),
    FIELD(time),
    {"apps", [] { return Numbers::ToText(int64_t(Data::apps.size())); }},
};
#undef FIELD

/// A loader for a file of the application's own.
Ref<DataLoader> FileLoader(void (*loaded)(DataLoader&))
{
    auto loader = Make<DataLoader>();
    loader->rand = false;
    // Otherwise `DataLoader` would put the base URL in front of the file's address and append the
    // user's token.
    loader->full_url = true;
    loader->CallbackLoaded = loaded;
    return loader;
}

void AppConfigLoaded(DataLoader& loader)
{
    if (loader.data_xml)
        Kivoro::AppConfig::InitWithXML(loader.data_xml);
    else
        ErrorLog::Trace("Data.AppConfigLoaded empty XML");
}

Ref<AppData> FindApp(int id)
{
    // Relies on the list holding no null, which `AddApp` and `AppListLoaded` see to.
    const auto found = std::ranges::find_if(Data::apps, [id](const auto& app) { return app->id == id; });
    return found == Data::apps.end() ? nullptr : *found;
}

void AppListLoaded(DataLoader& loader)
{
    // Set on failure too, so it means that loading has ended, not that there are apps.
    Data::loaded = true;
    // Drops only this reference. The running attempt still holds the loader, so the parameter
    // stays valid below.
    Data::loader = nullptr;
    if (!loader.data_xml)
        return ErrorLog::Trace("Data.AppListLoaded empty XML");
    const std::vector<Xml> entries = loader.data_xml.Children("app_data");
    ErrorLog::Trace("AppList loaded, app count: " + std::to_string(entries.size()) +
                    ", app version: (not received)");
    for (const Xml& entry : entries) {
        // The first entry with an id wins; later ones with the same id are skipped.
        if (FindApp(Numbers::Integer(entry.Child("id").Text())))
            continue;
        Data::current_app = Make<AppData>();
        Data::current_app->InitWithXML(entry);
        Data::apps.push_back(Data::current_app);
    }
    if (Data::apps.empty()) {
        ErrorLog::Trace("Data.AppListLoaded parsed 0 apps");
    } else {
        // The loop left the last new app here, so the choice of the first one must come after it.
        Data::current_app = Data::apps.front();
        StatsTrackerV2::TrackDataLoaded();
    }
    // Until here `time` held the start in seconds, set by `AskForList`; from here on it holds the
    // duration. A start at 100 and an end at 102.6 give 3.
    Data::time = std::round(Clock::UnixMilliseconds() / 1000 - Data::time);
    ErrorLog::Trace("Data.InitWithXML done in " + Numbers::ToText(Data::time) + " sec",
                    ErrorLog::INFORMATION);
}

void AskForList(const std::string& address)
{
    Data::time = Clock::UnixMilliseconds() / 1000;
    Data::loaded = false;
    Data::apps.clear();
    Data::loader = FileLoader(&AppListLoaded);
    Data::loader->Load(address);
}

} // namespace

void Data::Initialize()
{
    quibbo_debug_mode = SavedData::GetGlobalInt("quibbo_debug_mode") == 1;
    Config::editor_mode = false;

    const Screen& screen = Application::Current()->GetScreen();
    const double dots = Device::DotsPerInch();
    resolution_x = screen.Width();
    resolution_y = screen.Height();
    // Pixels divided by dots per inch give inches: 1920 x 1080 at 400 DPI is 4.8 x 2.7, so the
    // diagonal is about 5.5.
    diagonal = std::hypot(resolution_x / dots, resolution_y / dots);
    const std::string version =
        Numbers::ToText(Config::version) + "." + Numbers::ToText(Config::minor_version);
    ErrorLog::Trace(Numbers::ToText(resolution_x) + "x" + Numbers::ToText(resolution_y) +
                    ", DPI: " + Numbers::ToText(dots) + ", " + Numbers::ToFixed(diagonal, 1) + " in, os: " +
                    Device::SystemVersion() + ", manufacturer: " + Device::Model() + ", v" + version);

    Config::app_type = Config::APP_TYPE_APPLICATION;
    Config::SetDeviceName(Device::PlatformCode());
    CalcSize();
    LoadAppConfig();
    loaded = true;

    more_apps_analytics = Make<GoogleAnalytics>(MakerSettings::cross_promo_ga_id);
    app_analytics = Make<GoogleAnalytics>();
    more_apps_analytics->TrackEvent("App", "Version", version);
}

void Data::CalcSize()
{
    // Must come before `SetSize`, which caps the width with it. Without a current app the previous
    // limit stays.
    if (current_app)
        max_width = current_app->background_size;
    Screen& screen = Application::Current()->GetScreen();
    // The longer side is taken as the width, so a device held upright gets the same landscape
    // layout.
    SetSize(std::max(screen.Width(), screen.Height()), std::min(screen.Width(), screen.Height()));
    screen.KeepInView(default_width + 2 * border_x, default_height + 2 * border_y);
}

// Fits the default area into the screen and turns the spare room into borders on one axis. If the
// default were 800 x 480 and `max_width` 2000, a 1920 x 1080 screen would show 480 / 1080 * 1920 =
// 853.3 units, so `border_x` is 26.7, below the cap of (1000 - 800) / 2 = 100. A 1024 x 768 screen
// is narrower in proportion and gets a `border_y` of (600 - 480) / 2 = 60.
void Data::SetSize(double width, double height)
{
    size_x = width;
    size_y = height;
    border_x = border_y = 0;
    if (width / height > double(default_width) / default_height) {
        const double widest = std::trunc((max_width / 2 - default_width) / 2);
        border_x = std::min((default_height / height * width - default_width) / 2, widest);
    } else {
        border_y = (default_width / width * height - default_height) / 2;
    }
    // The casts cut toward zero, which moves both borders inward: a `border_x` of 26.7 gives -26
    // on the left and, for a width of 800, 826 on the right.
    min_x_border = int(-border_x);
    max_x_border = int(default_width + border_x);
    min_y_border = int(-border_y);
    max_y_border = int(default_height + border_y);
    final_width = int(default_width + 2 * border_x);
    final_height = int(default_height + 2 * border_y);
}

Rect Data::GetViewPort(double x, double y, double width, double height)
{
    return Application::Current()->GetScreen().ToDevice({x, y, width, height});
}

int64_t Data::GetTime()
{
    return int64_t(Clock::UnixMilliseconds() / 1000);
}

int Data::GetDay()
{
    // Weekday 0 becomes 7 and the others stay, so that day ends the week instead of starting it.
    const int weekday = Clock::Local().weekday;
    return weekday == 0 ? 7 : weekday;
}

void Data::LoadAppConfig()
{
    try {
        // No reference to the loader is kept here; its attempt keeps it alive until the answer
        // arrives. A failed attempt does not end in the `catch` but in `AppConfigLoaded`, without
        // XML.
        FileLoader(&AppConfigLoaded)
            ->Load(Files::ToAddress(Files::Join(Files::ApplicationFolder(), "app_config.xml")));
    } catch (const Error& error) {
        ErrorLog::Trace("Data.LoadAppConfig Failed to load app config with " + error.Message());
    }
}

void Data::LoadQuibboAppList(const std::string& bundle_id)
{
    ErrorLog::Trace("Data. LoadAppList: " + bundle_id, ErrorLog::INFORMATION);
    // The id comes from a server, so it must not lead out of the storage folder.
    const std::string path = Files::Join(Files::StorageFolder(), bundle_id + "/resources/app_data.xml");
    const bool is_folder = Files::IsInside(bundle_id);
    // For an id that leads out of the folder the path is replaced by an empty address, and the
    // line below does not look for the file either.
    AskForList(is_folder ? Files::ToAddress(path) : "");
    ErrorLog::Trace(path + "    exist: " + FieldText(is_folder && Files::Exists(path)),
                    ErrorLog::INFORMATION);
}

void Data::LoadAppList()
{
    AskForList(Files::ToAddress(Files::Join(Files::ApplicationFolder(), "app_data.xml")));
}

void Data::AddApp(const Ref<AppData>& app)
{
    // Null and an id that is already listed are ignored without a message, so the app that was
    // added first stays.
    if (app && !FindApp(app->id))
        apps.push_back(app);
}

Ref<AppData> Data::GetApp(int id)
{
    if (Ref<AppData> app = FindApp(id))
        return app;
    // An unknown id is reported as an error here, unlike in `FindApp`, where finding nothing is a
    // normal result.
    ErrorLog::Report("Data.GetApp: app " + std::to_string(id) + " not found");
    return nullptr;
}

std::optional<std::string> Data::ValueOf(std::string_view name)
{
    return ValueIn(FIELDS, name);
}

} // namespace Velm
