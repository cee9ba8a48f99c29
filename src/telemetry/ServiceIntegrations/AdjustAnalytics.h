#pragma once

#include <string>

namespace Velm
{

/// Told of the installation. Nobody listens.
class AdjustAnalytics
{
public:
    static void Init(const std::string& /*app_token*/) {}
};

} // namespace Velm
