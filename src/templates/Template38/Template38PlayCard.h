#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A card that pops up, stays for a while and goes down again. It can be tapped once each time, as long as it
/// is visible.
class Template38PlayCard : public PlayObj
{
public:
    enum DisplayState
    {
        STATE_WAIT = 0, // it is up, and its display time runs
        STATE_HIDE = 1, // it is going down
        STATE_SHOW = 2, // it is popping up
        STATE_HIDDEN = 4
    };

    void Init(const Runtime::Xml& xml = {}) override;
    /// Refuses the disappear animation, with which the card goes down by itself.
    bool StartMovements(const std::string& keyword) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    /// Pops it up for `seconds`, which start after its appear animation. It is visible from its next update.
    void Show(double seconds);
    void Hide();
    /// Marks the tap as judged, which sends the card down.
    void Reward();
    /// Forgets a miss or a wrong tap that is not judged yet. If it is up and untapped, it stays for
    /// `seconds`.
    void Forgive(double seconds);
    void PlayAnswerSound(bool right);

    DisplayState display_state = STATE_HIDDEN;
    bool correct = false;
    int res_id = 0;        // the id of its own image, or 0
    bool clicked = false;  // it was tapped since it popped up
    bool rewarded = false; // the scene has judged that tap
    bool missed = false;   // it went down untapped; the scene clears this when it has seen it

private:
    bool IsAnimating(const char* keyword) const;

    double display_time = 0; // seconds left
    Runtime::Ref<PlaySound> correct_sound;
    Runtime::Ref<PlaySound> wrong_sound;
    Runtime::Ref<Resource> own_image;
    Runtime::Ref<Resource> tap_image; // shown from the tap until the card pops up again, or null
};

} // namespace Velm::Kivoro
