#pragma once

namespace Velm::Kivoro
{

/// What players can unlock, and whether ads may help them to it.
class IAPList
{
public:
    static inline bool ads_enabled = true;
    static inline bool ads_locks_enabled = true; // locks may open by watching videos
};

} // namespace Velm::Kivoro
