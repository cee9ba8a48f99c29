#pragma once

#include "framework/Locks/PromoTemplateData.h"

#include <unordered_map>

namespace Velm::Kivoro
{

/// Finds the promo scene that closes a part of a branch.
class PromoTemplateSearch
{
public:
    /// The terms of the first one on the chain of scenes that begins there; none when there is none.
    static Runtime::Ref<PromoTemplateData>
    Search(int scene_id, const std::unordered_map<int, Runtime::Ref<TemplateData>>& scenes);
};

} // namespace Velm::Kivoro
