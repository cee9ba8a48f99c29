#include "content/branch/References.h"

#include "content/Plan.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <utility>

namespace Content
{

namespace Text = Runtime::Text;

namespace
{

constexpr const char* ENDINGS[] = {".png", ".jpg", ".jpeg", ".gif", ".mp3", ".swf", ".zip"};

constexpr int IDS_OF_BRANCH = 1000; // the ids of scenes and files start at the branch's id times this

} // namespace

bool IsFileName(const std::string& text)
{
    const std::string name = Text::Lower(text);
    return std::ranges::any_of(ENDINGS, [&](const char* ending) { return name.ends_with(ending); });
}

References::References(int branch_id, const BranchParts& parts)
{
    for (const Element& element : parts.files) {
        File file;
        file.id = branch_id * IDS_OF_BRANCH + int(files.size());
        file.density = element.Number("scale", 1);
        const std::string name = FileName(element);
        if (element.Name() == "clips" && !name.ends_with(".swf"))
            element.Fail("the hub loads a branch's clip only if its name ends in .swf; leave the ending out");
        if (!IsFileName(name))
            element.Fail(
                "the hub can't show or play " + name +
                " in a branch; it takes PNG, JPEG and GIF pictures, MP3 sounds, clips and skeletons");
        files.emplace(name, file);
    }
    for (const Element& scene : parts.scenes) {
        const int number = branch_id * IDS_OF_BRANCH + int(scenes.size());
        if (!scenes.emplace(scene.Text("name"), number).second)
            scene.Fail("there is a scene " + scene.Text("name") + " already");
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

std::string References::Resolve(const Element& place, const std::string& text)
{
    if (text.starts_with("\\"))
        return text.substr(1);
    const size_t comma = text.find(',');
    if (comma == std::string::npos)
        return ResolveOne(place, text);
    return ResolveOne(place, text.substr(0, comma)) + "," + Resolve(place, text.substr(comma + 1));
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
