#pragma once

#include "content/Plan.h"

#include <atomic>
#include <map>

namespace Content
{

/// Builds the application folder from content/. It only rebuilds what has changed, using a record of each
/// file's inputs.
class Builder
{
public:
    /// `application` is the output folder. `work` holds the records and the files that go into archives.
    /// `source` is the folder with the descriptions.
    Builder(const std::string& application, const std::string& work, const std::string& source = "content");

    /// Returns false if a file could not be built. The errors have then been printed.
    bool Build();
    /// Returns the files and folders whose change requires another run.
    std::set<std::string> Inputs() const;

private:
    struct Entry
    {
        std::string state; // a fingerprint of all its inputs
        std::set<std::string> inputs;
    };
    using Record = std::map<std::string, Entry>; // by path in the application folder

    static Record ReadRecord(const std::string& file);
    static void WriteRecord(const std::string& file, const Record& record);

    Record Unfinished(const Record& before) const;

    std::string Target(const std::string& path) const;
    std::string ArchiveOf(const std::string& path) const;
    std::vector<const Item*> Outdated(const Record& before);
    bool MakeAll(const std::vector<const Item*>& items);
    bool Work(const std::vector<const Item*>& items, std::atomic<size_t>& next,
              const std::string& file) const;
    Entry Make(const Item& item) const;
    void PackArchive(const std::string& archive, const Record& before);
    void RemoveOld(const Record& before) const;

    const std::string application;
    const std::string work;
    Plan plan;
    Record record;
};

} // namespace Content
