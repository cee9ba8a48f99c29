/*
 * Flattens the tree of source folders and their descriptions into a list of files to make.
 * ReadFolder descends through the folders, and ReadGroup through the elements within a
 * description; both hand down the path reached so far. Elements of a known kind end up in Add,
 * while archives and folders only extend the path. An archive is listed before its contents are
 * read, which gives the outer-to-inner order that Builder needs for packing.
 */
#include "content/Plan.h"

#include "content/branch/Branch.h"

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
        // The folder itself counts as read, so that adding or removing a file in it calls for
        // another run.
        plan.read.push_back(folder);
        const std::string description = Files::Join(folder, DESCRIPTION);
        if (Files::Exists(description)) {
            plan.read.push_back(description);
            const Element root = Element::Read(description, Files::ReadText(description));
            // May append ".zip" to `path`, which is why the subfolders are read afterwards. If
            // "sounds" is described by <archive>, its subfolder "low" goes to "sounds.zip/low".
            ReadRoot(root, path);
        }
        for (const Files::Entry& entry : Files::List(folder))
            if (entry.is_folder)
                ReadFolder(Files::Join(folder, entry.name), Inside(path, entry.name));
    }

private:
    void ReadRoot(const Element& root, std::string& path)
    {
        if (root.Name() == "branch")
            return ReadBranch(root, path);
        // The topmost folder can't be an archive, since its path is empty and would give no name.
        if (root.Name() != "folder" && (root.Name() != "archive" || path.empty()))
            root.Fail("a folder is described by <folder>, <archive> or <branch>, not by <" + root.Name() +
                      ">");
        root.Expect({});
        if (root.Name() == "archive")
            plan.archives.push_back(path += ".zip");
        ReadGroup(root.Children(), path);
    }

    void ReadGroup(const std::vector<Element>& elements, const std::string& path)
    {
        for (const Element& element : elements) {
            if (element.Name() == "branch") {
                ReadBranch(element, path);
            } else if (Kind::Find(element.Name())) {
                Add(element, Inside(path, FileName(element)));
            } else {
                // Only archive and folder get past FileName here; it fails for any other element
                // that is not a kind.
                const std::string group = Inside(path, FileName(element));
                element.Expect({"name"});
                if (element.Name() == "archive")
                    plan.archives.push_back(group);
                ReadGroup(element.Children(), group);
            }
        }
    }

    void ReadBranch(const Element& branch, const std::string& path)
    {
        const BranchParts parts(branch);
        // A branch without an id has id 0, so two of them clash as well.
        const auto [first, is_new] = branches.emplace(int(branch.Number("id", 0)), branch);
        if (!is_new) // they would share what a child has saved in them
            branch.Fail("the branch in " + first->second.Place() + " has the same id");
        plan.read.insert(plan.read.end(), parts.shared.begin(), parts.shared.end());
        Add(branch, Inside(path, BRANCH_DOCUMENT));
        ReadGroup(parts.files, Inside(path, BRANCH_FILES));
    }

    void Add(const Element& element, const std::string& file)
    {
        // Two descriptions can lead to the same place, for example a <folder> element and a real
        // subfolder of that name. Neither may silently overwrite the other's file.
        if (!places.emplace(file, element).second)
            element.Fail(file + " is already described in " + places.at(file).Place());
        plan.items.push_back({file, element, Kind::Find(element.Name())});
    }

    static std::string Inside(const std::string& path, const std::string& name)
    {
        return path.empty() ? name : path + "/" + name;
    }

    std::map<std::string, Element> places;
    std::map<int, Element> branches; // by id
};

} // namespace

std::string FileName(const Element& element)
{
    const Kind* kind = Kind::Find(element.Name());
    if (!kind && element.Name() != "archive" && element.Name() != "folder")
        element.Fail("<" + element.Name() + "> is not known; there are archive, folder, " + Kind::Names());
    const std::string ending = kind ? kind->ending : element.Name() == "archive" ? ".zip" : "";

    std::string name = element.Text("name");
    // Without a name, the first of these attributes that yields one decides. For a kind with the
    // ending ".png", icon="signs/arrow.svg" is cut to "arrow" and becomes "arrow.png" below. A
    // kind without an ending keeps the source's full file name.
    for (const char* source : {"icon", "clip", "from", "score"})
        if (name.empty() && element.Has(source)) {
            const std::string path = element.Text(source);
            name = path.substr(path.rfind('/') + 1);
            if (!ending.empty())
                name.resize(std::min(name.find('.'), name.size()));
        }
    if (name.empty() || !Files::IsInside(name))
        element.Fail("<" + element.Name() + "> needs a name within its folder");
    // A name that contains a dot is taken to have its ending already.
    return name.find('.') == std::string::npos ? name + ending : name;
}

Plan ReadPlan(const std::string& folder)
{
    Reader reader;
    reader.ReadFolder(folder, "");
    return std::move(reader.plan);
}

} // namespace Content
