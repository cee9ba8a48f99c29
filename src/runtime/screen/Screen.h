#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"

#include <memory>
#include <string>

namespace Runtime
{

class Picture;
class Stage;

/// The window. It shows the stage centred and scaled to fit, keeping its aspect ratio. Without a display it
/// draws offscreen, and screenshots still work.
class Screen
{
public:
    /// A window that is larger than the desktop's free area is maximised in any case.
    Screen(const std::string& title, int width, int height, bool offscreen, bool maximized = false);
    ~Screen();

    int Width() const; // device pixels
    int Height() const;
    void Resize(int width, int height);

    /// Sets how much of the stage, around its centre, always fits into the window, in design units. At first
    /// that is the design area of 1024 x 768.
    void KeepInView(double width, double height);
    double Scale() const; // device pixels per design unit
    Rect ToDevice(const Rect& design) const;
    Point FromDevice(Point device) const;

    void Draw(Stage& stage);
    Ref<Picture> Capture(); // a screenshot of the last drawn frame
    /// Frees the pixels of all vector art and masks that the next drawing doesn't show, without the usual
    /// wait of five seconds. Call it when a screen has gone for good.
    void FreeUnused();
    void SetHandCursor(bool value);
    void* Window() const; // SDL_Window, for native views

private:
    Point Origin() const;

    struct State;
    std::unique_ptr<State> state;
};

} // namespace Runtime
