#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Quibbo
{

/// Tells of a newer version of the hub. Nothing in the hub shows it.
class VersionUpdateMsg : public Runtime::Clip
{
public:
    explicit VersionUpdateMsg(const Runtime::Symbol& art); // hidden

    void Update(double /*dt*/) {}
};

} // namespace Velm::Quibbo
