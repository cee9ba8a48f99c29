/*
 * Runs the rubbing scene. `InitObject` sorts the objects into layers, a tool and its part; then
 * each update leads strokes to the layers, from the tool or from the fingers gathered in
 * `CheckTouch`. A layer is completed and rewarded when its remaining share and the idle time meet
 * one of the rules. The scene ends when no unfinished layer that can be rubbed remains.
 */
#include "templates/Template23/Template23Play.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template23Play> REGISTERED(23);

constexpr double FINGER_RADIUS = 25;
constexpr double LEAST_STROKE = 20; // a finger that stays closer to its place only rests
constexpr double END_SECONDS = 0.5;

/// A layer is done when less than that share is left and the child has been idle for longer than that.
constexpr struct
{
    double share_left, idle_seconds;
} DONE_RULES[] = {{0.03, -1}, {0.1, 1.5}, {0.2, 3.5}};

} // namespace

void Template23Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(layers);
    SceneNeeds::ForgetHidden(tool);
    SceneNeeds::ForgetHidden(tool_part);
    // Needs the tool, so it comes after the objects are made. Each layer converts the radius to
    // pixels of its own picture.
    for (const auto& layer : layers)
        layer->InitToolArea(tool ? tool->area_size : FINGER_RADIUS);
    LookForToolPart();
    correct_sound =
        ResourceUtils::GetSoundFromSetting(settings->Get("correct_sound"), SettingData::DEFAULT_SND_CORRECT);
    sounds.push_back(correct_sound);
}

void Template23Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_LAYER) {
        // A layer without `bmp` stays out of `layers`, because rubbing uses `bmp` without a test
        // and nothing could be erased from it.
        if (const auto layer = AddObject<Template23PlayLayer>(xml); layer->bmp)
            layers.push_back(layer);
        else
            ErrorLog::Trace("Template23PlayLayer.Update: bmp is null");
    } else if (type == ObjectTypes::TYPE_TOOL) {
        tool = AddObject<Template23PlayTool>(xml, template_data->scene_id, 0);
    } else if (type == ObjectTypes::TYPE_TOOL_PART) {
        tool_part = AddObject<PlayObj>(xml);
    } else {
        TemplatePlay::InitObject(xml);
    }
}

Ref<PlayObj> Template23Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (tool) {
        // A new touch ends the tool's stroke on each layer. The next stroke then starts where the
        // tool is, and no line is erased from its former place.
        for (const auto& layer : layers)
            layer->RemoveTouch(nullptr);
    } else if (state == STAT_ENABLED) {
        multi_touches.push_back(touch);
        time_after_action = 0;
    }
    return TemplatePlay::CheckTouch(touch);
}

void Template23Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    LookForToolPart();
    if (state != STAT_ENABLED)
        return;
    if (layers.empty() && SceneNeeds::CanBeWon(*this))
        return Disappear();

    if (!tool)
        RubWithFingers();
    else if (tool->touch && tool->touch->IsDown())
        time_after_action = 0;
    for (const auto& layer : layers)
        if (layer->hand.IsShown())
            UpdateLayer(*layer, dt);

    // A layer out of reach doesn't count as left, so it can't hold up the end.
    const auto is_left = [&](const auto& layer) { return !layer->completed && CanBeRubbed(*layer); };
    if (std::ranges::none_of(layers, is_left) && SceneNeeds::CanBeWon(*this)) {
        TimeOut();
        // Set after `TimeOut`, so that this pause replaces whatever that call may have left in
        // `timeout`.
        timeout = END_SECONDS;
        for (const auto& layer : layers)
            layer->StopDrawing();
    }
}

void Template23Play::LookForToolPart()
{
    // Tried in each update while the tool is held. Whether it carries the part shows in
    // `picked_obj`, on which `is_ready` depends.
    if (tool && tool->touch && tool_part)
        tool->GrabToolPart(tool_part, tool->WorkingPoint());
    const bool is_ready = !tool || !SceneNeeds::IsPartMissing(*this, tool_part, tool->picked_obj);
    for (const auto& layer : layers)
        layer->has_tool_part = is_ready; // fingers can't pick a part up
}

bool Template23Play::CanBeRubbed(const Template23PlayLayer& layer) const
{
    // If the tool can't be touched, no layer can be rubbed, and `Update` may end the scene as soon
    // as `CanBeWon` agrees.
    return SceneNeeds::CanBeSeen(*this, layer) && (!tool || SceneNeeds::CanBeTouched(*this, *tool));
}

void Template23Play::RubWithFingers()
{
    const auto rests = [](const Ref<InputPoint>& finger) { return finger->distance < LEAST_STROKE; };
    // With no fingers left `all_of` is true, so the idle time runs on after they are lifted.
    are_fingers_idle = std::ranges::all_of(multi_touches, rests);
    for (const Ref<InputPoint>& finger : multi_touches)
        for (const auto& layer : layers) {
            // Comes before `RemoveTouch`, so that a finger that has just gone still erases the way
            // to its last position.
            if (layer->hand.IsShown())
                layer->UpdateLayer(*finger, finger);
            if (finger->IsGone())
                layer->RemoveTouch(finger);
        }
    // Done only after the loops, since each layer has to see that the finger is gone and drop its
    // stroke.
    std::erase_if(multi_touches, [](const Ref<InputPoint>& finger) { return finger->IsGone(); });
    if (multi_touches.empty())
        for (const auto& layer : layers)
            layer->StopDrawing();
}

void Template23Play::RubWithTool(Template23PlayLayer& layer)
{
    if (tool->touch && layer.UpdateLayer(tool->WorkingPoint()))
        tool->PlayToolBrushAnimation();
    if (tool->tool_released) {
        // The next stroke has to make a whole step before the erase sound can loop again.
        layer.can_draw = false;
        layer.StopSound();
    }
}

void Template23Play::UpdateLayer(Template23PlayLayer& layer, double dt)
{
    if (tool)
        RubWithTool(layer);
    if (layer.drawing && layer.can_draw && !layer.completed) {
        layer.PlayInteractiveEffect();
        hint->ResetTime();
        if (tool && tool->touch)
            tool->PlayInteractiveEffect();
    }
    // This runs once for each layer that is shown, finished ones included. With three layers and
    // frames of 0.02 seconds the idle time grows by 0.06 a frame, so the limit of 1.5 is reached
    // after about half a second.
    if (tool ? tool->tool_released : are_fingers_idle)
        time_after_action += dt;

    // `Complete` sets `completed`, so the reward and the sound come once for a layer.
    if (layer.completed || !IsRubbedAway(layer))
        return;
    layer.Complete();
    PostReward(layer.reward, layer.Position());
    if (correct_sound)
        correct_sound->Play();
}

bool Template23Play::IsRubbedAway(const Template23PlayLayer& layer) const
{
    // With 0.02 left the first rule is met at once, since even an idle time of 0 is above -1. With
    // 0.08 left it takes more than 1.5 idle seconds, with 0.15 more than 3.5, and with 0.2 or more
    // no pause is enough.
    return std::ranges::any_of(DONE_RULES, [&](const auto& rule) {
        return layer.ShareLeft() < rule.share_left && time_after_action > rule.idle_seconds;
    });
}

void Template23Play::RefreshHintActions(const Ref<Hint>& hint)
{
    // Fingers get a single brush hint on a layer. A tool is first led to the layer, by way of the
    // part if that is missing, then brushes and is released.
    if (!tool)
        return hint->Add2(ActionData::TYPE_BRUSH, ObjectTypes::TYPE_LAYER, ObjectSubType::TYPE_LAYER);
    PaintingTool::HintWayToLayer(*hint, SceneNeeds::IsPartMissing(*this, tool_part, tool->picked_obj));
    hint->Add2(ActionData::TYPE_BRUSH);
    hint->Add2(ActionData::TYPE_RELEASE);
}

void Template23Play::PrepareToDisappear()
{
    if (tool && tool->touch)
        tool->touch->SwitchState(InputPoint::STATE_UP);
}

void Template23Play::Stop()
{
    StopEraseSounds();
    TemplatePlay::Stop();
}

void Template23Play::StopEraseSounds()
{
    for (const auto& layer : layers)
        layer->StopSound();
}

} // namespace Velm::Kivoro
