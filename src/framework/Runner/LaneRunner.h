#pragma once

#include "framework/Runner/Gun.h"
#include "framework/Runner/LanePlayer.h"
#include "framework/Runner/LaneRoadObj.h"
#include "framework/Runner/RoadSpawner.h"
#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// A road with three lanes scrolls past the player, faster and faster. The player collects good objects, and
/// dodges or shoots bad ones. The scene is won when its time is up. A subclass gives the road its axis and
/// its other `LaneRules`.
///
/// The player, the life icons, the shots and the road objects are updated twice in each frame: by this class
/// and by the base class. The speeds in all documents rely on that.
class LaneRunner : public TemplatePlay
{
public:
    enum // `state`
    {
        STAT_LOCAL_TIMEOUT = 100 // out of lives; the continue pop-up is about to open
    };

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void ContinueGame(bool go_on) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;

    double GetLinePos(int lane) const { return Road::GetLinePos(lane, rules.road.Other()); }

    const LaneRules& rules;
    Runtime::Ref<LanePlayer> player; // the first part, which is steered
    std::vector<Runtime::Ref<LanePlayer>> player_parts;
    std::vector<Runtime::Ref<LaneRoadObj>> road_objects; // oldest first
    std::vector<Runtime::Ref<PlayObj>> bullets;
    Lives lives;
    RoadSpawner spawner{lives, RoadSpawner::LIFE_AFTER_ICONS};
    double game_time = 60;     // seconds left; NaN never runs out, and a continue doesn't add any
    double player_speed = 100; // of the road, in units a second, times `dir`
    int dir = 1;               // -1 turns the road round

protected:
    LaneRunner(const Runtime::Symbol& art, const LaneRules& rules);

    /// Reads `game_time` and the spawner's interval from the settings.
    virtual void ReadTimes() = 0;
    /// Lays the endless strip that replaces the still background.
    virtual void LayBackground() = 0;
    virtual void MoveBackground(double distance) = 0;

private:
    void AddPlayerPart(const Runtime::Xml& xml);
    void SetBullet(const Runtime::Xml& xml);

    void UpdateGameplay(double dt);
    void UpdatePlayer(double dt);
    void ChangeLane();
    void PlaceHint();
    void Spawn();
    void UpdateBullets(double dt);
    void DestroyBullet(size_t index);
    void Collide(const Runtime::Ref<LaneRoadObj>& object);
    void Touch(const Runtime::Ref<LaneRoadObj>& object);
    void TestShots(const Runtime::Ref<LaneRoadObj>& object);
    void AnimatePlayer(const std::string& keyword);
    void Pay(const LaneRoadObj& object);
    void EndGame(bool completed);

    Gun gun;
};

} // namespace Velm::Kivoro
