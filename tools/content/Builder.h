#pragma once

#include "content/Plan.h"

#include <atomic>
#include <map>

namespace Content
{

/// Makes the application folder from content/. Only what has changed since the last time is made: a record
/// tells for each file what it was made from.
class Builder
{
public:
    /// `application` becomes the application folder. Records and what goes into archives lie in `work`.
    /// `source` is the folder with the descriptions.
    Builder(const std::string& application, const std::string& work, const std::string& source = "content");

    /// False when a file could not be made; what was wrong has been printed.
    bool Build();
    /// The files and folders whose change asks for another run.
    std::set<std::string> Inputs() const;

private:
    struct Entry
    {
        std::string state; // of everything that it was made from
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
