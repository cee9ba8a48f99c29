/*
 * Runs a colouring scene in which one finger paints on layers. The touches that CheckTouch hands
 * out are acted on in Update while the state is STAT_ENABLED: tools, then palettes, set the brush,
 * the layers are painted, and after them the list and the indicator are read. A colour picked from
 * the list is therefore first painted with in the next frame. A photo or an unlocking video
 * switches the state, which halts the painting.
 */
#include "templates/Template44/Template44Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "data/ObjectAlign.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template44Play> REGISTERED(44);

constexpr int MAGIC_EFFECT_FRAMES = 10;

bool IsNewlyTouched(const PlayObj& object)
{
    return object.touch && object.touch->IsDown();
}

} // namespace

Template44Play::Template44Play(const Symbol& art)
    : PageScene(art)
    , photo(*this)
    , arrows(*this)
    , btn_clear(RequiredChild<PlayButton>("btn_clear"))
    , btn_magic(RequiredChild<PlayButton>("btn_magic"))
    , color_slider(RequiredChild<PlayColorSlider>("color_slider"))
    , color_shape(Make<ColorDisplay>(Symbol::Named("Velm.Kivoro.Template44.Template44PlayColorDisplay")))
    , magic_effect_delay(MAGIC_EFFECT_FRAMES)
{
    // These two are shared by the whole class, so a choice made in an earlier scene could
    // otherwise still be active here.
    Template44PlayPalette::activePalette = {};
    Template44PlayTool::activeTool = {};
    btn_clear->alignment = ObjectAlign::ALIGN_RIGHT;
    btn_magic->SetVisible(false);
    color_slider->SetVisible(false);
}

// Building

void Template44Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(layers);
    if (!color_slider->settings) // the document doesn't name it
        color_slider->Init();
    magic_effect = settings->Get("visual_effect");
    photo.Init();

    // A list needs both its element in the document and the setting at 1; without them
    // color_scroll stays null and no arrows are shown.
    const bool wants_list = settings->GetInt("color_scroll_list", "value", 0) == 1;
    if (const Xml element = data->GetData().Child("color_container"); element && wants_list) {
        color_scroll = Make<PlayColorContainer>();
        color_scroll->InitWithXML(element, *settings);
        obj_cont->Add(color_scroll);
        if (settings->GetInt("scroll_buttons", "value", 0) == 1)
            arrows.Show(*color_scroll);
    }
    InitColorIndicator(wants_list);
    btn_next->SetVisible(true);
}

void Template44Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_LAYER) {
        layers.push_back(AddObject<Template44PlayLayer>(xml, hint));
    } else if (type == ObjectTypes::TYPE_PALETTE) {
        palettes.push_back(AddObject<Template44PlayPalette>(xml));
    } else if (type == ObjectTypes::TYPE_TOOL) {
        tools.push_back(AddObject<Template44PlayTool>(xml, template_data->scene_id, int(tools.size())));
        tools.back()->activate_color_callback = {this, &Template44Play::ActivateTool};
    } else if (type == ObjectTypes::TYPE_COLOR_SLIDER) {
        color_slider->Init(xml);
        std::erase(objects, Ref<PlayObj>(color_slider));
        Append(color_slider);
    } else if (!photo.InitObject(xml)) {
        TemplatePlay::InitObject(xml);
    }
}

void Template44Play::InitColorIndicator(bool wants_list)
{
    const std::string type = settings->GetValue("color_indicator_type", "value", INDICATOR_STATIC);
    is_static = type == INDICATOR_STATIC;
    is_interactive = type == INDICATOR_INTERACTIVE;

    color_slider->SetVisible(wants_list && is_interactive);
    color_shape->SetVisible(wants_list && !is_interactive);
    color_shape->Init();
    if (!palettes.empty() || tools.size() != 1 || color_scroll) // otherwise there is only one colour
        obj_cont->Add(color_shape);
}

// Touches

Ref<PlayObj> Template44Play::CheckTouch(const Ref<InputPoint>& point)
{
    finger.Offer(point);
    if (state == STAT_WAITING_NEXT) {
        photo.CheckTouch(point);
        return nullptr;
    }
    // The list is asked first, and a touch that it takes goes no further, so scrolling can't also
    // grab an object beneath.
    const bool is_on_list = color_scroll && color_scroll->IsVisible() && color_scroll->CheckTouch(point);
    Ref<PlayObj> hit = is_on_list ? nullptr : TemplatePlay::CheckTouch(point);
    if (is_on_list)
        NoteTouch(point, color_scroll);
    else
        NoteTouch(point, hit.As<PlayButton>() || hit.As<Template44PlayPalette>() ? hit : nullptr);
    return hit;
}

// Every frame

void Template44Play::Update(double dt)
{
    PageScene::Update(dt);
    photo_gallery->Update(dt);
    switch (state) {
    case STAT_ENABLED:
        layers.empty() && SceneNeeds::CanBeWon(*this) ? Disappear() : UpdateColoring(dt);
        break;
    case STAT_SHOWING_COLOR_AD:
        WaitForVideo();
        break;
    case STAT_WAITING_NEXT:
        if (photo.btn_back->Clicked())
            state = STAT_FAILED;
        break;
    }
    // The layers' Paint starts and ends the sound, but it isn't called without a finger or in
    // another state, so a running loop has to be ended here.
    if (!finger.touch || state != STAT_ENABLED)
        StopBrushSounds();
}

bool Template44Play::IsPainted() const
{
    return std::ranges::any_of(layers, [](const auto& layer) { return layer->is_painted; });
}

void Template44Play::UpdateColoring(double dt)
{
    // Read before the tools, which prefer the palette's colour. A palette sets the shared pointer
    // as soon as it is touched.
    activePalette = Template44PlayPalette::activePalette.Lock();
    finger.EndsStroke();
    UpdateTools();
    UpdatePalettes();
    const bool clears = btn_clear->Clicked();
    for (const auto& layer : layers) {
        if (clears)
            layer->Reset();
        if (finger.touch)
            PaintLayer(*layer);
    }
    UpdateColorScroll(dt);
    UpdateColorIndicator(dt);
    UpdateButtons();
}

void Template44Play::UpdateTools()
{
    for (const auto& tool : tools) {
        if (!IsNewlyTouched(*tool))
            continue;
        tool->state = PlayObj::STAT_ENABLED;
        activeTool = tool;
        if (is_static)
            currentBrushSize = tool->area_size;
        RaiseAboveTools(tool);
        // A magic palette outranks the tool: the layers get new magic colours, and the plain brush
        // colour stays as it was.
        if (activePalette && activePalette->isMagic) {
            ChangeMagicState(true);
            continue;
        }
        currentBrushColor = activePalette  ? activePalette->pickedColor
                            : color_scroll ? color_scroll->picked_color
                                           : tool->brushColor;
        ChooseColor(tool->isMagic);
    }
}

void Template44Play::RaiseAboveTools(const Ref<Template44PlayTool>& tool)
{
    // Asks for the highest index that a tool holds, say 7 for tools at 3, 4 and 7, and not for the
    // top of the container, so the tool passes the other tools without covering what lies above
    // them.
    int highest = 0;
    for (const auto& other : tools)
        highest = std::max(highest, obj_cont->IndexOf(other.Get()));
    obj_cont->AddAt(tool, highest);
}

// Takes the tool's own colour, even with a palette active. The layers get only the magic state
// here; a plain colour follows with their next Paint.
void Template44Play::ActivateTool(const Ref<Template44PlayTool>& tool)
{
    currentBrushColor = tool->brushColor;
    DisplayColorIndicator(tool->isMagic);
    ChangeMagicState(tool->isMagic);
    activeTool = tool;
}

void Template44Play::UpdatePalettes()
{
    for (const auto& palette : palettes) {
        if (!IsNewlyTouched(*palette))
            continue;
        palette->state = PlayObj::STAT_ENABLED;
        activePalette = palette;
        // A quick finger may already have left the palette.
        currentBrushColor = palette->GetPixel({palette->touch->last_x, palette->touch->last_y});
        // Keeps the list's colour in step, as DisplayColorIndicator compares it with the one shown
        // to decide whether a swatch stays selected.
        if (color_scroll)
            color_scroll->picked_color = currentBrushColor;
        ChooseColor(palette->isMagic);
    }
}

void Template44Play::PaintLayer(Template44PlayLayer& layer)
{
    // A held tool paints at its tip, whether the painting finger holds it or a second one that
    // isn't resting. Otherwise the paint goes under the finger, provided there is an active tool,
    // an active palette or a list.
    const Ref<InputPoint> hold = activeTool ? activeTool->touch : nullptr;
    if (hold && (hold == finger.touch || !hold->IsResting())) { // not a thumb that only lies on the tool
        if (layer.layer_state == Template44PlayLayer::STAT_DRAWING)
            activeTool->PlayDrawVisualEffect();
        layer.Paint(finger.touch, activeTool->Tip(), currentBrushColor, currentBrushSize);
    } else if (activeTool || activePalette || color_scroll) {
        layer.Paint(finger.touch, finger.touch->Position(), currentBrushColor, currentBrushSize);
    }
    // One magic layer plays the effect on every 10th frame of painting; two share the counter,
    // which makes it every 5th.
    if (layer.magicColor && --magic_effect_delay <= 0) {
        magic_effect_delay = MAGIC_EFFECT_FRAMES;
        if (HasEffect(magic_effect))
            effects->PlayEffect(magic_effect, finger.touch);
    }
}

void Template44Play::UpdateColorScroll(double dt)
{
    if (!color_scroll)
        return;
    color_scroll->Update(dt);
    arrows.Update(dt, finger.touch, *color_scroll);
    // The request is reset as it is read, so one tap asks for one video, and ShowAd is called only
    // for such a request. Editor mode enters the waiting state even if ShowAd returns false.
    if (std::exchange(color_scroll->state, PlayColorContainer::STATE_ENABLED) ==
            PlayColorContainer::STATE_SHOW_VIDEO_AD &&
        (AdServices::ShowAd(AdLocation::KEYWORD_DRAWING_COLOR, true) || Config::editor_mode))
        state = STAT_SHOWING_COLOR_AD;
}

void Template44Play::UpdateColorIndicator(double dt)
{
    if (is_interactive) {
        color_slider->Update(dt);
        currentBrushSize = color_slider->BrushRadius();
    }
    if (!color_scroll || !(is_interactive || is_static))
        return;
    bool is_picked = false; // also a colour that was in use before the magic brush
    // Goes through every swatch without stopping at a hit, so that no click is left over for the
    // next frame.
    for (const auto& swatch : color_scroll->color_shapes)
        is_picked |=
            std::exchange(swatch->state, ColorShapeBase::STAT_ENABLED) == ColorShapeBase::STAT_CLICKED;
    if (!is_picked)
        return;
    // The indicator gets the colour first. DisplayColorIndicator, reached through the last call
    // below, then finds it equal to picked_color and leaves the tapped swatch selected.
    if (is_interactive)
        color_slider->SetObjColor(color_scroll->picked_color);
    else
        color_shape->SetColor(color_scroll->picked_color);
    OverrideColorSelection();
}

void Template44Play::UpdateButtons()
{
    if (photo.IsAskedFor()) {
        TakeSnapShot();
        state = STAT_WAITING_NEXT;
    }
    if (btn_next->Clicked()) {
        PostPictureReward(layers);
        state = STAT_GAME_FINISHED;
    }
}

// The brush's colour

void Template44Play::ChooseColor(bool is_magic)
{
    DisplayColorIndicator(is_magic);
    // On the way to magic the colour has to be set first, because a magic layer ignores SetColor
    // and would have an older plain colour to return to.
    for (const auto& layer : layers)
        if (!is_magic || !layer->magicColor) {
            layer->SetColor(currentBrushColor);
            layer->SetMagic(is_magic);
        }
}

void Template44Play::OverrideColorSelection()
{
    currentBrushColor = color_scroll->picked_color;
    if (activeTool)
        activeTool->brushColor = currentBrushColor;
    // Both pointers are cleared: UpdateTools prefers a palette's colour to the list's, and
    // UpdateColoring refills the member from the shared one in every frame.
    Template44PlayPalette::activePalette = {};
    activePalette = nullptr;
    ChooseColor(false);
}

void Template44Play::ChangeMagicState(bool on)
{
    for (const auto& layer : layers)
        layer->SetMagic(on);
}

void Template44Play::DisplayColorIndicator(bool is_magic)
{
    // The indicator still holds the previous colour here, so this has to be read before the new
    // one is set below.
    const uint32_t shown = is_interactive ? color_slider->assigned_color : color_shape->GetColor();
    if (color_scroll && (is_magic || shown != color_scroll->picked_color))
        for (const auto& swatch : color_scroll->color_shapes)
            swatch->DeactivateSelection();

    if (is_static) {
        color_shape->SetVisible(true);
        color_shape->SetColor(currentBrushColor);
        btn_magic->SetVisible(is_magic);
        btn_magic->transf->SetPos(color_shape->X(), color_shape->Y());
    } else {
        color_slider->SetVisible(true);
        color_slider->SetColorType(is_magic);
        color_slider->SetObjColor(currentBrushColor);
    }
}

// Videos, photos and the end

void Template44Play::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    ErrorLog::Trace(std::string("Ad completed: ") + (AdServices::ad_completed ? "true" : "false"), 2);
    // The flag is reset as it is read, so one completed video can't unlock a second colour. In
    // editor mode the colour opens without it.
    if (std::exchange(AdServices::ad_completed, false) || Config::editor_mode) {
        color_scroll->video_ad_color->btn_locked_with_video->SetAdShown();
        color_scroll->video_ad_color->SetLocked(false);
    }
    state = STAT_ENABLED;
}

void Template44Play::TakeSnapShot()
{
    // Hidden first to keep the controls out of the picture; color_scroll is null in a scene
    // without a list.
    for (const Ref<DisplayObject>& control : std::initializer_list<Ref<DisplayObject>>{
             color_shape, btn_magic, btn_clear, color_slider, color_scroll})
        if (control)
            control->SetVisible(false);
    photo.TakeSnapShot();
    btn_clear->SetVisible(true);
}

void Template44Play::EndAnimations()
{
    for (const Ref<PlayObj>& object : objects)
        object->animator->StopByKeyword(SettingDataList::SELECTED_ANI);
    TemplatePlay::EndAnimations();
}

void Template44Play::Deactivate()
{
    // Update, which otherwise silences the brush, may not run again after this.
    TemplatePlay::Deactivate();
    StopBrushSounds();
}

void Template44Play::StopBrushSounds()
{
    for (const auto& layer : layers)
        LoopWhile(false, layer->sound_action);
}

} // namespace Velm::Kivoro
