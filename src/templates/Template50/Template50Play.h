#pragma once

#include "framework/Runner/Gun.h"
#include "framework/Runner/TimedRunner.h"
#include "templates/Template50/Template50Player.h"
#include "templates/Template50/Template50RoadObj.h"

namespace Velm::Kivoro
{

/// Objects travel along three rows or columns towards a player that changes lanes or follows the finger, and
/// may shoot. Hits are tested between collision rectangles where the objects have them.
///
/// The player takes two steps in each frame. The speeds in all documents rely on that.
class Template50Play : public TimedRunner
{
public:
    explicit Template50Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void ContinueGame(bool go_on) override;
    void InitHint(const Runtime::Ref<Hint>& hand) override { hand->SetFlags(Hint::FLAG_REFRESH_ONCE); }
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;

    Runtime::Ref<Template50Player> player; // the first part, which moves and shoots
    std::vector<Runtime::Ref<Template50Player>> player_parts;
    std::vector<Runtime::Ref<Template50RoadObj>> road_objects; // oldest first
    std::vector<Runtime::Ref<PlayObj>> bullets;
    bool disable_tap = false;
    double do_not_die_time = 0; // seconds for which hits still cost no life
    int hitted_object_link = 0; // the last hit's "scene_link_on_hit"; it is only recorded

private:
    void AddPlayerPart(const Runtime::Xml& xml);
    void ReadMovementArea();

    void UpdateGameplay(double dt);
    void InitRoadObject(const Runtime::Xml& xml);
    void UpdateBullets(double dt);
    void Collide(Template50RoadObj& object);
    void Touch(Template50RoadObj& object);
    void TestShots(Template50RoadObj& object);

    Gun gun;
};

} // namespace Velm::Kivoro
