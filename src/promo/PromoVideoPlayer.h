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

/// Plays a random video of one of the maker's other games over the game window. Nothing in the hub asks for
/// one. Creating a pop-up, as every new game window does, clears the list of videos.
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

    explicit PromoVideoPlayer(const Runtime::Symbol& art); // starts hidden

    static void AddVideo(const Runtime::Ref<MoreApps::VideoData>& video); // skips URLs that end in ".mp4"
    static std::string GetExtention(const std::string& text); // returns the whole text if it has no dot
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
