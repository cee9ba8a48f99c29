#pragma once

#include "runtime/base/Signal.h"
#include "runtime/base/Value.h"

#include <functional>
#include <string>
#include <vector>

namespace Runtime
{

/// A native library of the device, spoken to by function names and answered by status events.
class Extension : public Object
{
public:
    /// A new context of the library with that id; none when the device has no such library.
    static Ref<Extension> Open(const std::string& id);

    /// The library's answer, untyped; none for a function that it does not have.
    virtual Value Call(const std::string& function, const std::vector<Value>& arguments = {}) = 0;
    virtual void Dispose() {}

    /// Two texts: code and level. Reported between frames, never from inside `Call`.
    Signal<const std::string&, const std::string&> on_status;

    /// Makes a library known under its id. The libraries' own sides register themselves:
    ///
    ///     const Extension::Library REGISTERED("com.example.library", [] { return Make<ExampleLibrary>(); });
    struct Library
    {
        Library(const std::string& id, std::function<Ref<Extension>()> open);
    };

    /// Puts another library in the place of that id, and returns the one that was there. Null means none.
    static std::function<Ref<Extension>()> Replace(const std::string& id,
                                                   std::function<Ref<Extension>()> open);

protected:
    /// Reports a status between frames. What works on another thread sends it from its `Background` answer.
    void SendStatus(const std::string& code, const std::string& level);
};

} // namespace Runtime
