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
class DisplayObject;
struct Timeline;

/// One piece of art by its full name: a timeline, its children, and the class that its instances are of.
/// Passed by value; an absent symbol is an empty clip of one frame.
class Symbol
{
public:
    Symbol() = default;

    /// A symbol of the application's own art. An unknown name gives an absent symbol and logs one line.
    static Symbol Named(const std::string& name);

    const std::string& Name() const;
    bool IsAbsent() const { return !timeline; }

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
    std::shared_ptr<const Timeline> timeline;
    Ref<ClipLibrary> library;
};

/// Makes a class known to the art. One line beside the class serves every symbol that names it:
///
///     const ClipClass<GuiPause> REGISTERED("Velm.Kivoro.GuiPause");
class ClipClasses
{
public:
    using Maker = std::function<Ref<Clip>(const Symbol&)>;
    static void Add(const std::string& name, Maker maker);
    static const Maker* Find(const std::string& name);
};

template <class T>
struct ClipClass
{
    explicit ClipClass(const std::string& name)
    {
        ClipClasses::Add(name, [](const Symbol& art) -> Ref<Clip> { return Make<T>(art); });
    }
};

/// A set of symbols read from one file: the application's art, or a vector clip of a branch. A branch's
/// symbols are found in their own file alone and are made as plain clips, whatever class they name.
class ClipLibrary : public Object
{
public:
    /// Throws for bytes that are no clip file.
    static Ref<ClipLibrary> Read(const Bytes& bytes);
    /// The application's own, from its folder; read when first asked for.
    static Ref<ClipLibrary> Application();
    static void SetApplication(const Ref<ClipLibrary>& library);

    /// Absent when there is none of that name.
    Symbol Find(const std::string& name) const;
    /// What a file shows when nothing is named: its last symbol.
    Symbol Root() const;
    const std::vector<std::string>& Names() const { return names; }

protected:
    ~ClipLibrary() override;

private:
    friend class ClipReader;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    ClipLibrary() = default;

    std::vector<std::string> names;
    std::vector<std::shared_ptr<const Timeline>> timelines;
    bool own_classes = false;
};

} // namespace Runtime
