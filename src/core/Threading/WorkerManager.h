#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <string>

namespace Velm
{

/// Loads files on a worker thread of its own. It is switched off: `Request` loads them, and also reads in the
/// background. Callers check `supported` first.
class WorkerManager
{
public:
    static inline bool supported = false;
    static inline bool initialized = false;

    static constexpr const char* WORKER_FILE_LOAD = "FileLoadWorker";

    static void Init();
    /// Loads a URL and calls one of the two callbacks. A pending job is not assigned twice, but may be given
    /// priority.
    static void AssignWorker(const std::string& type, int id, const std::string& data,
                             const Runtime::Callback<const Runtime::Bytes&>& completed,
                             const Runtime::Callback<const std::string&>& failed, bool forced = false);
    static void Update(); // call it every frame
};

} // namespace Velm
