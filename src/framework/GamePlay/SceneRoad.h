#pragma once

#include "framework/GamePlay/TemplateSequence.h"

namespace Velm::Kivoro
{

class GamePlay;
class TemplatePlay;

/// The part of the game window that goes from scene to scene: it chooses the next scene, loads its resources,
/// creates it and passes on what it inherits from earlier scenes.
class SceneRoad
{
public:
    explicit SceneRoad(GamePlay& window);

    /// Finds the branch's first scene and starts loading it.
    void Open();

    // Starting a scene, in this order
    /// Records the visit in the saved data and the analytics.
    void Announce(const TemplateData& data);
    /// Creates the scene without initialising it, and reseeds the random generator. Returns null for an
    /// unknown template.
    Runtime::Ref<TemplatePlay> MakeScene(const Runtime::Ref<TemplateData>& data);
    /// Initialises the window's scene and shows it.
    void PutOnStage(const Runtime::Ref<TemplateData>& data);
    /// Gives the scene its music and its home button target, and preloads the scenes that may follow.
    void Connect(const TemplateData& data);

    // Ending a scene. The three `Choose` methods set the window's `template_current`, which may become null.
    void ChooseNext(const TemplatePlay& asking);
    void ChooseExit();
    void ChooseByArrow(bool forward);
    void StopScene();          // stops all the scene's sounds
    void GetReusableObjects(); // offers the scene's objects to the next one
    void LoadForward();        // starts loading the chosen scene's resources

    bool IsBranchCompleted() const { return template_sequence->branch_completed; }
    bool IsAtFirstScene() const { return first_time_scene_opened; }

    /// Returns all saved values as "key:value;key:value;|key:value;", with the branch's values before the
    /// global ones.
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
    /// Collected from the scenes since the last map.
    std::vector<std::string> override_home_button_with_condition;
};

} // namespace Velm::Kivoro
