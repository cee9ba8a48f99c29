#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/Painting/ColorDisplay.h"
#include "framework/Painting/PageScene.h"
#include "framework/PhotoGallery/PhotoView.h"
#include "templates/Template44/ListArrows.h"
#include "templates/Template44/PlayColorContainer.h"
#include "templates/Template44/PlayColorSlider.h"
#include "templates/Template44/Template44PlayLayer.h"
#include "templates/Template44/Template44PlayPalette.h"
#include "templates/Template44/Template44PlayTool.h"

namespace Velm::Kivoro
{

/// Colour pictures with a brush. Its colour comes from a palette, a list or a tool, in that order, and its
/// size from the tool or a slider. One finger paints at a time. The next button pays the reward and ends the
/// scene at any time; after a photo it ends the scene without one.
class Template44Play : public PageScene
{
public:
    enum // `state`
    {
        STAT_SHOWING_COLOR_AD = 100 // a video that unlocks a colour of the list
    };
    // "color_indicator_type": a swatch shows the colour, or the slider does
    static constexpr const char* INDICATOR_STATIC = "template_44_setting_color_indicator_type_static";
    static constexpr const char* INDICATOR_INTERACTIVE =
        "template_44_setting_color_indicator_type_interactive";

    explicit Template44Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void EndAnimations() override;
    void Deactivate() override;

    std::vector<Runtime::Ref<Template44PlayLayer>> layers;
    std::vector<Runtime::Ref<Template44PlayPalette>> palettes;
    std::vector<Runtime::Ref<Template44PlayTool>> tools;
    Runtime::Ref<PlayColorContainer> color_scroll; // null if the scene has no list
    PhotoView photo;
    ListArrows arrows;
    const Runtime::Ref<PlayButton> btn_clear;
    const Runtime::Ref<PlayButton> btn_magic; // a badge on the indicator
    const Runtime::Ref<PlayColorSlider> color_slider;
    const Runtime::Ref<ColorDisplay> color_shape; // the indicator

    uint32_t currentBrushColor = 0;
    double currentBrushSize = 50; // its radius

private:
    bool IsPainted() const override;
    void InitColorIndicator(bool wants_list);

    void UpdateColoring(double dt);
    void UpdateTools();
    void RaiseAboveTools(const Runtime::Ref<Template44PlayTool>& tool);
    /// Called when a tool's lock has opened.
    void ActivateTool(const Runtime::Ref<Template44PlayTool>& tool);
    void UpdatePalettes();
    void PaintLayer(Template44PlayLayer& layer);
    void UpdateColorScroll(double dt);
    void UpdateColorIndicator(double dt);
    void UpdateButtons();

    /// Hands the brush colour to the layers and shows it. A layer that stays magic keeps its drifting colour.
    void ChooseColor(bool is_magic);
    /// Makes the list's colour that of the brush.
    void OverrideColorSelection();
    void ChangeMagicState(bool on);
    void DisplayColorIndicator(bool is_magic);
    void StopBrushSounds();
    void TakeSnapShot();
    void WaitForVideo();

    bool is_static = true; // both are false for an unknown type of indicator
    bool is_interactive = false;
    Runtime::Ref<Template44PlayTool> activeTool;
    Runtime::Ref<Template44PlayPalette> activePalette;
    PlayingFinger finger;
    Runtime::Ref<SettingData> magic_effect;
    int magic_effect_delay; // frames, counted once for each magic layer
};

} // namespace Velm::Kivoro
