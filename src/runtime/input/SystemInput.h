#pragma once

union SDL_Event;

namespace Runtime
{

class Screen;

/// Turns the system's events of fingers, mouse and keys into calls of `Input`, in design coordinates.
namespace SystemInput
{

void SetUp(); // call it before the window is created
void Take(const SDL_Event& event, const Screen& screen);
/// Call it after each batch of events. A key press is held back until the next event, which may carry its
/// text; this sends a press that is still waiting.
void Finish();
/// Shows or hides the on-screen keyboard, if the device has one.
void SetTyping(bool typing);

} // namespace SystemInput
} // namespace Runtime
