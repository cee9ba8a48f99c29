/*
 * Opens the shop of a small game and tries coins, videos and a product that unlocks the rest.
 * OpenShop turns each text of settings into a promo scene, plays the game, fills IAPList from the
 * app and then builds the shop. IAPList, the coins and the saved purchases are static state, so
 * the tests set flags before OpenShop and coins before the touch that spends them.
 */
#include "core/HeardLog.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "promo/IAPShop/GuiIAPShop.h"
#include "templates/PlayedBranch.h"

using namespace Velm;
using namespace Velm::Kivoro;
using namespace Runtime;

namespace
{

struct ShopTest : PlayedBranch<TemplatePlay>
{
    ~ShopTest() override { IAPList::Destroy(); }

    /// A product for each text of settings, with purchase ids from 1.
    void OpenShop(const std::vector<std::string>& products)
    {
        Data::SetSize(1024, 768);
        int id = 0;
        for (const std::string& settings : products) {
            id++;
            // Has to be complete before Play. The first product gets scene 101 and purchase id 1,
            // and its purchase is saved as prod_1.
            more_scenes += Scene(PROMO, 100 + id, OTHER, settings, "", Tag("purchase_id", id));
        }
        Play(ABOUT, "", "");
        IAPList::Init(app);
        shop = Symbol::Named("Velm.Kivoro.GuiIAPShop").New<GuiIAPShop>();
        stage->Add(shop);
        // Captures the fixture and not the shop, so touches reach the shop that OpenShop made
        // last.
        offer = [this](const Ref<InputPoint>& touch) { shop->CheckTouch(touch); };
        shop->Init(app);
        shop->ShowShop();
        Run(2);
    }
    void Run(int frames)
    {
        for (int i = 0; i < frames; i++) {
            Frame();
            shop->Update(1.0 / 60);
        }
    }
    void Stroke(const Ref<DisplayObject>& object, double travel = 0)
    {
        // The point moves along with the four steps, so the lift happens where the drag ends: a
        // travel of 16 is four moves of 4.
        Point at = object->BoundsIn(nullptr).Centre();
        Press(at);
        Run(2);
        for (int i = 0; i < 4; i++) {
            Move({at.x += travel / 4, at.y});
            Run(1);
        }
        Lift(at);
        Run(20);
    }
    ShopScreenButton& Card(size_t index) { return *shop->shop_screen->buttons.at(index); }
    Ref<Button> Price(size_t index) { return Card(index).shop_buttons->btn_buy_with_coins; }

    const std::string COINS = On("unlock_with_coins") + Setting("price_coins", "100");
    const std::string VIDEOS = On("unlock_with_ads") + Setting("price_ads", "3");
    HeardLog log;
    Ref<GuiIAPShop> shop;
};

} // namespace

TEST_F(ShopTest, CoinsBuyOnlyWhenThereAreEnoughAndACounterTakesThem)
{
    OpenShop({COINS, COINS});
    // Exactly the price of one card, so the second can't be paid after the first.
    SavedData::coins = 100;
    Stroke(Price(0));
    EXPECT_FALSE(Card(0).prod->purchased) << "without a coin counter";

    shop->InitGuiCoins(window->gui_coins);
    Stroke(Price(0));
    EXPECT_EQ(Card(0).state, ShopScreenButton::STAT_PURCHASED);
    EXPECT_EQ(SavedData::coins, 0);
    Stroke(Price(1));
    EXPECT_FALSE(Card(1).prod->purchased);

    // A travel of 17 is a drag and opens nothing; 16 still counts as a tap and leads to the scene
    // of the purchased product.
    Stroke(&Card(0), 17);
    EXPECT_EQ(shop->open_template, GuiIAPShop::NO_SCENE);
    Stroke(&Card(0), 16);
    EXPECT_EQ(shop->open_template, OTHER);
}

TEST_F(ShopTest, ADragSettlesOnAColumnAndBuysNothing)
{
    OpenShop(std::vector(8, COINS));
    shop->InitGuiCoins(window->gui_coins);
    SavedData::coins = 100;
    const Container& cards = *shop->shop_screen->cont;
    // The cards fill columns of two, 480 apart, so card 4 begins the third column at 2 * 480 =
    // 960.
    EXPECT_EQ(Card(4).Position(), (Point{960, 107}));

    Stroke(Price(2), -100);
    Run(200);
    // From its start at 44 the row has moved on by one column. The drag began on a price button
    // with enough coins, and they are still there.
    EXPECT_EQ(cards.X(), 44 - 480);
    EXPECT_EQ(SavedData::coins, 100);
    Stroke(Card(2).icons[0], -12);
    Run(200);
    EXPECT_NEAR(cards.BoundsIn(nullptr).Right(), 1024 - 44, 1) << "the next column lies beyond the end";

    Stroke(Price(6));
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(ShopTest, InactiveProductsAreOfferedWhenTheConfigurationEnablesThem)
{
    const Kept enabled(Config::enable_inactive_iaps);
    Config::enable_inactive_iaps = true;
    OpenShop({COINS, COINS + Setting("promo_is_active", "0")});
    EXPECT_EQ(shop->shop_screen->buttons.size(), 2u);
}

TEST_F(ShopTest, AGameWithoutTheHubLoadsThePicturesOfItsProductsAtTheStart)
{
    Put("9.png", Png(8, 8));
    more_scenes =
        Scene(PROMO, 101, OTHER, COINS + Setting("purchase_image", "res9"), "", Resources({"9.png"}));
    // In this mode Play alone has to fill IAPList, as neither OpenShop nor IAPList::Init is
    // called.
    mode = GamePlay::Mode::STANDALONE;
    Play(ABOUT, "", "");
    ASSERT_EQ(IAPList::products.size(), 1u);
    const Ref<Resource> picture = IAPList::products[0]->promo_data->purchase_resource;
    EXPECT_TRUE(Await([&] { return picture->state == Resource::STAT_LOADED; }));
    EXPECT_FALSE(picture->Retire(0)) << "it stays loaded however many scenes are played";
}

TEST_F(ShopTest, ShowsTheCardsAndButtonsThatTheProductsAskFor)
{
    const std::string picture = Setting("purchase_image", "res" + std::to_string(WIDE));
    OpenShop({COINS + picture, COINS + Setting("promo_is_active", "0"), COINS + On("do_not_show_promo"),
              COINS + VIDEOS + On("do_not_show_promo")});
    // The second product is inactive and the third hidden by do_not_show_promo. The fourth has
    // that setting too but offers videos, so it is shown, as Card(1), with the video counter in
    // place of its coin price.
    ASSERT_EQ(shop->shop_screen->buttons.size(), 2u);
    EXPECT_NEAR(shop->shop_screen->cont->BoundsIn(nullptr).Centre().x, 512, 2);
    EXPECT_EQ(Card(0).icons[0]->img->Width(), 150);

    const Ref<BtnLockedWithVideoSmall> counter = Card(1).shop_buttons->btn_unlock_with_video;
    EXPECT_TRUE(counter->IsVisible()) << "also without a picture";
    EXPECT_EQ(counter->t_status->t_text->Text(), "0/3");
    EXPECT_FALSE(Price(1)->IsVisible());

    Stroke(counter); // there is no video to be had
    EXPECT_EQ(counter->videos_left, 3);
    // Update follows directly, without the Frame that Run puts before it, so the shop meets the
    // back key as set here.
    Velm::Input::clicked_back = true;
    shop->Update(1.0 / 60);
    Run(1);
    EXPECT_FALSE(shop->IsVisible());
}

TEST_F(ShopTest, WithoutVideosLeftOnlyAProductWithoutAPriceIsUnlocked)
{
    // With ads off in round two, the product that has nothing but videos is unlocked and saved,
    // while the other shows its coin price. Both results last into round three, although ads are
    // on again.
    for (const bool ads : {true, false, true}) { // what was open while ads were off stays open
        IAPList::ads_enabled = ads;
        OpenShop({VIDEOS, COINS + VIDEOS});
        const bool has_videos = SavedData::Get("prod_1").IsNone();
        EXPECT_EQ(has_videos, ads && Card(0).state == ShopScreenButton::STAT_ACTIVE);
        EXPECT_EQ(Card(1).state, ShopScreenButton::STAT_ACTIVE);
        EXPECT_EQ(Price(1)->IsVisible(), !has_videos);
        stage->Remove(shop);
    }
    EXPECT_EQ(SavedData::Get("prod_1"), Value("1"));
}

TEST_F(ShopTest, ClipsAndSkeletonsAreFittedIntoTheSlotWhereverTheirOriginIs)
{
    // The circle is 12 high and has to grow 12.5 times to reach the 150 of the slot.
    AddFile("5.swf", ToBytes("<clips><clip name='Cloud'><circle r='6' fill='white'/></clip></clips>"));
    AddFile("6.zip", MakeArchive(DogFiles()));
    OpenShop({COINS + Setting("purchase_image", "res5"), COINS + Setting("purchase_image", "res6")});
    Run(10);
    // Holding the old skeleton keeps its address in use, so a new one can't be mistaken for it.
    const Ref<DisplayObject> first_skeleton = Card(1).icons[0]->img;
    shop->shop_screen->ResetDragonBonesAnim();
    EXPECT_NE(Card(1).icons[0]->img, first_skeleton);
    for (const size_t card : {0, 1}) {
        ShopBtnIcon& slot = *Card(card).icons[0];
        ASSERT_TRUE(slot.img);
        const Rect shown = slot.img->BoundsIn(&slot);
        EXPECT_NEAR(shown.height, 150, 1) << card;
        EXPECT_NEAR(shown.Centre().x, 0, 1) << card;
        EXPECT_NEAR(shown.Centre().y, 0, 1) << card;
    }
}

TEST_F(ShopTest, UnlockingAllEndsTheAdsAndOpensWhatVideosCouldForGood)
{
    OpenShop({COINS, COINS + VIDEOS, VIDEOS});
    // Makes a fresh product for each list, so after Destroy and Init the purchase has to come from
    // the saved data.
    const auto new_product = [&] { return Make<IAPData>(app->bundle_id, "unlock_all", "unlock_all"); };
    IAPList::AddProduct(new_product());
    IAPList::SetPurchasedProd(IAPList::GetProduct("unlock_all"));

    IAPList::Destroy();
    IAPList::Init(app);
    IAPList::AddProduct(new_product());
    EXPECT_FALSE(IAPList::ads_enabled);
    // Product 0 has a coin price and no videos, so it stays locked and keeps all_purchased false
    // until it is bought below.
    EXPECT_FALSE(IAPList::products[0]->purchased);
    EXPECT_TRUE(IAPList::products[1]->purchased && IAPList::products[2]->purchased);
    EXPECT_FALSE(IAPList::all_purchased);

    IAPList::SetPurchasedProd(IAPList::products[0]);
    shop->ShowInScene();
    Run(1);
    EXPECT_EQ(shop->state, GuiIAPShop::STAT_INACTIVE) << "there is nothing left to sell";
}
