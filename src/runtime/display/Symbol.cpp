/*
 * Finds clip symbols by name and creates instances of the classes registered for them. Makers sit
 * in two maps, one of exact names and one of prefixes, while a library wraps the timelines that
 * its reader finds in symbols. The application's library is a single shared one, loaded when it is
 * first asked for. A symbol creates its instance through the maker that its timeline points to, or
 * else as a plain `Clip`.
 */
#include "runtime/display/Symbol.h"

#include "runtime/base/Text.h"
#include "runtime/display/ClipReader.h"
#include "runtime/display/Timeline.h"

#include <map>

namespace Runtime
{

namespace
{

using Makers = std::map<std::string, ClipClasses::Maker>;

// The map is created on first use because classes are registered by constants in other source
// files, which may be constructed before the globals of this one.
Makers& OwnMakers()
{
    static Makers makers;
    return makers;
}

Makers& DataMakers() // keyed by name prefix
{
    static Makers makers;
    return makers;
}

Ref<ClipLibrary>& ApplicationLibrary()
{
    static Ref<ClipLibrary> library;
    return library;
}

} // namespace

Symbol::Symbol(std::shared_ptr<const Timeline> timeline)
    : timeline(std::move(timeline))
{
}

Symbol Symbol::Named(const std::string& name)
{
    Symbol found = ClipLibrary::Application()->Find(name);
    if (!found.IsAbsent())
        return found;
    Log("there is no clip " + name);
    // The library's absent symbol is replaced by a timeline that carries the name and its
    // registered maker, so `New` still gives an object of the class that callers expect.
    auto nothing = std::make_shared<Timeline>();
    nothing->name = name;
    nothing->absent = true;
    nothing->maker = ClipClasses::Find(name);
    return Symbol(nothing);
}

const std::string& Symbol::Name() const
{
    static const std::string NONE;
    return timeline ? timeline->name : NONE;
}

bool Symbol::IsAbsent() const
{
    return !timeline || timeline->absent;
}

Ref<Clip> Symbol::New() const
{
    return timeline && timeline->maker ? (*timeline->maker)(*this) : Make<Clip>(*this);
}

void ClipClasses::Add(const std::string& name, Maker maker)
{
    if (name.ends_with("*"))
        DataMakers()[name.substr(0, name.size() - 1)] = std::move(maker);
    else
        OwnMakers()[name] = std::move(maker);
}

const ClipClasses::Maker* ClipClasses::Find(const std::string& name)
{
    const auto found = OwnMakers().find(name);
    return found == OwnMakers().end() ? nullptr : &found->second;
}

const ClipClasses::Maker* ClipClasses::FindForData(const std::string& name)
{
    // Prefixes come in sorted order and the first match wins, so with both `Gui` and `GuiPause`
    // registered, `GuiPauseBig` gets the maker of `Gui`.
    for (const auto& [start, maker] : DataMakers())
        if (name.starts_with(start))
            return &maker;
    return nullptr;
}

ClipLibrary::ClipLibrary(std::unique_ptr<ClipReader> reader)
    : reader(std::move(reader))
{
}

// Defined here, where `ClipReader` is a complete type, because the `unique_ptr` has to delete it.
ClipLibrary::~ClipLibrary() = default;

Ref<ClipLibrary> ClipLibrary::Read(const Bytes& bytes)
{
    auto reader = std::make_unique<ClipReader>(bytes, ClipReader::Classes::NONE);
    for (const std::string& name : reader->Names())
        reader->Find(name);
    return Make<ClipLibrary>(std::move(reader));
}

Ref<ClipLibrary> ClipLibrary::ReadOwn(const Bytes& bytes)
{
    return Make<ClipLibrary>(std::make_unique<ClipReader>(bytes, ClipReader::Classes::REGISTERED));
}

Ref<ClipLibrary> ClipLibrary::Application()
{
    // A library that was set beforehand is used as it is, and `clips.pack` isn't read.
    if (!ApplicationLibrary())
        SetApplication(ReadOwn(Files::Read(Files::Join(Files::ApplicationFolder(), "clips.pack"))));
    return ApplicationLibrary();
}

void ClipLibrary::SetApplication(const Ref<ClipLibrary>& library)
{
    ApplicationLibrary() = library;
}

Symbol ClipLibrary::Find(const std::string& name) const
{
    return Symbol(reader->Find(name));
}

Symbol ClipLibrary::Root() const
{
    return Names().empty() ? Symbol() : Find(Names().back());
}

const std::vector<std::string>& ClipLibrary::Names() const
{
    return reader->Names();
}

} // namespace Runtime
