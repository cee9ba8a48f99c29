#pragma once

#include "framework/Object/PlayObj.h"

#include "runtime/base/Value.h"

namespace Velm::Kivoro::Template45
{

/// An item that has been taken out of the wardrobe. A worn item springs back to its place when it is dragged,
/// or flies off the screen when it is swiped. A decorate item stays where it is dropped.
class PlayItem : public PlayObj
{
public:
    enum // `item_state`
    {
        STAT_STATIC = 1000,
        STAT_RECOGNISING_GESTURE, // a worn item is held, and may be swiped
        STAT_RELEASED,            // a decorate item waits for the scene to keep or bin it
        STAT_DEFAULT_APPEAR_FADE_IN,
        STAT_APPEAR_ANIM,
        STAT_FLYING,
        STAT_DRAGGED_INTO_SCENE // the scene moves it with the finger that pulled it out of the panel
    };

    PlayItem(int category, int position_number, bool is_decorate_item);

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& point) override;
    void Update(double dt) override;

    Runtime::Point Place() const { return {transf->pos_x, transf->pos_y}; }
    void MoveTo(Runtime::Point place) { transf->SetPos(place.x, place.y); }
    /// Flies there in a straight line. Time that an unfinished flight has used up counts for this one.
    void FlyTo(Runtime::Point target, double seconds);
    /// Ends the appearance, with its sound.
    void PlayAppearSound();
    /// Ends its fade-in and its flight at once, and puts a held item that is worn back in its place.
    void ComeToRest();
    /// Stops its sounds and ends its effects.
    void WillBeRemoved();
    /// Returns true if the last finger that let go of it had moved it, and not just tapped it.
    bool WasCarried() const;
    bool IsSwipedOff() const { return is_swiped; }
    /// Returns true when the flight after a swipe has ended.
    bool ShouldBeRemoved() const { return is_swiped && item_state != STAT_FLYING; }

    /// Returns what is saved of it, with the place at which it will come to rest.
    Runtime::Value GetRecord() const;

    const int m_categ_index;
    const int m_index; // its position number in its category
    int item_state = STAT_STATIC;
    // Set these before `Init`.
    bool is_dragged = false; // it is being pulled out of the panel
    bool is_loading = false; // it is there at once, without a fade or a sound
    bool can_be_swiped_off_screen = false;

private:
    Runtime::Point RestingPlace() const;
    void WatchForSwipe();
    void FadeIn(double dt);
    void Fly(double dt);
    void FollowTouch();

    const bool m_is_decorate_item;
    Runtime::Ref<PlaySound> first_appear_sound;
    Runtime::Ref<PlaySound> release_sound;
    Runtime::Ref<InputPoint> released_touch; // a touch reads as up in two frames, but is released once
    bool was_created = false;                // its appearance is not over yet
    bool is_swiped = false;

    std::optional<double> fade_time; // seconds so far; unset unless it is fading in
    double target_opacity = 1;
    Runtime::Point initial_position;
    Runtime::Point start_scale;
    Runtime::Point last_step; // of the finger that holds it
    Runtime::Point flight_start;
    Runtime::Point flight_target;
    double flight_duration = 0;
    double flight_time = 0;
};

} // namespace Velm::Kivoro::Template45
