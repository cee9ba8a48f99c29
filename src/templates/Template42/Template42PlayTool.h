#pragma once

#include "framework/ObjectKinds/PlayTool.h"

namespace Velm::Kivoro
{

/// The knife. One point of it cuts.
class Template42PlayTool : public PlayTool
{
public:
    void Init(const Runtime::Xml& xml) override;
    void PlaySliceEffect() { PlayEffect(slice_effect); }

private:
    Runtime::Ref<SettingData> slice_effect;
};

} // namespace Velm::Kivoro
