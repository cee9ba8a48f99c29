#pragma once

#include "hub/Common/PlayMapButton.h"
#include "hub/Resources/Resource.h"

#include "runtime/skeleton/Armature.h"

#include <string>

namespace Velm::Bumbleglen
{

/// One of the five friends of the world map. If its figure is missing it shows nothing, and its pop and
/// landing animations complete at once.
class PlayCharacter : public Runtime::Container
{
public:
    static constexpr const char* CHAR_BUNNY_NIB = "char_bunny_nib";
    static constexpr const char* CHAR_PUPPY_TOV = "char_puppy_tov";
    static constexpr const char* CHAR_PIGLET_KESI = "char_piglet_kesi";
    static constexpr const char* CHAR_PANDA_DABO = "char_panda_dabo";
    static constexpr const char* CHAR_KITTEN_RIMA = "char_kitten_rima";

    static constexpr const char* ANIM_FLOAT_BALOON = "37_float_baloon";
    static constexpr const char* ANIM_POP_BALOON = "38_pop_baloon";
    static constexpr const char* ANIM_LOADING = "39_loading";
    static constexpr const char* ANIM_JUMP_DOWN = "40_jump_down";
    static constexpr const char* ANIM_CLICK = "23_stand_idle";
    static constexpr const char* ANIM_STAND_RIGHT = "36_stand_point_right_straight";
    static constexpr const char* ANIM_WALK_RIGHT = "27_stand_walking";
    static constexpr const char* ANIM_RUN_RIGHT = "41_running";
    static constexpr const char* ANIM_STAND_LEFT = "36_stand_left";
    static constexpr const char* ANIM_WALK_LEFT = "27_stand_walking_left";
    static constexpr const char* ANIM_RUN_LEFT = "41_running_left";

    virtual void InitWithJSON(const Runtime::Value& entry);
    /// Uses the resource named `character`.
    void InitManually(const std::string& character, int x, int y, double scale);
    void Destroy();

    /// Registers it with the skeleton clock again, because games clear that clock.
    void AddUpdate();
    virtual void Update(double dt);
    /// If the tap hits it, plays its voice, and also a gesture if it is standing.
    bool CheckTouch(Runtime::Point point);
    void ShowShadow(bool animated);

    /// Compensates for a move of its parent, so that it stays in place on the screen. Returns its new
    /// position, in whole pixels.
    Runtime::Point StayBehind(Runtime::Point parent_move);
    /// A position and a scale; `PlaceBetween` interpolates between two of them.
    struct Pose
    {
        Runtime::Point place;
        double scale = 1;
    };
    void PlaceBetween(const Pose& from, const Pose& to, double completion);

    // The way down from the main map
    void AnimFloatBaloon();
    void AnimPopBaloon(const Runtime::Callback<>& completed);
    void AnimLoading();
    void AnimLanding(const Runtime::Callback<>& completed);

    // Animations on the ground. They are called every frame and don't restart one that is already playing.
    void AnimStandRight(double speed = 1) { Stand(ANIM_STAND_RIGHT, speed); } // waits for the click animation
    void AnimStandLeft(double speed = 1) { Stand(ANIM_STAND_LEFT, speed); }
    void AnimWalkRight(double speed = 1) { Walk(ANIM_WALK_RIGHT, speed); }
    void AnimWalkLeft(double speed = 1) { Walk(ANIM_WALK_LEFT, speed); }
    /// A walk in the same direction is first sped up and played to its end.
    void AnimRunRight(double speed = 1) { Run(ANIM_RUN_RIGHT, ANIM_WALK_RIGHT, speed); }
    void AnimRunLeft(double speed = 1) { Run(ANIM_RUN_LEFT, ANIM_WALK_LEFT, speed); }
    void AnimClick();                                // only while it stands
    void AnimShowRight() { Show(ANIM_STAND_RIGHT); } // only while nothing plays
    void AnimShowLeft() { Show(ANIM_STAND_LEFT); }

    std::string char_name;
    Runtime::Ref<Resource> resource;
    int start_pos_x = 0;
    int start_pos_y = 0;
    double scale_factor = 1;
    Runtime::Ref<Runtime::Armature> armature; // null if the figure is missing
    Runtime::Ref<PlayMapButton> shadow;

private:
    void Init(const std::string& character, const std::string& res, int x, int y, double scale);
    void FollowSheet();
    void PlayClickSound();

    bool Play(const char* animation, int count);
    void PlayAndReport(const char* animation, const Runtime::Callback<>& completed);
    void AnimationCompleted(const std::string& animation);
    std::string_view Playing() const; // returns the current animation's name, or ""
    void SetSpeedOf(const char* animation, double speed);
    void Stand(const char* stand, double speed);
    void Walk(const char* walk, double speed);
    void Run(const char* run, const char* walk, double speed);
    void Show(const char* stand);

    Runtime::Ref<MapPicture> sheet;
    Runtime::Callback<> callback_completed;
};

} // namespace Velm::Bumbleglen
