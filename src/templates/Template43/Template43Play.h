#pragma once

#include "framework/Painting/ColorDisplay.h"
#include "framework/Painting/PageScene.h"
#include "framework/PhotoGallery/PhotoView.h"
#include "templates/Template43/Template43PlayLayer.h"
#include "templates/Template43/Template43PlayPalette.h"

namespace Velm::Kivoro
{

/// A colouring page: tap a palette to pick a colour, and a region of the page to flood it. There is no goal.
/// The next button pays the reward and ends the scene at any time, also after a photo.
class Template43Play : public PageScene
{
public:
    explicit Template43Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void GenerateSmartObj() override;

    std::vector<Runtime::Ref<Template43PlayLayer>> layers;
    std::vector<Runtime::Ref<Template43PlayPalette>> palettes;
    PhotoView photo;
    const Runtime::Ref<ColorDisplay> color_shape;
    uint32_t brush_color = 0xFFFFFF;

private:
    bool IsPainted() const override;
    /// Returns true if the object has been touched in this frame, and then resets its state and the hint.
    bool TakeNewTouch(PlayObj& object);
    void UpdateColoring();
    void CompleteFills();
    void UpdateButtons();
};

} // namespace Velm::Kivoro
