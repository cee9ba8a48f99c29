#pragma once

#include "framework/ObjectKinds/PlayTarget.h"

namespace Velm::Kivoro
{

/// The place for one carried object. It is `used` once that object is placed.
class Template30PlayTarget : public PlayTarget
{
public:
    Template30PlayTarget();

    void Init(const Runtime::Xml& xml = {}) override;
    void Update(double dt) override;
    bool IsTargetOf(const Runtime::Ref<PlayObj>& object) override { return object && HasImageOf(*object); }
    /// Fills the place. Its ring closes and then disappears.
    void AddCard();

    Runtime::Point end_scale;                // the scale that an object takes here
    Runtime::Ref<ObjectAnimation> idle_anim; // handed to that object, or null
};

} // namespace Velm::Kivoro
