/*
 * Moves one object along its lane and takes it through its states. It is active from `Init` until
 * `FadeOut` stops it or it leaves the screen, then it counts as ended, and at last it is marked as
 * deleted for the scene to sweep. The scene may call `Enter` again to change the lane before it
 * adds the object.
 */
#include "templates/Template50/Template50RoadObj.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/AppData/TemplateData.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Keyword = SettingDataList;

namespace
{
constexpr double DEFAULT_SPEED = 10;
constexpr double ENTRY_GAP = 10;
constexpr double ENTRY_VERTICAL = 1.2; // beyond the screen, in its own heights
} // namespace

void Template50RoadObj::Init(const Xml& xml)
{
    PlayObjWithCollider::Init(xml);
    correct = Road::IsCorrect(xml);
    speed = Road::ReadRate(*this, "speed", DEFAULT_SPEED) * Road::SPEED_UNIT;
    course = Course::Of(settings->GetReal("angle", "value", 180));
    scene_link_on_hit = TemplateData::DecodeSceneID(settings->GetValue("scene_link_on_hit", "value", "0"));
    if (!correct)
        health = Road::ReadHealth(*this);
    hit_sound = AddSound("sound", correct ? SettingData::DEFAULT_SND_CORRECT : SettingData::DEFAULT_SND_HIT);
    add_live = correct && settings->IsOn("add_live");
    // `Enter` reads `course` and the object's size, so it has to come after both are known.
    Enter(int(XorRandom::Index(Road::LINE_COUNT)));
    local_state = STAT_ACTIVE;
}

// An object 60 wide that moves right starts 30 + 10 = 40 beyond the left border, and one 50 high
// that moves down starts at -60. Both coordinates are overwritten, so a second call simply
// replaces the first.
void Template50RoadObj::Enter(int lane)
{
    line_num = lane;
    const double across = Road::GetLinePos(lane, course.axis.Other());
    const bool forward = course.side > 0;
    const Point size = Road::RestingSize(*this);
    if (course.axis.is_x) {
        const double gap = size.x / 2 + ENTRY_GAP;
        transf->SetPos(forward ? Data::min_x_border - gap : Data::max_x_border + gap, across);
    } else {
        const double gap = ENTRY_VERTICAL * size.y;
        transf->SetPos(across, forward ? -gap : Data::default_height + gap);
    }
}

void Template50RoadObj::FadeOut()
{
    if (hit_sound)
        hit_sound->Play();
    PlayClickEffect();
    PlayDragonBonesAnimationForOtherObject(Keyword::CUSTOM_DRAGON_BONES_ANI);
    used = true;
    local_state = STAT_FADE_OUT;
    // Without a disappear animation there is nothing to wait for, so it vanishes at once.
    if (!animator->StartByKeyword(Keyword::DISAPPEAR_ANI))
        SetVisible(false);
}

void Template50RoadObj::Update(double dt)
{
    if (local_state == STAT_ACTIVE) {
        course.axis.Of(*transf) += speed * dt * course.side;
        if (HasLeftScreen())
            local_state = STAT_ENDED;
        if (health > 1)
            blink.Step(*this);
    } else if (local_state == STAT_FADE_OUT) {
        if (animator->FieldIsCompleted(Keyword::DISAPPEAR_ANI) || HasLeftScreen())
            local_state = STAT_ENDED;
    } else if (local_state == STAT_ENDED && !(hit_sound && hit_sound->state == VelmSound::STAT_PLAYING)) {
        state = STAT_DELETED;
    }
    PlayObjWithCollider::Update(dt);
}

bool Template50RoadObj::HasLeftScreen() const
{
    // The speed carries the direction in its sign. Objects start outside the screen, where they
    // must not count as gone.
    return Road::HasCrossedScreen(*this, course.axis, speed * course.side);
}

} // namespace Velm::Kivoro
