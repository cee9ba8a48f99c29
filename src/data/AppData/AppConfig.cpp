/*
 * Holds build settings in variables private to this file, filled from an XML document that must be
 * read before their getters are used. A getter called too early logs the mistake and still
 * returns. The version and bundle id come from a separate descriptor and do not depend on that
 * document.
 */
#include "data/AppData/AppConfig.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Loading/ApplicationFile.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

int production_app_id = 0;
int build_version = 0;
std::string crash_reporter_name;
std::string app_name;

/// Parses the whole text as a number, so "3x" gives 0.
int ReadInt(const Xml& element)
{
    return Numbers::ToInt(Numbers::WholeReal(element.Text()));
}

void Check()
{
    if (!AppConfig::initialized)
        ErrorLog::Trace("Error: AppConfig is not initialized while getting parameters");
}

/// Returns the descriptor that identifies the installed application to the device.
const Xml& Descriptor()
{
    // A local static is set up on the first call, so the file is read once and later calls share
    // the result.
    static const Xml descriptor = ReadApplicationFile("application.xml");
    return descriptor;
}

} // namespace

void AppConfig::InitWithXML(const Xml& xml)
{
    if (!xml)
        return ErrorLog::Report("AppConfig.InitWithXML: no xml");
    // The values may sit inside a settings element or directly under the root.
    const Xml settings = xml.Child("settings") ? xml.Child("settings") : xml;
    // An absent element leaves the earlier value in place, here and below.
    if (const Xml value = settings.Child("production_app_id"))
        production_app_id = ReadInt(value);
    if (const Xml value = settings.Child("build_version"))
        build_version = ReadInt(value);
    if (const Xml value = settings.Child("crash_reporter_name"))
        crash_reporter_name = value.Text();
    if (const Xml value = settings.Child("app_name"))
        app_name = value.Text();
    initialized = true;
}

int AppConfig::ProductionAppId()
{
    Check();
    return production_app_id;
}

int AppConfig::BuildVersion()
{
    Check();
    return build_version;
}

std::string AppConfig::AppName()
{
    Check();
    return app_name;
}

std::string AppConfig::CrashReporterName()
{
    Check();
    // An empty name counts as missing and gets the fixed tag.
    return " " + (crash_reporter_name.empty() ? "(Quibbo)" : crash_reporter_name);
}

std::string AppConfig::AppVersion()
{
    return Descriptor().Child("version").Text();
}

std::string AppConfig::BundleId()
{
    return Descriptor().Child("id").Text();
}

} // namespace Velm::Kivoro
