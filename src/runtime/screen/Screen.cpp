#include "Screen.h"

#include "ScreenPainter.h"

#include "runtime/base/Error.h"
#include "runtime/display/Stage.h"
#include "runtime/picture/Picture.h"

#include <SDL.h>
#include <SDL_opengles2.h>
#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <tuple>

namespace Runtime
{

namespace
{

/// Thrown if there is a display, but no way to draw on it.
class NoOpenGl : public Error
{
public:
    explicit NoOpenGl(const std::string& reason)
        : Error("no display with OpenGL ES 2: " + reason)
    {
    }
};

/// Starts SDL's video subsystem. By itself SDL tells the desktop at each focus that the window takes text,
/// and a touchscreen's keyboard then covers the picture.
bool StartVideo()
{
    // Under X11 only the input method IBus is told. SDL looks for it in the file that this variable names.
    constexpr const char* IBUS = "IBUS_ADDRESS";
    const char* value = std::getenv(IBUS);
    const std::string before = value ? value : "";
    ::setenv(IBUS, "/dev/null", 1);
    const bool is_open = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    if (before.empty())
        ::unsetenv(IBUS);
    else
        ::setenv(IBUS, before.c_str(), 1); // for the programs that the hub starts
    if (is_open)
        SDL_StopTextInput(); // for Wayland; `SystemInput::SetTyping` turns it on again
    return is_open;
}

/// Keeps SDL's video subsystem initialised while a screen is open.
class Video
{
public:
    explicit Video(bool offscreen)
    {
        if (offscreen)
            SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
        const bool is_asked_for = SDL_GetHint(SDL_HINT_VIDEODRIVER);
        const bool is_open = StartVideo();
        if (offscreen)
            SDL_ResetHint(SDL_HINT_VIDEODRIVER);
        if (!is_open)
            throw Error(std::string("no display: ") + SDL_GetError());
        // If SDL finds no display, it silently falls back to a driver that shows nothing.
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        if (!is_asked_for && (driver == "offscreen" || driver == "dummy")) {
            SDL_QuitSubSystem(SDL_INIT_VIDEO);
            throw Error("no display: neither X11 nor Wayland answers");
        }
    }
    ~Video() { SDL_QuitSubSystem(SDL_INIT_VIDEO); }
};

struct Closer
{
    void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
    void operator()(SDL_Cursor* cursor) const { SDL_FreeCursor(cursor); }
    void operator()(void* context) const { SDL_GL_DeleteContext(context); }
};

} // namespace

struct Screen::State
{
    State(const std::string& title, int width, int height, bool offscreen, bool maximized);
    ~State() { SDL_DelEventWatch(Hear, this); }

    void OpenWindow(const std::string& title, int width, int height, bool maximized);
    void OpenContext();
    static int Hear(void* state, SDL_Event* event);
    void UseNewContext();
    void Begin(int width, int height, double scale);

    Video video;
    std::unique_ptr<SDL_Window, Closer> window;
    std::unique_ptr<void, Closer> context;
    std::unique_ptr<SDL_Cursor, Closer> hand;
    std::unique_ptr<ScreenPainter> painter;
    std::atomic<bool> context_is_new = false; // the system has replaced it
    bool offscreen;
    bool maximizes = false;    // after its first picture
    Target canvas;             // the render target when there is no window
    int width = 0, height = 0; // as last drawn
    double view_width = Stage::WIDTH, view_height = Stage::HEIGHT; // see `KeepInView`
};

Screen::State::State(const std::string& title, int width, int height, bool offscreen, bool maximized)
    : video(offscreen)
    , offscreen(offscreen)
{
    OpenWindow(title, width, height, maximized);
    OpenContext();
    painter = std::make_unique<ScreenPainter>();
    SDL_GL_SetSwapInterval(0); // no vsync, since the main loop paces itself
    SDL_AddEventWatch(Hear, this);
    Begin(width, height, 1);
}

void Screen::State::OpenWindow(const std::string& title, int width, int height, bool maximized)
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    for (const SDL_GLattr colour : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE})
        SDL_GL_SetAttribute(colour, 8); // or some devices take 16-bit pixels
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    // The desktop's compositor shows whole frames, whenever they come.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    constexpr int TITLE_BAR = 48; // roughly
    SDL_Rect free;                // what the desktop's panels leave
    if (!offscreen && SDL_GetDisplayUsableBounds(0, &free) == 0 &&
        (maximized || width > free.w || height + TITLE_BAR > free.h)) {
        // Under Wayland SDL keeps the old size if it opens a window maximised, and GNOME cuts it off if it
        // is maximised before its first picture.
        maximizes = std::string_view(SDL_GetCurrentVideoDriver()) == "wayland";
        flags |= maximizes ? 0 : SDL_WINDOW_MAXIMIZED;
        width = std::min(width, free.w);
        height = std::min(height, free.h - TITLE_BAR);
    }
    window.reset(SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width,
                                  height, flags));
    if (!window)
        throw NoOpenGl(SDL_GetError());
}

void Screen::State::OpenContext()
{
    context.reset(SDL_GL_CreateContext(window.get()));
    if (!context)
        throw NoOpenGl(SDL_GetError());
    if (!glGetString(GL_VERSION))
        throw NoOpenGl("the context is of another driver than the library");
}

/// A device may destroy the context while the program is in the background. SDL then creates a new one and
/// sends an event.
int Screen::State::Hear(void* state, SDL_Event* event)
{
    if (event->type == SDL_RENDER_DEVICE_RESET)
        static_cast<State*>(state)->context_is_new = true;
    return 0;
}

void Screen::State::UseNewContext()
{
    painter = nullptr; // its GPU objects were lost with the old context
    canvas = {};
    std::ignore = context.release(); // the system has destroyed it
    context.reset(SDL_GL_GetCurrentContext());
    painter = std::make_unique<ScreenPainter>();
}

void Screen::State::Begin(int new_width, int new_height, double scale)
{
    if (context_is_new.exchange(false))
        UseNewContext();
    if (offscreen && (width != new_width || height != new_height || !canvas.framebuffer)) {
        canvas.Free();
        canvas = Target::Make(new_width, new_height);
    }
    width = new_width;
    height = new_height;
    painter->Begin(width, height, scale);
}

Screen::Screen(const std::string& title, int width, int height, bool offscreen, bool maximized)
{
    const auto open = [&] { return std::make_unique<State>(title, width, height, offscreen, maximized); };
    try {
        state = open();
    } catch (const NoOpenGl&) {
        // Under X11, SDL prefers GLX, which is much faster without a GPU. Some small boards have only EGL.
        if (!SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1"))
            throw;
        state = open();
    }
}

Screen::~Screen() = default;

int Screen::Width() const
{
    int width = 0;
    SDL_GL_GetDrawableSize(state->window.get(), &width, nullptr);
    return std::max(1, width);
}

int Screen::Height() const
{
    int height = 0;
    SDL_GL_GetDrawableSize(state->window.get(), nullptr, &height);
    return std::max(1, height);
}

void Screen::Resize(int width, int height)
{
    SDL_SetWindowSize(state->window.get(), width, height);
}

void Screen::KeepInView(double width, double height)
{
    state->view_width = width;
    state->view_height = height;
}

double Screen::Scale() const
{
    return std::min(Width() / state->view_width, Height() / state->view_height);
}

/// Returns the stage's top-left corner on the screen, rounded to a whole pixel to keep pictures sharp.
Point Screen::Origin() const
{
    const double scale = Scale();
    return {std::floor((Width() - Stage::WIDTH * scale) / 2),
            std::floor((Height() - Stage::HEIGHT * scale) / 2)};
}

Rect Screen::ToDevice(const Rect& design) const
{
    const double scale = Scale();
    const Point origin = Origin();
    return {origin.x + design.x * scale, origin.y + design.y * scale, design.width * scale,
            design.height * scale};
}

Point Screen::FromDevice(Point device) const
{
    return (device - Origin()) * (1 / Scale());
}

void Screen::Draw(Stage& stage)
{
    const double scale = Scale();
    const Point origin = Origin();
    state->Begin(Width(), Height(), scale);
    Guarded([&] { stage.Paint(*state->painter, {scale, 0, 0, scale, origin.x, origin.y}, {}); });
    state->painter->Show(state->canvas.framebuffer);
    if (state->offscreen)
        glFinish(); // so that the measured time includes the drawing
    else
        SDL_GL_SwapWindow(state->window.get());
    if (std::exchange(state->maximizes, false))
        SDL_MaximizeWindow(state->window.get());
}

Ref<Picture> Screen::Capture()
{
    // The back buffer is undefined after a swap, so draw the frame again.
    state->painter->Show(state->canvas.framebuffer);
    const int width = state->width, height = state->height;
    std::vector<uint32_t> pixels(size_t(width) * height);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());

    Ref<Picture> picture = Make<Picture>(width, height);
    uint32_t* to = picture->Change(picture->Bounds());
    for (int y = height - 1; y >= 0; y--)
        for (int x = 0; x < width; x++) {
            const uint32_t pixel = pixels[size_t(y) * width + x];
            *to++ = 0xFF000000 | (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
        }
    return picture;
}

void Screen::FreeUnused()
{
    state->painter->FreeUnused();
}

void Screen::SetHandCursor(bool value)
{
    if (value && !state->hand)
        state->hand.reset(SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND));
    SDL_SetCursor(value ? state->hand.get() : SDL_GetDefaultCursor());
}

void* Screen::Window() const
{
    return state->window.get();
}

} // namespace Runtime
