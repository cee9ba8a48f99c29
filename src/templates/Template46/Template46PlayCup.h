#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A cup of the shell game. It lifts and lands by itself; the scene moves it along its arcs and reads
/// `cup_touched`. All moves go by its transform, so the offsets of its animations never add up.
class Template46PlayCup : public PlayObj
{
public:
    enum // `state`
    {
        STAT_CUP_IDLE = 103,
        STAT_CUP_SHUFFLE = 104, // it has landed after a lift
        STAT_SNAPPED = 105,     // a move has just ended
        STAT_SNAPPING = 106     // a straight move is running
    };
    enum LiftState
    {
        LIFT_NONE,
        LIFT_UP,
        LIFT_DOWN
    };

    Template46PlayCup() { state = STAT_CUP_IDLE; }

    void Init(const Runtime::Xml& xml) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override; // the choice is made when a touch starts
    void Update(double dt) override;

    Runtime::Point Place() const { return {transf->pos_x, transf->pos_y}; }

    // Swapping
    /// Prepares half a circle to `end`. The angle is in degrees, and the speed in tens of degrees a second.
    void SetVariables(Runtime::Point end, Runtime::Point centre, double radius, int speed, double angle);
    void GoToWithCircle(int direction, double dt); // one step; 1 is clockwise, -1 the other way
    bool HasArrived() const { return Place() == anim_end; }

    // Lifting
    void Lift(int height, int speed); // up by that many units, and down again
    bool IsLifting() const { return lift_state != LIFT_NONE; }
    bool HasLanded() const { return state == STAT_CUP_SHUFFLE; }
    void PlayCupLiftUpSound();

    // Being chosen
    void CorrectAction();
    void WrongAction();
    bool HasGoToLink(); // side effect: asks the scene to follow the link, if there is one

    bool correct_cup = false;
    bool cup_touched = false; // stays set until the scene clears it

private:
    void GoTo(Runtime::Point end, int speed);
    void UpdateSnapping(double dt);
    void UpdateLift();
    void PlayFeedback(const Runtime::Ref<SettingData>& effect, const Runtime::Ref<PlaySound>& sound);

    Runtime::Ref<PlaySound> correct_sound;
    Runtime::Ref<PlaySound> wrong_sound;
    Runtime::Ref<PlaySound> click_cup;
    Runtime::Ref<SettingData> correct_effect;
    Runtime::Ref<SettingData> wrong_effect;

    LiftState lift_state = LIFT_NONE;
    int start_y = 0; // where it lands
    int lift_height = 0;
    int lift_speed = 1;

    // The arc
    Runtime::Point centre;
    double radius = 0;
    double angle = 0;
    double angle_completed = 0; // the angle at its start
    int cup_speed = 0;

    // The straight move
    Runtime::Point anim_start;
    Runtime::Point anim_end; // also of the arc
    double anim_timeout = 0; // its progress, 0 to 1
    double anim_speed = 0;   // its duration in seconds
};

} // namespace Velm::Kivoro
