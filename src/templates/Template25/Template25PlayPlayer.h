#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The character on a branch's map. It stands and now and then does something, or it strolls about and comes
/// after the player when the map is scrolled away.
///
/// Its clip or skeleton may have "stand", "walk" and any number of "map_random". A skeleton can look as a
/// status bar stands: "stand_hunger_2" is for the bar "hunger" in its state 2.
class Template25PlayPlayer : public PlayObj
{
public:
    enum // `local_state`
    {
        STAT_NO_WALKING,
        STAT_WALK_RANDOMLY, // stands between two walks
        STAT_WALKING,       // or plays a random animation instead
        STAT_ANIM_FROM_OUTSIDE_PLAYING,
        STAT_GO_TO_SCREEN
    };

    Template25PlayPlayer();

    void Init(const Runtime::Xml& xml = {}) override;
    void InitStatusBarAnimations(); // once the map stands
    void Update(double dt) override;

    /// Interrupts what it does, when it has an animation of that name.
    void PlayCustomAnimation(const std::string& label, int frame = -1, bool loop = true);
    bool PlayFrameByLabel(const std::string& label, int frame = -1, bool loop = true) override;
    bool PlayObjectAnimation(const std::string& keyword) override;
    void PlayObjectIdleAnimation() override;
    void PlayCustomIdleAnimationByStatus() override;

    struct Span
    {
        double left, right;
    };
    std::optional<Span> moving_area; // where it walks; without one, in what is seen of the map
    double bg_cont_x = 0;            // how far the map is scrolled
    int local_state = STAT_NO_WALKING;

private:
    struct RandomAnimation
    {
        std::string name;
        int frame; // of a clip, whose labels share one name
    };

    void Stand(double dt);
    void WaitForWalk(double dt, Span limits);
    void Walk();
    void WaitForAnimation();
    void WalkBack();
    void Rest(double seconds);

    Span Limits() const;
    void ChooseTarget(Span limits);
    bool Step();          // true when it has arrived
    bool DrawAnimation(); // true when one has begun
    bool DrawnAnimationIsPlaying() const;
    bool ChildClipIsPlaying() const;
    bool PlayClipAnimation(const std::string& keyword);
    std::string ByStatus(const std::string& name) const;

    bool walk_randomly = false;
    double speed = 100; // hundredths of a unit in a frame
    double time = 3;    // seconds left to wait
    double target_x = 0;
    int is_facing_right = 1; // -1 when its image is mirrored
    double last_scale_x = 0; // of its last step

    std::vector<RandomAnimation> random_animations;
    size_t anim_nr = 0;                  // beyond the list when the draw picked none
    bool is_anim_set = false;            // a draw is under way
    bool is_player_anim_playing = false; // after a click, and nothing may interrupt it
    bool is_player_in_screen = true;
    bool is_walking_to_screen = true;
};

} // namespace Velm::Kivoro
