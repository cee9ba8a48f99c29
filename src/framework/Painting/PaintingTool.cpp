/*
 * Extends a draggable tool with a part that it can carry, sounds and hint steps. `GrabToolPart`
 * stores the part in `picked_obj`, and from then on `Update` keeps it at the working point. The
 * sound helpers are meant to be called in every frame and change the playback only when needed.
 */
#include "framework/Painting/PaintingTool.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/Hints/Hint.h"
#include "framework/Object/ElementNumbers.h"
#include "framework/Object/ObjectLook.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

PaintingTool::PaintingTool(int scene_id, int tool_id)
{
    SetToolIDs(scene_id, tool_id);
}

void PaintingTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    // The base has to be initialised first, since the resting position is read from `transf`.
    startPos = Point{transf->pos_x, transf->pos_y};
    area_scale = RealIn(xml, "area_scale");
    if (!click_sound)
        click_sound = AddSound("click_sound", SettingData::DEFAULT_SND_CLICK, false);
    snap_snd = AddSound("snap_sound", SettingData::DEFAULT_SND_SNAP);
}

void PaintingTool::Update(double dt)
{
    // The base class goes first, so that the part is placed by the tool's position in this frame
    // and doesn't trail behind.
    PlayTool::Update(dt);
    if (picked_obj) {
        const Point place = WorkingPoint();
        picked_obj->transf->SetPos(place.x, place.y);
    }
}

bool PaintingTool::GrabToolPart(const Ref<PlayObj>& part, Point point)
{
    if (picked_obj || !Reaches(*part, point))
        return false;
    if (snap_snd)
        snap_snd->Play();
    picked_obj = part;
    return true;
}

void PaintingTool::PlayToolBrushAnimation()
{
    constexpr const char* KEYWORD = SettingDataList::CUSTOM_DRAGON_BONES_ANI_B;
    if (std::ranges::count(look.dragon_bones_animations, KEYWORD, &ObjectLook::Mapping::keyword))
        PlayObjectAnimation(KEYWORD);
}

void PaintingTool::HintWayToLayer(Hint& hint, bool fetches_part)
{
    hint.Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
    if (fetches_part)
        hint.Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TOOL_PART, ObjectSubType::TYPE_TOOL_PART);
    hint.Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_LAYER, ObjectSubType::TYPE_LAYER);
}

void LoopWhile(bool is_wanted, const Ref<PlaySound>& sound)
{
    if (!sound)
        return;
    // Without the test of the state, a call in each frame would start the loop again and again.
    if (!is_wanted)
        sound->Stop();
    else if (sound->state != VelmSound::STAT_PLAYING)
        sound->Play(true);
}

void LingeringSound::Update(double dt)
{
    // The request is checked before the time is subtracted, so a sound asked for since the last
    // frame plays even if `dt` is longer than the timeout.
    LoopWhile(IsAskedFor(), sound);
    time_left -= dt;
}

} // namespace Velm::Kivoro
