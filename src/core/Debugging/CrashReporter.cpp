/*
 * Turns an error into a report text and a title, shows both in the dialog on devices at the office
 * address, and hands them to ErrorLog, which sends only the first crash of a run.
 */
#include "core/Debugging/CrashReporter.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/CrashReporterDialog.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppConfig.h"
#include "data/AppData/AppData.h"

namespace Velm
{

using namespace Runtime;

void CrashReporter::Init(const std::string& default_title)
{
    default_app_title = default_title;
}

void CrashReporter::Report(const Error& error, const Kivoro::AppData* app)
{
    const std::string text = error.Name() + ": " + error.Message() + ": " + error.Stack();
    const Kivoro::AppData* crashed = app ? app : Data::current_app.Get();
    std::string title = crashed ? crashed->title : default_app_title;
    // No separator is added before the reporter name: the title "Puzzle", the name "-app" and the
    // device "Tab" give "Puzzle-app (Tab)".
    title += Kivoro::AppConfig::CrashReporterName() + " (" + Config::device_name + ")";
    if (Config::app_type == Config::APP_TYPE_LOCAL || Config::debug)
        title += " (dev)";

    const std::string& office = MakerSettings::office_address;
    const Ref<CrashReporterDialog> dialog = crash_dialog.Lock();
    // An empty office address must not match a device whose own address is empty.
    if (dialog && !office.empty() && Config::device_ip_address == office)
        dialog->ShowCrashDialog(title, text);
    ErrorLog::Fatal(text, title);
}

void CrashReporter::Report(const std::exception& error)
{
    Report(Error(error.what()));
}

} // namespace Velm
