#pragma once

#include "hub/MapTemplate/PlayForegroundObject.h"

#include "runtime/base/Value.h"
#include "runtime/display/Container.h"

#include <vector>

namespace Velm::Bumbleglen
{

/// The lanes of houses, clouds and bushes that pass behind a map's icons. Each is a ring of a few objects:
/// those that have left the screen come in again at the other side.
class PlayForegroundObjects
{
public:
    static constexpr double MANAGE_DISTANCE = 100; // distance scrolled between two checks of the lanes' ends
    static constexpr double OFFSET_BUILDING = 30;  // how far neighbours overlap
    static constexpr double OFFSET_CLOUD = 65;
    static constexpr double OFFSET_BUSH = 1.3; // the first bush stands at the icon distance divided by this

    /// Creates a lane for each entry. Houses and clouds are skipped unless they have a picture that is wider
    /// than their overlap.
    void Init(const Runtime::Value& entries, Runtime::Container& skylane, Runtime::Container& ground);
    void UpdateScroll(double scroll_x);
    /// Puts a neighbour beyond the first and the last object on the screen.
    void ManageObjects();

    struct Lane
    {
        std::vector<Runtime::Ref<PlayForegroundObject>> objects; // each is the left neighbour of the next
        double spacing = 0;
    };
    std::vector<Lane> lanes;
    double scroll_diff = 0; // distance scrolled since the last check
};

} // namespace Velm::Bumbleglen
