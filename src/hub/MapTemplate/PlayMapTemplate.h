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
        STAT_READY_FOR_INTRO, // not entered
        STAT_INTRO_WITH_SLIDE,
        STAT_INTRO_WITHOUT_SLIDE, // not entered
        STAT_ENABLED,             // the only one that heeds the finger
        STAT_SWITCH_CHARACTER,    // the window is to replace it
        STAT_OPENING_BRANCH
    };
    static constexpr double CLICK_DISTANCE = 40;  // a finger that strays further taps nothing
    static constexpr double LOADING_TIMEOUT = 10; // seconds for each step of an opening

    explicit PlayMapTemplate(const Runtime::Symbol& art); // hidden

    // Its life, as the window leads it
    void Init(const Runtime::Value& data);
    void SetCharacter(const Runtime::Ref<PlayCharacter>& character);
    /// Moves the map and leaves the character where it is on the screen.
    void SetOffset(int dx, double dy);
    void SetIntroWithSlide() { state = STAT_INTRO_WITH_SLIDE; }
    /// Moves it up. At 0 the character lands, and then the map starts by itself.
    void UpdateSlideIn(double step);
    void Start(bool first_start);
    void Show();                                            // again, after a game
    bool CheckTouch(const Runtime::Ref<InputPoint>& point); // follows every touch and takes none
    void Update(double dt);
    void Destroy();

    // What the hub tells the map that lives, and asks of it. Without one they do nothing.
    static void StartBranchOpening(const std::string& keyword); // at each step of an opening
    static void AppDownloaded(const std::string& keyword);
    static void AppRemoved(const std::string& keyword);
    static void BranchOpened(const std::string& keyword);
    static void BranchOpenFailed(const std::string& keyword);
    static void DeactivateIcons();
    static void ReturnedToMap();
    /// The icon after that of the open branch; none while no branch is open.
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

    Runtime::Ref<InputPoint> touch; // the one that is followed
    bool touch_is_click = false;
    Runtime::Point touch_diff;         // all of its movement
    std::vector<double> touch_history; // its steps along x, one a frame

    CharacterAnimation character_animation_state = ANIM_CHAR_STAND_LEFT;
    Runtime::Point anim_start_pos; // of the character, when the slide begins
    double timeout = 0;            // seconds in this step of the opening
};

} // namespace Velm::Bumbleglen
