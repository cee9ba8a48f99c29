#pragma once

#include "content/branch/Branch.h"

#include "runtime/data/Xml.h"

#include <map>
#include <set>

namespace Content
{

/// Numbers the scenes and files of a branch, and converts their names to the references used in the document.
/// An unknown name is reported as an error at `place`.
class References
{
public:
    References(int branch_id, const BranchParts& parts);

    /// "#meadow" refers to a scene and "cow.png" to a file; in braces they give just the number. Commas
    /// separate several names. A text that begins with a backslash is taken literally, without the backslash.
    std::string Resolve(const Element& place, const std::string& text);
    std::string SceneId(const Element& place, const std::string& name) const;
    std::string FileId(const Element& place, const std::string& name); // also marks the file as used
    double DensityOf(const Element& place, const std::string& name) const;

    /// Makes the files that have been used so far a part of every scene.
    void ShareUsedFiles() { shared = used; }
    /// Lists the files that have been used since the last call.
    void WriteUsedFiles(Runtime::Xml resources);

private:
    struct File
    {
        int id = 0;
        double density = 1;
        bool is_smart = false;
        std::string smart_parent; // the name of the smart object that it is a version of, or ""
    };

    int NumberOf(const Element& place, const std::string& name);
    std::string ResolveOne(const Element& place, const std::string& text);
    const File& FileOf(const Element& place, const std::string& name) const;

    int branch_id;
    std::map<std::string, File> files;
    std::map<std::string, int> scenes;
    std::map<int, std::string> numbered; // the names of both, by their numbers
    std::set<std::string> used;
    std::set<std::string> shared;
};

/// Returns true for a name with an ending that the hub loads in a branch.
bool IsFileName(const std::string& text);

} // namespace Content
