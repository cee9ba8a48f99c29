#include "runtime/display/ClipPacker.h"

#include "runtime/display/ClipFile.h"
#include "runtime/display/ClipMarkup.h"
#include "runtime/display/ClipReader.h"

#include <map>

namespace Runtime
{

namespace
{

std::string FolderOf(const std::string& path)
{
    const size_t slash = path.rfind('/');
    return slash == std::string::npos ? "." : path.substr(0, slash);
}

/// Runs a step for a file; an error tells which file it was.
template <class Step>
void For(const std::string& path, Step&& step)
{
    try {
        step();
    } catch (const Error& error) {
        throw Error(error.Name(), path + ": " + error.Message(), error.Id());
    }
}

} // namespace

Bytes PackClips(const std::vector<std::string>& paths, const IconSource& icons)
{
    std::vector<ClipSource> sources;
    for (const std::string& path : paths)
        sources.push_back({path, Files::ReadText(path)});
    return PackClips(sources, icons);
}

Bytes PackClips(const std::vector<ClipSource>& sources, const IconSource& icons)
{
    ClipMarkup markup(icons);
    std::map<std::string, Xml> files;
    for (const ClipSource& source : sources)
        For(source.path, [&] {
            files[source.path] = Xml::Read(source.text);
            markup.AddPalette(files[source.path]);
        });

    ClipFile packed;
    std::map<std::string, int> numbers;       // of the pictures
    std::map<std::string, std::string> homes; // of the clips
    for (const ClipSource& source : sources) {
        const std::string& path = source.path;
        For(path, [&] {
            for (const Xml& clip : files[path].Children("clip"))
                if (!homes.emplace(clip.Attribute("name"), path).second)
                    throw Error("there is another clip " + clip.Attribute("name") + " in " +
                                homes[clip.Attribute("name")]);
            markup.AddClips(files[path], [&](const std::string& name) {
                const std::string file = Files::Join(FolderOf(path), name);
                const auto [number, is_new] = numbers.emplace(file, int(packed.pictures.size()));
                if (is_new)
                    packed.pictures.push_back(Files::Read(file));
                return number->second;
            });
        });
    }
    packed.markup = markup.Plain().ToText();
    Bytes bytes = packed.Pack();

    ClipReader reader(bytes, ClipReader::Classes::NONE);
    for (const std::string& name : reader.Names())
        For(homes[name], [&] { reader.Find(name); });
    return bytes;
}

} // namespace Runtime
