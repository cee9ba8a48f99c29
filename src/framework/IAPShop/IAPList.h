#pragma once

#include "framework/IAPShop/IAPData.h"

namespace Velm
{
class VelmSound;
}

namespace Velm::Kivoro
{

/// The products that players can unlock, and whether ads are enabled. Only a standalone game has products. In
/// the hub the list is empty, and only the two ad switches matter.
class IAPList
{
public:
    enum
    {
        STAT_DISABLED = 0, // before `Init` and after `Destroy`
        STAT_LOADED = 3
    };

    /// Creates a product for each promo scene that is unlocked by coins, videos or waiting, and restores the
    /// saved purchases.
    static void Init(const Runtime::Ref<AppData>& app);
    static void Destroy();
    static bool IsReady() { return state == STAT_LOADED; }
    /// Adds a product that has no promo scene, such as "unlock_all", and restores its saved purchase.
    static void AddProduct(const Runtime::Ref<IAPData>& product);

    /// Finds a product by its short or its full id. Returns null if there is none.
    static Runtime::Ref<IAPData> GetProduct(const std::string& id);
    static bool HasProduct(const std::string& id) { return bool(GetProduct(id)); }
    static Runtime::Ref<IAPData> GetProductByID(int purchase_id);

    /// Marks a product as unlocked in `SavedData`. The caller must save, so that the purchase and its cost
    /// are written together. The product "unlock_all" also disables ads and unlocks every product that
    /// videos unlock.
    static void SetPurchasedProd(const Runtime::Ref<IAPData>& product, bool play_sounds = true);
    /// If ads are disabled, unlocks the products that only videos could unlock.
    static void DisableAdPurchases();

    static inline int state = STAT_DISABLED;
    static inline bool all_purchased = false;
    static inline std::vector<Runtime::Ref<IAPData>> products; // in the order of their scenes
    static inline bool ads_enabled = true;       // once it is turned off, it stays off until `Destroy`
    static inline bool ads_locks_enabled = true; // locks can be opened by watching videos

private:
    static void AddNewProduct(const AppData& app, const Runtime::Ref<PromoTemplateData>& promo);
    static void LoadSavedData();
    static void ApplyPurchases();
    static void Cheer();

    static Runtime::Ref<VelmSound> cheering;
};

} // namespace Velm::Kivoro
