#include "TemporaryFolder.h"

#include "runtime/display/Stage.h"
#include "runtime/files/Files.h"

#include <SDL.h>
#include <gtest/gtest.h>
#include <unistd.h>

// Last, since the window system's header defines many short names.
#include "runtime/web/VirtualDisplay.h"

using namespace Runtime;

namespace
{

/// A Wayland desktop in a window on a display of its own. The hub's windows open there.
struct WaylandDesktop
{
    WaylandDesktop()
    {
        for (int i = 0; i < 1000 && !Files::Exists(folder / "desktop"); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        setenv("XDG_RUNTIME_DIR", folder.path.c_str(), 1);
        setenv("WAYLAND_DISPLAY", "desktop", 1);
        unsetenv("DISPLAY");
    }
    ~WaylandDesktop()
    {
        unsetenv("WAYLAND_DISPLAY");
        unsetenv("XDG_RUNTIME_DIR");
    }

    const TemporaryFolder folder; // for its socket
    const VirtualDisplay display;
    const Server server{"env XDG_RUNTIME_DIR=" + folder.path +
                        " weston --backend=x11-backend.so --use-pixman --socket=desktop --width=900 "
                        "--height=700 >/dev/null 2>&1"};
};

} // namespace

TEST(ScreenUnderWayland, FillsTheDesktop)
{
    const WaylandDesktop desktop;
    const auto open = [] {
        Runtime::Screen screen("test", 400, 300, false, true);
        const Ref<Stage> stage = Make<Stage>();
        for (int i = 0; i < 1000 && screen.Width() != 900; i++) {
            screen.Draw(*stage);
            SDL_PumpEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        std::fprintf(stderr, "%d wide", screen.Width());
        _exit(0); // before the search for leaks, since SDL's Wayland driver has some
    };
    EXPECT_EXIT(open(), testing::ExitedWithCode(0), "900 wide");
}
