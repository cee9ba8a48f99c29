#pragma once

#include "runtime/base/Value.h"
#include "runtime/display/Clip.h"

#include <optional>
#include <string>
#include <vector>

namespace Velm::Builder
{

/// The custom status bars of the branch that is being edited, and the two lists from which the settings of
/// objects choose one. Making an instance starts an empty registry; everything else is static.
class EditorGuiStatusBars : public Runtime::Clip
{
public:
    struct StatusBar
    {
        std::string id;
        std::optional<int> scene_id = {};
    };
    struct Registry
    {
        std::vector<StatusBar> status_bars;
        // The lists are none until an instance has been made. They are refilled in place, so the settings
        // that hold them see every change.
        Runtime::Value list_data;            // titles and keys: "None", then every id
        Runtime::Value list_and_number_data; // the same, and the range of a bar's value
        bool initialized = false;            // set by `Finalize`
    };
    static Registry registry;

    EditorGuiStatusBars();

    static void Reset(); // empties the registry
    static void RefreshID();
    static void Finalize() { registry.initialized = true; }

    /// Shows a toast and registers nothing when the id is taken.
    static void AddStatusBar(const std::string& id);
    static void RemoveStatusBar(const std::string& id);
    static bool HasID(const std::string& id) { return GetStatusBarByID(id); }
    /// Returns null for an unknown id. The pointer holds until a bar is added or removed.
    static StatusBar* GetStatusBarByID(const std::string& id);
    /// Renames a bar. The lists show the old id until they are refilled.
    static void SetStatusID(const std::string& id, const std::string& new_id);
    static void SetStatusSceneID(const std::string& id, int scene_id);
    /// Returns the largest number in the ids of that scene's bars, or 0.
    static int GetUseCountForScene(int scene_id);

    static void GenerateListData();
    static void GenerateListAndNumberData();
    /// Returns the number between the first and the last "_" of an id: 3 for "bar_3_", 0 for "bar_3".
    static int ParseInt(const std::string& id);
};

} // namespace Velm::Builder
