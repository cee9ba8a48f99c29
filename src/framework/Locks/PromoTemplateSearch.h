#pragma once

#include "framework/Locks/PromoTemplateData.h"

#include <unordered_map>

namespace Velm::Kivoro
{

/// Finds the promo scene that locks a part of a branch.
class PromoTemplateSearch
{
public:
    /// Returns the conditions of the first promo scene on the chain that starts at `scene_id`, or null if
    /// there is none.
    static Runtime::Ref<PromoTemplateData>
    Search(int scene_id, const std::unordered_map<int, Runtime::Ref<TemplateData>>& scenes);
};

} // namespace Velm::Kivoro
