/*
 * Runs a pop-up that plays one randomly picked video from a shared list. `Show` only raises a
 * flag; the next `Update` in the disabled state takes it and picks a video. Later updates drive
 * the holder until its video ends, or until a touch that the holder does not take closes the
 * pop-up. State, list and request are static, so they can be reached without an instance, and the
 * constructor resets all three.
 */
#include "promo/PromoVideoPlayer.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/VideoHolder.h"

#include "runtime/base/Random.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{
const ClipClass<PromoVideoPlayer> REGISTERED("Velm.Quibbo.PromoVideoPlayer");
}

std::vector<Ref<MoreApps::VideoData>> PromoVideoPlayer::videos;

PromoVideoPlayer::PromoVideoPlayer(const Symbol& art)
    : Clip(art)
    , screenshot(RequiredChild<VideoHolder>("screenshot"))
    , gui_loading(RequiredChild("gui_loading"))
{
    Stop();
    SetVisible(false);
    state = STAT_DISABLED;
    videos.clear();
    is_requested = false;
}

PromoVideoPlayer::~PromoVideoPlayer() = default;

void PromoVideoPlayer::AddVideo(const Ref<MoreApps::VideoData>& video)
{
    // The list's roots are not known yet while its entries are read, but the ending is the record's own.
    if (GetExtention(video->url) != "mp4")
        videos.push_back(video);
}

std::string PromoVideoPlayer::GetExtention(const std::string& text)
{
    // Without a dot, `rfind` returns `npos`, and adding 1 wraps it to 0, which keeps the whole
    // text. "a.b.mp4" gives "mp4".
    return text.substr(text.rfind('.') + 1);
}

void PromoVideoPlayer::PickVideo()
{
    if (videos.empty())
        return;
    SetVisible(true);
    state = STAT_LOADING;
    ErrorLog::Trace("PromoVideoPlayer. Video count: " + std::to_string(videos.size()), ErrorLog::INFORMATION);
    // The cast cuts the product down to an index: with three videos, 0.5 gives 1.5 and so index 1.
    // The random number must stay below 1 for the index to be in range.
    screenshot->LoadVideo(videos[size_t(Runtime::Random::Next() * double(videos.size()))]);
}

void PromoVideoPlayer::Hide(int new_state)
{
    state = new_state;
    screenshot->Clear();
    SetVisible(false);
}

bool PromoVideoPlayer::CheckTouch(const Ref<InputPoint>& point)
{
    ErrorLog::Trace("PromoVideoPlayer " + std::to_string(screenshot->state), ErrorLog::INFORMATION);
    if (screenshot->CheckTouch(point))
        return true;
    Hide(STAT_DISABLED);
    return false;
}

void PromoVideoPlayer::Update(double dt)
{
    switch (state) {
    case STAT_DISABLED:
        // The request is taken down even when the list is empty, so it is dropped then and not
        // served once videos arrive.
        if (std::exchange(is_requested, false))
            PickVideo();
        break;
    case STAT_LOADING:
        screenshot->Update(dt);
        ErrorLog::Trace("PromoVideoPlayer. UpdateLoading. STAT_LOADED", ErrorLog::INFORMATION);
        state = STAT_LOADED;
        gui_loading->SetVisible(false);
        break;
    case STAT_LOADED:
        screenshot->Update(dt);
        if (screenshot->state == VideoHolder::STAT_VIDEO_ENDED)
            Hide(STAT_COMPLETED);
        break;
    case STAT_CLEAR:
        Hide(STAT_DISABLED);
        break;
    }
}

} // namespace Velm::Quibbo
