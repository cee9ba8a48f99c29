/*
 * Runs a colouring page: while the scene is enabled, a new touch on a palette sets the brush
 * colour, and one on a layer starts a fill there with that colour. Fills spread over later frames,
 * so whatever takes a picture of the page completes them first.
 */
#include "templates/Template43/Template43Play.h"

#include "core/Storage/Data.h"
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

const SceneKind<Template43Play> REGISTERED(43);

/// A quick finger may already have left what it touched.
Point StartOf(const InputPoint& new_touch)
{
    return {new_touch.last_x, new_touch.last_y};
}

} // namespace

Template43Play::Template43Play(const Symbol& art)
    : PageScene(art)
    , photo(*this)
    , color_shape(Make<ColorDisplay>(Symbol::Named("Velm.Kivoro.Template43.Template43PlayColorDisplay")))
{
}

void Template43Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(layers);
    photo.Init();
    color_shape->Init(Data::border_y);
    Add(color_shape);
    btn_next->SetVisible(true);
}

void Template43Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_LAYER)
        layers.push_back(AddObject<Template43PlayLayer>(xml));
    else if (type == ObjectTypes::TYPE_PALETTE)
        palettes.push_back(AddObject<Template43PlayPalette>(xml));
    else if (!photo.InitObject(xml))
        TemplatePlay::InitObject(xml);
}

Ref<PlayObj> Template43Play::CheckTouch(const Ref<InputPoint>& touch)
{
    // The back and next buttons come before the gallery. A touch on neither is offered to the
    // gallery, and goes no further if the gallery takes it.
    if (!photo.btn_back->TestTouch(touch) && !btn_next->TestTouch(touch) && photo_gallery->CheckTouch(touch))
        return nullptr;
    return TemplatePlay::CheckTouch(touch);
}

void Template43Play::Update(double dt)
{
    PageScene::Update(dt);
    photo_gallery->Update(dt);
    if (state == STAT_ENABLED) {
        // Colouring comes before the buttons, so a fill that starts in this frame is still
        // completed for a photo asked for in the same frame.
        UpdateColoring();
        UpdateButtons();
    }
}

void Template43Play::GenerateSmartObj()
{
    // Must come before the base call, or the picture could show regions that are half filled.
    CompleteFills();
    PageScene::GenerateSmartObj();
}

void Template43Play::CompleteFills()
{
    for (const auto& layer : layers)
        layer->CompleteFills();
}

bool Template43Play::IsPainted() const
{
    return std::ranges::any_of(layers, [](const auto& layer) { return layer->is_painted; });
}

bool Template43Play::TakeNewTouch(PlayObj& object)
{
    if (!object.touch || !object.touch->IsDown())
        return false;
    hint->ResetTime();
    object.state = PlayObj::STAT_ENABLED;
    return true;
}

void Template43Play::UpdateColoring()
{
    // Palettes come before layers, so a colour picked in this frame already serves a layer touched
    // in it. A result of 0, from no new touch or from a black or transparent part, leaves the
    // brush as it was.
    for (const auto& palette : palettes)
        if (const uint32_t color = TakeNewTouch(*palette) ? palette->GetPixel(StartOf(*palette->touch)) : 0)
            color_shape->SetColor(brush_color = color);
    for (const auto& layer : layers)
        if (TakeNewTouch(*layer))
            layer->ReplaceColor(StartOf(*layer->touch), brush_color);
}

void Template43Play::UpdateButtons()
{
    if (photo.IsAskedFor()) {
        CompleteFills();
        // Hidden before the snapshot, so that the colour display does not appear in the photo.
        color_shape->SetVisible(false);
        photo.TakeSnapShot();
    }
    if (btn_next->Clicked()) {
        PostPictureReward(layers);
        state = STAT_GAME_FINISHED;
    }
    // Leaving this way posts no reward.
    if (photo.btn_back->Clicked())
        state = STAT_FAILED;
}

} // namespace Velm::Kivoro
