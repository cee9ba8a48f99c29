#pragma once

#include "core/UI/Button.h"

#include <vector>

namespace Velm
{

/// Keeps the buttons whose spring animation is running. The hub updates them every frame, after the current
/// window.
class ButtonsController
{
public:
    static void Init();
    static void ActivateButton(const Runtime::Ref<Button>& button);
    static void Update(double dt);

    static inline std::vector<Runtime::Ref<Button>> active_buttons;
    static inline bool initialized = false;
};

} // namespace Velm
