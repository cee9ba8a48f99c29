#pragma once

#include "framework/Runner/SpawnTimer.h"
#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template37/Template37PlayTool.h"
#include "templates/Template37/Template37RoadObj.h"

namespace Velm::Kivoro
{

class PlayProgressBar;
class ScrollImage;

/// Objects cross the screen for a fixed time, and the child catches the right ones with a finger or a tool.
/// A wrong one costs a life, and the scene restarts when the last life is lost.
///
/// The scene ends without `TimeOut`, so it has no completion effect or sound.
class Template37Play : public TemplatePlay
{
public:
    // "randomise"
    static constexpr const char* RANDOMISE_NONE = "template_37_setting_randomise_none";
    static constexpr const char* RANDOMISE_ALL_SCREEN = "template_37_setting_randomise_all_screen";
    static constexpr const char* RANDOMISE_SWAP_POSITIONS = "template_37_setting_randomise_swap_positions";

    static constexpr int STAT_LOCAL_TIMEOUT = 100;  // the game is over, and the last objects are leaving
    static constexpr size_t MAX_ROAD_OBJECTS = 100; // at one time

    explicit Template37Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    void Update(double dt) override;

    std::vector<Runtime::Ref<Template37RoadObj>> road_objects;
    Lives lives;
    Runtime::Ref<Template37PlayTool> tool; // null if fingers catch
    Runtime::Point areaPos;                // where the tool catches, in the tool's coordinates
    double game_time = 0;                  // seconds left

protected:
    ~Template37Play() override;

private:
    enum Placement
    {
        RAND_NONE,          // objects come from beyond the border, in their own lane
        RAND_ALL_SCREEN,    // in any lane
        RAND_SWAP_POSITIONS // along the path of any of the objects
    };

    Placement ReadPlacement() const;
    void FindLifeObject();
    void ScrollBackground();

    void UpdateGameplay(double dt);
    const Runtime::Xml& DrawRoadObject();
    void InitRoadObject();
    void UpdateRoadObjects();
    bool IsCatching(const Template37RoadObj& object) const;
    void Catch(Template37RoadObj& object);
    bool ScreenIsEmpty() const;
    void EndGame(bool completed);

    std::vector<Runtime::Xml> road_obj_xml; // the elements from which objects are built
    Runtime::Xml live_obj_xml;              // that of the extra life; it may be absent
    Placement randomise = RAND_NONE;
    Runtime::Ref<PlayProgressBar> progress_bar;
    Runtime::Ref<ScrollImage> background; // null if the background stands still
    int background_speed = 0;             // pixels a second

    double total_game_time = 0; // seconds
    SpawnTimer spawn_timer;
    bool game_completed = false; // the game ended because the time was up
};

} // namespace Velm::Kivoro
