/*
 * Builds each shot from the stored element, and takes its starting place and sound from a pattern
 * object made once in Load.
 */
#include "framework/Runner/Gun.h"

#include "framework/Runner/Road.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Gun::Load(const Xml& xml)
{
    bullet_xml = xml;
    bullet = Road::MakePattern(xml);
    shot_sound = bullet->AddSound("shot_sound", SettingData::DEFAULT_SND_SHOOT);
}

Ref<PlayObj> Gun::Fire(TemplatePlay& scene, const PlayObj& player) const
{
    auto shot = scene.AddObject<PlayObj>(bullet_xml);
    // With the player at 100, the bullet at 150 and the origin at 120, the shot starts at 130.
    const Point place = player.Position() + Road::RestingPlace(*bullet) - origin;
    shot->transf->SetPos(place.x, place.y);
    Road::PlayOnTop(shot_sound);
    return shot;
}

} // namespace Velm::Kivoro
