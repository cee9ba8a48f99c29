#include "promo/Downloads/VideoLoader.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/MoreApps/Storage.h"

#include "runtime/video/VideoCodec.h"

namespace Velm::Quibbo
{

using namespace Runtime;

VideoLoader::VideoLoader()
    : Download("VideoLoader")
{
}

std::string VideoLoader::FileOf(const MoreApps::AppData& app)
{
    return app.videos.empty() ? "" : MoreApps::Storage::VideoFile(app.data_id, app.videos[0]->video_format);
}

void VideoLoader::Load(const Ref<MoreApps::AppData>& app)
{
    state = STAT_LOADING;
    app_data = app;
    file = FileOf(*app);
    if (file.empty())
        return FailWith(Error("the entry has no video of a known format"));
    Fetch(WithRandom(app->videos[0]->GetURL()));
}

/// The file is written within the call. Were the player closed in between, the video would be on the device
/// without being on the list of downloads.
void VideoLoader::Received(Bytes bytes)
{
    if (!VideoCodec::ContainerOf(bytes.data(), bytes.size()))
        throw Error("the answer is no video"); // it would be kept, and never play
    state = STAT_SAVING;
    if (FreeSpace() < 2 * bytes.size())
        return FailForSpace();
    Files::Write(file, bytes);
    Saved();
}

void VideoLoader::Saved()
{
    ErrorLog::Trace("VideoLoader. SaveVideo. Video Saved " + Files::ToAddress(file) + " exist: true");
    app_data->downloaded = true;
    state = STAT_COMPLETED;
    CallbackLoaded();
}

} // namespace Velm::Quibbo
