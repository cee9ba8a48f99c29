#pragma once

#include "telemetry/SceneTesting/SceneTesting.h"
#include "telemetry/SceneTesting/TestPreview.h"

namespace Velm::Kivoro
{

class TemplateData;
class TemplatePlay;

/// Records the touches of a scene and replays recorded ones, for those who test branches. Idle unless the
/// configuration or the debug console asks for it.
class SceneTester
{
public:
    explicit SceneTester(TemplatePlay& scene);

    void Init(const Runtime::Ref<TemplateData>& data);
    void TrackUserTouch(const Runtime::Ref<InputPoint>& touch);
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch); // the preview took it
    void Update(double dt);
    /// What the scene does when it disappears while a player's touches are replayed. False: it stays.
    bool MayDisappear();
    void EndSession();
    void SetTestingPreviewBgCont();

    Runtime::Ref<SceneTesting::SceneTesting> recorder;
    Runtime::Ref<SceneTesting::TestPreview> scene_testing_preview;

private:
    void OpenPreview();
    void ObeyTester();

    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
