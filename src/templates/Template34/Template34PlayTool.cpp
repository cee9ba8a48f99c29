/*
 * Gives a painting tool an invisible area for its rubbing, loops its hold sound while it is
 * touched, and plays the skeleton animation for other objects when the area overlaps one of them.
 */
#include "templates/Template34/Template34PlayTool.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

Template34PlayTool::Template34PlayTool(int scene_id, int tool_id)
    : PaintingTool(scene_id, tool_id)
    , erase_area(Symbol::Named("Velm.Kivoro.Template34.Template34PlayArea").New())
{
    // Transparent but still present, because the scene and IsOverPartner use it for their hit
    // tests.
    erase_area->SetAlpha(0);
}

void Template34PlayTool::Init(const Xml& xml)
{
    PaintingTool::Init(xml);
    brush_effect = settings->Get("brush_visual_effect");
    erase_area->SetPosition(area_pos);
    // Cancels the scale that the area inherits from the tool: with `area_scale` 1 and a tool
    // scaled to 0.5 it gets 2, which shows as 1. The tool's scale must not be zero.
    erase_area->SetScale(area_scale / transf->scale_x, area_scale / transf->scale_y);
    AddAt(erase_area, 0);
    if (snap_snd)
        snap_snd->end_check = false;
    sound_hold = AddSound("tool_hold_sound");
    if (settings->GetReal("disable_drag", "value", 0) > 0)
        is_movable = false;
}

void Template34PlayTool::Update(double dt)
{
    PaintingTool::Update(dt);
    LoopWhile(bool(touch), sound_hold);
    if (!touch)
        return;
    PlayEffect(brush_effect);
    if (IsOverPartner())
        PlayDragonBonesAnimationForOtherObject(SettingDataList::CUSTOM_DRAGON_BONES_ANI);
}

bool Template34PlayTool::IsOverPartner() const
{
    return std::ranges::any_of(motion.play_dba_for_other_obj, [&](const ObjectMotion::Partner& row) {
        const Ref<PlayObj> partner = row.object.Lock();
        return row.keyword == SettingDataList::CUSTOM_DRAGON_BONES_ANI && partner &&
               partner->HitsBox(*erase_area);
    });
}

} // namespace Velm::Kivoro
