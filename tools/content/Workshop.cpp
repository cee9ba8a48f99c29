/*
 * Supplies the functions that make content with the paths and texts of their source files, noting
 * those paths as inputs, and looks up icons and kinds by name. The two lookup tables live inside
 * functions and are built on first use. Kinds enter themselves through their constructors.
 */
#include "content/Workshop.h"

#include "runtime/data/Json.h"

#include <algorithm>
#include <map>

namespace Content
{

namespace Files = Runtime::Files;

namespace
{

constexpr const char* ICONS = "node_modules/@iconify-json/fluent-emoji-flat/icons.json";

const std::map<std::string, std::string>& IconMarkup()
{
    static const auto markup = [] {
        std::map<std::string, std::string> markup;
        const Runtime::Value set = Runtime::Json::Read(Files::ReadText(ICONS));
        for (const auto& [name, icon] : set["icons"].Entries())
            markup[name] = icon["body"].Text();
        return markup;
    }();
    return markup;
}

std::string Beside(const std::string& file, const std::string& name)
{
    return Files::Join(file.substr(0, file.rfind('/')), name);
}

std::map<std::string, const Kind*>& Kinds()
{
    // Local to the function, because kinds register from constructors of constants in other source
    // files, whose order of initialisation is not fixed; a global map might not exist yet.
    static std::map<std::string, const Kind*> kinds;
    return kinds;
}

} // namespace

std::string Workshop::Find(const Element& element, const std::string& name)
{
    std::string path = name[0] == '/' ? name.substr(1) : Beside(element.File(), name);
    if (!Files::Exists(path))
        element.Fail("there is no file " + path);
    Uses(path);
    return path;
}

Runtime::ClipSource Workshop::Clips(const std::string& path)
{
    Uses(path);
    Runtime::ClipSource clips = {path, Files::ReadText(path)};
    UsesPictures(clips);
    return clips;
}

void Workshop::UsesPictures(const Runtime::ClipSource& clips)
{
    static const std::string NAMED = " picture=";
    for (size_t at = clips.text.find(NAMED); at != std::string::npos; at = clips.text.find(NAMED, at)) {
        // Moves over the 9 characters of the search text and the opening mark, so that `at` is the
        // first letter of the name and `at - 1` the mark. The leading space keeps longer attribute
        // names that end in "picture" from matching.
        at += NAMED.size() + 1;
        const size_t end = clips.text.find(clips.text[at - 1], at); // the same quotation mark
        Uses(Beside(clips.path, clips.text.substr(at, end - at)));
    }
}

std::string Icon(const std::string& name)
{
    const auto found = IconMarkup().find(name);
    if (found != IconMarkup().end())
        return found->second;
    std::string like;
    for (const std::string& other : IconsLike({name}))
        like += (like.empty() ? "; there is " : ", ") + other;
    throw Runtime::Error("there is no icon " + name + like);
}

// An empty list of words matches every icon. The names come out sorted, as the map holds them.
std::vector<std::string> IconsLike(const std::vector<std::string>& words)
{
    std::vector<std::string> names;
    for (const auto& icon : IconMarkup())
        if (std::all_of(words.begin(), words.end(),
                        [&](auto& word) { return icon.first.find(word) != std::string::npos; }))
            names.push_back(icon.first);
    return names;
}

Kind::Kind(const std::string& element, const std::string& ending, Make make)
    : ending(ending)
    , make(make)
{
    // The map keeps this address, so a kind must live as long as lookups go on. A second kind for
    // the same element would replace the first.
    Kinds()[element] = this;
}

const Kind* Kind::Find(const std::string& element)
{
    const auto found = Kinds().find(element);
    return found == Kinds().end() ? nullptr : found->second;
}

std::string Kind::Names()
{
    std::string names;
    for (const auto& kind : Kinds())
        names += (names.empty() ? "" : ", ") + kind.first;
    return names;
}

} // namespace Content
