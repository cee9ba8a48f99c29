#pragma once

#include "framework/ObjectKinds/ScrollStrip.h"
#include "framework/Runner/TimedRunner.h"
#include "templates/Template26/Template26Player.h"
#include "templates/Template26/Template26RoadObj.h"

namespace Velm::Kivoro
{

/// Objects cross the screen towards a player that jumps at a tap, or flies while the finger is held. The
/// scene is won when the time is up and the player has landed.
///
/// During play the main player takes three steps in each frame, and its other parts and the life icons two.
/// The speeds in all documents rely on that.
class Template26Play : public TimedRunner
{
public:
    explicit Template26Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    /// Also stops the looping sound of a flight, which starts again with the next lift.
    void Deactivate() override;
    void PrepareToDisappear() override;
    void Silence() override;
    void ContinueGame(bool go_on) override;

    Runtime::Ref<Template26Player> player; // the first part, which moves
    std::vector<Runtime::Ref<Template26Player>> player_parts;
    std::vector<Runtime::Ref<Template26RoadObj>> road_objects;                  // oldest first
    const Runtime::Ref<ScrollImage> foregrounds = Runtime::Make<ScrollImage>(); // the ground; it stands still

private:
    void AddPlayerPart(const Runtime::Xml& xml);
    void AddLifeIcon(const Runtime::Xml& xml);
    void CalcPlayerBounds();
    Runtime::Ref<PlayObj> LinkAt(const Runtime::Ref<InputPoint>& touch) const;

    void StopFlying();

    void UpdateGameplay(double dt);
    void UpdateFollowers();
    void InsertNewRoadObject(const Runtime::Xml& xml);
    void PlaceAtRandom(Template26RoadObj& object) const;
    bool ArrivesInTime(const Template26RoadObj& object) const;
    void Collide(Template26RoadObj& object);
    void SwapIdleAnimation(Template26Player& part) const;
    bool HasFallen() const;
    void Fall();
    void DecrementLives();
    void DestroyWrongObjects();
};

} // namespace Velm::Kivoro
