#pragma once

#include "promo/Downloads/Download.h"

#include <atomic>

namespace Runtime
{
class Archive;
}

namespace Velm::Quibbo
{

/// Downloads a game's package, saves it and unpacks it in the background. The files are gathered beside their
/// folder, which they replace only when all are there, so a game is on the device whole or not at all.
class ZipLoader : public Download
{
public:
    static constexpr int UNZIP_FILES_STEP = 100; // entries a frame, at most

    ZipLoader();

    /// With `updating`, an installed copy is removed once the package has arrived. The error callback may be
    /// called before this returns.
    void Load(const Runtime::Ref<MoreApps::AppData>& app, bool updating = false);
    void Update(double dt); // the owner calls it every frame; it drives the unpacking
    void Close() override;
    bool CheckSpaceAvailable() const { return FreeSpace() > required_space; }

    uint64_t required_space = 200'000'000; // bytes
    Runtime::Callback<MoreApps::AppData&> CallbackLoaded;
    Runtime::Callback<double>
        CallbackProgress; // in percent: up to 80 while loading, 90 while saving, 100 while unpacking

protected:
    ~ZipLoader() override;

private:
    void Progressed(double share) override;
    void Received(Runtime::Bytes bytes) override;
    std::string SavingStep() const override { return "SaveZip"; }

    void WriteInBackground(std::function<void()> work, std::function<void()> next);
    void SaveZip();
    void UncompressZip();
    void UnzipPart();
    void Complete();
    void Report(double percent);

    bool updating = false;
    std::string bundle_id;
    std::string unpacking; // the folder
    Runtime::Ref<Runtime::Archive> archive;
    int zip_files_count = 0;
    int current_entry = 0;               // the next to unpack
    std::vector<std::string> undrawable; // clip files that were deleted
    bool is_busy = false;                // a background thread uses the archive
    std::atomic<bool> is_closed = false;
    double start_time = 0; // of the unpacking, in milliseconds
};

} // namespace Velm::Quibbo
