#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Velm
{

class DataLoader;
class GoogleAnalytics;

namespace Kivoro
{
class AppData;
}

/// The screen's size in design units, and state shared by the whole application. Scenes are laid out in 1024
/// x 768 units. A wider screen adds a border on the left and right, a narrower one above and below.
class Data
{
public:
    static constexpr int default_width = 1024;
    static constexpr int default_height = 768;
    static constexpr int editor_border = 342; // beside the design space in the builder's view

    /// Starts the framework. The global store must be open.
    static void Initialize();

    /// Measures the screen. Called after start-up, when a window, a branch or a scene opens, and when the
    /// screen has changed while no scene is open. Side effect: from then on, the measured area stays in view
    /// whatever the window's shape.
    static void CalcSize();
    static void SetSize(double width, double height); // pixels, the longer side first

    static inline double border_x = 0; // at most one of the two is above 0
    static inline double border_y = 0;
    static inline int min_x_border = 0; // the edges of the visible area
    static inline int max_x_border = default_width;
    static inline int min_y_border = 0;
    static inline int max_y_border = default_height;
    static inline int final_width = default_width; // the size of the visible area
    static inline int final_height = default_height;
    static inline double max_width = 3160; // width of the background art in pixels; limits the borders
    static inline double size_x = 0;       // the screen, longer side first
    static inline double size_y = 0;
    static inline double resolution_x = 0;
    static inline double resolution_y = 0;
    static inline double diagonal = 0; // inches

    /// Converts a rectangle in design units to screen pixels, for native views laid over the stage.
    static Runtime::Rect GetViewPort(double x, double y, double width, double height);

    static int64_t GetTime(); // whole seconds since 1970
    static int GetDay();      // 1 is Monday, 7 is Sunday

    /// The branch being played. It stays set after the branch closes, until the next one opens.
    static Runtime::Ref<Kivoro::AppData> current_app;
    static inline std::string branch_resouce_path; // the content folder of that branch
    static inline std::string current_app_bundle;  // of the game chosen in the hub's game list
    static inline std::string current_scene_title;

    static Runtime::Ref<GoogleAnalytics> app_analytics; // has no property id in the hub and sends nothing
    static Runtime::Ref<GoogleAnalytics> more_apps_analytics;

    static inline bool loaded = false; // the start-up is done
    static inline bool particles_enabled = true;
    static inline bool quibbo_debug_mode = false;
    static inline bool active_sesion = false;
    static inline int load_app = 0;
    static inline int edit_app = 0;
    static inline int test_template = -1;

    // Used by the builder; in the hub only the debug console reads them
    enum
    {
        MODE_GAME,
        MODE_VIDEO
    };
    static inline int current_scene_ID = 0;
    static inline bool same_login = false;
    static inline bool desktop_builder = true;
    static inline int last_final_width = 0;
    static inline int last_final_height = 0;

    /// Reads "app_config.xml" of the application folder.
    static void LoadAppConfig();

    /// These two load a document that lists games, as standalone games have: from a bundle id's folder in
    /// storage, or from the application folder. The first game becomes the current one.
    static void LoadQuibboAppList(const std::string& bundle_id);
    static void LoadAppList();
    static void StandaloneLoaded() { loaded = true; } // for a game that needs no list
    static void AddApp(const Runtime::Ref<Kivoro::AppData>& app);
    static Runtime::Ref<Kivoro::AppData> GetApp(int id); // logs an error and returns null for an unknown id
    static std::vector<Runtime::Ref<Kivoro::AppData>> apps;
    static Runtime::Ref<DataLoader> loader;
    static inline double time = 0; // seconds: the time of the list's request, later its duration

    /// Returns the named field's value as text, for the debug console, or nullopt if there is no such field.
    static std::optional<std::string> ValueOf(std::string_view name);
};

} // namespace Velm
