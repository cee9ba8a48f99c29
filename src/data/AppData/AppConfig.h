#pragma once

#include <string>

namespace Runtime
{
class Xml;
}

namespace Velm::Kivoro
{

/// What "app_config.xml" of the application folder says about this build.
class AppConfig
{
public:
    static void InitWithXML(const Runtime::Xml& xml);
    static inline bool initialized = false;

    // Before the file was read these give 0 or "" and say so in the log.
    static int ProductionAppId();           // in the maker's production system
    static int BuildVersion();              // the newest game data that this build plays
    static std::string AppName();           // as players know it
    static std::string CrashReporterName(); // with a blank in front; marks this build's crash reports

    static std::string AppVersion(); // of the installed application
    static std::string BundleId();
};

} // namespace Velm::Kivoro
