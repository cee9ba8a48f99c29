/*
 * Brings the application folder in line with the plan while remaking as little as possible. Build
 * compares the fingerprints in the saved record with fresh ones, lets forked workers make what is
 * outdated, packs the archives, removes leftovers and saves the new record. The member `record`
 * grows along the way: Outdated adds what is still good, MakeAll what the workers made and
 * PackArchive the archives. RemoveOld takes whatever is absent from it for a leftover, so it must
 * come after all of these. Workers share only a counter with their parent and hand back their
 * results in files.
 */
#include "content/Builder.h"

#include "runtime/base/Text.h"
#include "runtime/data/Digest.h"
#include "runtime/display/DisplayObject.h"
#include "runtime/files/Archive.h"

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <iostream>
#include <new>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace Content
{

namespace Files = Runtime::Files;
namespace Text = Runtime::Text;

namespace
{

/// Returns a text that changes whenever the file does or, for a folder, its list of files.
std::string Stamp(const std::string& path)
{
    std::error_code gone;
    const auto time = std::filesystem::last_write_time(path, gone).time_since_epoch().count();
    // A missing file has a stamp too, so its disappearance or return changes the state instead of
    // stopping the build.
    return gone ? "gone" : std::to_string(time);
}

// Fingerprints an item from its markup, the code in the folder named after its element and the
// files it was made from. Changing a maker's source thus remakes its items. Outdated passes the
// inputs of the last build and Make those of the current one; both must come through here for the
// results to be comparable.
std::string StateOf(const Item& item, const std::set<std::string>& inputs)
{
    std::string state = item.element.Markup();
    const std::string maker = "tools/content/" + item.element.Name();
    for (const Files::Entry& source : Files::List(maker))
        state += Stamp(Files::Join(maker, source.name));
    for (const std::string& input : inputs)
        state += input + Stamp(input);
    return Runtime::Md5(state);
}

} // namespace

Builder::Builder(const std::string& application, const std::string& work, const std::string& source)
    : application(application)
    , work(work)
    , plan(ReadPlan(source))
{
}

bool Builder::Build()
{
    const std::string file = Files::Join(work, "record");
    const Record before = ReadRecord(file);
    const std::vector<const Item*> items = Outdated(before);
    // Needs Outdated to have run, which has put the items that are still good into `record`.
    WriteRecord(file, Unfinished(before)); // if the build is interrupted, these items are rebuilt
    const bool made = MakeAll(items);
    // Go backwards, so that nested archives are packed before those that contain them.
    for (size_t i = plan.archives.size(); made && i-- > 0;)
        PackArchive(plan.archives[i], before);
    // After a failure the record lacks the items that could not be made, and their previous files
    // would be deleted as leftovers.
    if (made)
        RemoveOld(before);
    // Even after a failure this saves what the workers did finish, so that the next run need not
    // make it again.
    WriteRecord(file, made ? record : Unfinished(before));
    return made;
}

/// Returns the current record, with all other files of the previous build marked as outdated.
Builder::Record Builder::Unfinished(const Record& before) const
{
    Record unfinished = record;
    // insert leaves entries that are already there alone. "old" can't equal an MD5 sum, so the
    // item is made again, and keeping its path lets a later build remove the file if the plan has
    // dropped it.
    for (const auto& entry : before)
        unfinished.insert({entry.first, {"old", {}}});
    return unfinished;
}

std::set<std::string> Builder::Inputs() const
{
    std::set<std::string> inputs(plan.read.begin(), plan.read.end());
    for (const auto& entry : record)
        inputs.insert(entry.second.inputs.begin(), entry.second.inputs.end());
    return inputs;
}

/// One line for each file: its path, its state and its inputs, with tabs between them.
Builder::Record Builder::ReadRecord(const std::string& file)
{
    Record record;
    if (!Files::Exists(file))
        return record;
    for (const std::string& line : Text::Split(Files::ReadText(file), "\n")) {
        const std::vector<std::string> words = Text::Split(line, "\t");
        // Passes over lines without a state, such as an empty one. A file without inputs has just
        // two words.
        if (words.size() >= 2)
            record[words[0]] = {words[1], {words.begin() + 2, words.end()}};
    }
    return record;
}

void Builder::WriteRecord(const std::string& file, const Record& record)
{
    std::string text;
    for (const auto& [path, entry] : record) {
        text += path + "\t" + entry.state;
        for (const std::string& input : entry.inputs)
            text += "\t" + input;
        text += "\n";
    }
    Files::WriteText(file, text);
}

// Files that go straight into the application have their place there; parts of archives wait in
// the work folder. "a.zip/b.png" becomes "a.zip.parts/b.png", because a nested "a.zip" may itself
// be a file in the work folder and can't share its name with a folder.
std::string Builder::Target(const std::string& path) const
{
    return ArchiveOf(path).empty() ? Files::Join(application, path)
                                   : Files::Join(work, Text::Replace(path, ".zip/", ".zip.parts/"));
}

/// The innermost archive that holds a file, or "".
std::string Builder::ArchiveOf(const std::string& path) const
{
    std::string innermost;
    // The longest match is the innermost archive. The added slash keeps "a.zip" from claiming
    // "a.zipped/b", and an archive from holding itself.
    for (const std::string& archive : plan.archives)
        if (path.starts_with(archive + "/") && archive.size() > innermost.size())
            innermost = archive;
    return innermost;
}

// Returns the items to make and copies the entries of all others to `record`. An item is kept only
// if it was recorded, its file still exists and its fingerprint is the same. The pointers lead
// into plan.items, which must not change while they are used.
std::vector<const Item*> Builder::Outdated(const Record& before)
{
    std::vector<const Item*> items;
    for (const Item& item : plan.items) {
        const auto known = before.find(item.path);
        if (known != before.end() && Files::Exists(Target(item.path)) &&
            StateOf(item, known->second.inputs) == known->second.state)
            record.insert(*known);
        else
            items.push_back(&item);
    }
    return items;
}

/// Splits the work among one process per processor. Threads won't do, since runtime objects belong to one
/// thread.
bool Builder::MakeAll(const std::vector<const Item*>& items)
{
    if (items.empty())
        return true;
    // After fork, ordinary memory is a separate copy in each process. The counter must lie in a
    // shared mapping, or every worker would make all the items.
    void* shared =
        mmap(nullptr, sizeof(std::atomic<size_t>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED)
        throw Runtime::Error("no memory to share among processes");
    auto& next = *new (shared) std::atomic<size_t>(0);

    // hardware_concurrency may return 0 when the number is unknown. Three items on eight
    // processors get three workers.
    const size_t count = std::min<size_t>(std::max(std::thread::hardware_concurrency(), 1u), items.size());
    const auto file = [this](size_t worker) { return Files::Join(work, "record." + std::to_string(worker)); };
    bool all = true;
    for (size_t i = 0; i < count; i++) {
        const pid_t worker = fork();
        // _exit leaves without running the exit handlers and static destructors that the child has
        // inherited from its parent.
        if (worker == 0)
            _exit(Work(items, next, file(i)) ? 0 : 1);
        // A failed fork makes the build fail, but the workers that did start go on and their
        // results are kept.
        all = all && worker > 0;
    }
    // wait returns -1 once no child is left. The status is 0 only for a worker that ended normally
    // with code 0.
    for (int status = 0; wait(&status) > 0;) {
        if (WIFSIGNALED(status))
            std::cerr << "error: a worker was stopped by signal " << WTERMSIG(status) << "\n";
        all = all && status == 0;
    }
    for (size_t i = 0; i < count; i++) {
        // Each index is handed out once, so the workers' records have no paths in common.
        record.merge(ReadRecord(file(i)));
        Files::Delete(file(i));
    }
    munmap(shared, sizeof(std::atomic<size_t>));
    return all;
}

// Runs in a worker process. Taking the next index in one atomic step gives every item to a single
// worker, and quick workers simply take more. A failed item is left out of the record and the rest
// are still made.
bool Builder::Work(const std::vector<const Item*>& items, std::atomic<size_t>& next,
                   const std::string& file) const
{
    Record done;
    bool all = true;
    for (size_t i = next++; i < items.size(); i = next++) {
        try {
            done[items[i]->path] = Make(*items[i]);
            // Or the next picture would reuse what this one drew at another scale, and which process draws
            // which pictures differs from build to build.
            Runtime::DisplayObject::FreeReleased();
        } catch (const std::exception& error) {
            std::cerr << std::string(error.what()) + "\n"; // one write, so that processes' output doesn't mix
            all = false;
        }
    }
    WriteRecord(file, done);
    return all;
}

Builder::Entry Builder::Make(const Item& item) const
{
    Workshop workshop;
    try {
        Files::Write(Target(item.path), item.kind->make(item.element, workshop));
    } catch (const DescriptionError&) {
        // This error already names its file and line.
        throw;
    } catch (const std::exception& error) {
        // Report it with the element's file and line, which are more precise.
        item.element.Fail(Text::Replace(error.what(), item.element.File() + ": picture: ", ""));
    }
    // The state is taken after making, when the workshop can tell which inputs were used.
    return {StateOf(item, workshop.Inputs()), workshop.Inputs()};
}

void Builder::PackArchive(const std::string& archive, const Record& before)
{
    std::vector<std::string> paths;
    std::string state;
    // Nested archives are found here as well, since Build has already packed them and put them in
    // `record`.
    for (const auto& [path, entry] : record)
        if (ArchiveOf(path) == archive) {
            paths.push_back(path);
            state += path + entry.state;
        }
    state = Runtime::Md5(state);
    // Recorded even if nothing needs packing, or RemoveOld would take the archive for a leftover.
    record[archive] = {state, {}};
    const auto known = before.find(archive);
    if (known != before.end() && known->second.state == state && Files::Exists(Target(archive)))
        return;
    std::vector<std::pair<std::string, Bytes>> files;
    files.reserve(paths.size());
    // Names within the archive are relative to it: "a.zip/b/c.png" is stored as "b/c.png".
    for (const std::string& path : paths)
        files.emplace_back(path.substr(archive.size() + 1), Files::Read(Target(path)));
    Files::Write(Target(archive), Runtime::MakeArchive(files));
}

void Builder::RemoveOld(const Record& before) const
{
    for (const auto& entry : before) {
        if (record.count(entry.first))
            continue;
        std::string path = Target(entry.first);
        // Deletes the leftover, then climbs through its parents and deletes each folder that this
        // has emptied. The climb ends at the first one that still holds something.
        while (path.size() > application.size() && Files::Exists(path) &&
               (!Files::IsFolder(path) || Files::List(path).empty())) {
            Files::Delete(path);
            path.resize(path.rfind('/'));
        }
    }
}

} // namespace Content
