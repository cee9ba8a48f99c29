#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Container.h"

namespace Velm::Kivoro::MoreApps
{

class PromoPanel;

/// How the game window, scenes and the in-house ad service reach the panel with the maker's other games. Only
/// a game that runs on its own has one: until `Init`, all calls do nothing and return false.
class MoreApps
{
public:
    /// Creates the panel if there is none. It will show on top of `stage`; null keeps the earlier one.
    static void Init(const Runtime::Ref<Runtime::Container>& stage);
    static Runtime::Ref<PromoPanel> Instance(); // creates it if there is none
    static bool Exists();
    static void Reset(); // removes it

    /// Shows the collapsed panel, as soon as the promo list (`AppsData`) has loaded.
    static void Show();
    static void Hide();
    /// Hides the panel until `Resume`. Returns false if it was hidden anyway.
    static bool Pause();
    static bool Resume();
    /// An enabled button appears at the next `Show` or collapse; a disabled one goes at once.
    static void EnableExpandButton();
    static void DisableExpandButton();
    static void ExpandInstance();
    static void ForceStaticAnim(); // skips the rest of the opening animation
    static bool IsExpanded();
    static bool CoversGame();   // also while it expands
    static bool ShowsDetails(); // the game's sounds stay paused for as long as it does

    static bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    static void UpdateInstance(double dt);
    static void Resize();
};

} // namespace Velm::Kivoro::MoreApps
