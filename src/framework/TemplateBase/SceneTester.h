#pragma once

#include "core/InputPoint.h"

namespace Velm::Kivoro
{

class SceneTesting;
class TemplateData;
class TemplatePlay;
class TestPreview;

/// Records the touches of a scene and replays recorded ones, for those who test branches. Idle unless the
/// configuration or the debug console asks for it.
class SceneTester
{
public:
    explicit SceneTester(TemplatePlay& scene);
    ~SceneTester();

    void Init(const Runtime::Ref<TemplateData>& data);
    void TrackUserTouch(const Runtime::Ref<InputPoint>& touch);
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch); // the preview took it
    void Update(double dt);
    /// What the scene does when it disappears while a player's touches are replayed. False: it stays.
    bool MayDisappear();
    void EndSession();
    void SetTestingPreviewBgCont();

    Runtime::Ref<SceneTesting> recorder;
    Runtime::Ref<TestPreview> scene_testing_preview;

private:
    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
