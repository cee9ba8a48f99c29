#pragma once

#include "framework/Painting/PaintingTool.h"

namespace Velm::Kivoro
{

/// The tool that rubs layers. It touches those that its invisible `erase_area` overlaps.
class Template34PlayTool : public PaintingTool
{
public:
    Template34PlayTool(int scene_id, int tool_id);

    void Init(const Runtime::Xml& xml = {}) override;
    void Update(double dt) override;

    const Runtime::Ref<Runtime::Clip> erase_area;

private:
    /// Returns true if the area overlaps an object whose skeleton reacts to this tool.
    bool IsOverPartner() const;

    Runtime::Ref<SettingData> brush_effect;
    Runtime::Ref<PlaySound> sound_hold;
};

} // namespace Velm::Kivoro
