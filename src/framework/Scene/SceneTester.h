#pragma once

#include "telemetry/SceneTesting/SceneTesting.h"
#include "telemetry/SceneTesting/TestPreview.h"

namespace Velm::Kivoro
{

class TemplateData;
class TemplatePlay;

/// Records the touches in a scene and replays recorded ones, for people who test branches. It does nothing
/// unless the configuration or the debug console turns it on.
class SceneTester
{
public:
    explicit SceneTester(TemplatePlay& scene);

    void Init(const Runtime::Ref<TemplateData>& data);
    void TrackUserTouch(const Runtime::Ref<InputPoint>& touch);
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch); // true if the preview consumed the touch
    void Update(double dt);
    /// Called when the scene is about to disappear. During a replay it selects the next recorded scene, and
    /// returns false if the recording has ended and the scene must stay.
    bool MayDisappear();
    /// Returns true from the end of a replayed player's last record until the tester asks for the next player
    /// or stops the replay. The scene doesn't end meanwhile.
    bool HoldsScene() const;
    void EndSession();
    void SetTestingPreviewBgCont();

    Runtime::Ref<SceneTesting::SceneTesting> recorder;
    Runtime::Ref<SceneTesting::TestPreview> scene_testing_preview;

private:
    void OpenPreview();
    void ObeyTester();
    void LeadTo(int scene_id);
    void LeaveFor(int scene_id);

    TemplatePlay& scene;
    bool records_ran_out = false;
    bool has_ended = false;
};

} // namespace Velm::Kivoro
