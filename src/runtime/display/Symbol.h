#pragma once

#include "runtime/base/Ref.h"
#include "runtime/files/Files.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Runtime
{

class Clip;
class ClipLibrary;
class ClipReader;
struct Timeline;

/// A named piece of art from which clips are created: a timeline, its children and the class of its
/// instances. It is passed by value. An absent symbol gives an empty clip with one frame.
class Symbol
{
public:
    Symbol() = default;

    /// Looks up a symbol in the application's own art. For an unknown name it logs a line and returns an
    /// absent symbol, whose instances are empty but still have the class registered under that name.
    static Symbol Named(const std::string& name);

    const std::string& Name() const; // "" for a clip that is defined inline in another
    bool IsAbsent() const;

    /// Creates an instance of the symbol's class, playing from frame 1.
    Ref<Clip> New() const;
    template <class T>
    Ref<T> New() const
    {
        return New().template As<T>();
    }

private:
    friend class Clip;
    friend class ClipLibrary;
    explicit Symbol(std::shared_ptr<const Timeline> timeline);

    std::shared_ptr<const Timeline> timeline;
};

/// The registry of `Clip` subclasses that symbols can name. Register a class with one line in its source
/// file:
///
///     const ClipClass<GuiPause> REGISTERED("Velm.Kivoro.GuiPause");
///
/// A name that ends in "*" is a pattern for clips that are loaded as data: symbols whose names start with
/// that prefix get the class, and all others are plain `Clip`s.
class ClipClasses
{
public:
    using Maker = std::function<Ref<Clip>(const Symbol&)>;
    static void Add(const std::string& name, Maker maker);
    static const Maker* Find(const std::string& name);
    static const Maker* FindForData(const std::string& name);
};

template <class T>
struct ClipClass
{
    explicit ClipClass(const std::string& name)
    {
        ClipClasses::Add(name, [](const Symbol& art) -> Ref<Clip> { return Make<T>(art); });
    }
};

/// A set of symbols read from one file, packed or plain XML: the application's art, or a branch's vector
/// clip.
class ClipLibrary : public Object
{
public:
    /// Reads a clip file that is loaded as data. All symbols are read at once, and the classes that they name
    /// are ignored (but see `ClipClasses`). Throws for an invalid file and names the symbol at fault.
    static Ref<ClipLibrary> Read(const Bytes& bytes);
    /// Reads the application's own art. Each symbol is read on first use, and its instances have the class
    /// that it names.
    static Ref<ClipLibrary> ReadOwn(const Bytes& bytes);

    /// Returns the library in `clips.pack` of the application folder, which is read on first use.
    static Ref<ClipLibrary> Application();
    static void SetApplication(const Ref<ClipLibrary>& library);

    /// Returns an absent symbol for an unknown name. Throws if the symbol is broken.
    Symbol Find(const std::string& name) const;
    /// Returns the file's last symbol, which is the one shown when no name is given.
    Symbol Root() const;
    const std::vector<std::string>& Names() const;

protected:
    ~ClipLibrary() override;

private:
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    explicit ClipLibrary(std::unique_ptr<ClipReader> reader);

    std::unique_ptr<ClipReader> reader;
};

} // namespace Runtime
