#pragma once

#include "core/Input/InputPoint.h"
#include "hub/MapTemplate/IconRow.h"
#include "hub/MapTemplate/PlayForegroundObjects.h"
#include "hub/MapTemplate/PlayIcon.h"
#include "hub/MapTemplate/Snapping.h"

#include "runtime/display/Clip.h"

#include <string>
#include <vector>

namespace Velm::Bumbleglen
{

class MapSelection;
class PlayCharacter;
class PlayMapButton;

/// The world of one character: an endless row of icons on a hill, which the child drags, flicks or steps
/// through with two arrows while the character walks along. A tap on an icon opens its branch.
class PlayMapTemplate : public Runtime::Clip
{
public:
    enum
    {
        STAT_PREPARING,
        STAT_READY_FOR_INTRO, // unused
        STAT_INTRO_WITH_SLIDE,
        STAT_INTRO_WITHOUT_SLIDE, // unused
        STAT_ENABLED,             // the only state that responds to touches
        STAT_SWITCH_CHARACTER,    // the window should replace this map
        STAT_OPENING_BRANCH
    };
    static constexpr double CLICK_DISTANCE = 40;  // a touch that moves further is not a tap
    static constexpr double LOADING_TIMEOUT = 10; // seconds allowed for each step of opening a branch

    explicit PlayMapTemplate(const Runtime::Symbol& art); // starts hidden

    // Life cycle, driven by the window
    void Init(const Runtime::Value& data);
    void SetCharacter(const Runtime::Ref<PlayCharacter>& character);
    /// Moves the map and leaves the character where it is on the screen.
    void SetOffset(int dx, double dy);
    void SetIntroWithSlide() { state = STAT_INTRO_WITH_SLIDE; }
    /// Moves the map up by `step`. When y reaches 0 the character lands, and then the map starts by itself.
    void UpdateSlideIn(double step);
    void Start(bool first_start);
    void Show();                                            // shows it again after a game
    bool CheckTouch(const Runtime::Ref<InputPoint>& point); // tracks every touch but never takes one
    void Update(double dt);
    void Destroy();

    // The hub's calls to the current map. They do nothing if there is no map.
    static void StartBranchOpening(const std::string& keyword); // called at each step of opening
    static void AppDownloaded(const std::string& keyword);
    static void AppRemoved(const std::string& keyword);
    static void BranchOpened(const std::string& keyword);
    static void BranchOpenFailed(const std::string& keyword);
    static void DeactivateIcons();
    static void ReturnedToMap();
    /// Returns the icon after that of the open branch, or null if no branch is open.
    static Runtime::Ref<PlayIcon> GetNextIcon();
    static void MoveToNextBranch();

    int state = STAT_PREPARING;
    Runtime::Ref<PlayCharacter> selected_character;
    const Runtime::Ref<MapSelection> map_selection;
    const Runtime::Ref<PlayMapButton> btn_next_slot;
    const Runtime::Ref<PlayMapButton> btn_previous_slot;
    IconRow row;
    Snapping snapping;
    PlayForegroundObjects foreground_objs;

protected:
    ~PlayMapTemplate() override;

private:
    enum CharacterAnimation
    {
        ANIM_CHAR_STAND_LEFT,
        ANIM_CHAR_STAND_RIGHT,
        ANIM_CHAR_WALK_LEFT,
        ANIM_CHAR_WALK_RIGHT,
        ANIM_CHAR_RUN_LEFT,
        ANIM_CHAR_RUN_RIGHT
    };

    void PlaceControls();
    void CharactedCompletedAnimations();
    void PlaySoundtrack();

    void UpdateTouch();
    void TouchReleased();
    double GetTouchVelocity() const;
    void SetClick(Runtime::Point point);
    void UpdateScroll(double step);

    void UpdateCharacterAnimation(double step);
    void UpdateCharacter();

    void TurnTowards(const std::string& keyword);
    void EndOpening();

    static inline Runtime::Weak<PlayMapTemplate> live;

    const Runtime::Ref<Runtime::Container> bg_cont, foreground_cont, ground_cont, bushes_cont, icons_cont,
        character_cont, ui_cont;

    Runtime::Ref<InputPoint> touch; // the touch being tracked
    bool touch_is_click = false;
    Runtime::Point touch_diff;         // its total movement
    std::vector<double> touch_history; // its x movement in each frame

    CharacterAnimation character_animation_state = ANIM_CHAR_STAND_LEFT;
    Runtime::Point anim_start_pos; // the character's position when the slide begins
    double timeout = 0;            // seconds spent in this step of opening a branch
};

} // namespace Velm::Bumbleglen
