#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Makes the shots of a runner from its "bullet" object. The scene moves them and tests their hits.
class Gun
{
public:
    /// Takes the element of the "bullet" object, which is itself never shown. A later one replaces it.
    void Load(const Runtime::Xml& xml);
    bool IsLoaded() const { return bool(bullet); }
    /// Makes shots start as far from the player as the document puts the bullet from `player_place`. Without
    /// this call, the bullet's own position is that distance.
    void MeasureFrom(Runtime::Point player_place) { origin = player_place; }
    /// Adds a shot to the scene, plays its sound and returns it. The gun must be loaded.
    Runtime::Ref<PlayObj> Fire(TemplatePlay& scene, const PlayObj& player) const;

private:
    Runtime::Xml bullet_xml;
    Runtime::Ref<PlayObj> bullet;
    Runtime::Ref<PlaySound> shot_sound; // may be null
    Runtime::Point origin;
};

} // namespace Velm::Kivoro
