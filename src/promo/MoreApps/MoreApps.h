#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Container.h"

namespace Velm::Kivoro::MoreApps
{

/// The panel with the maker's other games over a running game. It belongs to games that run on their own: in
/// the hub there is none, and all calls do nothing.
class MoreApps
{
public:
    static void Init(const Runtime::Ref<Runtime::Container>& /*stage*/) {}
    static void Show() {}
    static void Hide() {}
    static bool CheckTouch(const Runtime::Ref<InputPoint>&) { return false; }
    static void UpdateInstance(double /*dt*/) {}
    static void EnableExpandButton() {}
    static void DisableExpandButton() {}
    static void ExpandInstance() {}
    static void ForceStaticAnim() {}
    static void Pause() {}
    static void Resume() {}
};

} // namespace Velm::Kivoro::MoreApps
