/*
 * Runs a hairdressing scene with several tools that work on one list of strands. `CheckTouch`
 * picks the tool and decides which finger drives it, and `Update` applies that tool to
 * `hair_parts` in each frame until the stroke ends. Hair that falls stays in the list, marked by
 * `cutted_part`, until its animation is over, so the tools have to pass over it. A snapshot moves
 * the scene to `STAT_WAITING_NEXT`, where touches go only to the photo part.
 */
#include "templates/Template52/Template52Play.h"

#include "data/ObjectAlign.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Hints/Hint.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/SceneNeeds.h"
#include "framework/Strokes/StrokeCut.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;
using Strand = Ref<Template52PlayHairPart>;

namespace
{

const SceneKind<Template52Play> REGISTERED(52);

// Tools with the same id share one lock.
constexpr int SCISSORS_LOCK = 0, COMB_LOCK = 1, SHARED_LOCK = 2;
constexpr double TRAIL_WIDTH = 0.5, TRAIL_WIDTH_AFTER_GAP = 0.2;
constexpr double FIXED_RAZOR_REACH = 0.25; // to each side of the finger, in widths of the razor's area

int SubtypeOf(const Xml& xml)
{
    return Numbers::Integer(xml.Child("subtype").Text());
}

// Tests the pixels of the strand's picture, so a tool over a transparent part of it doesn't count.
// Falling hair is never under a tool.
bool IsUnder(const Template52PlayHairPart& strand, const std::vector<Point>& samples)
{
    return !strand.cutted_part &&
           std::ranges::any_of(samples, [&](Point sample) { return strand.GetPixel(sample); });
}

} // namespace

Template52Play::Template52Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_clear(RequiredChild<PlayButton>("btn_clear"))
    , photo(*this)
    , cut(*this)
{
    btn_clear->alignment = ObjectAlign::ALIGN_RIGHT;
}

// Building

void Template52Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(hair_parts);
    SceneNeeds::ForgetHidden(tools);
    // `AddTool` has already selected the last tool, but that one may just have left the list, so
    // the choice is made again from those that remain.
    selected_tool = tools.empty() ? Template52PlayTool::TOOL_NONE : tools.back()->tool_type;
    // Has to wait until the base class has read all objects, since a tool may come after the
    // strands it affects.
    PrepareStrands();
    photo.Init();
    movable_tools = settings->IsOn("movable_tools", true);
    cut.play_blob_in_animation = settings->IsOn("play_cut_animation");
    if (movable_tools && scissors && scissors->setting_cut_trail)
        Add(cut_trail = Make<SwipeTrail>(TRAIL_WIDTH, TRAIL_WIDTH_AFTER_GAP));
    // The scene's setting can only take the mobility away. A tool that is fixed by itself stays
    // fixed.
    for (const auto& tool : tools)
        tool->is_movable = tool->is_movable && movable_tools;
    btn_next->SetVisible(true);
}

void Template52Play::InitHint(const Ref<Hint>& hand)
{
    hand->SetTimeDelay(Hint::DELAY_BEFORE_NEXT);
}

void Template52Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    // Both the type and the subtype have to match. Another gameplay object falls through to the
    // photo part, and then to the base class.
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT && SubtypeOf(xml) == ObjectSubType::TYPE_HAIR_PART)
        hair_parts.push_back(AddObject<Template52PlayHairPart>(xml));
    else if (type == ObjectTypes::TYPE_TOOL)
        InitTool(xml);
    else if (!photo.InitObject(xml))
        TemplatePlay::InitObject(xml);
}

// Makes a tool and enters it in the scene and in `tools`. The ids are set before `Init` runs. Each
// call also selects its tool, so the last one in the data wins.
template <class Tool>
Ref<Tool> Template52Play::AddTool(const Xml& xml, int lock_id)
{
    auto tool = Make<Tool>();
    tool->SetToolIDs(template_data->scene_id, lock_id);
    tool->Init(xml);
    Append(tool);
    tools.push_back(tool);
    selected_tool = tool->tool_type;
    return tool;
}

void Template52Play::InitTool(const Xml& xml)
{
    // A second tool of the same kind replaces the first in its member, though both stay in
    // `tools`. Only the shapers are all kept, in a list of their own. An unknown subtype adds
    // nothing.
    switch (SubtypeOf(xml)) {
    case ObjectSubType::TYPE_SCISSORS:
        scissors = AddTool<Template52PlayScissors>(xml, SCISSORS_LOCK);
        break;
    case ObjectSubType::TYPE_COMB:
        comb = AddTool<Template52PlayComb>(xml, COMB_LOCK);
        break;
    case ObjectSubType::TYPE_RAZOR:
        razor = AddTool<Template52PlayRazor>(xml, SHARED_LOCK);
        break;
    case ObjectSubType::TYPE_HAIRDRYER:
        hairdryer = AddTool<Template52PlayHairdryer>(xml, SHARED_LOCK);
        break;
    case ObjectSubType::TYPE_HAIR_SHAPER:
        hair_shaper_tools.push_back(AddTool<Template52PlayHairShaper>(xml, SHARED_LOCK));
        break;
    case ObjectSubType::TYPE_HAIR_RESET_TOOL:
        reset_tool = AddTool<Template52PlayResetHairShapeTool>(xml, SHARED_LOCK);
        break;
    }
}

void Template52Play::PrepareStrands()
{
    for (const Strand& strand : hair_parts) {
        // Without a comb or a hairdryer the strands keep their own values.
        if (comb) {
            strand->handling.brush_strength = comb->setting_brush_strength;
            strand->handling.max_rotation = comb->max_rotation;
        }
        if (hairdryer)
            strand->handling.dry_strength = hairdryer->dry_strength;
        // The pictures are handed over in the order of `hair_shaper_tools`, because a shaper's
        // index there is later used as the index of its picture.
        for (const auto& shaper : hair_shaper_tools)
            strand->SetHairPartImage(shaper->image_hair);
    }
}

// Touches

Ref<PlayObj> Template52Play::CheckTouch(const Ref<InputPoint>& touch)
{
    touch_point.Offer(touch);
    if (state == STAT_WAITING_NEXT) {
        photo.CheckTouch(touch);
        return nullptr;
    }
    if (touch_point.touch != touch && !touch_point.touch->HasEnded() && !touch_point.touch->IsResting())
        return nullptr; // nothing disturbs the hand that works
    // Comes before the trail and the hairdryer are looked at, so that a touch which picks a tool
    // already counts for that one.
    SelectTool(touch);
    if (movable_tools) {
        if (cut_trail && selected_tool == Template52PlayTool::TOOL_SCISSORS)
            cut_trail->CheckTouch(touch);
        if (photo_gallery->CheckTouch(touch))
            return nullptr;
        if (selected_tool == Template52PlayTool::TOOL_HAIRDRYER)
            AimHairdryer();
    }
    return TemplatePlay::CheckTouch(touch);
}

void Template52Play::SelectTool(const Ref<InputPoint>& touch)
{
    Ref<Template52PlayTool> best;
    int best_score = PlayObj::TOUCH_NO;
    // Goes from the last tool to the first and takes only a better score, so of two equal ones the
    // later added wins. Starting at `TOUCH_NO` leaves out the tools that weren't hit.
    for (auto tool = tools.rbegin(); tool != tools.rend(); ++tool) {
        if (const int score = (*tool)->TestTouch(touch); score > best_score) {
            best_score = score;
            best = *tool;
        }
    }
    if (!best)
        return;
    selected_tool = best->tool_type;
    // With fixed tools a tap on a tool only selects it. The touch is dropped, so that it doesn't
    // also work on the hair there.
    if (!movable_tools)
        touch_point.Drop();
    if (const auto shaper = best.As<Template52PlayHairShaper>())
        hair_shaper_id = int(std::ranges::find(hair_shaper_tools, shaper) - hair_shaper_tools.begin());
}

void Template52Play::AimHairdryer()
{
    // Averages the pivot points by adding each one's share. Two strands at x 100 and 300 give 50 +
    // 150 = 200. Without strands the centre stays unset.
    hairdryer->hairs_center.reset();
    for (const Strand& strand : hair_parts)
        hairdryer->hairs_center = hairdryer->hairs_center.value_or(Point{}) +
                                  strand->global_pivot_point * (1.0 / double(hair_parts.size()));
    hairdryer->StartBlowing();
}

// Every frame

void Template52Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    photo_gallery->Update(dt);
    // Comes before the state is tested, so that after a click on this button no tool works in the
    // same frame.
    if (btn_clear->Clicked()) {
        touch_point.Drop();
        EndStroke();
        state = STAT_FAILED;
    }
    if (state == STAT_ENABLED)
        UpdatePlay();
    else if (state == STAT_WAITING_NEXT && photo.btn_back->Clicked())
        state = STAT_FAILED;

    // Follows `UpdatePlay`, so the tool still works at the finger's last position before the
    // stroke ends.
    if (touch_point.EndsStroke())
        EndStroke();
}

void Template52Play::UpdatePlay()
{
    if (btn_next->Clicked()) {
        btn_next->StartMovements(SettingDataList::DISAPPEAR_ANI);
        PostReward({settings->GetInt("give_coins", "value", setting_coin_value),
                    settings->GetInt("give_exp", "value", setting_exp_value), status_bar_id, status_amount},
                   btn_next->Position());
        GenerateSmartObj(); // now, since the haircut can't be made again
        state = STAT_GAME_FINISHED;
    }
    if (touch_point.touch && !touch_point.touch->IsGone())
        UseSelectedTool();
    // The tools walk through `hair_parts` and don't take falling hair out of it themselves; it is
    // removed here, when their loops are done.
    RemoveFallenHair();
    if (photo.IsAskedFor())
        TakeSnapShot();
}

void Template52Play::UseSelectedTool()
{
    // A finger that only rests doesn't hold the hint back.
    if (!touch_point.touch->IsResting())
        hint->ResetTime();
    switch (selected_tool) {
    case Template52PlayTool::TOOL_SCISSORS:
        return CutHair();
    case Template52PlayTool::TOOL_COMB:
        return BrushHair();
    case Template52PlayTool::TOOL_RAZOR:
        return ShaveHair();
    case Template52PlayTool::TOOL_HAIRDRYER:
        return DryHair();
    case Template52PlayTool::TOOL_HAIR_SHAPER:
        // The same number picks the tool here and the picture in each strand.
        return ChangeHairPartImage(*hair_shaper_tools.at(hair_shaper_id), hair_shaper_id);
    case Template52PlayTool::TOOL_RESET:
        return ChangeHairPartImage(*reset_tool, Template52PlayHairPart::OWN_IMAGE);
    case Template52PlayTool::TOOL_NONE:
        return;
    }
}

void Template52Play::EndStroke()
{
    for (const auto& tool : tools)
        tool->StopWorking();
    if (selected_tool == Template52PlayTool::TOOL_COMB)
        for (const Strand& strand : hair_parts)
            strand->StopBrushing();
    if (cut_trail)
        cut_trail->RemoveTrail();
}

void Template52Play::RemoveFallenHair()
{
    std::erase_if(hair_parts, [&](const Strand& strand) {
        // Keeps strands that aren't cut, and those whose disappearing still plays.
        if (!strand->cutted_part || strand->IsDisappearIsPlaying())
            return false;
        std::erase(strand->sounds, strand->shave_action_sound); // it plays to its end
        RemoveObject(strand);
        return true;
    });
}

// The tools

std::vector<Point> Template52Play::SamplesOf(const Template52PlayTool& tool) const
{
    // Gives the points of the stage at which a tool touches hair. A fixed tool works just at the
    // finger, and a released one nowhere. Otherwise the points run along the diagonal of the
    // working area: with the middle at (100, 100) and a diagonal of (40, 20), from (80, 90) to
    // (120, 110).
    if (!movable_tools)
        return {touch_point.touch->Position()};
    if (tool.tool_released)
        return {};
    const Point diagonal = tool.AreaDiagonal();
    return StrokeCut::Samples(tool.WorkingPoint() - diagonal * 0.5, diagonal);
}

void Template52Play::CutHair()
{
    if (!IsActing(*scissors))
        return;
    // A second finger on the screen drives the tools, but it doesn't move scissors that the first one holds.
    const Ref<InputPoint>& touch = movable_tools && scissors->touch ? scissors->touch : touch_point.touch;
    const Point blade = movable_tools ? scissors->WorkingPoint() : touch->Position();
    if (cut_trail)
        cut_trail->DrawTrail(cut_trail->FromStage(blade));
    const Point movement = {touch->dx, touch->dy};
    // The line starts one movement back, where the blade came from, so a fast stroke doesn't jump
    // over hair. With the blade at x 300 and a movement of 40, it runs from 260 to 300.
    if (cut.CutHair(blade - movement, movement))
        scissors->PlayInteractiveEffect();
}

void Template52Play::BrushHair()
{
    // A released comb gives no points, so the loop then stops the brushing of all strands. The
    // same happens to a strand that the comb has just left.
    const std::vector<Point> samples = SamplesOf(*comb);
    for (const Strand& strand : hair_parts) {
        if (IsUnder(*strand, samples)) {
            strand->Brush(touch_point.touch, comb->flip_hair);
            comb->PlayInteractiveEffect();
        } else {
            strand->StopBrushing();
        }
    }
}

void Template52Play::ShaveHair()
{
    if (!IsActing(*razor))
        return;
    // A razor area 80 wide gives a reach of 20, and so a square of 40 x 40 around the finger. This
    // is used only for a fixed razor; a movable one takes its real area.
    const double reach = razor->brush_area->Width() * FIXED_RAZOR_REACH;
    const Rect area = movable_tools ? razor->brush_area->BoundsIn(nullptr)
                                    : Rect{touch_point.touch->x - reach, touch_point.touch->y - reach,
                                           2 * reach, 2 * reach};
    for (const Strand& strand : hair_parts) {
        // The pivot point decides, not the picture, so a strand that the razor meets only at its
        // tip stays. The point is converted because the area is in stage coordinates.
        if (strand->cutted_part || !area.Contains(obj_cont->ToStage(strand->global_pivot_point)))
            continue;
        strand->PlayDisappearAnim();
        razor->PlayInteractiveEffect();
        if (strand->shave_action_sound)
            strand->shave_action_sound->Play();
    }
}

void Template52Play::DryHair()
{
    if (!IsActing(*hairdryer))
        return;
    // The strands turn in relation to the finger, in the container's coordinates. All strands that
    // aren't falling get the call, and not just those under the tool.
    const Point place = obj_cont->FromStage(*touch_point.touch);
    for (const Strand& strand : hair_parts) {
        if (strand->cutted_part)
            continue;
        strand->DryRotate(place);
        // With movable tools `AimHairdryer` has already started the blowing when the touch came.
        if (!movable_tools)
            hairdryer->PlayInteractiveEffect();
    }
}

void Template52Play::ChangeHairPartImage(Template52PlayTool& tool, int index)
{
    const std::vector<Point> samples = SamplesOf(tool);
    // The order of the tests matters: the change comes last, and only for hair under the tool that
    // doesn't show this picture yet. So holding the tool still doesn't repeat the effect.
    for (const Strand& strand : hair_parts)
        if (strand->image_changed != index && IsUnder(*strand, samples) && strand->ChangeHairPartImage(index))
            tool.PlayInteractiveEffect();
}

// The end

void Template52Play::TakeSnapShot()
{
    // Ends the tools' work and removes the trail first, so that neither gets into the picture. The
    // button and the hint are hidden for the same reason, and come back right after it.
    EndStroke();
    btn_clear->SetVisible(false);
    hint_cont->SetVisible(false);
    GenerateSmartObj();
    photo.TakeSnapShot();
    btn_clear->SetVisible(true);
    hint_cont->SetVisible(true);
    state = STAT_WAITING_NEXT;
}

void Template52Play::EndAnimations()
{
    for (const Ref<PlayObj>& object : objects)
        object->animator->PauseAll({SettingDataList::IDLE_ANI, SettingDataList::DISAPPEAR_ANI});
    // Falling hair is passed over, so its own motion goes on.
    for (const Strand& strand : hair_parts)
        if (!strand->cutted_part)
            strand->motion.StopMovements();
}

} // namespace Velm::Kivoro
