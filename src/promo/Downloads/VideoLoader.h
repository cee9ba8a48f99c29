#pragma once

#include "promo/Downloads/Download.h"

namespace Velm::Quibbo
{

/// Downloads the first video of an entry into storage. Its owner polls `percents_completed`.
class VideoLoader : public Download
{
public:
    VideoLoader();

    /// Returns where an entry's video is kept, or "" when it has no video of a known format.
    static std::string FileOf(const MoreApps::AppData& app);

    void
    Load(const Runtime::Ref<MoreApps::AppData>& app); // the error callback may be called before this returns

    Runtime::Callback<> CallbackLoaded;

private:
    void Progressed(double share) override { percents_completed = 100 * share; }
    void Received(Runtime::Bytes bytes) override;
    std::string SavingStep() const override { return "SaveVideo"; }
    void Saved();

    std::string file;
};

} // namespace Velm::Quibbo
