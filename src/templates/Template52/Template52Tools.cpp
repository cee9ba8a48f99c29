/*
 * Turns the settings of the salon's tools into the strengths, limits, sounds, pictures and areas
 * that the scene reads. Each tool's constructor passes its kind and its setting keywords to
 * Template52PlayTool, whose Init looks them up. A subclass with settings of its own calls that
 * Init first, because it fills the settings that the subclass then reads.
 */
#include "templates/Template52/Template52Tools.h"

#include "data/Resources/ResourceList.h"
#include "framework/Object/ElementNumbers.h"
#include "framework/Strokes/StrokeCut.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* AREA_SYMBOL = "Velm.Kivoro.Template52.Template52PlayArea";
constexpr int NORMAL_STRENGTH = 5; // the default of both strength settings
constexpr int MAX_STRENGTH = 1000;

int StrengthIn(const SettingDataList& settings, const char* keyword)
{
    // A missing value counts as 5. Values outside the range are pulled in: -3 becomes 0 and 5000
    // becomes 1000.
    return std::clamp(settings.GetInt(keyword, "value", NORMAL_STRENGTH), 0, MAX_STRENGTH);
}

} // namespace

// Only the pointers to the keywords are kept, and Init reads them later, so they must outlive the
// tool, as string literals do.
Template52PlayTool::Template52PlayTool(ToolType tool_type, const char* effect_keyword,
                                       const char* sound_keyword)
    : tool_type(tool_type)
    , effect_setting(effect_keyword)
    , sound_setting(sound_keyword)
{
}

void Template52PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    startPos = Point{transf->pos_x, transf->pos_y};
    interactive_effect = settings->Get(effect_setting);
    if (!click_sound && tool_type != TOOL_SCISSORS)
        click_sound = AddSound("click_sound", SettingData::DEFAULT_SND_CLICK, false);
    // The hairdryer passes no keyword and so has no sound_action; it loops on_hold instead.
    if (sound_setting)
        sound_action = AddSound(sound_setting, SettingData::DEFAULT_SND_SWIPE, false);
    // Has to follow PlayTool::Init, since the area depends on the tool's scale and working point.
    // AreaDiagonal must not be called on the two kinds left out here, whose brush_area stays null.
    if (tool_type != TOOL_SCISSORS && tool_type != TOOL_HAIRDRYER)
        InitArea(RealIn(xml, "area_scale"));
}

/// On the screen the area has the scale `area_scale`, whatever the scale of the tool.
void Template52PlayTool::InitArea(double area_scale)
{
    brush_area = Symbol::Named(AREA_SYMBOL).New();
    brush_area->SetPosition(area_pos);
    // Dividing cancels the tool's own scale: with an area_scale of 1 and a tool at 0.5, the clip
    // gets 2, and 2 * 0.5 is 1 again.
    brush_area->SetScale(area_scale / transf->scale_x, area_scale / transf->scale_y);
    brush_area->SetAlpha(0);
    if (tool_type == TOOL_COMB || tool_type == TOOL_RAZOR) // of the others only the size is read
        AddAt(brush_area, 0);
}

Point Template52PlayTool::AreaDiagonal() const
{
    return {brush_area->Width() * transf->scale_x, brush_area->Height() * transf->scale_y};
}

void Template52PlayTool::PlayInteractiveEffect()
{
    PlayTool::PlayInteractiveEffect();
    if (sound_action && sound_action->state != VelmSound::STAT_PLAYING)
        sound_action->Play();
}

void Template52PlayTool::StopWorking()
{
    if (sound_action)
        sound_action->Stop();
}

Template52PlayScissors::Template52PlayScissors()
    : Template52PlayTool(TOOL_SCISSORS, "cut_visual_effect", "cut_sound")
{
}

void Template52PlayScissors::Init(const Xml& xml)
{
    Template52PlayTool::Init(xml);
    setting_cut_trail = settings->IsOn("cut_trail");
}

Template52PlayComb::Template52PlayComb()
    : Template52PlayTool(TOOL_COMB, "brush_visual_effect", "brush_sound")
{
}

void Template52PlayComb::Init(const Xml& xml)
{
    Template52PlayTool::Init(xml);
    // The default of 5 becomes 1 degree a frame, 10 becomes 2, and 0 keeps the comb from turning
    // hair.
    setting_brush_strength = double(StrengthIn(*settings, "brush_strength")) / NORMAL_STRENGTH;
    // Not clamped. A value of 360 equals Template52PlayHairPart::NO_LIMIT and lifts the limit.
    max_rotation = settings->GetInt("max_rotation", "value", max_rotation);
    flip_hair = settings->IsOn("flip_hair");
}

Template52PlayRazor::Template52PlayRazor()
    : Template52PlayTool(TOOL_RAZOR, "shave_visual_effect", "shave_sound")
{
}

Template52PlayHairdryer::Template52PlayHairdryer()
    : Template52PlayTool(TOOL_HAIRDRYER, "dry_visual_effect", nullptr)
{
}

void Template52PlayHairdryer::Init(const Xml& xml)
{
    Template52PlayTool::Init(xml);
    // In tenths of a degree: the default gives 5 * 5 = 25, a jitter of up to 2.5 degrees. A
    // setting of 0 takes the jitter away.
    dry_strength = StrengthIn(*settings, "dry_strength") * NORMAL_STRENGTH;
    on_hold = AddSound("on_hold", "", false); // in the list, so that it pauses and stops with the scene
}

void Template52PlayHairdryer::StartBlowing()
{
    PlayClickEffect();
    if (on_hold)
        on_hold->Play(true);
}

void Template52PlayHairdryer::StopWorking()
{
    if (on_hold)
        on_hold->Stop();
}

void Template52PlayHairdryer::RotateToDirection(const Ref<InputPoint>&)
{
    // Without a centre, rotate_to keeps its last value.
    if (!hairs_center)
        return;
    // This is the direction from the hair to the dryer, which turns the left side towards the
    // hair. With the dryer at (400, 100) and the hair at (100, 100) it is 0. If the working point
    // is on the right, counting mirroring, the half turn below makes it -180.
    rotate_to = ToDegrees(std::atan2(transf->pos_y - hairs_center->y, transf->pos_x - hairs_center->x));
    if (area_pos.x * transf->scale_x > 0)
        rotate_to -= 180;
}

Template52PlayHairShaper::Template52PlayHairShaper()
    : Template52PlayTool(TOOL_HAIR_SHAPER, "tool_effect", "tool_sound")
{
}

void Template52PlayHairShaper::Init(const Xml& xml)
{
    Template52PlayTool::Init(xml);
    const Ref<Resource> resource = ResourceList::GetResource(settings->GetValue("hair_image", "value", "-1"));
    const Ref<DisplayObject> image = resource ? resource->GetBitmap() : nullptr;
    // A missing resource or picture leaves image_hair null. Strands accept that as a shaper
    // without a picture, and ChangeHairPartImage then returns false for it.
    if (const Ref<Bitmap> still = image ? StrokeCut::GenerateImage(*image) : nullptr)
        image_hair = still->GetPicture();
}

Template52PlayResetHairShapeTool::Template52PlayResetHairShapeTool()
    : Template52PlayTool(TOOL_RESET, "tool_effect", "tool_sound")
{
}

} // namespace Velm::Kivoro
