// The two scenes with a panel of categories: dress-up and stickers.

#include "data/Resources/ResourceList.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "templates/KilledPurchase.h"
#include "templates/PlayedBranch.h"
#include "templates/Template31/Template31Play.h"
#include "templates/Template33/Template33Play.h"

#include "runtime/input/Input.h"

#include <cmath>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;
using namespace Markup;

namespace
{

// A played branch whose scene has a panel with a column of categories and a column with the items
// of the open one. The static helpers write pieces of the document, the others tap on cards. Calls
// go through `this->` or the name of the base because the base depends on `Kind`, and a plain name
// would not be looked up there.
template <class Kind>
struct PanelScene : PlayedBranch<Kind>
{
    static std::string Thing(int image, Point at, const std::string& settings = "")
    {
        return PlayedBranch<Kind>::Object("gameplay_obj", 18, image, at, settings);
    }
    static std::string Category(const std::string& items, const std::string& picture = "res1")
    {
        return Tag("category", Tag("category_img_id", picture) + items);
    }
    static std::string Price(int coins) { return Setting("price", std::to_string(coins)); }

    // Leaves 40 frames after the tap, two thirds of a second at 60 a second, for an item to arrive
    // or a window to close. Tests that need something still on its way call `Tap` alone.
    void Use(const Ref<DisplayObject>& object)
    {
        this->Tap(object);
        this->Frames(40);
    }
    // Counts within the category that is open at the moment, so the same position means another
    // card once a different category was tapped.
    Ref<PanelCard> Card(int position)
    {
        return this->scene->item_list.at(this->scene->open_category).at(position);
    }
    // The category has to be opened first, since `Card` looks into the open one.
    void Pick(int category, int position)
    {
        Use(this->scene->cat_cards.at(category));
        Use(Card(position));
    }
};

// The dress-up scene, where a category wears one item at a time. Position 0 among its cards takes
// the item off, so the first item of the document has position 1.
struct CategoryScenesDressUp : PanelScene<Template31Play>
{
    // Both have the same x and lie 200 apart, which the tests of the smart object find again in
    // the height of the drawn picture.
    static constexpr Point HEAD = {600, 200}, BODY = {600, 400};

    /// The entries without a picture take no numbers.
    void Begin(const std::string& settings = "", const std::string& objects = "")
    {
        const std::string appears = Items("appear_ani", {{"keyword", "elastic_in"}});
        // The first category has the picture "0" and is passed over, so the one with prices is
        // category 0 and the one on the body category 1. In category 0 the cards are 1 for RED at
        // 5 coins, 2 for BLUE and 3 for GREEN at 30, since the thing without a picture between
        // them is left out too.
        Play(31, settings, objects,
             Tag("categories", Category(Thing(RED, HEAD), "0") +
                                   Category(Thing(RED, HEAD, Price(5)) + Thing(0, HEAD) + Thing(BLUE, HEAD) +
                                            Thing(GREEN, HEAD, Price(30))) +
                                   Category(Thing(BLUE, BODY, appears)) + Category("")));
    }
    // Gives 0 for a category that wears nothing, whose target is null.
    int Worn(int category) { return scene->targets[category] ? scene->targets[category]->img_res->id : 0; }
};

TEST_F(CategoryScenesDressUp, ACategoryWearsOneItemAndKeepsIt)
{
    Begin(On("first_item"));
    EXPECT_EQ(Worn(0), RED);
    // The item that is put on at the start is free, although the document asks 5 coins for it.
    EXPECT_EQ(Card(1)->Price(), 0);
    Pick(0, 2);
    EXPECT_EQ(scene->targets[0]->Position(), HEAD);
    EXPECT_EQ(scene->libraryHolder->Count(), 4); // two items behind two columns
    // The new item of category 0 must take the layer of the old one. Added on top instead, it
    // would cover category 1 and push this index down.
    EXPECT_EQ(scene->libraryHolder->IndexOf(scene->targets[1].Get()), 1);
    // What is saved is the position of the card, not the id of its picture.
    EXPECT_EQ(SavedData::GetInt("Category_0_Scene_id_10_ItemUsed"), 2);
    Pick(1, 0);
    EXPECT_EQ(Worn(1), 0);

    Leave();
    Restart();
    // Begins without "first_item" this time, so what is worn can only come from the saved data.
    Begin();
    EXPECT_EQ(Worn(0), BLUE);
    EXPECT_EQ(Worn(1), 0);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(CategoryScenesDressUp, RestoredItemsShowAlsoInAClosedCategoryAndUnknownOnesAreSkipped)
{
    // No card has position 99, so category 0 must stay bare, while category 1 gets its item back
    // without being opened.
    SavedData::Set("Category_0_Scene_id_10_ItemUsed", 99);
    SavedData::Set("Category_1_Scene_id_10_ItemUsed", 1);
    Begin();
    // Lets the "elastic_in" of the restored item run out, since its scale is off 1 until then.
    Wait(3);
    EXPECT_EQ(Worn(0), 0);
    EXPECT_NEAR(scene->targets[1]->ScaleX(), 1, 0.01);
}

TEST_F(CategoryScenesDressUp, OnlyAShortSteadyTouchIsATap)
{
    // Offsets from the start of the touch, and whether it still counts as a tap. Sideways 14
    // passes and 15 does not. Up and down the limit holds for a single move: two moves of 3 pass
    // although they add up to 6, but one of 4 does not.
    const std::pair<std::vector<Point>, bool> cases[] = {
        {{{14, 0}}, true}, {{{15, 0}}, false}, {{{0, 3}, {0, 6}}, true}, {{{0, 4}}, false}};
    for (const auto& [path, is_tap] : cases) {
        // Without this the BLUE put on by an earlier case would be restored, and a touch that is
        // no tap would seem to have worked.
        SavedData::Set("Category_0_Scene_id_10_ItemUsed", 0);
        Begin();
        // A whole number keeps the steps of 3 and 4 exact, as a fraction could round them across
        // the limit.
        const Point start = {240, std::round(Card(2)->BoundsIn(nullptr).Centre().y)};
        Hold(start);
        for (const Point step : path)
            Slide(start + step);
        LetGo(start + path.back());
        Wait(0.2);
        EXPECT_EQ(Worn(0), is_tap ? BLUE : 0) << path.back().x << ", " << path.back().y;
    }
}

TEST_F(CategoryScenesDressUp, AnItemIsPaidForOnceAndIsOnTheDeviceAtOnce)
{
    Begin();
    // One coin short of the price of 5, so the window offers no button to buy, just the one that
    // closes it.
    SavedData::coins = 4;
    Use(Card(1));
    EXPECT_FALSE(scene->buy_window->buy_btn->IsVisible());
    Use(scene->buy_window->ok_btn);
    EXPECT_FALSE(scene->buy_window->Parent());
    EXPECT_EQ(Worn(0), 0);

    SavedData::coins = 35;
    // Card 1 gets shorter by 30 when its price goes, and the cards below it move up by as much.
    const double next_card = Card(2)->Y();
    Use(Card(1));
    Tap(scene->buy_window->buy_btn);
    Restart(); // as after a kill: only what is on the device is left
    EXPECT_EQ(SavedData::coins, 30);
    Use(scene->buy_window->buy_btn); // an eager second tap, while the window closes
    EXPECT_EQ(SavedData::coins, 30);
    EXPECT_EQ(Worn(0), RED);
    EXPECT_EQ(Card(2)->Y(), next_card - 30);

    Use(Card(3)); // costs exactly what is left, and the second tap above must not buy it
    EXPECT_TRUE(scene->buy_window->buy_btn->IsVisible());
    Use(scene->buy_window->cancel_btn);
    EXPECT_EQ(SavedData::coins, 30);

    EXPECT_EQ(SavedData::GetInt("Category_0_Item_1_Scene_id_10"), 1);
    Begin();
    EXPECT_EQ(Card(1)->Price(), 0);
    EXPECT_EQ(Card(3)->Price(), 30);
    // With coins turned off in the app even an item that was not bought has no price.
    app_settings = Setting("coins_enabled", "0");
    Begin();
    EXPECT_EQ(Card(3)->Price(), 0);
}

TEST_F(CategoryScenesDressUp, AKillInAnyFrameOfAPurchaseLeavesTheCoinsOrTheItem)
{
    Begin();
    // The button is taken before the window was ever shown, so the scene has to build both when it
    // begins. The 5 is the price of card 1, and the key is the one that marks this card as bought.
    ExpectEveryKillToLeaveTheCoinsOrTheItem(*this, *Card(1), *scene->buy_window->buy_btn, 5,
                                            "Category_0_Item_1_Scene_id_10", "1");
}

TEST_F(CategoryScenesDressUp, AnItemThatIsStillFlyingIsDrawnIntoTheSmartObjectAtItsPlace)
{
    Begin("", Object("smart_obj", 29, GREEN, BODY));
    // `Tap` rather than `Use`, so that the item is in flight when the next button is tapped.
    Tap(Card(2));
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    const Rect dressed = ResourceList::GetResource(GREEN)->new_bitmap_data->Bounds();
    // The item on the head and the object on the body are 200 apart, and pictures of about 61 then
    // span 200 + 61 = 261 in height and 61 in width. Drawn where it was flying, the item would
    // give other bounds.
    EXPECT_NEAR(dressed.width, 61, 1);
    EXPECT_NEAR(dressed.height, 261, 1);
}

TEST_F(CategoryScenesDressUp, NextCountsOnce)
{
    AddFile("5.mp3", EncodeSound(std::vector<float>(44100, 0.1f), SoundKind::WAV, 1)); // lasts a second
    Begin(Setting("completed_sound", "res5", "sound_res"), Object("smart_obj", 29, GREEN, BODY));
    Pick(0, 2);
    Use(Card(1)); // has a price
    ASSERT_TRUE(scene->buy_window->Parent());
    Tap(scene->btn_next);
    EXPECT_FALSE(scene->buy_window->Parent()) << "nothing is sold any more";
    // The pictures are compared by reference below, so even a second drawing with the same content
    // would be noticed.
    const Ref<Picture> dressed = ResourceList::GetResource(GREEN)->new_bitmap_data;
    ASSERT_TRUE(dressed);
    for (int i = 0; i < 8; i++)
        Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(1), NEXT) << "each tap has started the cheer again";
    EXPECT_EQ(ResourceList::GetResource(GREEN)->new_bitmap_data, dressed) << "drawn again while it fades";
}

TEST_F(CategoryScenesDressUp, ThePhotoDressesTheSmartObjectAndBackPlaysAgain)
{
    Begin(On("click_to_complete"), Object("smart_obj", 29, GREEN, BODY));
    Pick(0, 2);
    Use(scene->photo.btn_take_photo);
    EXPECT_EQ(scene->photo_gallery->photos.size(), 1u);
    EXPECT_NEAR(ResourceList::GetResource(GREEN)->new_bitmap_data->Bounds().height, 261, 1);
    Tap(scene->photo.btn_back);
    // Back leads from the photo to the same scene, not to the one before it, and the clothes stay
    // on.
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_FALSE(scene->photo.photo_taken);
    EXPECT_EQ(Worn(0), BLUE);
}

TEST_F(CategoryScenesDressUp, SurvivesRoughPlay)
{
    Begin(On("click_to_complete") + On("first_item") + Setting("animated_objects", "0"));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

// The sticker scene, where a card can be used again and again. There is no card for taking off, so
// the first item has position 0.
struct CategoryScenesStickers : PanelScene<Template33Play>
{
    // Where a tapped sticker comes to rest, and where `Place` takes hold of it.
    static constexpr Point MIDDLE = {662, 384};
    // The text of `note` once it was read. The ampersand and the quotes need escaping in markup,
    // so a save that escapes them twice or not at all would change it.
    static constexpr const char* ADDRESS = "https://example.org/?a=1&b=\"2\"";

    void Begin(const std::string& settings = "")
    {
        const std::string note = Setting("note", "https://example.org/?a=1&amp;b=&quot;2&quot;");
        Play(
            33, settings, "",
            Tag("categories", Category(Thing(RED, {}, note) + Thing(BLUE, {}) + Thing(GREEN, {}, Price(10))) +
                                  Category(Thing(GREEN, {}))) +
                Tag("trash_bin", Tag("img_id", "res3")));
    }
    // A failed `ASSERT_EQ` leaves just this function, so the test would go on with the sticker
    // still in the middle.
    void Place(int position, Point at)
    {
        Use(Card(position));
        ASSERT_EQ(scene->usedItems.back()->Position(), MIDDLE);
        Drag(MIDDLE, at);
    }
    using Layout = std::vector<std::pair<int, Point>>;
    // Lists the stickers in the order of `usedItems`, so comparing two layouts also compares that
    // order.
    Layout Stickers()
    {
        Layout layout;
        for (const Ref<Template33Item>& sticker : scene->usedItems)
            layout.emplace_back(sticker->img_res->id, sticker->Position());
        return layout;
    }
};

TEST_F(CategoryScenesStickers, TheLayoutOutlastsLeavingInTheMiddle)
{
    Begin();
    Place(1, {400, 200});
    Place(1, {500, 200});
    Place(0, {600, 200});
    // Throws away the oldest sticker, so the two others have to move down to the indices 0 and 1,
    // in the list and in the save.
    Drag({400, 200}, scene->trash_bin->Position());
    const Layout layout = {{BLUE, {500, 200}}, {RED, {600, 200}}};
    EXPECT_EQ(Stickers(), layout);

    Leave();
    Restart();
    Begin();
    EXPECT_EQ(Stickers(), layout);
    EXPECT_EQ(scene->usedItems[1]->settings->GetValue("note", "value"), ADDRESS);
}

TEST_F(CategoryScenesStickers, EachTapOnACardAddsOneMore)
{
    Begin();
    for (int taps = 0; taps < 6; taps++)
        Use(Card(0));
    // The stickers lie exactly on top of each other, and a further tap neither moves nor removes
    // an earlier one.
    EXPECT_EQ(Stickers(), Layout(6, {RED, MIDDLE}));
}

TEST_F(CategoryScenesStickers, AStickerDroppedUnderAButtonOrBeyondTheEdgeCanBeTakenBack)
{
    Begin();
    Use(Card(0));
    for (const Point place : {Point{1000, -80}, scene->btn_next->BoundsIn(nullptr).Centre()}) {
        Drag(scene->usedItems.at(0)->Position(), place);
        Wait(0.5);
        // The position is read anew after the wait, as the scene may have moved the sticker to
        // where a finger can reach it.
        Drag(scene->usedItems.at(0)->Position(), {500, 200});
        EXPECT_EQ(Stickers(), (Layout{{RED, {500, 200}}}));
    }
}

TEST_F(CategoryScenesStickers, AStickerOnThePanelFliesBack)
{
    Begin();
    Place(0, {320, 50});
    Wait(1);
    // The panel ends here: at 320 a sticker stays, and one step to the left it flies back to the
    // middle.
    EXPECT_EQ(scene->usedItems[0]->X(), 320);
    Drag({320, 50}, {319, 50});
    Wait(1);
    EXPECT_EQ(scene->usedItems[0]->Position(), MIDDLE);
}

TEST_F(CategoryScenesStickers, TheFingerThatDropsAStickerDecidesAboutTheBin)
{
    Begin();
    Use(Card(0));
    const Point bin = scene->trash_bin->Position(), aside = {500, 200};
    // In the first round finger 1 rests on the bin while finger 2 drops the sticker aside, and it
    // must stay. In the second finger 1 rests elsewhere and finger 2 drops it into the bin, and it
    // must go.
    for (const bool bins : {false, true}) {
        const Point resting = bins ? Point{500, 600} : bin, from = scene->usedItems.at(0)->Position();
        Hold(resting, 1);
        Hold(from, 2);
        Slide(bins ? bin : aside, 2);
        LetGo(bins ? bin : aside, 2);
        LetGo(resting, 1);
        EXPECT_EQ(scene->usedItems.empty(), bins);
    }
}

TEST_F(CategoryScenesStickers, OnlyWhatIsCarriedToTheBinIsThrownAway)
{
    Begin();
    Use(Card(0));
    const Point bin = scene->trash_bin->Position();
    // The finger holds the sticker 28 above its middle and lets go 75 above the bin, which leaves
    // the middle 47 above it. The finger is what counts, so the sticker stays, and the tap that
    // follows, 22 below its middle, still hits it.
    Drag(MIDDLE - Point{0, 28}, bin - Point{0, 75}); // its lower half lies where the bin appears
    Tap(bin - Point{0, 25});
    EXPECT_EQ(Stickers().size(), 1u) << "it was only tapped";
    scene->usedItems[0]->transf->SetPos(bin.x, bin.y);
    Hold(bin);
    Runtime::Input::LiftFingers();
    Wait(0.5);
    EXPECT_EQ(Stickers().size(), 1u) << "the system took the touch away";

    Tap(Card(0));
    ASSERT_EQ(scene->usedItems.back()->item_state, Template33Item::STAT_GOTO);
    Use(scene->trash_bin);
    EXPECT_EQ(Stickers().size(), 2u) << "it was still on its way from the panel";
}

TEST_F(CategoryScenesStickers, TheBinStaysWhileAnotherFingerHoldsASticker)
{
    Begin();
    Place(0, {400, 200});
    Place(0, {600, 200});
    Hold({400, 200}, 1);
    Hold({600, 200}, 2);
    LetGo({400, 200}, 1);
    // The bin goes when the last finger lets go of a sticker, not the first.
    EXPECT_EQ(scene->trash_bin->CurrentLabel(), "ani_in");
    LetGo({600, 200}, 2);
    EXPECT_EQ(scene->trash_bin->CurrentLabel(), "ani_out");
}

TEST_F(CategoryScenesStickers, ASecondFingerTakesOverTheStickerThatItTouches)
{
    Begin();
    Place(0, {500, 200});
    // Finger 1 touches 10 to the right of the middle, so the sticker is at {550, 220} when finger
    // 2 arrives. From then on finger 1 moves nothing, and finger 2 at {700, 300} puts the sticker
    // at {690, 300}. With a grip of its own it would be {685, 295}.
    Hold({510, 200}, 1);
    Slide({560, 220}, 1);
    Hold({565, 225}, 2);
    Slide({600, 500}, 1);
    Slide({700, 300}, 2);
    LetGo({700, 300}, 2);
    EXPECT_EQ(scene->usedItems[0]->Position(), (Point{690, 300})); // as the first finger held it
}

TEST_F(CategoryScenesStickers, BrokenEntriesAreSkippedAndTheRestIsNumberedAnew)
{
    const auto entry = [](Value picture, Value x, const char* settings) {
        return Value::NewList({picture, x, 300.0, 2.0, 2.0, 30.0, settings});
    };
    // The first four cannot be restored: no picture, no list, no number for x, broken settings.
    // The picture 77 is unknown to the document, but its entry is kept, without an image to show.
    const Value entries[] = {entry(0, 400.0, "<settings/>"),  "text",
                             entry(RED, "x", "<settings/>"),  entry(RED, 400.0, "<settings>&"),
                             entry(77, 450.0, "<settings/>"), entry(BLUE, 500.0, "<settings/>")};
    for (size_t i = 0; i < std::size(entries); i++)
        SavedData::Set("_Scene_id_10_ItemPos" + std::to_string(i), entries[i]);
    // Far more than the six entries, so a loop or a reservation that goes by this number would
    // hardly come to an end.
    SavedData::Set("_Scene_id_10_ItemLength", 2000000000);
    Begin();
    ASSERT_EQ(Stickers(), (Layout{{77, {450, 300}}, {BLUE, {500, 300}}}));
    EXPECT_FALSE(scene->usedItems[0]->image_obj);
    Leave();
    EXPECT_EQ(SavedData::GetInt("_Scene_id_10_ItemLength"), 2);
    // BLUE was entry 5 and is now entry 1, right after the one that was kept without an image.
    EXPECT_EQ(SavedData::Get("_Scene_id_10_ItemPos1"), entry(BLUE, 500.0, "<settings></settings>"));
}

TEST_F(CategoryScenesStickers, ABoughtStickerNeedsASecondTap)
{
    Begin();
    SavedData::coins = 10;
    Use(Card(2));
    Use(scene->buy_window->buy_btn);
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(SavedData::GetInt("Category_0_Item_2_Scene_id_10"), 1);
    // Unlike in the dress-up scene, where buying puts the item on, the purchase just removes the
    // price here.
    EXPECT_TRUE(scene->usedItems.empty());
    EXPECT_FALSE(scene->buy_window->Parent());
    Use(Card(2));
    EXPECT_EQ(scene->usedItems.size(), 1u);
}

TEST_F(CategoryScenesStickers, AKillInAnyFrameOfAPurchaseLeavesTheCoinsOrTheItem)
{
    Begin();
    ExpectEveryKillToLeaveTheCoinsOrTheItem(*this, *Card(2), *scene->buy_window->buy_btn, 10,
                                            "Category_0_Item_2_Scene_id_10", "1");
}

TEST_F(CategoryScenesStickers, LeavingWhileAStickerAppearsKeepsItsShape)
{
    const std::string sticker =
        Object("gameplay_obj", 18, RED, {}, Items("appear_ani", {{"keyword", "elastic_in"}}),
               Tag("scale_x", "-1.5") + Tag("scale_y", "2") + Tag("rotation", 30));
    const auto begin = [&] { Play(33, "", "", Tag("categories", Category(sticker))); };
    begin();
    Use(Card(0));
    Wait(3);
    begin(); // the restored sticker appears again
    // Two frames into "elastic_in" the scale is far from that of the document. Ending the scene
    // now must save the final shape, or the sticker would come back distorted.
    Frames(2);
    begin();
    Wait(3);
    const Ref<Template33Item> restored = scene->usedItems.at(0);
    EXPECT_NEAR(restored->ScaleX(), -1.5, 0.001);
    EXPECT_NEAR(restored->ScaleY(), 2, 0.001);
    EXPECT_NEAR(restored->Rotation(), 30, 0.001);
}

TEST_F(CategoryScenesStickers, NoInterruptionLeavesAStickerUnderThePanel)
{
    Begin();
    Tap(Card(0));
    ASSERT_EQ(scene->usedItems.at(0)->item_state, Template33Item::STAT_GOTO);
    // The sticker is saved at the place it is flying to, not where it was on the way.
    Begin();
    EXPECT_EQ(Stickers(), (Layout{{RED, MIDDLE}}));

    Hold(MIDDLE);
    Slide({100, 190});
    // The finger lifts while the window is inactive, so the drop over the panel has to be settled
    // without an ordinary release.
    window->Deactivate();
    LetGo({100, 190});
    Frames(10);
    window->Activate();
    Wait(1);
    EXPECT_EQ(Stickers(), (Layout{{RED, MIDDLE}}));

    Hold(MIDDLE);
    Slide({100, 190});
    // Here the scene ends with the finger still down, and the sticker must not be saved under the
    // panel.
    Begin();
    EXPECT_EQ(Stickers(), (Layout{{RED, MIDDLE}}));
}

TEST_F(CategoryScenesStickers, WithoutCategoriesItCanBeLeftAndKeepsTheLayout)
{
    // A length without entries is enough here, since a scene without categories must not overwrite
    // it with 0.
    SavedData::Set("_Scene_id_10_ItemLength", 3);
    Play(33, "", "");
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::GetInt("_Scene_id_10_ItemLength"), 3);
}

TEST_F(CategoryScenesStickers, TheItemsTakeThePlaceOfAHiddenCategoryColumn)
{
    Begin(Setting("categories", "0"));
    // This is where the categories would be, and the tap now hits the first item.
    Tap(Point{110, 190});
    Wait(1);
    EXPECT_EQ(Stickers(), (Layout{{RED, MIDDLE}}));
}

TEST_F(CategoryScenesStickers, SurvivesRoughPlay)
{
    Begin(On("click_to_complete") + On("categories"));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
