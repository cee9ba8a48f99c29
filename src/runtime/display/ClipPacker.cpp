/*
 * Builds one packed clip file from several sources in two passes, then checks it by reading it
 * back. The first pass parses each source and collects its palettes in a shared `ClipMarkup`; the
 * second converts the clips, which by then can use the palettes of all sources. Converting a clip
 * also gathers its pictures, and the markup refers to them by index.
 */
#include "runtime/display/ClipPacker.h"

#include "runtime/display/ClipFile.h"
#include "runtime/display/ClipMarkup.h"
#include "runtime/display/ClipReader.h"

#include <map>
#include <sstream>

namespace Runtime
{

namespace
{

std::string FolderOf(const std::string& path)
{
    const size_t slash = path.rfind('/');
    return slash == std::string::npos ? "." : path.substr(0, slash);
}

/// Replaces each clip that has several names by a clip for each of them.
Xml OneNameEach(const Xml& file)
{
    Xml result = Xml::New(file.Name());
    for (const Xml& element : file.Children()) {
        if (!element.HasAttribute("name"))
            result.Add(element);
        std::istringstream names(element.Attribute("name"));
        // Splits at white space, so the name "ok cancel" gives two copies, `ok` and `cancel`, in
        // that order.
        for (std::string name; names >> name;) {
            Xml clip = element.Copy();
            clip.SetAttribute("name", name);
            result.Add(clip);
        }
    }
    return result;
}

/// Runs `step` and adds the file's path to any error that it throws.
template <class Step>
void For(const std::string& path, Step&& step)
{
    try {
        step();
    } catch (const Error& error) {
        // Keeps the error's name and id, so that callers can still tell errors apart.
        throw Error(error.Name(), path + ": " + error.Message(), error.Id());
    }
}

} // namespace

Bytes PackClips(const std::vector<ClipSource>& sources, const IconSource& icons)
{
    ClipMarkup markup(icons);
    std::vector<Xml> files;
    for (const ClipSource& source : sources)
        For(source.path, [&] {
            files.push_back(OneNameEach(Xml::Read(source.text)));
            markup.AddPalette(files.back());
        });

    ClipFile packed;
    std::map<std::string, int> numbers; // each picture's index, by path
    const auto add_picture = [&](const std::string& path) {
        // The index is the list's size before the picture is added: the first path gets 0, the
        // next new one 1, and a repeated path its old number without another read.
        const auto [number, is_new] = numbers.emplace(path, int(packed.pictures.size()));
        if (is_new)
            packed.pictures.push_back(Files::Read(path));
        return number->second;
    };
    std::map<std::string, std::string> homes; // the file that defines each clip
    for (size_t i = 0; i < sources.size(); i++) {
        const std::string& path = sources[i].path;
        For(path, [&] {
            for (const Xml& clip : files[i].Children("clip")) {
                // Clip names must be unique across all sources, since they end up in one document.
                const auto [home, is_new] = homes.emplace(clip.Attribute("name"), path);
                if (!is_new)
                    throw Error("there is another clip " + home->first + " in " + home->second);
            }
            markup.AddClips(files[i], [&](const std::string& name) {
                return add_picture(Files::Join(FolderOf(path), name));
            });
        });
    }
    packed.markup = markup.Plain().ToText();
    Bytes bytes = packed.Pack();

    // Building each timeline now makes a faulty clip fail here, with the path of its source, and
    // not when the file is used.
    ClipReader reader(bytes, ClipReader::Classes::NONE);
    for (const std::string& name : reader.Names())
        For(homes[name], [&] { reader.Find(name); });
    return bytes;
}

} // namespace Runtime
