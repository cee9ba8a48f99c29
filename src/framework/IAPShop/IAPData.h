#pragma once

#include "framework/Locks/PromoTemplateData.h"

namespace Velm::Kivoro
{

/// A part of a branch that the player can unlock in play.
class IAPData : public Runtime::Object
{
public:
    /// The `type` of a promo scene's product, and the prefix of its id.
    static constexpr const char* PROD_PROMO = "prod_";
    /// The `type` and short id of the product that ends ads and unlocks all that videos could.
    static constexpr const char* UNLOCK_ALL = "unlock_all";

    IAPData(const OptionalText& bundle_id, const std::string& type, const std::string& id_short)
        : type(type)
        , id(bundle_id.value_or("null") + "." + id_short)
        , id_short(id_short)
    {
    }

    /// Changes only this object. Use `IAPList::SetPurchasedProd` to store the purchase.
    void SetPurchased() { purchased = true; }
    void ResetPurchase() { purchased = false; }

    std::string type;
    std::string id;
    std::string id_short; // also its key in the saved data
    OptionalText title;
    bool coins_active = false; // these three say how it can be unlocked
    bool ads_active = false;
    bool facebook_active = false;
    int price_coins = 0;
    int price_ads = 0; // number of videos
    Runtime::Ref<PromoTemplateData> promo_data;
    bool purchased = false;
};

} // namespace Velm::Kivoro
