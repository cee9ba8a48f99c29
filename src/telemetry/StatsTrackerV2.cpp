/*
 * Collects game events as text and sends them in compressed batches. The Track methods append
 * records to `events_data`; when the timer runs out, `Update` has the text moved to
 * `events_data_temp` and loaded to a server. A delivered batch is dropped, while a failed one goes
 * back to `events_data` and waits for the retry interval. A file carries unsent events over pauses
 * and restarts. `Init` must run before `Update` can send, since it creates the loader.
 */
#include "telemetry/StatsTrackerV2.h"

#include "core/Configuration/Config.h"
#include "core/Controllers/ApplicationController.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"
#include "runtime/data/Digest.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;

Ref<DataLoader> StatsTrackerV2::loader;

namespace
{

constexpr int SERVERS = 10;

std::string File()
{
    return Files::Join(Files::StorageFolder(), "stats_events.txt");
}

std::string TakeDataFromFile()
{
    if (!Files::Exists(File()))
        return "";
    try {
        std::string text = Files::ReadText(File());
        // The file is deleted as soon as it is read, so the events exist in one place only. If the
        // deletion throws, the text is not returned either and stays in the file.
        Files::Delete(File());
        return text;
    } catch (const Error&) {
        ErrorLog::Trace("StatsTrackerV2. getDataFromFile. Can't read file");
        return "";
    }
}

std::string Padded(int number, size_t digits = 2)
{
    const std::string text = Numbers::ToText(number);
    // 7 becomes "07", and 42 with three digits becomes "042". `std::min` keeps the unsigned
    // subtraction from wrapping when the number is longer than `digits`.
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}

std::string LocalTimeText() // 2021-03-04T09:05:07.042
{
    const LocalTime time = Clock::Local();
    return Numbers::ToText(time.year) + "-" + Padded(time.month) + "-" + Padded(time.day) + "T" +
           Padded(time.hour) + ":" + Padded(time.minute) + ":" + Padded(time.second) + "." +
           Padded(int(std::fmod(Clock::UnixMilliseconds(), 1000)), 3);
}

using Parameter = std::pair<const char*, std::string>;

std::string AsText(const std::vector<Parameter>& parameters)
{
    std::string text;
    for (const auto& [name, value] : parameters)
        text += name + ("=" + value) + ";";
    return text;
}

void AddEvent(const std::string& name, const std::string& parameters = "")
{
    // Events are also collected while the tracker is still initializing. The last ";" follows the
    // one that ends the name or the parameters, so a record closes with ";;", as in
    // "e=start_scene;scene_id=5;;" or "e=close_app;;".
    if (StatsTrackerV2::state != StatsTrackerV2::STAT_DISABLED)
        StatsTrackerV2::events_data += "uid=" + StatsTrackerV2::user_id +
                                       ";sid=" + StatsTrackerV2::session_id + ";t=" + LocalTimeText() +
                                       ";v=" + StatsTrackerV2::TRACKER_VERSION + ";e=" + name + ";" +
                                       parameters + ";";
}

void AddEvent(const std::string& name, const std::vector<Parameter>& parameters)
{
    AddEvent(name, AsText(parameters));
}

Bytes BodyOf(const std::string& events)
{
    const Bytes packed = Compress({events.begin(), events.end()});
    // The size is that of the compressed bytes: a batch packed into 120 bytes is sent as
    // "zsize=120;" and then those bytes.
    const std::string head = "zsize=" + std::to_string(packed.size()) + ";";
    Bytes body(head.begin(), head.end());
    body.insert(body.end(), packed.begin(), packed.end());
    return body;
}

void Send()
{
    if (StatsTrackerV2::events_data.empty())
        return;
    const Bytes body = BodyOf(StatsTrackerV2::events_data);
    // The batch is set aside until its result is known. Events that occur during the transfer
    // gather in the emptied `events_data` and are not mixed up with it.
    StatsTrackerV2::events_data_temp = std::exchange(StatsTrackerV2::events_data, "");
    if (StatsTrackerV2::rand_str.empty())
        StatsTrackerV2::rand_str = Padded(1 + int(Random::Next() * SERVERS));
    StatsTrackerV2::loader->Load(Text::Replace(Config::stats_tracker_path, "*num*", StatsTrackerV2::rand_str),
                                 body);
}

/// Saves the unsent events for the next start.
void Close()
{
    // A batch still under way is saved too, since its result will not be awaited. When `Update`
    // calls this, the batch has been cleared already, so nothing is saved twice.
    StatsTrackerV2::events_data += std::exchange(StatsTrackerV2::events_data_temp, "");
    StatsTrackerV2::WriteDataToFile();
    ApplicationController::Exit();
}

} // namespace

void StatsTrackerV2::Init()
{
    // This replaces the collected text, so an event added before `Init` would be lost.
    events_data = TakeDataFromFile();
    timer = 0;
    app_closing = false;
    loader = Make<DataLoader>();
    loader->full_url = true;
    loader->rand = false;
    user_id = SavedData::player_id;
    session_id = SavedData::session_id;
    state = STAT_INITIALIZING;
}

void StatsTrackerV2::Update(double dt)
{
    if (state == STAT_DISABLED)
        return;
    if (state == STAT_INITIALIZING) {
        // The setting is checked on each update until it is on. Meanwhile events pile up, but none
        // are sent.
        if (Config::stats_tracker_enabled)
            state = STAT_ENABLED;
        return;
    }
    switch (loader->state) {
    case DataLoader::STAT_EMPTY:
        // The timer runs only while no transfer is under way, so the interval starts after the
        // last result. After a failure the retry interval applies.
        if (timer < (state == STAT_ENABLED ? SEND_STATS_TIMER : RETRY_SEND_STATS_TIMER)) {
            timer += dt;
            return;
        }
        timer = 0;
        return Send();
    case DataLoader::STAT_LOADING:
        return;
    case DataLoader::STAT_LOADED:
        if (state == STAT_ENABLED)
            ErrorLog::Trace("StatsTrackerV2: Data sent successfully", ErrorLog::SCREEN);
        state = STAT_ENABLED;
        break;
    case DataLoader::STAT_ERROR:
        // Only the first of several failures in a row is traced, because the state stays at
        // `STAT_ENABLED_ERR` until a batch gets through.
        if (state == STAT_ENABLED)
            ErrorLog::Trace("StatsTrackerV2: Data send was unsuccessful", ErrorLog::SCREEN);
        // The failed batch lands behind events recorded during the transfer, so the text is not
        // strictly in order of time. Each record carries its own time.
        events_data += events_data_temp;
        state = STAT_ENABLED_ERR;
        break;
    }
    // On failure this must follow the copy above, or the batch would be lost.
    events_data_temp.clear();
    // Resetting the loader here lets the next interval begin.
    loader->state = DataLoader::STAT_EMPTY;
    // The closing that `OnAppClose` put off ends here, after success or failure. Whatever is still
    // unsent goes to the file.
    if (app_closing)
        Close();
}

void StatsTrackerV2::WriteDataToFile()
{
    if (events_data.empty())
        return;
    try {
        // The pause screen and then the background write twice in a row.
        Files::WriteText(File(), (Files::Exists(File()) ? Files::ReadText(File()) : "") + events_data);
        // This is reached only when the write has succeeded; after an error the events stay in
        // memory for another attempt.
        events_data.clear();
    } catch (const Error&) {
        ErrorLog::Trace("StatsTrackerV2. writeDataToFile. Can't write to file");
    }
}

void StatsTrackerV2::Activate()
{
    if (state == STAT_DISABLED)
        return;
    // The file's events are older, so they go in front. Reading them also removes the file, so the
    // next `Deactivate` does not store them twice.
    events_data = TakeDataFromFile() + events_data;
    TrackAppActivate();
}

void StatsTrackerV2::Deactivate()
{
    if (state == STAT_DISABLED)
        return;
    // The event is added before the write, so that it reaches the file as well.
    TrackAppDeactivate();
    WriteDataToFile();
}

// Returns true when the tracker takes over the exit: it calls `ApplicationController::Exit`
// itself, at once or after a last transfer. When it returns false, the tracker is disabled and has
// done nothing.
bool StatsTrackerV2::OnAppClose()
{
    if (state == STAT_DISABLED)
        return false;
    TrackCloseApp();
    app_closing = true;
    // A last transfer is tried only if sending has been enabled and the latest result was not a
    // failure. Otherwise the events are saved for the next start.
    if (state == STAT_ENABLED)
        timer = SEND_STATS_TIMER; // sends in the next frame
    else
        Close();
    return true;
}

std::string StatsTrackerV2::GetMessagePrefix()
{
    return "uid=" + user_id + ";sid=" + session_id + ";v=" + TRACKER_VERSION;
}

void StatsTrackerV2::TrackStartApp()
{
    AddEvent("start_app",
             {{"install_date", SavedData::GetGlobal("install_date").ToText()},
              {"platform_name", Config::platform_name},
              {"version", Numbers::ToText(Config::version) + "." + Numbers::ToText(Config::minor_version)},
              {"screen_w", Numbers::ToText(Data::resolution_x)},
              {"screen_h", Numbers::ToText(Data::resolution_y)},
              {"screen_diagonal", Numbers::ToText(Data::diagonal)},
              {"first_run", Numbers::ToText(int(SavedData::first_run))}});
}

void StatsTrackerV2::TrackDataLoaded()
{
    if (Data::current_app)
        AddEvent("data_loaded",
                 {{"bid", Data::current_app->bundle_id}, {"app_version", Data::current_app->build_version}});
}

void StatsTrackerV2::TrackStartScene(int scene_id)
{
    AddEvent("start_scene", {{"scene_id", Numbers::ToText(scene_id)}});
}

void StatsTrackerV2::TrackExitScene()
{
    AddEvent("exit_scene");
}

void StatsTrackerV2::TrackCloseApp()
{
    AddEvent("close_app");
}

void StatsTrackerV2::TrackStartTest(int test_id, int option_id, const std::string& option_params)
{
    AddEvent("start_test", {{"test_id", Numbers::ToText(test_id)},
                            {"option_id", Numbers::ToText(option_id)},
                            {"option_params", option_params}});
}

void StatsTrackerV2::TrackShowAd(const std::string& service, const std::string& type,
                                 const std::string& location)
{
    AddEvent("show_ad", {{"service", service}, {"type", type}, {"location", location}});
}

void StatsTrackerV2::TrackOpenShop()
{
    AddEvent("open_shop");
}

void StatsTrackerV2::TrackIDFA(const std::string& advertising_id)
{
    AddEvent("received_idfa", {{"advertisement_id", advertising_id}});
}

void StatsTrackerV2::TrackInstallReferrer(const std::string& referrer)
{
    // The referrer's own parameters become fields of the record: "a=1&b=2" turns into "a=1;b=2;".
    // The added ";" ends the last field, as `AsText` does for other events.
    AddEvent("install_referrer", Text::Replace(referrer, "&", ";") + ";");
}

void StatsTrackerV2::TrackAppActivate()
{
    AddEvent("app_activate");
}

void StatsTrackerV2::TrackAppDeactivate()
{
    AddEvent("app_deactivate");
}

void StatsTrackerV2::TrackShareImage(bool shared)
{
    AddEvent("share_image", {{"shared", Numbers::ToText(int(shared))}});
}

void StatsTrackerV2::TrackPromoButtonClick(int app_id, bool opened)
{
    AddEvent("clicked_promo_btn",
             {{"promo_app_id", Numbers::ToText(app_id)}, {"promo_opened", Numbers::ToText(int(opened))}});
}

void StatsTrackerV2::TrackPromoAppDownload(int app_id)
{
    AddEvent("download_promo_app", {{"promo_app_id", Numbers::ToText(app_id)}});
}

void StatsTrackerV2::TrackAverageFPS(int minutes, int fps)
{
    // The period is part of the event's name: 5 minutes gives "average_fps_5_min".
    AddEvent("average_fps_" + Numbers::ToText(minutes) + "_min", {{"fps", Numbers::ToText(fps)}});
}

} // namespace Velm
