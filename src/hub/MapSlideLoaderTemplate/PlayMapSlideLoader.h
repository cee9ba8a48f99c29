#pragma once

#include "hub/MapMainTemplate/PlayMainMapCharacter.h"

#include "runtime/display/Clip.h"

namespace Velm::Bumbleglen
{

/// The piece of sky between the main map and a branch map, through which the picked character floats down.
/// The window moves it, and it takes no touches.
class PlayMapSlideLoader : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_SLIDING_IN,
        STAT_LOADING, // it fills the screen
        STAT_SLIDING_OUT,
        STAT_COMPLETED
    };
    static constexpr double SCROLL_SPEED = 6; // pixels per frame

    explicit PlayMapSlideLoader(const Runtime::Symbol& art); // starts hidden

    void SetCharacter(const Runtime::Ref<PlayCharacter>& character);
    /// Moves the loader and leaves its character where it is on the screen.
    void SetOffset(int dx, double dy);
    /// Adds a character that was not picked. It keeps hovering in place, one screen above the loader's
    /// picture.
    void AddCharacter(const Runtime::Ref<PlayMainMapCharacter>& character);
    void Init(); // draws the picked character's background, if there is one

    void UpdateSlideIn(double distance);
    void MapIsLoaded() { state = STAT_SLIDING_OUT; }
    void UpdateSlideOut(double distance) { SetY(Y() - distance); }
    void Completed() { state = STAT_COMPLETED; }
    void Destroy();

    int state = STAT_DISABLED;
    Runtime::Ref<PlayCharacter> selected_character;

private:
    const Runtime::Ref<Runtime::Container> bg_cont;
    Runtime::Point anim_start_pos; // the character's position at the start
};

} // namespace Velm::Bumbleglen
