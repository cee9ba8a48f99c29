#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template34/Template34PlayLayer.h"
#include "templates/Template34/Template34PlayTool.h"

namespace Velm::Kivoro
{

/// Rub things, with a finger or a tool, to play their animations: bubbles grow, drops dry, flowers open. The
/// scene is won when every layer's animation has run to its end.
class Template34Play : public TemplatePlay
{
public:
    enum // `state`
    {
        STATE_PLAY = 100
    };

    using TemplatePlay::TemplatePlay;

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override { hint->SetFlags(Hint::FLAG_REFRESH_ONCE); }
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void Deactivate() override;

    std::vector<Runtime::Ref<Template34PlayLayer>> layers;
    Runtime::Ref<Template34PlayTool> tool; // without one, fingers rub
    Runtime::Ref<PlayObj> tool_part;       // what the tool must pick up first, or null

private:
    bool IsLeft(const Template34PlayLayer& layer) const;
    void UpdateTool();
    void UpdateLayers();
    void RubWithFingers(Template34PlayLayer& layer);
    void RubWithTool(Template34PlayLayer& layer);
    void GiveCoins(Template34PlayLayer& layer);
    void StopAllSounds();

    std::vector<Runtime::Ref<InputPoint>> super_touches; // the fingers that are down, oldest first
    Runtime::Ref<InputPoint> touch;                      // the one that last grabbed the tool
    std::vector<Runtime::Ref<PlaySound>> correct_sounds; // those that were started
    bool completed = false;
};

} // namespace Velm::Kivoro
