#include "promo/Downloads/ZipLoader.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/Storage.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"
#include "runtime/display/ClipTrial.h"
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

constexpr uint64_t LARGEST_DOCUMENT = 64 << 20; // bytes

void TryDeleteLeftovers()
{
    try {
        Storage::DeleteLeftovers();
    } catch (const Error&) { // a cancelled download is still writing its last file
    }
}

/// Throws for a package from which no game could be started.
void CheckForGame(Archive& package)
{
    const int document = package.Find(Storage::GAME_DOCUMENT);
    const Bytes text = document >= 0 ? package.Read(document, LARGEST_DOCUMENT) : Bytes();
    const Xml game =
        Xml::TryRead({reinterpret_cast<const char*>(text.data()), text.size()}).Child("app_data");
    if (!game.Child("template_data"))
        throw Error("the package holds no game with scenes");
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

    bundle_id = app->bundle_id;
    unpacking = Storage::GameBeingUnpacked(bundle_id);
    if (unpacking.empty())
        return FailWith(Error("the game's bundle id cannot name a folder"));
    // They would keep a full disk full, and so every later download from starting.
    InBackground(TryDeleteLeftovers,
                 [this, address] { CheckSpaceAvailable() ? Fetch(address) : FailForSpace(); });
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
    // These throw for a broken package, which must not cost the player the installed copy.
    archive = Archive::Open(std::move(bytes));
    archive->CheckForUnpacking(unpacking, Archive::Outsiders::SKIP);
    CheckForGame(*archive);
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
                Files::Delete(Storage::GamePackage(bundle_id));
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
    const auto save = [this, bytes = &archive->Source()] {
        Files::Delete(unpacking); // a cancelled download may have gone on for a moment
        Files::Write(Storage::GamePackage(bundle_id), *bytes);
        Files::MakeFolder(unpacking);
    };
    WriteInBackground(save, [this] { UncompressZip(); });
}

void ZipLoader::UncompressZip()
{
    state = STAT_EXTRACTING;
    start_time = Clock::Milliseconds();
    zip_files_count = int(archive->Entries().size());
    Report(SAVED_PERCENT);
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
        if (end < zip_files_count || is_closed)
            return;
        undrawable = ClipTrial::DeleteUndrawable(unpacking);
        if (!is_closed)
            Storage::InstallGame(bundle_id);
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
    for (const std::string& clip : undrawable)
        ErrorLog::Trace("ZipLoader. " + clip + " can't be drawn and is left out");
    const double tenths = std::round((Clock::Milliseconds() - start_time) / 100);
    ErrorLog::Trace("ZipLoader. Completed in " + Numbers::ToText(tenths / 10) + " sec");
    state = STAT_COMPLETED;
    CallbackLoaded(*app_data);
}

} // namespace Velm::Quibbo
