/*
 * Sets up a painting tool from its settings, and tells where it works while a finger holds it.
 * `SetTouch` takes the finger, `Area` derives the working point, and `Update` runs the sounds and
 * ends the holding sound once the touch is gone.
 */
#include "templates/Template40/Template40PlayTool.h"

#include "framework/Locks/LockController.h"

#include "runtime/picture/Picture.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double UNIT_DIAMETER = 100; // at an `area_scale` of 1
}

void Template40PlayTool::Init(const Xml& xml)
{
    PaintingTool::Init(xml);
    // A mirrored tool has a negative scale but needs a positive diameter: -1.5 gives 150.
    area_size = std::min<double>(std::abs(std::trunc(UNIT_DIAMETER * area_scale)), Picture::MAX_SIDE);
    layer_realation_id = settings->GetInt("layer_relation", "value", 0);
    part_realation_id = settings->GetInt("tool_part_relation", "value", 0);
    erase_unrelated_layers = settings->IsOn("erase_unrelated", true);
    smoothness = settings->GetReal("smoothness", "value", 0);
    always_on_top = settings->IsOn("always_on_top", true);
    draw_effect = settings->Get("draw_visual_effect");
    sound_draw.sound = AddSound("tool_draw_sound", SettingData::DEFAULT_SND_ERASE);
    sound_erase.sound = AddSound("tool_erase_sound", SettingData::DEFAULT_SND_ERASE);
    sound_hold = AddSound("tool_hold_sound", SettingData::DEFAULT_SND_ERASE);
}

int Template40PlayTool::TestTouch(const Ref<InputPoint>& point)
{
    // Only a tool that is still clipped by the band is limited to it. Once the mask is off, it can
    // be touched anywhere.
    if (band && Mask() == band && !band->HitsBox(point->Position()))
        return TOUCH_NO;
    return PaintingTool::TestTouch(point);
}

void Template40PlayTool::SetTouch(const Ref<InputPoint>& point)
{
    PaintingTool::SetTouch(point);
    if (!lock_controller || lock_controller->IsLocked())
        return;
    touch = point;
}

void Template40PlayTool::StayInPlace()
{
    stays_in_place = true;
    is_movable = false;
    transf->SetPos(startPos->x, startPos->y);
}

void Template40PlayTool::LoseTouch()
{
    hand.DropTouch();
    tool_released = true;
}

Point Template40PlayTool::Area() const
{
    // A tool that stays in place is not under the finger, so the finger's own position counts
    // until it is lifted.
    return stays_in_place && touch ? touch->Position() : WorkingPoint();
}

void Template40PlayTool::Update(double dt)
{
    PaintingTool::Update(dt);
    sound_draw.Update(dt);
    sound_erase.Update(dt);
    if (!touch)
        LoopWhile(false, sound_hold);
}

} // namespace Velm::Kivoro
