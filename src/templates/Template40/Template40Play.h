#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/Painting/PageScene.h"
#include "framework/PhotoGallery/PhotoView.h"
#include "templates/Template40/Template40MainLayer.h"
#include "templates/Template40/Template40MergedCopies.h"
#include "templates/Template40/Template40PlayToolPart.h"
#include "templates/Template40/Template40PlayToolScrollView.h"

namespace Velm::Kivoro
{

/// Paint hidden pictures into view. It is played in one of four ways:
/// - without tools, the finger paints all layers at once;
/// - with tools, each paints its own layers and erases the others;
/// - on a single canvas (`Template40MainLayer`), which takes the place of layers that never complete;
/// - with "painted_layer_on_top", where each change of tool lays new copies of its layers over everything.
///
/// The first two are won when all layers that the child can complete are complete. The others end with the
/// next button, or with a photo.
class Template40Play : public PageScene
{
public:
    enum // `state`
    {
        STAT_HAS_TOOL = 100,
        STAT_HAS_NO_TOOL = 101
    };
    /// Each copy holds two pictures, so there is a limit. Beyond it the oldest copies are merged.
    static constexpr size_t MOST_COPIES = 48;

    explicit Template40Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void RefreshHintActions(const Runtime::Ref<Hint>&) override { SetHint(); }
    void Deactivate() override;
    void Stop() override;

    std::vector<Runtime::Ref<Template40PlayLayer>> layers; // when painting on top, the copies made so far
    std::vector<Runtime::Ref<Template40PlayTool>> tools;
    std::vector<Runtime::Ref<Template40PlayToolPart>> tool_parts; // those not picked up yet
    Runtime::Ref<Template40PlayTool> selected_tool; // stays in place while the finger paints for it
    Runtime::Ref<Template40MainLayer> main_layer;   // null unless there is a single canvas
    Runtime::Ref<Template40PlayToolScrollView> tool_scrollview; // null unless there is a tool bar
    PhotoView photo;

private:
    /// A layer of the document, from which copies can be made.
    struct LayerSource
    {
        Runtime::Xml xml;
        double relation;
    };

    bool IsPainted() const override;

    void InitLayer(const Runtime::Xml& xml);
    bool TakesSingleCanvas() const;
    void InitSingleCanvas();
    void InitSeparateLayers();
    void TakeOutLayers();
    void TakeOut(Template40PlayLayer& layer);
    void InitToolScrollMode();

    void TouchTool(const Runtime::Ref<Template40PlayTool>& tool);
    void MakeCopiesFor(Template40PlayTool& tool);
    void MergeOldestCopy();
    void RaisePart(const Template40PlayTool& tool);
    Runtime::Ref<Template40PlayToolPart> PartOf(const Template40PlayTool& tool) const;
    void GrabToolPart(Template40PlayTool& tool);
    /// Returns false if the tool needs a part and another tool has taken the last one.
    bool CanGetReady(const Template40PlayTool& tool) const { return tool.IsReady() || PartOf(tool); }
    /// A tool whose parts have gone out of sight works without one.
    void ForgetLostParts();

    void UpdateButtons();
    void CompleteIdleLayers(double dt);
    void UpdateTools();
    void UpdateLayersWithTools();
    void PaintLayer(Template40PlayLayer& layer, Template40PlayTool& tool);
    void UpdateLayersWithFinger();
    void EndStrokes();
    void Award(Template40PlayLayer& layer);
    void Pay(const Template40PlayLayer& layer);
    void PayForPaintingTime(Template40PlayLayer& layer);
    /// Returns true if a finger or a tool can paint the layer in, or erase it if it was shown from the start.
    bool CanBeCompleted(const Template40PlayLayer& layer) const;
    void WinIfComplete();
    void SetHint();
    void StopSounds();

    std::vector<LayerSource> sources;
    Runtime::Rect copies_bounds;                        // around all layers, when painting on top
    Runtime::Ref<Template40MergedCopies> merged_copies; // null until there are too many
    double intelli_timer = 0;                           // idle seconds, counted once for each layer
    bool interacting = false;                           // a finger or a tool is painting
    bool is_painted = false;                            // the single canvas, or a copy that was merged
    PlayingFinger touch_no_tool;                        // the one that paints without a tool
    std::optional<int> current_layer_id;                // the relation whose copies were made last
    Runtime::Ref<PlaySound> correct_sound;

    bool auto_complete_layers = true;
    bool optimise = false;
    bool drag_tools = true;
    bool painted_layer_on_top = false;
};

} // namespace Velm::Kivoro
