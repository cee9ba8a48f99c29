#pragma once

#include "hub/Common/PlayMapButton.h"
#include "hub/Resources/Resource.h"

#include "runtime/skeleton/Armature.h"

#include <string>

namespace Velm::Bumbleglen
{

/// One of the five friends of the world map. One whose figure is missing shows nothing, and its pop and its
/// landing are over at once.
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
    void InitManually(const std::string& character, int x, int y, double scale); // its resource has its name
    void Destroy();

    /// Puts it back on the skeletons' clock, which games clear.
    void AddUpdate();
    virtual void Update(double dt);
    /// Answers a tap with its voice, and with a gesture while it stands.
    bool CheckTouch(Runtime::Point point);
    void ShowShadow(bool animated);

    /// Stays where it is on the screen while its parent moves. Gives its new place, in whole pixels.
    Runtime::Point StayBehind(Runtime::Point parent_move);
    /// Puts it part of the way from one place and scale to another.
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

    // On the ground. These are asked for in every frame, and start only what is not playing yet.
    void AnimStandRight(double speed = 1) { Stand(ANIM_STAND_RIGHT, speed); } // after the click has ended
    void AnimStandLeft(double speed = 1) { Stand(ANIM_STAND_LEFT, speed); }
    void AnimWalkRight(double speed = 1) { Walk(ANIM_WALK_RIGHT, speed); }
    void AnimWalkLeft(double speed = 1) { Walk(ANIM_WALK_LEFT, speed); }
    /// A walk in that direction is hurried to its end first.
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
    Runtime::Ref<Runtime::Armature> armature; // none without a figure
    Runtime::Ref<PlayMapButton> shadow;

private:
    void Init(const std::string& character, const std::string& res, int x, int y, double scale);
    void PlayClickSound();

    bool Play(const char* animation, int count);
    void PlayAndReport(const char* animation, const Runtime::Callback<>& completed);
    void AnimationCompleted(const std::string& animation);
    std::string_view Playing() const; // "" when nothing plays
    void SetSpeedOf(const char* animation, double speed);
    void Stand(const char* stand, double speed);
    void Walk(const char* walk, double speed);
    void Run(const char* run, const char* walk, double speed);
    void Show(const char* stand);

    Runtime::Callback<> callback_completed;
};

} // namespace Velm::Bumbleglen
