/*
 * Keeps a static list of products in step with the saved data. `Init` builds it from the promo
 * scenes and marks what the saved data holds as bought, while later purchases go through
 * `SetPurchasedProd`. Both paths reach `ApplyPurchases`, which lets "unlock_all" spread to other
 * products and refreshes `all_purchased`. Purchases are recorded here but not saved to disk.
 */
#include "framework/IAPShop/IAPList.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "core/VelmSound.h"
#include "data/AppData/AppData.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* EDITIONS_WITHOUT_ADS[] = {
    Config::BUNDLE_ID_POSTFIX_FULL, Config::BUNDLE_ID_POSTFIX_KIDS, Config::BUNDLE_ID_POSTFIX_UNDERGROUND};

// Sets both the flag in memory and the saved entry. `LoadSavedData` looks for this same "1", so
// the two must change together.
void Record(IAPData& product)
{
    product.SetPurchased();
    SavedData::Set(product.id_short, "1");
}

} // namespace

Ref<VelmSound> IAPList::cheering;

void IAPList::Init(const Ref<AppData>& app)
{
    // Emptied before the null test, so a repeated call never lists a scene twice and a null app
    // leaves no old products behind.
    products.clear();
    state = STAT_DISABLED;
    if (!app)
        return ErrorLog::Report("IAPList.Init app_data is null");
    ErrorLog::Trace("IAPList.Init " + app->bundle_id, ErrorLog::INFORMATION);
    for (const char* edition : EDITIONS_WITHOUT_ADS)
        if (Config::bundle_id_postfix == edition)
            ads_enabled = false;

    for (const Ref<TemplateData>& scene : app->templates) {
        if (!scene->IsPromo())
            continue;
        const auto promo = Make<PromoTemplateData>(scene);
        // A scene locked only by time gets a product with `coins_active` and `ads_active` both
        // false. Neither "unlock_all" nor disabled ads unlock it, so `all_purchased` stays false
        // until it is bought itself.
        if (promo->unlock_with_coins || promo->unlock_with_video_ads || promo->locked_with_time)
            AddNewProduct(*app, promo);
    }
    LoadSavedData();
    state = STAT_LOADED;
}

void IAPList::AddProduct(const Ref<IAPData>& product)
{
    products.push_back(product);
    LoadSavedData();
}

void IAPList::AddNewProduct(const AppData& app, const Ref<PromoTemplateData>& promo)
{
    const auto product = Make<IAPData>(app.bundle_id, IAPData::PROD_PROMO, promo->ProductId());
    product->title = promo->purchase_title;
    product->coins_active = promo->unlock_with_coins;
    product->price_coins = promo->price_coins;
    product->ads_active = promo->unlock_with_video_ads;
    product->price_ads = promo->price_ads;
    product->promo_data = promo;
    ErrorLog::Trace("IAPList.AddNewProduct: " + product->id_short, ErrorLog::SCREEN);
    products.push_back(product);
}

void IAPList::LoadSavedData()
{
    ErrorLog::Trace("IAPList.LoadSavedData", ErrorLog::INFORMATION);
    const Value saved = SavedData::GetAll();
    for (const auto& [key, value] : saved.Entries()) {
        // Null for the keys of other saved values, which are skipped.
        const Ref<IAPData> product = GetProduct(key);
        if (product && Value::EqualAsText(value, 1)) {
            ErrorLog::Trace("IAPList.LoadSavedData() " + product->id + " SetPurchased",
                            ErrorLog::INFORMATION);
            product->SetPurchased();
        }
    }
    // Comes after the loop, when each saved purchase is known, because "unlock_all" may add
    // further entries to the saved data.
    ApplyPurchases();
}

void IAPList::ApplyPurchases()
{
    if (const Ref<IAPData> all = GetProduct(IAPData::UNLOCK_ALL); all && all->purchased) {
        ads_enabled = false;
        // Includes products that coins can unlock too, unlike `DisableAdPurchases`, which leaves
        // those locked.
        for (const Ref<IAPData>& product : products)
            if (!product->purchased && product->ads_active)
                Record(*product);
    }
    // Also true for an empty list.
    all_purchased = std::ranges::all_of(products, [](const auto& product) { return product->purchased; });
}

void IAPList::Destroy()
{
    products.clear();
    state = STAT_DISABLED;
    all_purchased = false;
    cheering = nullptr;
    ads_enabled = true;
}

Ref<IAPData> IAPList::GetProduct(const std::string& id)
{
    for (const Ref<IAPData>& product : products)
        if (product->id_short == id || product->id == id)
            return product;
    return nullptr;
}

Ref<IAPData> IAPList::GetProductByID(int purchase_id)
{
    // Products without promo data have no purchase id and are passed over.
    for (const Ref<IAPData>& product : products)
        if (product->promo_data && product->promo_data->purchase_id == purchase_id)
            return product;
    return nullptr;
}

void IAPList::SetPurchasedProd(const Ref<IAPData>& product, bool play_sounds)
{
    if (!product)
        return ErrorLog::Trace("IAPList.SetPurchasedProd: null");
    const bool is_on_the_spot = product->promo_data && product->promo_data->do_not_show_promo;
    // Must be tested before `Record` sets `purchased`, or the cheer would never play.
    if (play_sounds && !product->purchased && !is_on_the_spot)
        Cheer();
    Record(*product);
    ApplyPurchases();
    DisableAdPurchases();
}

void IAPList::DisableAdPurchases()
{
    if (ads_enabled)
        return;
    for (const Ref<IAPData>& product : products)
        if (!product->purchased && product->ads_active && !product->coins_active)
            Record(*product);
    ApplyPurchases();
}

void IAPList::Cheer()
{
    if (!cheering)
        cheering = Make<VelmSound>(Sound::Named("SoundCheering"));
    // A second purchase during the cheer does not start it again.
    if (cheering->state == VelmSound::STAT_STOPPED)
        cheering->Play();
}

} // namespace Velm::Kivoro
