/*
 * Runs a painting scene in which tools, or the bare finger if there are none, bring layers to view
 * or wipe them away. Init picks one of three ways to paint: a single canvas for all layers,
 * separate layers with bitmaps of their own, or copies made from `sources` when a tool is touched.
 * CheckTouch starts strokes, and Update carries them on, ends them, pays rewards and looks for the
 * end of the scene. What `layers` holds depends on the way chosen, and main_layer is null unless
 * it is the single canvas.
 */
#include "templates/Template40/Template40Play.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Random.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template40Play> REGISTERED(40);

constexpr double FINGER_SIZE = 100, FINGER_SMOOTHNESS = 20;
constexpr double END_SECONDS = 1;

/// The longer the child rests, the less of a layer has to show.
bool IsGoodEnough(double share, double idle_seconds)
{
    // A share of 0.8 passes after more than 1.5 seconds of rest, 0.6 from 3 seconds on, and 0.5 at
    // no time.
    return share >= 0.95 || (share >= 0.7 && idle_seconds > 1.5) || (share > 0.5 && idle_seconds >= 3);
}

} // namespace

Template40Play::Template40Play(const Symbol& art)
    : PageScene(art)
    , photo(*this)
{
}

// Building

void Template40Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    auto_complete_layers = settings->IsOn("auto_complete_layers", true);
    optimise = settings->IsOn("optimise");
    drag_tools = settings->IsOn("drag_tools", true);
    correct_sound =
        ResourceUtils::GetSoundFromSetting(settings->Get("correct_sound"), SettingData::DEFAULT_SND_CORRECT);
    sounds.push_back(correct_sound);
    photo.Init();
    btn_next->SetVisible(next_button && !auto_complete_layers);

    // The state is chosen by the tools that are left, so the hidden ones have to go first. The
    // parts go before PartOf is asked about them.
    SceneNeeds::ForgetHidden(tools);
    SceneNeeds::ForgetHidden(tool_parts);
    state = tools.empty() ? STAT_HAS_NO_TOOL : STAT_HAS_TOOL;
    for (const auto& tool : tools)
        tool->needs_part = bool(PartOf(*tool));
    if (TakesSingleCanvas())
        InitSingleCanvas();
    else
        InitSeparateLayers();
    SetHint();
    InitToolScrollMode();

    if (!tools.empty() && sources.empty() && SceneNeeds::CanBeWon(*this)) {
        ErrorLog::Report("Template40Play.Init: the scene has no layers");
        state = STAT_COMPLETED;
    }
}

void Template40Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_LAYER)
        InitLayer(xml);
    else if (type == ObjectTypes::TYPE_TOOL)
        tools.push_back(AddObject<Template40PlayTool>(xml, template_data->scene_id, int(tools.size())));
    else if (type == ObjectTypes::TYPE_TOOL_PART)
        tool_parts.push_back(AddObject<Template40PlayToolPart>(xml));
    else if (!photo.InitObject(xml))
        TemplatePlay::InitObject(xml);
}

void Template40Play::InitLayer(const Xml& xml)
{
    // The layer joins the scene after its box is known. One without a usable size or with
    // hidden_object is left out, and its sounds are stopped.
    const auto layer = Make<Template40PlayLayer>();
    layer->Init(xml);
    const Rect box = layer->RestingBounds();
    const auto fits = [](double side) { return side >= 1 && side < Picture::MAX_SIDE; };
    if (!fits(box.width) || !fits(box.height)) {
        ErrorLog::Trace("Template40Play.InitObject: a layer has no usable picture");
    } else if (!layer->hidden_object) {
        Append(layers.emplace_back(layer));
        // The XML is kept because MakeCopiesFor builds new layers from it later.
        sources.push_back({xml, layer->tool_relation_id});
        return;
    } else {
        hides_things = true;
    }
    layer->StopSounds();
}

bool Template40Play::TakesSingleCanvas() const
{
    const auto is_smart = [](const Ref<PlayObj>& object) {
        return object->type == ObjectTypes::TYPE_SMART_OBJECT;
    };
    // One canvas can stand for the layers if nothing lies between them. Indexes 4 and 5 are fine,
    // but with 4 and 7 the objects at 5 and 6 would end up above or below all of the layers.
    const auto are_apart = [&](const auto& lower, const auto& upper) {
        return obj_cont->IndexOf(upper.Get()) != obj_cont->IndexOf(lower.Get()) + 1;
    };
    // Each tool has to erase unrelated layers, because a stamp on the canvas replaces whatever was
    // there. Automatic completion is ruled out, since it needs the progress of each layer, which
    // the canvas doesn't keep.
    return !tools.empty() && settings->IsOn("enable_one_layer", true) && !auto_complete_layers &&
           std::ranges::all_of(tools, [](const auto& tool) { return tool->erase_unrelated_layers; }) &&
           std::ranges::count_if(objects, is_smart) < 2 && Template40MainLayer::CanHold(layers) &&
           std::ranges::adjacent_find(layers, are_apart) == layers.end();
}

void Template40Play::InitSingleCanvas()
{
    main_layer = Make<Template40MainLayer>(layers, optimise);
    // The canvas takes the place of the first layer in both lists, and that place has to be looked
    // up before the layers are taken out. `layers` itself stays filled, as UpdateTools and SetHint
    // still read it.
    obj_cont->AddAt(main_layer, obj_cont->IndexOf(layers.front().Get()));
    objects.insert(std::ranges::find(objects, Ref<PlayObj>(layers.front())), main_layer);
    TakeOutLayers();
}

void Template40Play::InitSeparateLayers()
{
    painted_layer_on_top = settings->IsOn("painted_layer_on_top");
    if (painted_layer_on_top) {
        // The box is measured while the layers are still there. The list then starts empty and
        // fills with copies as tools are touched.
        copies_bounds = Template40MainLayer::BoundsOf(layers);
        TakeOutLayers();
        layers.clear();
    }
    std::erase_if(layers, [this](const auto& layer) {
        layer->auto_complete = auto_complete_layers;
        if (layer->InitBitmaps())
            return false;
        TakeOut(*layer);
        return true;
    });
}

void Template40Play::TakeOutLayers()
{
    for (const auto& layer : layers)
        TakeOut(*layer);
}

void Template40Play::TakeOut(Template40PlayLayer& layer)
{
    // The caller's list still holds the layer, which keeps it alive after its parent and `objects`
    // have let go.
    layer.StopSounds();
    layer.RemoveFromParent();
    std::erase(objects, Ref<PlayObj>(&layer));
}

void Template40Play::InitToolScrollMode()
{
    const auto begin = RequiredChild<PlayButton>("btn_scroll_begin"),
               end = RequiredChild<PlayButton>("btn_scroll_end");
    const auto bar =
        Make<Template40PlayToolScrollView>(settings->GetValue("scrollable_tools", "value", "0"), tools);
    if (bar->IsNotNeeded()) {
        for (const Ref<PlayButton>& button : {begin, end}) {
            button->RemoveFromParent();
            std::erase(buttons->buttons, button); // or it would go on taking touches
        }
        return;
    }
    AddAt(tool_scrollview = bar, IndexOf(obj_cont.Get()));
    bar->Init(begin, end);
}

// Touches

Ref<PlayObj> Template40Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (photo_gallery->CheckTouch(touch)) {
        for (const Ref<PlayButton>& button : {btn_next, photo.btn_back})
            if (button->TestTouch(touch) != PlayObj::TOUCH_NO)
                button->state = PlayObj::STAT_CLICKED;
        return nullptr;
    }
    // Cleared on each touch, so that the animation set for an earlier tool doesn't stay; TouchTool
    // sets it again for the tool now touched.
    for (const Ref<PlayObj>& object : objects)
        object->motion.brushing_with_tool_anim_keyword.clear();
    Ref<PlayObj> touched = TemplatePlay::CheckTouch(touch);
    interacting = state == STAT_HAS_NO_TOOL;
    if (state == STAT_HAS_NO_TOOL) {
        intelli_timer = 0;
        touch_no_tool.Offer(touch);
    }
    const auto tool = touched.As<Template40PlayTool>();
    if (tool && state == STAT_HAS_TOOL)
        TouchTool(tool);
    NoteTouch(touch, touched.As<PlayButton>() || (tool && tool == selected_tool) ? touched : nullptr);
    if (state != STAT_HAS_TOOL)
        return touched;

    // A selected tool stays in its place and takes over each new touch, wherever it lands. On the
    // canvas its last position moves there too, or a line would run from the end of the stroke
    // before.
    if (selected_tool) {
        selected_tool->touch = touch;
        if (main_layer)
            main_layer->SetLastBrushPos(*selected_tool,
                                        touch->Position() + Point{1, 1}); // so that a tap leaves a dot
    }
    if (tool_scrollview && tool_scrollview->CheckTouch(touch))
        tool_scrollview->SetActiveTool(tool);
    return touched;
}

void Template40Play::TouchTool(const Ref<Template40PlayTool>& tool)
{
    for (const ObjectMotion::Partner& row : tool->motion.play_dba_for_other_obj)
        if (const Ref<PlayObj> partner = row.object.Lock();
            partner && partner->dragon_bones_obj && row.keyword == SettingDataList::CUSTOM_DRAGON_BONES_ANI)
            partner->motion.brushing_with_tool_anim_keyword = row.animation;

    if (selected_tool && selected_tool != tool) // or it would paint on under its own finger
        selected_tool->LoseTouch();
    // With drag_tools off, a touch selects the tool. A tool that still needs its part clears the
    // selection instead.
    selected_tool = !drag_tools && !tool->needs_part && tool->touch ? tool : nullptr;
    if (selected_tool)
        selected_tool->StayInPlace();

    // A stroke on the canvas starts where the tool is now. When painting on top, a change of
    // relation id brings new copies, while the same tool touched again goes on in the ones it has.
    if (main_layer)
        main_layer->SetLastBrushPos(*tool, tool->Area());
    else if (painted_layer_on_top && current_layer_id != tool->layer_realation_id)
        MakeCopiesFor(*tool);
    if (tool->always_on_top)
        obj_cont->Add(tool);
    RaisePart(*tool);
}

void Template40Play::MakeCopiesFor(Template40PlayTool& tool)
{
    for (const LayerSource& source : sources) {
        if (source.relation != tool.layer_realation_id)
            continue;
        // Older copies lie under the new ones and have to stay, so the tool must not erase them.
        tool.erase_unrelated_layers = false;
        current_layer_id = tool.layer_realation_id;
        if (layers.size() >= MOST_COPIES)
            MergeOldestCopy();
        layers.emplace_back(AddObject<Template40PlayLayer>(source.xml))->InitBitmaps();
    }
}

void Template40Play::MergeOldestCopy()
{
    const Ref<Template40PlayLayer> oldest = layers.front();
    if (!merged_copies) {
        merged_copies = Make<Template40MergedCopies>(copies_bounds);
        // At the index of the oldest copy, the merged picture lies under the copies that remain.
        obj_cont->AddAt(merged_copies, obj_cont->IndexOf(oldest.Get()));
        objects.insert(std::ranges::find(objects, Ref<PlayObj>(oldest)), merged_copies);
    }
    merged_copies->TakeIn(*oldest);
    // The copy's own record of painting goes away with it, so it is saved here for IsPainted.
    is_painted = is_painted || oldest->IsPainted();
    layers.erase(layers.begin());
    RemoveObject(oldest);
}

void Template40Play::RaisePart(const Template40PlayTool& tool)
{
    const auto part = tool.picked_obj.As<Template40PlayToolPart>();
    if (!part || !tool.always_on_top)
        return;
    // Add puts the part last, above the tool, which was last until then. In a container of 10 that
    // is tool 8 and part 9; moving the part to 10 - 2 = 8 pushes the tool up to 9.
    obj_cont->Add(part);
    if (!part->on_top)
        obj_cont->AddAt(part, obj_cont->Count() - 2);
}

/// Returns the first part that still waits for this tool, or null.
Ref<Template40PlayToolPart> Template40Play::PartOf(const Template40PlayTool& tool) const
{
    for (const auto& part : tool_parts)
        if (part->tool_relation_id == tool.part_realation_id)
            return part;
    return nullptr;
}

void Template40Play::ForgetLostParts()
{
    const auto is_lost = [&](const auto& part) { return !SceneNeeds::CanBeSeen(*this, *part); };
    if (std::ranges::none_of(tool_parts, is_lost))
        return;
    // The tools that wait for a part are noted before the erasure, because PartOf might find
    // nothing for them afterwards. Another part with the same id keeps needs_part set; otherwise
    // it is cleared.
    std::vector<Ref<Template40PlayTool>> waiting;
    std::ranges::copy_if(tools, std::back_inserter(waiting),
                         [&](const auto& tool) { return !tool->IsReady() && PartOf(*tool); });
    std::erase_if(tool_parts, is_lost);
    for (const auto& tool : waiting)
        tool->needs_part = bool(PartOf(*tool));
}

void Template40Play::GrabToolPart(Template40PlayTool& tool)
{
    // The search has an effect: tool.GrabToolPart tries the matching parts in turn, and the first
    // success ends it. That part then leaves the list, so no other tool can take it.
    const auto grabbed = std::ranges::find_if(tool_parts, [&](const auto& part) {
        return part->tool_relation_id == tool.part_realation_id && tool.GrabToolPart(part, tool.Area());
    });
    if (grabbed == tool_parts.end())
        return;
    tool_parts.erase(grabbed);
    RaisePart(tool);
    SetHint();
    if (main_layer)
        main_layer->SetLastBrushPos(tool, tool.Area());
}

// Every frame

void Template40Play::Update(double dt)
{
    // A released tool drops its touch in the base class's update.
    const bool can_reset_pos =
        std::ranges::any_of(tools, [](const auto& tool) { return tool->touch && tool->touch->HasEnded(); });
    if (state == STAT_HAS_TOOL && can_reset_pos)
        EndStrokes();
    PageScene::Update(dt);
    photo_gallery->Update(dt);
    UpdateButtons();
    if (!interacting)
        CompleteIdleLayers(dt);

    if (state == STAT_HAS_TOOL) {
        UpdateTools();
        UpdateLayersWithTools();
    } else if (state == STAT_HAS_NO_TOOL) {
        UpdateLayersWithFinger();
    } else if (state == STAT_WAITING_NEXT) {
        if (photo.btn_back->Clicked())
            state = STAT_FAILED;
        for (const auto& layer : layers)
            PayForPaintingTime(*layer);
    }
    if (tool_scrollview)
        tool_scrollview->UpdateScrollView(dt);
}

void Template40Play::UpdateButtons()
{
    if (btn_next->Clicked() && (state == STAT_HAS_TOOL || state == STAT_HAS_NO_TOOL))
        TimeOut();
    if (state == STAT_WAITING_NEXT) // a finished picture can be photographed, too
        photo.btn_take_photo->is_retired = photo.btn_back->is_retired = false;
    if (photo.IsAskedFor() && state != STAT_DISAPPEARING && state != STAT_COMPLETED) {
        photo.TakeSnapShot();
        state = STAT_WAITING_NEXT;
    }
}

void Template40Play::CompleteIdleLayers(double dt)
{
    for (const auto& layer : layers) {
        intelli_timer += dt;
        // Layers shown from the start are completed by erasing, so a large visible share says
        // nothing about them.
        if (layer->show_on_start || layer->erased || !IsGoodEnough(layer->area_left, intelli_timer))
            continue;
        layer->erased = true;
        Award(*layer);
        SetHint();
    }
}

void Template40Play::UpdateTools()
{
    ForgetLostParts();
    for (const auto& tool : tools) {
        if (!tool->touch)
            continue;
        if (!tool->IsReady())
            GrabToolPart(*tool);
        // IsReady is asked again, so a tool that has just got its part can paint in the same
        // frame.
        if (!tool->IsReady() || !main_layer || !main_layer->Draw(*tool))
            continue;
        // A stamp counts as painting if the tool has a layer to show, or if one shown from the
        // start could be wiped. An eraser on a canvas that began empty leaves is_painted as it
        // was.
        is_painted = is_painted || std::ranges::any_of(layers, [&](const auto& layer) {
                         return layer->show_on_start || layer->tool_relation_id == tool->layer_realation_id;
                     });
        if (interacting)
            hint->ResetTime();
        tool->PlayDrawVisualEffect();
        tool->sound_draw.Ask();
        tool->sound_erase.Ask();
    }
}

void Template40Play::UpdateLayersWithTools()
{
    for (const auto& layer : layers) {
        if (layer->erased && !layer->awarded)
            Award(*layer);
        for (const auto& tool : tools) {
            if (!tool->touch)
                continue;
            LoopWhile(true, tool->sound_hold);
            interacting = true;
            if (tool->touch->IsDown())
                intelli_timer = 0;
            // UpdateTools has already drawn on the single canvas for this frame.
            if (!main_layer)
                PaintLayer(*layer, *tool);
        }
        PayForPaintingTime(*layer);
    }
    WinIfComplete();
}

void Template40Play::PaintLayer(Template40PlayLayer& layer, Template40PlayTool& tool)
{
    if (!tool.IsReady())
        return;
    const Template40PlayLayer::Brush brush = {tool.area_size, tool.smoothness, optimise};
    // DrawLine and EraseLine do the painting as they are tested, so the order of the conditions
    // matters: a tool doesn't erase a layer of its own id, and EraseLine comes after the checks
    // that permit it.
    if (layer.tool_relation_id == tool.layer_realation_id) {
        if (layer.DrawLine(tool.touch->id, tool.Area(), brush)) {
            hint->ResetTime();
            layer.PlayDrawVisualEffect();
            tool.sound_draw.Ask();
            tool.PlayToolBrushAnimation();
        }
    } else if (layer.local_state == PlayObj::STAT_ENABLED && tool.erase_unrelated_layers &&
               layer.EraseLine(tool.touch->id, tool.Area(), brush)) {
        tool.PlayDrawVisualEffect();
        layer.PlayDrawVisualEffect();
        tool.sound_erase.Ask();
        tool.PlayToolBrushAnimation();
    }
    if (layer.sound_draw.IsAskedFor())
        tool.PlayDrawVisualEffect();
}

void Template40Play::UpdateLayersWithFinger()
{
    if (touch_no_tool.EndsStroke())
        EndStrokes();
    const Ref<InputPoint>& touch = touch_no_tool.touch;
    if (interacting = touch && touch->distance >= Template40PlayLayer::DRAW_DIST; interacting)
        intelli_timer = 0;
    for (const auto& layer : layers) {
        if (layer->erased && !layer->awarded)
            Award(*layer);
        if (touch && layer->DrawLine(touch->id, *touch, {FINGER_SIZE, FINGER_SMOOTHNESS, optimise})) {
            hint->ResetTime();
            layer->PlayDrawVisualEffect();
        }
        PayForPaintingTime(*layer);
    }
    WinIfComplete();
}

bool Template40Play::IsPainted() const
{
    // is_painted speaks for the single canvas and the merged copies, and the layers speak for
    // themselves.
    return is_painted || std::ranges::any_of(layers, [](const auto& layer) { return layer->IsPainted(); });
}

void Template40Play::EndStrokes()
{
    for (const auto& layer : layers)
        layer->EndDraw();
    StopSounds();
    interacting = false;
}

// Rewards

void Template40Play::Award(Template40PlayLayer& layer)
{
    // Marked first, since the update loops award an erased layer that isn't awarded yet. A layer
    // paid for painting time gets no payment here; PayForPaintingTime sees to that.
    layer.awarded = layer.used = true;
    if (!layer.IsContinuouslyRewarded())
        Pay(layer);
    layer.FillAll();
    LoopWhile(false, layer.sound_draw.sound);
}

void Template40Play::PayForPaintingTime(Template40PlayLayer& layer)
{
    if (std::exchange(layer.interaction_should_be_rewarded, false))
        Pay(layer);
}

void Template40Play::Pay(const Template40PlayLayer& layer)
{
    PostReward(layer.reward, layer.Position());
    if (correct_sound)
        correct_sound->Play();
}

bool Template40Play::CanBeCompleted(const Template40PlayLayer& layer) const
{
    const auto reach = tool_scrollview ? SceneNeeds::BY_SCROLLING : SceneNeeds::ON_SCREEN;
    // A layer with id 2 that starts hidden needs a tool with id 2. If it is shown from the start,
    // it has to be wiped away, by a tool with another id that erases unrelated layers.
    const auto completes = [&](const auto& tool) {
        const bool paints = tool->layer_realation_id == layer.tool_relation_id;
        return (layer.show_on_start ? !paints && tool->erase_unrelated_layers : paints) &&
               CanGetReady(*tool) && SceneNeeds::CanBeTouched(*this, *tool, reach);
    };
    return SceneNeeds::CanBeSeen(*this, layer) &&
           (tools.empty() ? !layer.show_on_start : std::ranges::any_of(tools, completes));
}

void Template40Play::WinIfComplete()
{
    // Copies on top have no goal, since a change of tool can bring new ones.
    const bool has_goal = auto_complete_layers && !painted_layer_on_top;
    if (!sources.empty() && !has_goal)
        return;
    // Layers that can't be completed count as done, or the scene could not end. Of 3 layers, one
    // awarded and one out of reach make 2, and the third still holds up the end.
    const auto erased_layers_count = std::ranges::count_if(
        layers, [&](const auto& layer) { return layer->awarded || !CanBeCompleted(*layer); });
    if (erased_layers_count < std::ssize(layers) || !SceneNeeds::CanBeWon(*this))
        return;
    for (const auto& tool : tools)
        if (tool->touch) {
            tool->touch->EndManually();
            LoopWhile(false, tool->sound_hold);
        }
    timeout = END_SECONDS;
    TimeOut();
}

// The hint

void Template40Play::SetHint()
{
    hint->ResetActionList();
    std::vector<Ref<Template40PlayLayer>> unfinished = layers;
    std::erase_if(unfinished, [&](const auto& layer) { return layer->erased || !CanBeCompleted(*layer); });
    // The hint's countdown stops when it has no candidate at all.
    std::vector<Ref<PlayObj>> candidates = {btn_next};
    if (unfinished.empty())
        return hint->OverrideObjList(candidates);

    // With 3 layers and a random value of 0.6, 1.8 is cut to index 1. The list isn't empty here,
    // and a value below 1 keeps the index inside it.
    const Ref<Template40PlayLayer> layer = unfinished[size_t(Random::Next() * double(unfinished.size()))];
    // This looks for a tool that paints the layer. A layer that has to be wiped away may have
    // none, and btn_next then stays the candidate.
    const auto tool = std::ranges::find_if(tools, [&](const auto& any) {
        return any->layer_realation_id == layer->tool_relation_id && CanGetReady(*any);
    });
    if (tools.empty()) {
        candidates = {layer};
        hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_LAYER, ObjectSubType::TYPE_LAYER);
    } else if (tool != tools.end()) {
        candidates = {layer, *tool};
        const Ref<PlayObj> part = (*tool)->IsReady() ? nullptr : PartOf(**tool);
        if (part)
            candidates.push_back(part);
        PaintingTool::HintWayToLayer(*hint, bool(part));
    }
    hint->Add2(ActionData::TYPE_BRUSH);
    hint->Add2(ActionData::TYPE_RELEASE);
    hint->OverrideObjList(candidates);
}

// What the game window asks

void Template40Play::Deactivate()
{
    TemplatePlay::Deactivate();
    StopSounds();
}

void Template40Play::Stop()
{
    TemplatePlay::Stop();
    StopSounds();
}

void Template40Play::StopSounds()
{
    // Ends the looping of the layers' draw sounds, after a stroke as well as when the scene stops
    // or is deactivated.
    for (const auto& layer : layers)
        LoopWhile(false, layer->sound_draw.sound);
}

} // namespace Velm::Kivoro
