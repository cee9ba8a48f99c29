#pragma once

#include "framework/SceneButtons/PlayButton.h"

// The small objects of the restaurant.

namespace Runtime
{
class TextField;
}

namespace Velm::Kivoro
{

/// The card beside the client on which the order is shown.
class Template48PlayOrderCard : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml = {}) override;

    bool scaled_game = false; // its document counts in half sizes
    Runtime::Point area_pos;  // where the order's bottom item stands, in the card's coordinates
    double area_height = 0;   // the room for the order, in the object layer's units
    bool has_disappear_anim = false;
    bool disappearing = false;
};

/// Money that a client has left. It pays when it is touched.
class Template48PlayMoney : public PlayObj
{
public:
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void PlayDisappearAnim();

    bool touched = false;
    bool disappearing = false;
};

/// Shows how many clients are left.
class Template48PlayCounter : public PlayObj
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template48.Template48PlayCounter";

    explicit Template48PlayCounter(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL));

    void Init(const Runtime::Xml& xml = {}) override;
    void SetCount(int count);
    /// Counts down, but never below 1.
    void Decrement();

    const Runtime::Ref<Runtime::TextField> text_obj;
    int val = 0;

protected:
    ~Template48PlayCounter() override;
};

/// The trash button. A tap takes the last item off the stack, and items can be dropped on it.
class BtnRecyclebinPlay : public PlayButton
{
public:
    using PlayButton::PlayButton;

    void Init(const Runtime::Xml& xml = {}) override;
    void PlayWastedFoodSoundAndEff();

private:
    Runtime::Ref<PlaySound> on_food_drop;
};

} // namespace Velm::Kivoro
