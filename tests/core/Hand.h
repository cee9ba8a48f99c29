/*
 * Plays the part of the application's main loop for tests that touch the screen. A test queues
 * input with `Press`, `Move` and `Lift`, and nothing reacts until `Frame` runs. `Base` has to
 * supply `stage` and `application`.
 */
#pragma once

#include "core/Input/Input.h"
#include "core/Input/MultitouchInput.h"
#include "core/UI/ButtonsController.h"

#include "runtime/TestApplication.h"
#include "runtime/input/Input.h"

#include <functional>

namespace Velm
{

/// Simulates fingers and a mouse. Each `Frame` dispatches the pending input and offers new touches as the hub
/// does.
template <class Base>
struct HandOn : Base
{
    HandOn()
    {
        // Input is static, so what an earlier test left is taken down before it is bound to this
        // stage.
        Input::Destroy();
        Input::Init(this->stage);
        MultitouchInput::Init(this->stage);
        ButtonsController::Init();
    }
    ~HandOn()
    {
        // Runs before the destructor of `Base`, so the touch input lets go of the stage while that
        // still exists.
        MultitouchInput::Init(nullptr);
        ButtonsController::Init();
    }

    void Frame(int count = 1)
    {
        for (int i = 0; i < count; i++) {
            // Both updates come before `Beat`, so what this frame's events set can still be read
            // once `Frame` returns. Touches are offered after `Beat`, hence in the same frame in
            // which they were pressed.
            Input::Update();
            MultitouchInput::Update();
            this->application->Beat(1.0 / 60, false); // without drawing
            MultitouchInput::Prepare();
            MultitouchInput::OfferNewPoints([this](const auto& point) {
                if (offer)
                    offer(point);
            });
            ButtonsController::Update(1.0 / 60);
        }
    }

    static void Press(Runtime::Point at, int finger = 1) { Runtime::Input::TouchBegin(finger, at); }
    static void Move(Runtime::Point to, int finger = 1) { Runtime::Input::TouchMove(finger, to); }
    static void Lift(Runtime::Point at, int finger = 1) { Runtime::Input::TouchEnd(finger, at); }

    std::function<void(const Runtime::Ref<InputPoint>&)> offer; // called with each new touch
};
using Hand = HandOn<TestApplication>;

} // namespace Velm
