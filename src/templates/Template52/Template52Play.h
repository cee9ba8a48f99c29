#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/PhotoGallery/PhotoView.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/Strokes/SwipeTrail.h"
#include "templates/Template52/Template52Cut.h"
#include "templates/Template52/Template52Tools.h"

namespace Velm::Kivoro
{

/// The hair salon. The child cuts, combs, shaves, dries and shapes strands of hair, and ends with the next
/// button or a photo. If the scene has a smart object, later scenes can show the haircut.
///
/// Movable tools act while they are dragged. Fixed tools are selected with a tap, and then act at the finger.
class Template52Play : public TemplatePlay
{
public:
    explicit Template52Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitHint(const Runtime::Ref<Hint>& hand) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    /// Nothing disappears: the haircut stays in view until the next scene.
    void EndAnimations() override;

    std::vector<Runtime::Ref<Template52PlayHairPart>> hair_parts;
    std::vector<Runtime::Ref<Template52PlayTool>> tools; // in the document's order
    // The last tool of each kind is the one that acts. Each may be null.
    Runtime::Ref<Template52PlayScissors> scissors;
    Runtime::Ref<Template52PlayComb> comb;
    Runtime::Ref<Template52PlayRazor> razor;
    Runtime::Ref<Template52PlayHairdryer> hairdryer;
    Runtime::Ref<Template52PlayResetHairShapeTool> reset_tool;
    std::vector<Runtime::Ref<Template52PlayHairShaper>> hair_shaper_tools;

    int hair_shaper_id = 0; // the shaper that was touched last
    Template52PlayTool::ToolType selected_tool = Template52PlayTool::TOOL_NONE;
    bool movable_tools = true;
    Runtime::Ref<SwipeTrail> cut_trail; // null unless the scissors draw one
    const Runtime::Ref<PlayButton> btn_clear;
    PhotoView photo;

private:
    void InitTool(const Runtime::Xml& xml);
    template <class Tool>
    Runtime::Ref<Tool> AddTool(const Runtime::Xml& xml, int lock_id);
    void PrepareStrands();

    void SelectTool(const Runtime::Ref<InputPoint>& touch);
    void AimHairdryer();

    void UpdatePlay();
    void UseSelectedTool();
    bool IsActing(const Template52PlayTool& tool) const { return !movable_tools || !tool.tool_released; }
    /// Returns the points of the stage at which a tool with an area touches the hair.
    std::vector<Runtime::Point> SamplesOf(const Template52PlayTool& tool) const;
    void CutHair();
    void BrushHair();
    void ShaveHair();
    void DryHair();
    void ChangeHairPartImage(Template52PlayTool& tool, int index);
    void EndStroke();
    void RemoveFallenHair();
    void TakeSnapShot();

    Template52Cut cut;
    PlayingFinger touch_point; // drives the selected tool
};

} // namespace Velm::Kivoro
