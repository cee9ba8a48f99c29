#pragma once

#include <string>

namespace Velm
{

/// Receives the installation event and discards it.
class AdjustAnalytics
{
public:
    static void Init(const std::string& /*app_token*/) {}
};

} // namespace Velm
