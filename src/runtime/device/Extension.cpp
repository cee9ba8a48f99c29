/*
 * Keeps one table of library factories by id for the whole program. `Library` objects fill it,
 * `Replace` swaps entries, and `Open` calls the factory it finds.
 */
#include "runtime/device/Extension.h"

#include "runtime/loop/Background.h"

#include <map>

namespace Runtime
{

namespace
{

// Created on first use, because a library may register itself before this file's globals are initialised.
std::map<std::string, std::function<Ref<Extension>()>>& Libraries()
{
    static std::map<std::string, std::function<Ref<Extension>()>> libraries;
    return libraries;
}

} // namespace

Extension::Library::Library(const std::string& id, std::function<Ref<Extension>()> open)
{
    Libraries()[id] = std::move(open);
}

std::function<Ref<Extension>()> Extension::Replace(const std::string& id,
                                                   std::function<Ref<Extension>()> open)
{
    // An unknown id gets an entry here and yields null. Passing that null back later restores the
    // old behaviour, since `Open` treats an empty factory as no library.
    return std::exchange(Libraries()[id], std::move(open));
}

Ref<Extension> Extension::Open(const std::string& id)
{
    const auto found = Libraries().find(id);
    return found == Libraries().end() || !found->second ? nullptr : found->second();
}

void Extension::SendStatus(const std::string& code, const std::string& level)
{
    // The strings are captured by copy, because the callback runs after the caller's references
    // may have ended.
    Background::Later([this, code, level] { on_status(code, level); }, this);
}

} // namespace Runtime
