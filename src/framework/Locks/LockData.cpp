/*
 * Decides whether two item locks ask for the same thing; locks that differ only in `is_legacy` or
 * `data` still count as equal.
 */
#include "framework/Locks/LockData.h"

#include <tuple>

namespace Velm::Kivoro
{

bool LockData::IsEqual(const LockData& other) const
{
    const auto terms = [](const LockData& lock) {
        return std::tie(lock.locked_with_ad, lock.locked_with_coins, lock.locked_with_level,
                        lock.is_consumable, lock.level_to_unlock, lock.coins_to_unlock, lock.ads_to_unlock);
    };
    return terms(*this) == terms(other);
}

} // namespace Velm::Kivoro
