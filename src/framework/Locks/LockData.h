#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/data/Xml.h"

#include <optional>
#include <string>

namespace Velm::Kivoro
{

/// The conditions of an item lock, which a tool or a card passes to its `LockController`. The first condition
/// that is set applies, in the order video, coins, level.
struct LockData
{
    /// Compares the conditions only, not the keys or the position.
    bool IsEqual(const LockData& other) const;

    Runtime::Xml data; // the lock's own `object` element
    bool locked_with_ad = false;
    bool locked_with_coins = false;
    bool locked_with_level = false;
    bool is_consumable = false; // the unlocking is not saved
    bool is_legacy = false;     // a video counter shows in place of the padlock
    int level_to_unlock = 0;
    int coins_to_unlock = 0;
    int ads_to_unlock = 0;   // ignored: the lock always asks for one video
    std::string ads_key;     // saved key: the number of videos still to watch
    std::string coins_key;   // saved key: 1 once it is bought
    std::string ads_keyword; // see `AdLocation`

    // These keep the lock upright and at its own size inside a rotated or scaled object
    bool convert_position = false;
    bool ignore_init = false;                         // position the lock by the fields below
    std::optional<Runtime::Point> converted_position; // in the locked object's coordinates
    int parent_rotation = 0;
    double parent_scale_x = 1;
    double parent_scale_y = 1;
};

} // namespace Velm::Kivoro
