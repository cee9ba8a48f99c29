#pragma once

#include "templates/Template30/Template30PlayTarget.h"

namespace Velm::Kivoro
{

/// An object that the tool carries to its place. Fingers can't move it.
class Template30PlayCard : public PlayObj
{
public:
    enum LocalState
    {
        STAT_DISABLED = 0, // before `Init`
        STAT_ENABLED = 3,  // it lies free
        STAT_DRAG = 5,     // the tool carries it
        STAT_SNAPPING = 7, // it glides, to its place or home
        STAT_SNAPPED = 8   // it has arrived at its place
    };

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    // The shuffle
    void SwapPositions(Template30PlayCard& other);
    void RestartAnimations();

    /// Returns true if it belongs on this free place and is near enough, or above it if it falls.
    bool CanDropOn(const Template30PlayTarget& place) const;
    bool Falls() const { return correct_falls; } // down to a place, from wherever it is let go above it
    /// Starts the glide into the place, in which it takes on the place's rotation and scale.
    void DropOn(const Runtime::Ref<Template30PlayTarget>& place);
    /// Starts the glide home, after which it lies free again.
    void GoBack();
    /// Plays its sound and effect, and vanishes if it is set to.
    void Settle();

    LocalState localState = STAT_DISABLED;
    Runtime::Ref<Template30PlayTarget> target; // the place that it was dropped on, or null
    bool inPlace = false;                      // the placement has been counted

private:
    struct Pose
    {
        Runtime::Point place;
        double rotation = 0; // degrees
        Runtime::Point scale;
    };

    Pose RestingPose() const;
    void GoTo(const Pose& goal, bool falls);
    void UpdateSnapping(double dt);

    Runtime::Point start_pos; // its home
    bool correct_falls = false;
    bool correct_disappear = false;
    Runtime::Ref<PlaySound> correct_snd;
    Runtime::Ref<SettingData> snap_effect;

    // The glide
    Pose anim_start;
    Pose anim_end;
    double anim_time = 0;  // from 0 to 1
    double anim_speed = 0; // its duration in seconds
};

} // namespace Velm::Kivoro
