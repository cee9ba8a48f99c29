#pragma once

#include "framework/Painting/PaintingTool.h"

namespace Velm::Kivoro
{

/// A tool that paints in the layers of its relation, and may erase the others. Its `area_size` is the
/// diameter of its brush on the screen.
class Template40PlayTool : public PaintingTool
{
public:
    using PaintingTool::PaintingTool;

    void Init(const Runtime::Xml& xml = {}) override;
    /// The part of it that a tool bar hides takes no touch.
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    /// Makes the tool stay in its place from now on, and work under the finger that it holds.
    void StayInPlace();
    /// Drops its touch without sliding back.
    void LoseTouch();
    bool IsDragged() const { return touch && !stays_in_place; }
    /// Returns where it works, on the screen.
    Runtime::Point Area() const;
    bool IsReady() const { return !needs_part || picked_obj; }
    void PlayDrawVisualEffect() { PlayEffect(draw_effect); }

    int layer_realation_id = 0; // the `tool_relation_id` of the layers that it paints
    int part_realation_id = 0;  // and of the part that it needs
    bool needs_part = false;
    bool erase_unrelated_layers = true;
    double smoothness = 0; // the soft edge of its brush, in percent
    bool always_on_top = true;
    Runtime::Ref<Runtime::DisplayObject> band; // the visible part of its tool bar, or null

    LingeringSound sound_draw;
    LingeringSound sound_erase;
    Runtime::Ref<PlaySound> sound_hold; // the scene starts it; it stops when the tool is released

private:
    Runtime::Ref<SettingData> draw_effect;
    bool stays_in_place = false;
};

} // namespace Velm::Kivoro
