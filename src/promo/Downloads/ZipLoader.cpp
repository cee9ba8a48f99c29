#include "promo/Downloads/ZipLoader.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/Storage.h"

#include "runtime/base/Numbers.h"
#include "runtime/files/Archive.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm::Quibbo
{

using namespace Runtime;

namespace Storage = MoreApps::Storage;

namespace
{

constexpr double LOADED_PERCENT = 80;
constexpr double SAVED_PERCENT = 90;

void Replace(const std::string& folder, const std::string& by)
{
    Files::Delete(folder);
    Files::Move(by, folder);
}

} // namespace

ZipLoader::ZipLoader()
    : Download("ZipLoader")
{
}

ZipLoader::~ZipLoader() = default;

void ZipLoader::Load(const Ref<MoreApps::AppData>& app, bool is_update)
{
    state = STAT_LOADING;
    updating = is_update;
    app_data = app;
    const std::string address =
        WithRandom(app->zip_url_absolute ? app->zip_url : MoreApps::AppsData::list.path_files + app->zip_url);
    ErrorLog::Trace("ZipLoader.Load URL: " + address);

    const std::string folder = Storage::GameFolder(app->bundle_id);
    if (folder.empty())
        return FailWith(Error("the game's bundle id cannot name a folder"));
    zip_file = Files::Join(folder, "content.zip");
    resources = Storage::GameResources(app->bundle_id);
    unpacking = resources + ".unpacking";
    CheckSpaceAvailable() ? Fetch(address) : FailForSpace();
}

void ZipLoader::Close()
{
    is_closed = true;
    Download::Close();
}

void ZipLoader::Progressed(double share)
{
    Report(LOADED_PERCENT * share);
}

void ZipLoader::Report(double percent)
{
    percents_completed = percent;
    CallbackProgress(percent);
}

void ZipLoader::Received(Bytes bytes)
{
    // Opening throws for a package that was cut short, which must not cost the player the installed copy.
    archive = Archive::Open(std::move(bytes));
    archive->CheckForUnpacking(unpacking, Archive::Outsiders::SKIP);
    if (updating)
        app_data->DeleteResources();
    SaveZip();
}

/// When the work fails, what was written goes too. The list offers no way to delete a game that never
/// arrived, so it would keep a full disk full, and every later download would be refused.
void ZipLoader::WriteInBackground(std::function<void()> work, std::function<void()> next)
{
    const auto work_or_tidy = [this, work = std::move(work)] {
        try {
            work();
        } catch (...) {
            if (!is_closed) { // otherwise the files may belong to the next download by now
                Files::Delete(unpacking);
                Files::Delete(zip_file);
            }
            throw;
        }
    };
    InBackground(work_or_tidy, std::move(next));
}

void ZipLoader::SaveZip()
{
    ErrorLog::Trace("ZipLoader. SaveZip()");
    state = STAT_SAVING;
    if (FreeSpace() < required_space)
        return FailForSpace();
    Report(LOADED_PERCENT);
    const auto save = [this, bytes = &archive->Source(), is_empty = archive->Entries().empty()] {
        Files::Delete(unpacking); // left by a download that was cancelled
        Files::Write(zip_file, *bytes);
        Files::MakeFolder(unpacking);
        if (is_empty)
            Replace(resources, unpacking);
    };
    WriteInBackground(save, [this] { UncompressZip(); });
}

void ZipLoader::UncompressZip()
{
    state = STAT_EXTRACTING;
    start_time = Clock::Milliseconds();
    zip_files_count = int(archive->Entries().size());
    Report(SAVED_PERCENT);
    if (zip_files_count == 0)
        Complete();
}

void ZipLoader::Update(double /*dt*/)
{
    if (state == STAT_EXTRACTING && !is_busy)
        UnzipPart();
}

void ZipLoader::UnzipPart()
{
    const int first = current_entry, end = std::min(first + UNZIP_FILES_STEP, zip_files_count);
    const auto unpack = [this, first, end, source = archive.Get()] {
        for (int entry = first; entry < end && !is_closed; entry++)
            source->UnpackEntry(entry, unpacking);
        if (end == zip_files_count && !is_closed)
            Replace(resources, unpacking);
    };
    is_busy = true;
    WriteInBackground(unpack, [this, end] {
        is_busy = false;
        current_entry = end;
        Report(SAVED_PERCENT + (100 - SAVED_PERCENT) * current_entry / zip_files_count);
        if (current_entry == zip_files_count)
            Complete();
    });
}

void ZipLoader::Complete()
{
    archive = nullptr;
    const double tenths = std::round((Clock::Milliseconds() - start_time) / 100);
    ErrorLog::Trace("ZipLoader. Completed in " + Numbers::ToText(tenths / 10) + " sec");
    state = STAT_COMPLETED;
    CallbackLoaded(*app_data);
}

} // namespace Velm::Quibbo
