#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <string>

namespace Velm
{

/// Loads files on a thread of its own. It is switched off: everything loads on the main thread, and callers
/// ask `supported` first.
class WorkerManager
{
public:
    static inline bool supported = false;
    static inline bool initialized = false;

    static constexpr const char* WORKER_FILE_LOAD = "FileLoadWorker";

    static void Init();
    /// Loads an address and calls one of the two. A job that is pending is not assigned twice, but may be
    /// given priority.
    static void AssignWorker(const std::string& type, int id, const std::string& data,
                             const Runtime::Callback<const Runtime::Bytes&>& completed,
                             const Runtime::Callback<const std::string&>& failed, bool forced = false);
    static void Update(); // once a frame
};

} // namespace Velm
