#pragma once

#include "framework/ObjectKinds/PlayTarget.h"

namespace Velm::Kivoro
{

/// A place that takes any number of cards: those with its image, and those that link to its id.
class Template47PlayTarget : public PlayTarget
{
public:
    static constexpr double MAX_SNAP_DISTANCE = 160; // the diameter of its reach at an `indicator_size` of 1

    Template47PlayTarget();

    void Init(const Runtime::Xml& xml = {}) override;
    bool IsTargetOf(const Runtime::Ref<PlayObj>& object) override;
    /// Returns true if the card is near enough to be dropped here.
    bool Reaches(const PlayObj& card) const;

private:
    double indicator_size = 1;
};

} // namespace Velm::Kivoro
