#pragma once

#include "content/Element.h"

#include "runtime/display/ClipPacker.h"
#include "runtime/files/Files.h"

#include <set>

namespace Content
{

using Runtime::Bytes;

/// What makers work with. Every file they read counts as an input of what they make: it is made again when
/// one of them changes. Paths count from the project's folder.
class Workshop
{
public:
    /// The path of a file that an element names: beside its description, or, after a "/", in the project.
    std::string Find(const Element& element, const std::string& name);
    void Uses(const std::string& path) { inputs.insert(path); }
    /// A clip file, ready to be packed. The pictures that it shows count as inputs too.
    Runtime::ClipSource Clips(const std::string& path);
    void UsesPictures(const Runtime::ClipSource& clips);
    /// The colours, looks and motions that all art shares.
    Runtime::ClipSource Palette() { return Clips("content/palette.clips.xml"); }
    const std::set<std::string>& Inputs() const { return inputs; }

private:
    std::set<std::string> inputs;
};

/// The markup of an icon in a box of 32 x 32. Throws for an unknown name.
std::string Icon(const std::string& name);
void LoadIcons();
/// The names of all icons that contain each of the words.
std::vector<std::string> IconsLike(const std::vector<std::string>& words);

/// An element that describes a file. One line beside the function that makes it adds a kind to the builder;
/// its name is also that of its folder here, and everything of the kind is made again when the folder
/// changes.
///
///     const Kind SOUND("sound", ".mp3", MakeSound);
class Kind
{
public:
    using Make = Bytes (*)(const Element& element, Workshop& workshop);

    Kind(const std::string& element, const std::string& ending, Make make);
    static const Kind* Find(const std::string& element);
    static std::string Names();

    const std::string ending; // of files whose name has none
    const Make make;
};

} // namespace Content
