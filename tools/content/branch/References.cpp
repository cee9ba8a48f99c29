#include "content/branch/References.h"

#include "content/Plan.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <utility>
#include <zlib.h>

namespace Content
{

namespace Text = Runtime::Text;

namespace
{

constexpr const char* ENDINGS[] = {".png", ".jpg", ".jpeg", ".gif", ".mp3", ".swf", ".zip"};

constexpr int HIGHEST_NUMBER = 999'999; // the hub puts the branch's id before it and keeps both in one int

} // namespace

bool IsFileName(const std::string& text)
{
    const std::string name = Text::Lower(text);
    return std::ranges::any_of(ENDINGS, [&](const char* ending) { return name.ends_with(ending); });
}

References::References(int branch_id, const BranchParts& parts)
    : branch_id(branch_id)
{
    for (const Element& element : parts.files) {
        const std::string name = FileName(element);
        File file;
        file.id = NumberOf(element, name);
        file.density = element.Number("scale", 1);
        if (element.Name() == "clips" && !name.ends_with(".swf"))
            element.Fail("the hub loads a branch's clip only if its name ends in .swf; leave the ending out");
        if (!IsFileName(name))
            element.Fail(
                "the hub can't show or play " + name +
                " in a branch; it takes PNG, JPEG and GIF pictures, MP3 sounds, clips and skeletons");
        files.emplace(name, file);
    }
    for (const Element& scene : parts.scenes) {
        const std::string name = scene.Text("name");
        if (!scenes.emplace(name, NumberOf(scene, name)).second)
            scene.Fail("there is a scene " + name + " already");
    }
    for (const Element& smart : parts.smart) {
        smart.Expect({"file", "of"});
        FileOf(smart, smart.Text("file"));
        if (smart.Has("of"))
            FileOf(smart, smart.Text("of"));
        File& file = files.at(smart.Text("file"));
        file.is_smart = true;
        file.smart_parent = smart.Text("of");
    }
}

/// The number depends on nothing but the name and the branch: the hub saves under it what children have won
/// and made, and that must still be found when an update has added, removed or moved other scenes and files.
/// It differs between branches, since a playable ad brings scenes and files of another one into the open
/// branch.
int References::NumberOf(const Element& place, const std::string& name)
{
    const auto* bytes = reinterpret_cast<const unsigned char*>(name.data());
    const int number = int(crc32_z(uLong(branch_id), bytes, name.size()) % HIGHEST_NUMBER) + 1;
    const std::string& first = numbered.emplace(number, name).first->second;
    if (first != name)
        place.Fail(name + " and " + first + " happen to get the same number; rename the newer one");
    return number;
}

std::string References::Resolve(const Element& place, const std::string& text)
{
    if (text.starts_with("\\"))
        return text.substr(1);
    const size_t end = text.find_first_of(",;");
    if (end == std::string::npos)
        return ResolveOne(place, text);
    return ResolveOne(place, text.substr(0, end)) + text[end] + Resolve(place, text.substr(end + 1));
}

std::string References::ResolveOne(const Element& place, const std::string& text)
{
    if (text.starts_with("{") && text.ends_with("}")) {
        const std::string name = text.substr(1, text.size() - 2);
        if (name.starts_with("#"))
            return SceneId(place, name);
        if (IsFileName(name))
            return FileId(place, name);
    }
    if (text.starts_with("#"))
        return "[scene_id:" + SceneId(place, text) + "]";
    return IsFileName(text) ? "res" + FileId(place, text) : text;
}

std::string References::SceneId(const Element& place, const std::string& name) const
{
    const std::string bare = name.substr(name.starts_with("#") ? 1 : 0);
    const auto scene = scenes.find(bare);
    if (scene == scenes.end())
        place.Fail("the branch has no scene " + bare);
    return std::to_string(scene->second);
}

std::string References::FileId(const Element& place, const std::string& name)
{
    const File& file = FileOf(place, name);
    if (used.insert(name).second && !file.smart_parent.empty())
        FileId(place, file.smart_parent);
    return std::to_string(file.id);
}

double References::DensityOf(const Element& place, const std::string& name) const
{
    return FileOf(place, name).density;
}

void References::WriteUsedFiles(Runtime::Xml resources)
{
    for (const std::string& name : std::exchange(used, shared)) {
        const File& file = files.at(name);
        Runtime::Xml resource = resources.Add("resource", name);
        resource.SetAttribute("id", std::to_string(file.id));
        if (file.is_smart)
            resource.SetAttribute("smart_object", file.smart_parent.empty()
                                                      ? "1"
                                                      : std::to_string(files.at(file.smart_parent).id));
    }
}

const References::File& References::FileOf(const Element& place, const std::string& name) const
{
    const auto file = files.find(name);
    if (file == files.end())
        place.Fail("the branch has no file " + name);
    return file->second;
}

} // namespace Content
