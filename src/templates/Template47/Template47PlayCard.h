#pragma once

#include "templates/Template47/Template47PlayTarget.h"

namespace Velm::Kivoro
{

/// A card that appears at its spot for a few seconds, in which the child can drag it to a target. It is shown
/// again and again.
class Template47PlayCard : public PlayObj
{
public:
    enum // `state`, besides `STAT_CLICKED` of the base class
    {
        STAT_ENABLED = 4,      // it waits, and its display time runs
        STAT_DISABLED = 5,     // hidden
        STAT_EFFECT_WRONG = 6, // it pauses after a wrong drop
        STAT_DRAG = 10,
        STAT_RELEASED = 11, // dropped; the scene judges it
        STAT_SNAPPING = 12, // it glides home, or to the target that it is led to
        STAT_ANIM_OUT = 16  // it plays its disappear animation
    };
    /// The scene's settings that concern its cards.
    struct Rules
    {
        double disappear_after = 0;   // the display time in seconds
        bool get_back_on_miss = true; // after a wrong drop it glides home; otherwise it vanishes
        bool drag_disabled = false;   // a touch drops it where it is
    };

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void GoToLink() override {} // only a correct drop opens its scene link

    // Coming and going
    bool IsShown() const { return state != STAT_DISABLED; }
    void SwapPositions(Template47PlayCard& other);
    void activate();
    void startHiding();
    bool HasVanished() const;
    void hide();

    // After a drop
    /// Plays the sound and effect of a correct drop, and starts to vanish.
    void Accept();
    /// Plays the sound and effect of a wrong drop, and then goes home or vanishes.
    void Reject();
    /// Glides to the target and starts to vanish there.
    void GoToTarget(const Runtime::Ref<Template47PlayTarget>& target);

    Rules scene_rules;
    /// If there are any, only these targets take the card, whatever their images.
    std::vector<Runtime::Ref<Template47PlayTarget>> target_links;
    Runtime::Ref<Template47PlayTarget> led_to; // set by `GoToTarget` until the card is accepted

private:
    Runtime::Point Finger() const;
    void GoTo(Runtime::Point place);
    void Drag();
    void Glide(double dt);

    Runtime::Point start_pos;  // its spot
    Runtime::Point click_diff; // from the finger to the card
    double disappear_time = 0; // seconds of display time left
    double timeout = 0;        // seconds left of the pause after a wrong drop

    Runtime::Point anim_start;
    Runtime::Point anim_end;
    double anim_timeout = 0; // the progress of the glide, from 0 to 1

    Runtime::Ref<PlaySound> correct_sound;
    Runtime::Ref<PlaySound> wrong_sound;
    Runtime::Ref<SettingData> correct_effect;
    Runtime::Ref<SettingData> wrong_effect;
};

} // namespace Velm::Kivoro
