#pragma once

#include "runtime/base/Ref.h"
#include "runtime/data/Xml.h"

#include <array>
#include <string>

namespace Velm
{

class DataLoader;

/// Fetches the remote configuration once per run and overwrites the defaults in `Config`. It tries three
/// servers in turn, with growing waits, until one responds. Nothing is saved for the next run.
class ConfigLoader
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING,
        STAT_TIMEOUT, // waits before the next attempt
        STAT_LOADED   // loaded and applied; final for this run
    };

    static void Init();            // asks the first server
    static void Update(double dt); // call it every frame in the foreground

    static std::string GetConfigDataAsString(); // for the debug console
    /// Returns a copy for the log, which is uploaded with a crash: the credentials of the ad networks are
    /// masked.
    static Runtime::Xml WithoutKeys(const Runtime::Xml& document);

    static inline int state = STAT_DISABLED;
    static inline Runtime::Xml data; // the document, for classes that read their own sections
    static inline std::array<std::string, 3> xml_urls;
    static inline int xml_urls_iterator = 0;   // the server in use
    static inline double timeout = 0;          // seconds left of the wait
    static inline double load_interval = 0;    // length of the next wait, in seconds
    static inline double longest_silence = 10; // seconds without data after which a request fails
    static Runtime::Ref<DataLoader> config_loader;

private:
    static void TryLoad();
    static void TryNext(); // tries the next server after a wait
    static void SetLoaded();
};

} // namespace Velm
