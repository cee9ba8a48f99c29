#pragma once

#include "content/Element.h"

#include "runtime/display/ClipPacker.h"
#include "runtime/files/Files.h"

#include <set>

namespace Content
{

using Runtime::Bytes;

/// Gives a `Kind::Make` function its source files, and records each as an input, so that the output is
/// rebuilt when one changes. Paths are relative to the project's folder.
class Workshop
{
public:
    /// Returns the path of a file that an element names. The name is relative to the description, or to the
    /// project's folder if it starts with "/".
    std::string Find(const Element& element, const std::string& name);
    void Uses(const std::string& path) { inputs.insert(path); }
    /// Reads a clip file for packing. The pictures that it shows are recorded as inputs too.
    Runtime::ClipSource Clips(const std::string& path);
    void UsesPictures(const Runtime::ClipSource& clips);
    /// The colours, looks and motions that all art shares.
    Runtime::ClipSource Palette() { return Clips("content/palette.clips.xml"); }
    const std::set<std::string>& Inputs() const { return inputs; }

private:
    std::set<std::string> inputs;
};

/// Returns the markup of an icon in a 32 x 32 box. Throws for an unknown name.
std::string Icon(const std::string& name);
/// Returns the names of all icons that contain each of the words.
std::vector<std::string> IconsLike(const std::vector<std::string>& words);

/// A type of element that describes a file. Its name is also that of its source folder in tools/content, and
/// all its files are rebuilt when that folder changes. Register it with one line next to its function:
///
///     const Kind SOUND("sound", ".mp3", MakeSound);
class Kind
{
public:
    using Make = Bytes (*)(const Element& element, Workshop& workshop);

    Kind(const std::string& element, const std::string& ending, Make make);
    static const Kind* Find(const std::string& element);
    static std::string Names();

    const std::string ending; // the default file extension
    const Make make;
};

} // namespace Content
