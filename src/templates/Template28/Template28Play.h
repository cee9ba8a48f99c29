#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template28/Template28Clock.h"
#include "templates/Template28/Template28PlayWheel.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// The wheel of fortune. A swipe spins it, and the sector on which it stops pays coins. It is then locked for
/// some hours; only during that time does the scene show its next button.
class Template28Play : public TemplatePlay
{
public:
    enum WheelState
    {
        STATE_NEUTRAL, // it waits for a swipe
        STATE_WHEELSPIN,
        STATE_FINISH,      // it creeps off a border between two sectors
        STATE_NOT_ALLOWED, // the cool-down
        STATE_WAIT         // a pause after the prize
    };

    explicit Template28Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void PlayIntroSound() override {}
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;

    WheelState stateMachine = STATE_NEUTRAL;
    double speed = 0; // degrees a second; clockwise is positive
    const Runtime::Ref<Template28PlayWheel> wheel;
    const Runtime::Ref<Template28Clock> clock;
    const Runtime::Ref<DisplayObject> cant;
    const Runtime::Ref<Runtime::TextField> message_text;
    const Runtime::Ref<Runtime::TextField> time_text;

private:
    void AllowSpin();
    void DontAllowSpin();
    void ShowCoolDown(bool shown);
    double AngleOf(const InputPoint& touch) const;
    void Grab();
    void FollowFinger(double dt);
    void Release(double dt);
    void Spin(double dt);
    void Finish(double dt);
    void PayPrize();
    void CountDown();

    std::string spin_time; // the cool-down in hours, as the document has it
    double cool_down = 0;  // milliseconds
    double freed_at = 0;   // milliseconds since 1970; the next cool-down counts from here

    PlayingFinger finger;
    double grab_offset = 0;  // the wheel's rotation minus the finger's angle
    double window_start = 0; // the wheel's `rotation_sum` when the present measurement of speed began
    double window_time = 0;  // seconds since then
    std::optional<double> last_speed; // as measured in the last full window of this swipe

    double speed_out = 0; // the speed that is lost in each frame
    bool is_good_spin = false;
    double pause_left = 0; // seconds
    const Runtime::Ref<VelmSound> cheering;
};

} // namespace Velm::Kivoro
