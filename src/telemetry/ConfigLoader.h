#pragma once

#include "runtime/base/Ref.h"
#include "runtime/data/Xml.h"

#include <array>
#include <string>

namespace Velm
{

class DataLoader;

/// Fetches the remote configuration once a run and writes it over the defaults of `Config`. Three servers are
/// asked in turn, with longer and longer waits, until one delivers; nothing is kept for the next run.
class ConfigLoader
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING,
        STAT_TIMEOUT, // waits before the next attempt
        STAT_LOADED   // and applied: final for the run
    };

    static void Init();            // asks the first server
    static void Update(double dt); // every frame in the foreground

    static std::string GetConfigDataAsString(); // for the debug console
    /// Returns a copy for the log, which is uploaded with a crash: the credentials of the ad networks are
    /// masked.
    static Runtime::Xml WithoutKeys(const Runtime::Xml& document);

    static inline int state = STAT_DISABLED;
    static inline Runtime::Xml data; // the document, for those who read their own parts of it
    static inline std::array<std::string, 3> xml_urls;
    static inline int xml_urls_iterator = 0;   // the server in use
    static inline double timeout = 0;          // seconds left of the wait
    static inline double load_interval = 0;    // seconds of the next one
    static inline double longest_silence = 10; // seconds; a server that says nothing for so long has failed
    static Runtime::Ref<DataLoader> config_loader;

private:
    static void TryLoad();
    static void TryNext(); // after a wait
    static void SetLoaded();
};

} // namespace Velm
