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

/// Another program, which runs as long as this object lives.
struct Server
{
    explicit Server(const std::string& command)
        : output(popen(("echo $$; exec " + command).c_str(), "r"))
    {
        if (std::fscanf(output, "%d", &process) != 1)
            throw Runtime::Error("this did not start: " + command);
    }
    ~Server()
    {
        kill(process, SIGTERM);
        pclose(output);
    }

    FILE* const output;
    int process = 0;
};

/// A private display on which this test's windows open.
struct VirtualDisplay : Server
{
    explicit VirtualDisplay(const std::string& options = "")
        : Server("Xvfb -displayfd 1 -screen 0 1024x768x24 -nolisten tcp " + options + " 2>/dev/null")
    {
        int number = 0;
        if (std::fscanf(output, "%d", &number) != 1)
            throw Runtime::Error("Xvfb did not start");
        setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        display = XOpenDisplay(nullptr);
    }
    ~VirtualDisplay()
    {
        XCloseDisplay(display);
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
    Display* display = nullptr;
};
