#pragma once

#include "framework/Locks/PromoTemplateData.h"

namespace Velm::Kivoro
{

/// A part of a branch that the player can unlock in play.
class IAPData : public Runtime::Object
{
public:
    static constexpr const char* PROD_PROMO = "prod_"; // the kind of a promo scene's, and how their ids begin

    IAPData(const OptionalText& bundle_id, const std::string& type, const std::string& id_short)
        : type(type)
        , id(bundle_id.value_or("null") + "." + id_short)
        , id_short(id_short)
    {
    }

    void SetPurchased() { purchased = true; } // in memory; `IAPList::SetPurchasedProd` keeps it
    void ResetPurchase() { purchased = false; }

    std::string type;
    std::string id;
    std::string id_short; // also its saved key
    OptionalText title;
    bool coins_active = false; // what can unlock it
    bool ads_active = false;
    bool facebook_active = false;
    int price_coins = 0;
    int price_ads = 0; // videos
    Runtime::Ref<PromoTemplateData> promo_data;
    bool purchased = false;
};

} // namespace Velm::Kivoro
