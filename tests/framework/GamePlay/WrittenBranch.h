/*
 * Builds a playable branch for a test out of strings. Link and Resources make fragments that go
 * into Scene, the scenes are joined with +, and Write parses the whole text into app, which the
 * test then hands to the code it tries. Nothing can be read from app before Write has run.
 */
#pragma once

#include "core/UI/Art.h"
#include "data/AppData/SavedBranch.h"

namespace Velm::Kivoro
{

using Markup::Item, Markup::Setting, Markup::Tag;

/// A playable branch whose scenes the test writes. The hub's clips are loaded.
///
///     Write(Scene(START, 10, 11) + Scene(MAP, 11, 0, "", Link(12)) + Scene(20, 12, 11));
struct WrittenBranch : Art, SavedBranch
{
    static constexpr int START = 0, ABOUT = 2, PROMO = 3, MAP = 25, DAILY_BONUS = 32, DOUBLE_COINS = 54;

    WrittenBranch() { Config::editor_mode = false; }

    static std::string Link(int scene_id, const std::string& more = "")
    {
        return Tag("object",
                   Tag("type", "gameplay_obj") + Tag("subtype", 12) + Tag("link_scene_id", scene_id) + more);
    }
    /// Files of the content folder, each named after its id.
    static std::string Resources(const std::vector<std::string>& files)
    {
        std::string list;
        // The id ends at the first dot: "hand.png" gives "hand" and "a.b.png" gives "a". A name
        // without a dot is its own id, since find then returns npos.
        for (const std::string& file : files)
            list += "<resource id='" + file.substr(0, file.find('.')) + "'>" + file + "</resource>";
        return Tag("resources", list);
    }
    static std::string Scene(int kind, int id, int next, const std::string& settings = "",
                             const std::string& objects = "", const std::string& more = "")
    {
        return Markup::Scene(kind, id, next, Tag("settings", settings) + Tag("objects", objects) + more);
    }

    void Write(const std::string& scenes, const std::string& settings = "")
    {
        app = Read(Tag("id", 7) + Tag("settings", settings) + scenes);
    }

    // Member initialisers run before the constructor body, so this is built from the flag as it
    // stood before it was set to false.
    Kept<bool> editor_mode{Config::editor_mode};
    Runtime::Ref<AppData> app;
};

} // namespace Velm::Kivoro
