#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The base class of the places where cards belong. A target shows its own clip, and its image only says
/// which cards it takes. It makes no sounds, follows no rules and never holds a touch.
class PlayTarget : public PlayObj
{
public:
    explicit PlayTarget(const Runtime::Symbol& art);

    /// Reads the settings, the transform and the id of the image. It does not call `PlayObj::Init`.
    void Init(const Runtime::Xml& xml = {}) override;
    bool IsHintedWhileHidden() const override { return true; }
    bool HasImageOf(const PlayObj& object) const;

    int related_obj_id = 0; // the id of the image
};

} // namespace Velm::Kivoro
