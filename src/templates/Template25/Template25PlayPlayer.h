#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The character on a branch's map. It either stands and plays a random animation now and then, or walks
/// about and follows the view when the map is scrolled.
///
/// Its clip or skeleton may have "stand", "walk" and any number of "map_random" animations. A skeleton's
/// animation can depend on a status bar: "stand_hunger_2" is used while the bar "hunger" is in state 2.
class Template25PlayPlayer : public PlayObj
{
public:
    enum // `local_state`
    {
        STAT_NO_WALKING,
        STAT_WALK_RANDOMLY, // stands between two walks
        STAT_WALKING,       // walking, or playing a random animation instead
        STAT_ANIM_FROM_OUTSIDE_PLAYING,
        STAT_GO_TO_SCREEN
    };

    Template25PlayPlayer();

    void Init(const Runtime::Xml& xml = {}) override;
    void InitStatusBarAnimations(); // call it after the map is built
    void Update(double dt) override;

    /// Interrupts the character to play the named animation, if it has one.
    void PlayCustomAnimation(const std::string& label, int frame = -1, bool loop = true);
    bool PlayFrameByLabel(const std::string& label, int frame = -1, bool loop = true) override;
    bool PlayObjectAnimation(const std::string& keyword) override;
    void PlayObjectIdleAnimation() override;
    void PlayCustomIdleAnimationByStatus() override;

    struct Span
    {
        double left, right;
    };
    std::optional<Span> moving_area; // where it walks; if not set, the visible part of the map
    double bg_cont_x = 0;            // how far the map is scrolled
    int local_state = STAT_NO_WALKING;

private:
    struct RandomAnimation
    {
        std::string name;
        int frame; // needed for a clip, whose labels all have the same name
    };

    void Stand(double dt);
    void WaitForWalk(double dt, Span limits);
    void Walk();
    void WaitForAnimation();
    void WalkBack();
    void Rest(double seconds);

    Span Limits() const;
    void ChooseTarget(Span limits);
    bool Step();          // returns true when it has arrived
    bool DrawAnimation(); // may start a random animation; returns true if it did
    bool DrawnAnimationIsPlaying() const;
    bool ChildClipIsPlaying() const;
    bool PlayClipAnimation(const std::string& keyword);
    std::string ByStatus(const std::string& name) const;

    bool walk_randomly = false;
    double speed = 100; // hundredths of a design unit per frame
    double time = 3;    // seconds left to wait
    double target_x = 0;
    int is_facing_right = 1; // -1 when its image is mirrored
    double last_scale_x = 0; // the x scale at its last step

    std::vector<RandomAnimation> random_animations;
    size_t anim_nr = 0;                  // out of range if no animation was picked
    bool is_anim_set = false;            // the random choice for this wait or walk has been made
    bool is_player_anim_playing = false; // the click animation plays and can't be interrupted
    bool is_player_in_screen = true;
    bool is_walking_to_screen = true;
};

} // namespace Velm::Kivoro
