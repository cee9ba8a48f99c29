#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template23/Template23PlayLayer.h"
#include "templates/Template23/Template23PlayTool.h"

namespace Velm::Kivoro
{

/// Rub pictures away, with any number of fingers or with a tool. A layer is done when almost nothing of it is
/// left, or after a pause when little is. The scene is won when all layers are done.
class Template23Play : public TemplatePlay
{
public:
    using TemplatePlay::TemplatePlay;

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    void PrepareToDisappear() override;
    void Deactivate() override { StopEraseSounds(); }
    void Stop() override;

    std::vector<Runtime::Ref<Template23PlayLayer>> layers;
    Runtime::Ref<Template23PlayTool> tool; // without one, fingers rub
    Runtime::Ref<PlayObj> tool_part;       // what the tool must pick up first, or null

private:
    void LookForToolPart();
    bool CanBeRubbed(const Template23PlayLayer& layer) const;
    void RubWithFingers();
    void RubWithTool(Template23PlayLayer& layer);
    void UpdateLayer(Template23PlayLayer& layer, double dt);
    bool IsRubbedAway(const Template23PlayLayer& layer) const;
    void StopEraseSounds();

    std::vector<Runtime::Ref<InputPoint>> multi_touches;
    bool are_fingers_idle = true; // none of them has rubbed
    Runtime::Ref<PlaySound> correct_sound;
    double time_after_action = 0; // idle seconds, counted once for each layer
};

} // namespace Velm::Kivoro
