#pragma once

#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template41/Template41PlaySmashedObject.h"
#include "templates/Template41/Template41SliceController.h"

#include <map>

namespace Velm::Kivoro
{

class PlayProgressBar;

/// Slice the objects that are thrown up in waves. A correct one pays, and a wrong one costs a life. The scene
/// is won when its time is over and the air is empty.
class Template41Play : public TemplatePlay
{
public:
    using Thrown = Template41PlaySmashObject;

    explicit Template41Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void ContinueGame(bool go_on) override;
    void Silence() override;

    std::vector<Runtime::Ref<Thrown>> objects_in_stage; // in the air, in launch order
    std::vector<Runtime::Ref<Thrown>> removed_objects;  // sliced or missed, and still sounding
    std::vector<Runtime::Ref<Template41PlaySmashedObject>> smashed_objects;
    Lives lives; // without any the scene can't be lost
    Runtime::Ref<Template41SliceController> slice_controller;

protected:
    ~Template41Play() override;

private:
    void AddKind(const Runtime::Xml& xml);
    void PlayTrailEffect();
    void LaunchWave();
    /// Launches an object of that kind. Returns null if there is no such kind or none may be thrown now.
    Runtime::Ref<Thrown> AddToStage(int kind);
    void UpdateThrownObjects(double dt);
    void UpdateHalves(double dt);

    void Slice(Thrown& object);
    void CutInHalf(const Thrown& object);
    void EndGame();
    bool IsLifeObject(const Thrown& object) const;

    std::vector<Runtime::Xml> smash_objects_data;                // one element for each kind
    std::map<int, Runtime::Ref<Runtime::Picture>> half_pictures; // by the id of the kind's resource
    Runtime::Ref<PlayProgressBar> progress_bar;
    Runtime::Ref<SettingData> trail_effect;
    int effect_delay = 0; // frames of swiping since the last trail effect
    bool show_popup_to_continue = false;

    double game_intensity = 0;
    double game_time = 0; // seconds during which waves are launched
    double total_game_time = 0;
    double game_timer = 0;       // seconds since the start
    double add_object_timer = 0; // seconds since the last wave
};

} // namespace Velm::Kivoro
