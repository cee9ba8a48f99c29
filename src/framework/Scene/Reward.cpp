/*
 * Reads what an object pays from its settings, with the given defaults as the last resort for
 * coins and experience.
 */
#include "framework/Scene/Reward.h"

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

Reward Reward::Of(const PlayObj& object, const Reward& defaults)
{
    return {object.settings->GetInt("give_coins", "value", defaults.coins),
            object.settings->GetInt("give_exp", "value", defaults.experience), object.status_bar_id,
            object.status_amount};
}

Reward Reward::OrCoinValue(const PlayObj& object, const Reward& defaults)
{
    const auto amount = [&](const char* keyword, int otherwise) {
        // The older setting is merely the fallback: an object with "give_coins" 5 and "coin_value"
        // 20 pays 5 coins and, without "give_exp", 20 experience.
        const int coin_value = object.settings->GetInt("coin_value", "value", otherwise);
        return object.settings->GetInt(keyword, "value", coin_value);
    };
    return {amount("give_coins", defaults.coins), amount("give_exp", defaults.experience),
            object.status_bar_id, object.status_amount};
}

} // namespace Velm::Kivoro
