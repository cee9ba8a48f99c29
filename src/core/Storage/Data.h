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

/// The screen in design units, and what the whole run shares. Scenes are laid out in 1024 x 768 units; a
/// wider screen shows a border on the left and the right of them, a narrower one above and below.
class Data
{
public:
    static constexpr int default_width = 1024;
    static constexpr int default_height = 768;
    static constexpr int editor_border = 342; // beside the design space in the builder's view

    /// The framework's start-up, once the global store is open.
    static void Initialize();

    /// Measures the screen anew: after the start, when a window or a branch opens, and when the screen has
    /// changed.
    static void CalcSize();
    static void SetSize(double width, double height); // pixels, the longer side first

    static inline double border_x = 0; // at most one of the two is above 0
    static inline double border_y = 0;
    static inline int min_x_border = 0; // the edges of what is visible
    static inline int max_x_border = default_width;
    static inline int min_y_border = 0;
    static inline int max_y_border = default_height;
    static inline int final_width = default_width; // its size
    static inline int final_height = default_height;
    static inline double max_width = 3160; // of the background art, in its own pixels; caps the side borders
    static inline double size_x = 0;       // the screen, longer side first
    static inline double size_y = 0;
    static inline double resolution_x = 0;
    static inline double resolution_y = 0;
    static inline double diagonal = 0; // inches

    /// Where a part of the design space is on the screen, in pixels, for native views laid over the stage.
    static Runtime::Rect GetViewPort(double x, double y, double width, double height);

    static int64_t GetTime(); // whole seconds since 1970
    static int GetDay();      // 1 is Monday, 7 is Sunday

    /// The branch in play. It stays when the branch has closed, until the next one opens.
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

    // The builder's; in the hub only the debug console reads them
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

    /// Lists of games in one document, as games that were loaded singly have them: in the folder of a bundle
    /// id in the storage folder, or in the application folder. The first game becomes the current one.
    static void LoadQuibboAppList(const std::string& bundle_id);
    static void LoadAppList();
    static void StandaloneLoaded() { loaded = true; } // for a game that needs no list
    static void AddApp(const Runtime::Ref<Kivoro::AppData>& app);
    static Runtime::Ref<Kivoro::AppData> GetApp(int id); // none, and an error in the log, for an unknown id
    static std::vector<Runtime::Ref<Kivoro::AppData>> apps;
    static Runtime::Ref<DataLoader> loader;
    static inline double time = 0; // seconds: when the list was asked for, then how long it took

    /// A field's value as text by the field's name, for the debug console; none for a name that no field has.
    static std::optional<std::string> ValueOf(std::string_view name);
};

} // namespace Velm
