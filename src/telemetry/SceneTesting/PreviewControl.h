#pragma once

#include "runtime/base/Value.h"

#include <string>

namespace Velm::Kivoro::SceneTesting
{

/// What the preview of recorded touches and the games tell each other. Without the tester's panel nothing of
/// it ever changes.
class PreviewControl
{
public:
    enum
    {
        TRACK_LIVE_PREVIEW,      // every recorded touch as a trail
        TRACK_CLICKS_HEATMAP,    // where players tap
        TRACK_MOVEMENTS_HEATMAP, // where they drag
        TRACK_PLAYER_PREVIEW,    // one player's touches play the game again
        TRACK_NONE
    };
    static inline int tracking_mode = TRACK_NONE;

    static inline bool show_one_user_data = false; // in place of all players'
    static inline Runtime::Value json;             // that player's records, as last downloaded
    static inline int data_id = 0;                 // the current one
    static inline bool first_scene = false;        // the next preview begins with the current record
    static inline int previous_scene_id = 0;       // where "Past Scene" leads, 0 for nowhere
    static inline double scene_time = 0;           // seconds left of the replayed record
    static inline int pixel_scale = 17;            // design units of a cell of the taps' heat map
    static inline std::string info;                // what the views tell the tester
    static inline bool auto_buy_item = false;      // while a player is replayed
    static inline bool hidden = false;             // the panel is

    // Asked for by the tester. Whoever acts on one clears it.
    static inline bool next_user_clicked = false;
    static inline bool next_scene_clicked = false;
    static inline bool previous_scene_clicked = false;
    static inline bool player_preview_clicked = false;
    static inline bool show_longest_scene = false;
};

} // namespace Velm::Kivoro::SceneTesting
