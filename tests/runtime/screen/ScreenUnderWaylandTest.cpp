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
    WaylandDesktop(int width, int height)
    {
        setenv("XDG_RUNTIME_DIR", folder.path.c_str(), 1);
        const std::string size = " --width=" + std::to_string(width) + " --height=" + std::to_string(height);
        output = popen(("echo $$; exec weston --backend=x11-backend.so --use-pixman --socket=desktop" + size +
                        " >/dev/null 2>&1")
                           .c_str(),
                       "r");
        if (std::fscanf(output, "%d", &process) != 1)
            throw Error("weston did not start");
        for (int i = 0; i < 1000 && !Files::Exists(folder / "desktop"); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        unsetenv("DISPLAY");
        setenv("WAYLAND_DISPLAY", "desktop", 1);
    }
    ~WaylandDesktop()
    {
        kill(process, SIGTERM);
        pclose(output);
        unsetenv("WAYLAND_DISPLAY");
    }

    const TemporaryFolder folder; // for its socket
    const VirtualDisplay display;
    FILE* output = nullptr;
    int process = 0;
};

} // namespace

TEST(ScreenUnderWayland, FillsTheDesktop)
{
    const WaylandDesktop desktop(900, 700);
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
