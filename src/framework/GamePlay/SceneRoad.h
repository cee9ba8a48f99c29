#pragma once

#include "framework/GamePlay/TemplateSequence.h"

namespace Velm::Kivoro
{

class GamePlay;
class TemplatePlay;

/// The game window's road from scene to scene: which one comes next, its resources, how it is made and what
/// it takes over from the ones before.
class SceneRoad
{
public:
    explicit SceneRoad(GamePlay& window);

    void Open(); // finds the branch's first scene and begins to load it

    // A scene starts
    void Announce(const TemplateData& data); // to the saved data and the analytics
    Runtime::Ref<TemplatePlay> MakeScene(const Runtime::Ref<TemplateData>& data);
    void PutOnStage(const Runtime::Ref<TemplateData>& data); // builds the window's scene
    void Connect(const TemplateData& data);                  // it with what came before and what comes next

    // A scene ends. Each sets the window's `template_current`, which may become none.
    void ChooseNext(const TemplatePlay& asking);
    void ChooseExit();
    void ChooseByArrow(bool forward);
    void StopScene();          // all its sounds
    void GetReusableObjects(); // offers the scene's objects to the next one
    void LoadForward();        // the resources of the chosen scene

    bool IsBranchCompleted() const { return template_sequence->branch_completed; }
    bool IsAtFirstScene() const { return first_time_scene_opened; }

    /// All saved values as "key:value;key:value;|key:value;", the branch's before the global ones.
    static std::string TrackSavedData();

    int resource_retirement_age = 10; // scene starts after which an unused resource is unloaded

private:
    void ApplyResourceTest();
    void AgeResources() const;
    void ConnectMap();
    void ConnectRandomBranch();

    GamePlay& window;
    Runtime::Ref<TemplateSequence> template_sequence;
    bool first_time_scene_opened = true;
    std::vector<std::string> override_home_button_with_condition; // of the scenes since the last map
};

} // namespace Velm::Kivoro
