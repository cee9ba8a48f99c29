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

/// One piece of art by its full name: a timeline, its children, and the class that its instances are of.
/// Passed by value; an absent symbol is an empty clip of one frame.
class Symbol
{
public:
    Symbol() = default;

    /// A symbol of the application's own art. An unknown name gives an absent symbol and logs one line; its
    /// instances are empty, but still of the class of that name.
    static Symbol Named(const std::string& name);

    const std::string& Name() const; // "" for a clip that is written inside another
    bool IsAbsent() const;

    /// A new instance of the symbol's class, playing from frame 1.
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

/// Makes a class known to the art. One line beside the class serves every symbol that names it:
///
///     const ClipClass<GuiPause> REGISTERED("Velm.Kivoro.GuiPause");
///
/// A name that ends in "*" is for clips that come as data: their symbols whose names start so are of that
/// class, all others are plain clips.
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

/// A set of symbols read from one file, packed or as written: the application's art, or a vector clip of a
/// branch.
class ClipLibrary : public Object
{
public:
    /// A clip that comes as data: all of it is read at once and its symbols are made as plain clips, whatever
    /// class they name. Throws for bytes that are no clip file, with the name of the symbol at fault.
    static Ref<ClipLibrary> Read(const Bytes& bytes);
    /// The application's own art: symbols are made as the classes that they name, and each is read when it is
    /// first asked for.
    static Ref<ClipLibrary> ReadOwn(const Bytes& bytes);

    /// From `clips.pack` of the application folder, read when first asked for.
    static Ref<ClipLibrary> Application();
    static void SetApplication(const Ref<ClipLibrary>& library);

    /// Absent when there is none of that name. Throws for a symbol that is broken.
    Symbol Find(const std::string& name) const;
    /// What a file shows when nothing is named: its last symbol.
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
