#pragma once

#include <string>

namespace Runtime
{
class Xml;
}

namespace Velm::Kivoro
{

/// The settings of this build, read from "app_config.xml" in the application folder.
class AppConfig
{
public:
    static void InitWithXML(const Runtime::Xml& xml);
    static inline bool initialized = false;

    // Before `InitWithXML` has run, these four log an error and return an empty or default value.
    static int ProductionAppId(); // the id in the maker's production system
    static int BuildVersion();    // the newest version of game data that this build can play
    static std::string AppName(); // the name that players see
    /// Returns the tag of this build's crash reports, with a leading space.
    static std::string CrashReporterName();

    static std::string AppVersion(); // from "application.xml"
    static std::string BundleId();
};

} // namespace Velm::Kivoro
