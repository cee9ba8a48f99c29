#pragma once

#include "framework/ObjectKinds/PlayTool.h"
#include "framework/ObjectKinds/ToolReminder.h"

namespace Velm::Kivoro
{

/// A net or a basket. While it is held, it catches the passing objects under its working point.
class Template37PlayTool : public PlayTool
{
public:
    explicit Template37PlayTool(int scene_id) { SetToolIDs(scene_id, 0); }

    void Init(const Runtime::Xml& xml = {}) override;
    void Update(double dt) override;

    void PlayCatchSound(bool correct);

private:
    Runtime::Ref<PlaySound> correct_sound;
    Runtime::Ref<PlaySound> wrong_sound;
    ToolReminder reminder;
};

} // namespace Velm::Kivoro
