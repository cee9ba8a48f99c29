#pragma once

#include "framework/ObjectKinds/PlayObjWithCollider.h"
#include "framework/Runner/Road.h"

namespace Velm::Kivoro
{

/// A good or bad object that travels along one of the collider runner's lanes.
class Template50RoadObj : public PlayObjWithCollider
{
public:
    enum // `local_state`
    {
        STAT_ACTIVE = 100,
        STAT_FADE_OUT,
        STAT_DISABLED, // until `Init` has run
        STAT_ENDED     // it is deleted once its sound has ended
    };

    /// Also puts it into a lane, which the seeded random generator picks.
    void Init(const Runtime::Xml& xml = {}) override;
    /// Puts it into the lane, just outside the edge from which it enters.
    void Enter(int lane);
    void SetTouch(const Runtime::Ref<InputPoint>&) override {}
    void Update(double dt) override;
    /// Stops it, and plays its sound, its click effect and its disappear animation.
    void FadeOut();

    int local_state = STAT_DISABLED;
    int line_num = 0;
    bool correct = false;
    bool add_live = false; // collecting it gives a life back
    Course course;
    double speed = 0;  // units a second
    double health = 0; // the shots that it takes to destroy a bad object
    Blink blink;
    int scene_link_on_hit = 0;
    Runtime::Ref<PlaySound> hit_sound;

private:
    bool HasLeftScreen() const;
};

} // namespace Velm::Kivoro
