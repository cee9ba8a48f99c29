#pragma once

#include "framework/Painting/PaintingTool.h"

namespace Velm::Kivoro
{

/// A crayon or a brush with its own colour and size. Its `area_size` is the radius of its brush in the scene.
class Template44PlayTool : public PaintingTool
{
public:
    using PaintingTool::PaintingTool;

    void Init(const Runtime::Xml& xml = {}) override;
    /// Makes it the `activeTool`; a locked one becomes that when its lock opens.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    /// Returns where it paints, on the screen. A tool whose element names no such point has none.
    std::optional<Runtime::Point> Tip() const;
    void PlayDrawVisualEffect() { PlayEffect(draw_effect); }

    static inline Runtime::Weak<Template44PlayTool> activeTool; // each new scene clears it
    /// Called when its lock opens some time after a touch.
    Runtime::Callback<const Runtime::Ref<Template44PlayTool>&> activate_color_callback;
    uint32_t brushColor = 0;
    bool isMagic = false;

private:
    void ToolUnlocked(const Runtime::Ref<PlayObj>&);
    void ActivateTool();

    Runtime::Ref<SettingData> draw_effect;
    bool has_tip = false;
};

} // namespace Velm::Kivoro
