#pragma once

union SDL_Event;

namespace Runtime
{

class Screen;

/// Turns the system's events of fingers, mouse and keys into calls of `Input`, in design coordinates.
namespace SystemInput
{

void SetUp(); // before the window is made
void Take(const SDL_Event& event, const Screen& screen);
/// Ends a run of events: a key waits for the text that it makes, which is the event after it.
void Finish();
/// Shows and hides the device's own keyboard, where it has one.
void SetTyping(bool typing);

} // namespace SystemInput
} // namespace Runtime
