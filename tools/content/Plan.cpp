#include "content/Plan.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <map>

namespace Content
{

namespace Files = Runtime::Files;

namespace
{

constexpr const char* DESCRIPTION = "content.xml";

class Reader
{
public:
    Plan plan;

    /// `path` is the folder's place in the application folder, "" for that folder itself.
    void ReadFolder(const std::string& folder, std::string path)
    {
        plan.read.push_back(folder);
        const std::string description = Files::Join(folder, DESCRIPTION);
        if (Files::Exists(description)) {
            plan.read.push_back(description);
            const Element root = Element::Read(description, Files::ReadText(description));
            if (root.Name() != "folder" && (root.Name() != "archive" || path.empty()))
                root.Fail("a folder is described by <folder> or <archive>, not by <" + root.Name() + ">");
            root.Expect({});
            if (root.Name() == "archive")
                plan.archives.push_back(path += ".zip");
            ReadGroup(root, path);
        }
        for (const Files::Entry& entry : Files::List(folder))
            if (entry.is_folder)
                ReadFolder(Files::Join(folder, entry.name), Inside(path, entry.name));
    }

private:
    void ReadGroup(const Element& group, const std::string& path)
    {
        for (const Element& element : group.Children()) {
            const bool is_archive = element.Name() == "archive";
            const Kind* kind = Kind::Find(element.Name());
            if (!kind && !is_archive && element.Name() != "folder")
                element.Fail("<" + element.Name() + "> is not known; there are archive, folder, " +
                             Kind::Names());
            const std::string file = Inside(path, FileName(element, kind         ? kind->ending
                                                                    : is_archive ? ".zip"
                                                                                 : ""));
            if (!kind) {
                element.Expect({"name"});
                if (is_archive)
                    plan.archives.push_back(file);
                ReadGroup(element, file);
                continue;
            }
            if (!places.emplace(file, element).second)
                element.Fail(file + " is already described in " + places.at(file).Place());
            plan.items.push_back({file, element, kind});
        }
    }

    /// What has no name is called after its icon or the file that it comes from.
    static std::string FileName(const Element& element, const std::string& ending)
    {
        std::string name = element.Text("name");
        for (const char* source : {"icon", "from", "score"})
            if (name.empty() && element.Has(source)) {
                const std::string path = element.Text(source);
                name = path.substr(path.rfind('/') + 1);
                if (!ending.empty())
                    name.resize(std::min(name.find('.'), name.size()));
            }
        if (name.empty() || !Files::IsInside(name))
            element.Fail("<" + element.Name() + "> needs a name within its folder");
        return name.find('.') == std::string::npos ? name + ending : name;
    }

    static std::string Inside(const std::string& path, const std::string& name)
    {
        return path.empty() ? name : path + "/" + name;
    }

    std::map<std::string, Element> places;
};

} // namespace

Plan ReadPlan(const std::string& folder)
{
    Reader reader;
    reader.ReadFolder(folder, "");
    return std::move(reader.plan);
}

} // namespace Content
