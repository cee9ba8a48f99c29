#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/data/Xml.h"

#include <optional>
#include <string>

namespace Velm::Kivoro
{

/// The terms of an item lock, as a tool or a card hands them to its `LockController`. The first term that is
/// set decides: a video, coins, a level.
struct LockData
{
    bool IsEqual(const LockData& other) const; // in its terms; keys and places aside

    Runtime::Xml data; // the lock's own `object` element
    bool locked_with_ad = false;
    bool locked_with_coins = false;
    bool locked_with_level = false;
    bool is_consumable = false; // opens for this once
    bool is_legacy = false;     // a video counter shows in place of the padlock
    int level_to_unlock = 0;
    int coins_to_unlock = 0;
    int ads_to_unlock = 0;   // the lock asks for one, whatever this is
    std::string ads_key;     // saved: the videos still to watch
    std::string coins_key;   // saved: 1 once it is bought
    std::string ads_keyword; // see `AdLocation`

    // A lock inside a turned or scaled object stands upright and at its own size
    bool convert_position = false;
    bool ignore_init = false;                         // the fields below place it
    std::optional<Runtime::Point> converted_position; // in the locked object
    int parent_rotation = 0;
    double parent_scale_x = 1;
    double parent_scale_y = 1;
};

} // namespace Velm::Kivoro
