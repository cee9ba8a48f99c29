#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// An item as the character wears it. It stands where its element says, and flies there from its card when it
/// is picked.
class Template31PlayTarget : public PlayObj
{
public:
    Template31PlayTarget();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Brings the item to its place in `frames` equal steps; it lands in the frame after the last one. An
    /// item with an appear animation plays that in its place instead.
    void DragAnimation(int frames, Runtime::Point start, Runtime::Point start_scale);
    /// Lands at once if it is flying.
    void FinishFlight();

    int price_coins = 0;
    bool locked_with_video = false;
    Runtime::Ref<PlaySound> item_sound; // played when it arrives; may be null

private:
    /// Runs every frame from the first flight on, whether or not the scene updates the item.
    void Step(double dt);
    void Land();

    Runtime::Point place;
    Runtime::Point placed_scale;
    Runtime::Point step;
    Runtime::Point scale_step;
    int time = -1; // frames left of the flight, or -1 while it is not flying
};

} // namespace Velm::Kivoro
