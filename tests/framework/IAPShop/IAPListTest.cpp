/*
 * Tries the list of offers that a branch's scenes put up for coins or videos. Open writes four
 * offers with different terms and has IAPList read them; Products then turns the static list into
 * a short text that shows which are there and which are unlocked. Unlocks are kept in SavedData,
 * so they outlast a new Open, and so does the switch that turns ads off.
 */
#include "framework/IAPShop/IAPList.h"

#include "data/AppData/SavedBranch.h"

#include <gtest/gtest.h>

using namespace Markup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

class IAPListTest : public testing::Test, public SavedBranch
{
protected:
    /// Offer 1 is for coins, 2 for videos, 3 for either, and 4 for a level alone.
    static void Open(const std::string& header)
    {
        const std::string coins = Setting("unlock_with_coins", "1"), videos = Setting("unlock_with_ads", "1");
        std::string scenes;
        int id = 0;
        for (const std::string& terms : {coins, videos, coins + videos, Setting("lock_with_level", "2")}) {
            id++;
            scenes += Scene(3, id, 0, Tag("purchase_id", std::to_string(id)) + SettingsOf(terms));
        }
        IAPList::Init(Read(header + scenes));
    }

    /// "1" for one that is locked, "+1" for one that is unlocked.
    static std::string Products()
    {
        std::string text;
        for (const Ref<IAPData>& product : IAPList::products)
            text += (product->purchased ? " +" : " ") + std::to_string(product->promo_data->purchase_id);
        return text;
    }
};

} // namespace

TEST_F(IAPListTest, ListsWhatCanBeWonAsItWasSaved)
{
    EXPECT_FALSE(IAPList::GetProduct("prod_1"));
    SavedData::Set("prod_1", "1");
    SavedData::Set("prod_2", "0");
    SavedData::Set("a.free.prod_3", 1);
    Open(Tag("bundle_id", "a.free"));
    // A saved "1" unlocks under the short name, and a 1 under the name with its bundle, while "0"
    // does not. Offer 4 is left out, as a level alone can't be bought.
    EXPECT_EQ(Products(), " +1 2 +3");
    EXPECT_EQ(IAPList::GetProduct("a.free.prod_2"), IAPList::GetProductByID(2));
    EXPECT_EQ(IAPList::GetProduct("prod_2")->price_ads, 5);
    EXPECT_FALSE(IAPList::HasProduct("b.free.prod_2"));

    Open(SettingsOf(Setting("coins_enabled", "0")));
    // Without coins, offer 1 has no terms left, but offer 3 still has its video. It is locked now,
    // since its unlock was saved under a bundle that this header doesn't name.
    EXPECT_EQ(Products(), " 2 3");
    IAPList::Init(nullptr);
    EXPECT_EQ(Products(), "");
}

TEST_F(IAPListTest, WithoutAdsTheNextUnlockOpensWhatOnlyVideosCould)
{
    Open(Tag("bundle_id", "a.free"));
    IAPList::SetPurchasedProd(IAPList::GetProduct("prod_1"));
    // A null product unlocks nothing.
    IAPList::SetPurchasedProd(nullptr);
    EXPECT_EQ(Products(), " +1 2 3");

    Open(Tag("bundle_id", "a.kids"));
    Open(Tag("bundle_id", "a.free")); // ads stay off
    EXPECT_EQ(Products(), " +1 2 3");
    IAPList::SetPurchasedProd(IAPList::GetProduct("prod_1"));
    // With ads off, offer 2 could never be opened by its video, so an unlock of another product
    // opens it too. Offer 3 can still be had for coins and stays locked.
    EXPECT_EQ(Products(), " +1 +2 3");
    EXPECT_EQ(SavedData::Get("prod_2"), "1");
}
