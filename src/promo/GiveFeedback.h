#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Quibbo
{

/// Asks a grown-up for feedback. Nothing in the hub shows it.
class GiveFeedback : public Runtime::Clip
{
public:
    explicit GiveFeedback(const Runtime::Symbol& art); // hidden

    void Update(double /*dt*/) {}
};

} // namespace Velm::Quibbo
