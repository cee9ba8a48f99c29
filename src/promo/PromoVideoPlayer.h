#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm::Quibbo
{

class VideoHolder;
namespace MoreApps
{
class VideoData;
}

/// Plays a video of another game of the maker over the game window, chosen at random. Nothing in the hub asks
/// for one. Every new pop-up, and so every new game window, begins without videos.
class PromoVideoPlayer : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING,
        STAT_LOADED,
        STAT_COMPLETED, // no request is served until the state is set back
        STAT_CLEAR      // set from outside: hides the pop-up at the next update
    };
    static inline int state = STAT_DISABLED;
    static std::vector<Runtime::Ref<MoreApps::VideoData>> videos;

    explicit PromoVideoPlayer(const Runtime::Symbol& art); // hidden

    static void AddVideo(const Runtime::Ref<MoreApps::VideoData>& video); // unless its address ends in ".mp4"
    static std::string GetExtention(const std::string& text);             // all of a text without a point
    static void Show() { is_requested = true; }

    /// A touch anywhere but on the play control closes the pop-up and is not taken.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

protected:
    ~PromoVideoPlayer() override;

private:
    void PickVideo();
    void Hide(int new_state);

    static inline bool is_requested = false;
    const Runtime::Ref<VideoHolder> screenshot;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
};

} // namespace Velm::Quibbo
