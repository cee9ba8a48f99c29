#pragma once

#include "runtime/base/Signal.h"
#include "runtime/base/Value.h"

#include <functional>
#include <string>
#include <vector>

namespace Runtime
{

/// A native library of the device. Its functions are called by name, and it reports back with status events.
class Extension : public Object
{
public:
    /// Returns a new context of the library with that id, or null if the device has no such library.
    static Ref<Extension> Open(const std::string& id);

    /// Calls a function of the library and returns its result, or a null value if there is no such function.
    virtual Value Call(const std::string& function, const std::vector<Value>& arguments = {}) = 0;
    virtual void Dispose() {}

    /// Passes the status's code and level. It is raised between frames, never from inside `Call`.
    Signal<const std::string&, const std::string&> on_status;

    /// Registers a library under its id. Each implementation registers itself:
    ///
    ///     const Extension::Library REGISTERED("com.example.library", [] { return Make<ExampleLibrary>(); });
    struct Library
    {
        Library(const std::string& id, std::function<Ref<Extension>()> open);
    };

    /// Replaces the factory of the library with that id and returns the previous one. Null means no library.
    static std::function<Ref<Extension>()> Replace(const std::string& id,
                                                   std::function<Ref<Extension>()> open);

protected:
    /// Raises `on_status` between frames. For work on another thread, call it from the `done` callback of
    /// `Background::Run`.
    void SendStatus(const std::string& code, const std::string& level);
};

} // namespace Runtime
