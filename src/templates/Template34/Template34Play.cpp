/*
 * Runs a scene in which layers are rubbed until their animations are over. InitObject sorts the
 * scene's objects into layers, a tool and a part for the tool; if there is no tool, the fingers in
 * `super_touches` do the rubbing. UpdateLayers tells each layer whether something is over it and
 * which touch to follow, while the layer itself plays its animation and sets `used`. The scene
 * answers that with one reward, and once no layer is left it sets `completed`, after which only
 * buttons take touches.
 */
#include "templates/Template34/Template34Play.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template34Play> REGISTERED(34);

constexpr int MOST_CORRECT_SOUNDS = 4; // at once
constexpr double END_SECONDS = 1;

} // namespace

void Template34Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(layers);
    SceneNeeds::ForgetHidden(tool);
    SceneNeeds::ForgetHidden(tool_part);
    const bool animate_on_hold = settings->IsOn("animate_on_hold", true);
    for (const auto& layer : layers)
        layer->on_hold = animate_on_hold;
    state = STATE_PLAY;
}

void Template34Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_LAYER) {
        // A layer without a picture is kept out of `layers`, so UpdateLayers neither rubs it nor
        // waits for it.
        if (const auto layer = AddObject<Template34PlayLayer>(xml, this); layer->image_obj)
            layers.push_back(layer);
        else
            ErrorLog::Trace("Template34Play.InitObject: a layer has no picture");
    } else if (type == ObjectTypes::TYPE_TOOL) {
        tool = AddObject<Template34PlayTool>(xml, template_data->scene_id, 0);
    } else if (type == ObjectTypes::TYPE_TOOL_PART) {
        tool_part = AddObject<PlayObj>(xml);
    } else {
        TemplatePlay::InitObject(xml);
    }
}

void Template34Play::RefreshHintActions(const Ref<Hint>& hint)
{
    if (tool)
        PaintingTool::HintWayToLayer(*hint, SceneNeeds::IsPartMissing(*this, tool_part, tool->picked_obj));
    else
        hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_LAYER, ObjectSubType::TYPE_LAYER);
    hint->Add2(ActionData::TYPE_BRUSH);
    hint->Add2(ActionData::TYPE_RELEASE);
}

Ref<PlayObj> Template34Play::CheckTouch(const Ref<InputPoint>& point)
{
    if (completed) {
        for (const Ref<PlayButton>& button : buttons->buttons)
            if (state != STAT_DISAPPEARING && button->TestTouch(point) != PlayObj::TOUCH_NO) {
                button->SetTouch(point);
                break;
            }
        return nullptr;
    }
    // Without a tool the finger is remembered for rubbing and still goes on to the base class. A
    // finger that hits the tool stops here, so nothing beneath the tool gets it.
    if (state == STATE_PLAY && !tool) {
        super_touches.push_back(point);
    } else if (state == STATE_PLAY && tool->TestTouch(point) != PlayObj::TOUCH_NO) {
        touch = point;
        tool->SetTouch(point);
        return nullptr;
    }
    return TemplatePlay::CheckTouch(point);
}

void Template34Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    for (const auto& layer : layers) // for the second time: branches have set their speeds to that
        layer->Update(dt);
    if (tool)
        UpdateTool();
    // Done before UpdateLayers, so that RubWithFingers doesn't choose a finger that has already
    // gone.
    std::erase_if(super_touches, [](const Ref<InputPoint>& finger) { return finger->HasEnded(); });
    if (state == STAT_ENABLED && !completed) // the base class returns to this state after a video
        state = STATE_PLAY;
    if (state == STATE_PLAY)
        UpdateLayers();
}

void Template34Play::UpdateTool()
{
    // The point is that of the tool's area, not of its origin: with the tool at x 100,
    // `area_pos.x` 30 and a scale of 2 it is 160.
    if (tool_part)
        tool->GrabToolPart(tool_part, {tool->transf->pos_x + tool->area_pos.x * tool->ScaleX(),
                                       tool->transf->pos_y + tool->area_pos.y * tool->ScaleY()});
    // Forgetting the touch makes the sounds stop once for each grab and not in every later frame.
    if (touch && touch->HasEnded()) {
        StopAllSounds();
        touch = nullptr;
    }
}

bool Template34Play::IsLeft(const Template34PlayLayer& layer) const
{
    // A used layer is left until GiveCoins has run for it, so the scene can't end before its
    // reward. An unused one counts only while it can be seen and the tool, if there is one, can be
    // touched; otherwise it would block the end.
    if (layer.used)
        return !layer.rewarded;
    return SceneNeeds::CanBeSeen(*this, layer) && (!tool || SceneNeeds::CanBeTouched(*this, *tool));
}

void Template34Play::UpdateLayers()
{
    // Tested before the loop, so the scene ends at the earliest one frame after the last reward.
    // With no layers at all, CanBeWon alone decides.
    if (std::ranges::none_of(layers, [&](const auto& layer) { return IsLeft(*layer); }) &&
        SceneNeeds::CanBeWon(*this)) {
        if (tool && tool->touch)
            tool->touch->EndManually();
        completed = true;
        StopAllSounds();
        timeout = END_SECONDS;
        return TimeOut();
    }
    for (const auto& layer : layers) {
        if (!layer->used && layer->image_obj && layer->hand.IsShown())
            tool ? RubWithTool(*layer) : RubWithFingers(*layer);
        else if (layer->used && !layer->rewarded)
            GiveCoins(*layer);
    }
}

/// The layer follows the newest finger over it that moves, or else the newest one over it.
void Template34Play::RubWithFingers(Template34PlayLayer& layer)
{
    Ref<InputPoint> rubbing;
    for (const Ref<InputPoint>& finger : super_touches)
        if (layer.image_obj->HitsBox(finger->Position()) &&
            (!rubbing || rubbing->IsResting() || !finger->IsResting()))
            rubbing = finger;
    // `brush_active` still holds the last frame's answer here. A finger that has just come over
    // the layer, or replaced another, therefore goes through OnTouchFocus, and OnTouch is called
    // directly only from the next frame on.
    if (rubbing && layer.brush_active && layer.touch == rubbing)
        layer.OnTouch();
    else if (rubbing)
        layer.OnTouchFocus(rubbing);
    layer.brush_active = bool(rubbing);
}

void Template34Play::RubWithTool(Template34PlayLayer& layer)
{
    if (SceneNeeds::IsPartMissing(*this, tool_part, tool->picked_obj))
        return;
    layer.brush_active = tool->touch && layer.image_obj->HitsBox(*tool->erase_area);
    // Needed only when the touch changes; after that the layer's own Update calls OnTouch while
    // the touch is active.
    if (layer.brush_active && layer.touch != tool->touch)
        layer.OnTouchFocus(tool->touch);
}

void Template34Play::GiveCoins(Template34PlayLayer& layer)
{
    PostReward(layer.reward, layer.Position());
    // Keeps the reward to one for each layer, since UpdateLayers comes here only while this is
    // false.
    layer.rewarded = true;
    const auto is_heard = [](const Ref<PlaySound>& sound) { return bool(sound->channel); };
    // `correct_sounds` also keeps sounds that are over, so only those with a channel are counted.
    // While four are heard, a fifth layer gets its coins without a sound.
    if (layer.correct_sound && std::ranges::count_if(correct_sounds, is_heard) < MOST_CORRECT_SOUNDS)
        correct_sounds.emplace_back(layer.correct_sound)->Play();
}

void Template34Play::Deactivate()
{
    TemplatePlay::Deactivate();
    StopAllSounds();
}

void Template34Play::StopAllSounds()
{
    // A paused erase sound is left alone, as OnTouch takes it up again with Resume.
    for (const auto& layer : layers)
        if (layer->erase_sound && layer->erase_sound->state == VelmSound::STAT_PLAYING)
            layer->erase_sound->Stop();
    if (tool && tool->click_sound)
        tool->click_sound->Stop();
}

} // namespace Velm::Kivoro
