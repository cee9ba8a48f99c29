#pragma once

#include "runtime/loop/Application.h"
#include "runtime/screen/Screen.h"

#include <SDL_syswm.h>
#include <X11/Xutil.h>
#include <csignal>
#include <functional>
#include <thread>

/// Runs beats until a condition holds that depends on another process.
inline bool BeatUntil(Runtime::Application& application, const std::function<bool()>& holds)
{
    for (int i = 0; i < 4000 && !holds(); i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        application.Beat(1.0 / 60);
    }
    return holds();
}

/// A private display on which this test's windows open.
struct VirtualDisplay
{
    explicit VirtualDisplay(const std::string& options = "")
    {
        const std::string command = "echo $$; exec Xvfb -displayfd 1 -screen 0 1024x768x24 -nolisten tcp ";
        output = popen((command + options + " 2>/dev/null").c_str(), "r");
        int number = 0;
        if (std::fscanf(output, "%d %d", &process, &number) != 2)
            throw Runtime::Error("Xvfb did not start");
        setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        display = XOpenDisplay(nullptr);
    }
    ~VirtualDisplay()
    {
        XCloseDisplay(display);
        kill(process, SIGTERM);
        pclose(output);
        before.empty() ? unsetenv("DISPLAY") : setenv("DISPLAY", before.c_str(), 1);
    }

    /// Returns the colour, as 0xRRGGBB, at a position in the hub's window.
    uint32_t ColourAt(Runtime::Application& application, int x, int y) const
    {
        int left = 0, top = 0;
        SDL_GetWindowPosition(static_cast<SDL_Window*>(application.GetScreen().Window()), &left, &top);
        XImage* image =
            XGetImage(display, DefaultRootWindow(display), left + x, top + y, 1, 1, AllPlanes, ZPixmap);
        const auto colour = uint32_t(XGetPixel(image, 0, 0) & 0xFFFFFF);
        XDestroyImage(image);
        return colour;
    }

    const std::string before = getenv("DISPLAY") ? getenv("DISPLAY") : "";
    FILE* output = nullptr;
    int process = 0;
    Display* display = nullptr;
};
