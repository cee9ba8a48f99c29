#pragma once

#include "framework/IAPShop/IAPData.h"

namespace Velm
{
class VelmSound;
}

namespace Velm::Kivoro
{

/// What players can unlock, and whether ads may help them to it. Only a branch that runs on its own has
/// products: in the hub there are none, and the two switches alone count.
class IAPList
{
public:
    /// A product for each promo scene that coins, videos or waiting open, unlocked as it was saved.
    static void Init(const Runtime::Ref<AppData>& app);
    static void Destroy();

    static Runtime::Ref<IAPData> GetProduct(const std::string& id); // the short or the full one; or none
    static bool HasProduct(const std::string& id) { return bool(GetProduct(id)); }
    static Runtime::Ref<IAPData> GetProductByID(int purchase_id);

    /// The player has won it. The caller saves, together with what it cost.
    static void SetPurchasedProd(const Runtime::Ref<IAPData>& product, bool play_sounds = true);
    /// Without ads, unlocks what only videos could open.
    static void DisableAdPurchases();

    static inline std::vector<Runtime::Ref<IAPData>> products; // in the order of their scenes
    static inline bool ads_enabled = true;                     // once off, it stays so for the run
    static inline bool ads_locks_enabled = true;               // locks may open by watching videos

private:
    static void AddNewProduct(const AppData& app, const Runtime::Ref<PromoTemplateData>& promo);
    static void LoadSavedData();
    static void Cheer();

    static Runtime::Ref<VelmSound> cheering;
};

} // namespace Velm::Kivoro
