/*
 * Plays a scene with a panel of cards that put items on the stage, and checks taps, drags,
 * purchases, saved records and the panel's own scrolling. In dress-up an item takes the place of
 * the one in its category; in decorate mode each use of a card adds a copy that can be moved or
 * thrown in the bin. The helpers turn card numbers into touches and read the result back from the
 * scene's objects in their drawing order. Progress is saved between visits, so a second Begin in
 * the same test continues from the first unless save_progress is off or the record is cleared.
 */
#include "data/Resources/ResourceList.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/PopUps/PopUpBuyWithCoins.h"
#include "templates/KilledPurchase.h"
#include "templates/PlayedBranch.h"
#include "templates/Template45/Template45Play.h"

#include "runtime/input/Input.h"

#include <cmath>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;
using namespace Markup;
using namespace Velm::Kivoro::Template45;

namespace
{

/// Cards are 75 wide, and a column shows a little more than five of them.
struct Template45Test : PlayedBranch<Template45Play>
{
    using Ids = std::vector<std::pair<int, int>>; // category and position number
    static constexpr Point HOME = {600, 300}, BIN = {700, 700};
    static constexpr const char* USED = "_Scene_id_10_Used_Items";
    static constexpr const char* BOUGHT = "_Scene_id_10_Purchased_Items";
    const std::string decorate = Setting("scene_type", Template45Play::TYPE_DECORATE);
    const std::string one_column = Tag("one_column_mode", "true");

    // Position picks one of three pictures, and each category has its home 100 further right. The
    // numbers of the positions may have gaps, which several tests use on purpose.
    static std::string Thing(int category, int position, const std::string& settings = "",
                             const std::string& more = "")
    {
        return Object("gameplay_obj", 18, 1 + position % 3, HOME + Point{100.0 * category, 0}, settings,
                      Tag("category_num", category) + Tag("position_in_category", position) + more);
    }
    static std::string Things(int category, int count)
    {
        std::string things;
        for (int i = 0; i < count; i++)
            things += Thing(category, i);
        return things;
    }
    /// What `panel` holds comes first, and so replaces the usual values.
    void Begin(const std::string& settings, const std::string& objects, const std::string& panel = "")
    {
        // The same entry is used three times below, so the scene has the categories 0, 1 and 2.
        const std::string category = Tag("category", Tag("img_id", "res1"));
        Play(45, settings, objects,
             Tag("categories", panel + Tag("pos_x", 130) + Tag("pos_y", 120) + Tag("scale_x", "0.5") +
                                   Tag("scale_y", "0.5") + Tag("mask_scale_x", 1) + Tag("mask_scale_y", 2) +
                                   Tag("item_offset", 10) + Tag("item_background", "res3") + category +
                                   category + category));
        Wait(1.1); // the preview
    }

    // This is the column of the category that is open, so a card of another category can be found
    // only after OpenCategory.
    ContainerPlay& Column() { return *scene->categories->items_holder; }
    Ref<CardContainer> Card(int id)
    {
        // The search goes by number, because the index in the column is shifted by the remove card
        // and by gaps in the numbers.
        const auto found = std::ranges::find(Column().cards, id, [](const auto& card) { return card->id; });
        return found == Column().cards.end() ? nullptr : *found;
    }
    void Use(const Ref<DisplayObject>& object)
    {
        Tap(object);
        // Changes are animated, and a look or a touch too early would meet them halfway.
        Wait(0.6);
    }
    void OpenCategory(int category) { Use(scene->categories->categories_holder->cards.at(category)); }
    void Buy(int id)
    {
        Use(Card(id));
        Use(scene->categories->buy_popup->btn_confirm);
    }
    // The pairs come in the order of the scene's objects, so comparing them checks the depths as
    // well as the selection.
    Ids Placed()
    {
        Ids ids;
        for (const Ref<PlayObj>& object : scene->objects)
            if (const auto item = object.As<PlayItem>())
                ids.emplace_back(item->m_categ_index, item->m_index);
        return ids;
    }
    Point PlaceOf(int index) { return scene->placed.items.at(index)->Position(); }
    /// Lifts the finger in the frame of its last movement.
    void Flick(Point from, Point by)
    {
        Hold(from);
        Move(from + by);
        LetGo(from + by);
    }
};

// Dress-up

TEST_F(Template45Test, TapsPutOnReplaceAndTakeOff)
{
    Begin("", Things(0, 2) + Things(1, 2));
    // The second tap on a worn item takes it off. The card with the number -2 removes whatever is
    // worn, and doing so twice is harmless.
    const std::pair<int, Ids> taps[] = {{0, {{0, 0}}}, {1, {{0, 1}}}, {1, {}},
                                        {1, {{0, 1}}}, {-2, {}},      {-2, {}}};
    for (const auto& [card, worn] : taps) {
        Use(Card(card));
        EXPECT_EQ(Placed(), worn) << card;
    }

    // Tapping a category twice makes a card of it count as the selected one. It still replaces the item.
    OpenCategory(1);
    Use(Card(0));
    OpenCategory(0);
    Use(Card(1));
    Use(Card(1));
    OpenCategory(1);
    OpenCategory(1);
    Use(Card(1));
    EXPECT_EQ(Placed(), (Ids{{1, 1}}));
    EXPECT_EQ(scene->placed.items[0]->Alpha(), 1);
}

TEST_F(Template45Test, RelatedItemsComeAlongInTheirDepthsAndCategoriesExcludeEachOther)
{
    // The setting counts categories from one, so it names 0 and 2 here. The item that comes along
    // with the suit has no card of its own, and the one in category 9 belongs to no category of
    // the panel.
    Begin(Items("one_category_removes_other", {{"value", "1"}, {"second_value", "3"}}) + On("add_first"),
          Thing(0, 0, Setting("obj_id", "suit"), Tag("depth_index", 5)) +
              Thing(0, 1, Setting("auto_add_with_item", "suit"), Tag("depth_index", 1)) +
              Thing(1, 0, "", Tag("depth_index", 3)) + Thing(2, 0, Setting("price", "5")) + Thing(2, 1) +
              Thing(9, 0));
    EXPECT_FALSE(Card(1));
    EXPECT_EQ(Placed(), (Ids{{0, 1}, {1, 0}, {0, 0}})); // the priced first item is not put on
    OpenCategory(2);
    Use(Card(1));
    // Category 2 has pushed out the suit together with its companion, while category 1 is not
    // affected. Going back to the suit below brings both again, in their depths.
    EXPECT_EQ(Placed(), (Ids{{2, 1}, {1, 0}}));
    OpenCategory(0);
    Use(Card(0));
    EXPECT_EQ(Placed(), (Ids{{0, 1}, {1, 0}, {0, 0}}));
}

TEST_F(Template45Test, AWornItemSpringsBackUnlessItIsSwiped)
{
    Begin("", Things(0, 1));
    Use(Card(0));
    // A movement of 10 is still a slip and the item returns. One more unit, 11, counts as a swipe
    // and takes it off.
    Flick(HOME, {10, 0});
    Wait(0.6);
    EXPECT_EQ(PlaceOf(0), HOME);
    EXPECT_EQ(scene->placed.items[0]->ScaleX(), 1);
    Flick(HOME, {11, 0});
    Wait(0.6);
    EXPECT_EQ(Placed(), Ids{});
    Use(Card(0));
    EXPECT_EQ(Placed(), (Ids{{0, 0}}));

    Hold(HOME);
    // The finger never lifts before the scene is left. The item must be saved as worn, and stand
    // in its own place at the next visit.
    Slide({800, 600});
    Begin("", Things(0, 1)); // left with the item in the hand
    EXPECT_EQ(PlaceOf(0), HOME);
}

TEST_F(Template45Test, APriceCountsAlsoWhereTheNumbersOfTheItemsHaveGaps)
{
    for (const std::string& mode : {std::string(), decorate}) {
        // The priced item has the number 9 although the category has only two entries, so a price
        // looked up by index would be missed and the item given away.
        Begin(mode, Thing(0, 0) + Thing(0, 9, Setting("price", "30")));
        SavedData::coins = 30;
        Use(Card(9));
        EXPECT_EQ(Placed(), Ids{});
        Use(scene->categories->buy_popup->btn_confirm);
        EXPECT_EQ(Placed(), (Ids{{0, 9}}));
        EXPECT_EQ(SavedData::coins, 0);
        Leave();
        // Without this the purchase of the first mode would be remembered, and the second would
        // have nothing to sell.
        SavedData::Reset();
        Restart();
    }
}

TEST_F(Template45Test, APurchaseIsOnTheDeviceAtOnceAlsoWithoutSavedProgress)
{
    const std::string things = Thing(1, 0, Setting("price", "30")) + Thing(1, 1, Setting("price", "20"));
    // In one column the items count as category 0, whatever their own category is. The checks and
    // the record below use that number.
    Begin(Setting("save_progress", "0"), things, one_column);
    SavedData::coins = 29;
    Use(Card(0));
    EXPECT_EQ(Placed(), Ids{});
    // One coin is missing, so the offer does not even open.
    EXPECT_FALSE(scene->categories->buy_popup->isActive());

    SavedData::coins = 30;
    Buy(0);
    EXPECT_EQ(Placed(), (Ids{{0, 0}}));
    Restart(); // as after a kill: only what is on the device is left
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(SavedData::Get(BOUGHT).Text(), R"({"bought_items":[{"category":0,"item_index":0}]})");
    EXPECT_FALSE(Card(0)->price_obj->IsVisible());
    EXPECT_EQ(Card(1)->price_obj->CurrentFrame(), 1);

    Begin(Setting("save_progress", "0"), things, one_column);
    EXPECT_EQ(Placed(), Ids{});
    // With saving off the items are gone, but the purchase is not. The bought card costs nothing
    // and the other keeps its price.
    EXPECT_EQ(Card(0)->price, 0);
    EXPECT_EQ(Card(1)->price, 20);

    // Where coins are switched off, a price is ignored and the item can be put on at once.
    app_settings = Setting("coins_enabled", "0");
    Begin(Setting("save_progress", "0"), things, one_column);
    Use(Card(1));
    EXPECT_EQ(Placed(), (Ids{{0, 1}}));
}

TEST_F(Template45Test, TheOfferClosesWhenTheSceneIsWon)
{
    AddFile("5.mp3", EncodeSound(std::vector<float>(132300, 0.1f), SoundKind::WAV, 1)); // three seconds
    Begin(Setting("completed_sound", "res5", "sound_res"), Thing(0, 0, Setting("price", "30")));
    SavedData::coins = 30;
    // A second finger rests on Next while the first opens the offer. Lifting it wins the scene
    // with the offer still open, which a single finger could not do.
    Hold(scene->btn_next->BoundsIn(nullptr).Centre(), 2);
    Use(Card(0));
    const Ref<PopUpBuyWithCoins> offer = scene->categories->buy_popup;
    ASSERT_TRUE(offer->isActive());
    LetGo(scene->btn_next->BoundsIn(nullptr).Centre(), 2);
    Wait(1);
    EXPECT_EQ(window->game, scene) << "it still cheers";
    EXPECT_FALSE(offer->isActive());
}

TEST_F(Template45Test, AKillInAnyFrameOfAPurchaseLeavesTheCoinsOrTheItem)
{
    for (const std::string& settings : {std::string(), decorate + Setting("save_progress", "0")}) {
        Leave();
        // The record of the previous round has to go, or the item would already be bought.
        SavedData::Set(BOUGHT, "");
        Begin(settings, Thing(1, 0, Setting("price", "30")));
        OpenCategory(1);
        ExpectEveryKillToLeaveTheCoinsOrTheItem(*this, *Card(0), *scene->categories->buy_popup->btn_confirm,
                                                30, BOUGHT,
                                                R"({"bought_items":[{"category":1,"item_index":0}]})");
        // The item is not in one column this time, so its category stays 1 here and in the record.
        EXPECT_EQ(Placed(), (Ids{{1, 0}}));
    }
}

TEST_F(Template45Test, AnItemThatIsLeftUnderThePanelIsPushedOutAtTheNextVisit)
{
    Begin(decorate, Things(0, 1));
    Use(Card(0));
    Hold(HOME);
    // The panel covers 130 to 280, so the item is left beneath it in the hand and could not be
    // reached again. At the next visit it stands right beside the panel, with half its width of 60
    // added.
    Slide({200, 300});
    Begin(decorate, Things(0, 1));
    EXPECT_EQ(PlaceOf(0), (Point{130 + 150 + 30, 300}));
}

TEST_F(Template45Test, ALevelLockHoldsUntilItsLevelAndOnlyWhereThereAreLevels)
{
    SavedData::level = 1;
    // The player is at level 1. A lock of 2 holds, a lock of 1 opens at its own level, and without
    // levels the lock of 2 does not count.
    const std::tuple<bool, int, bool> cases[] = {{true, 2, false}, {true, 1, true}, {false, 2, true}};
    for (const auto& [has_levels, level, is_open] : cases) {
        app_settings = Setting("level_up_enabled", has_levels ? "1" : "0");
        Begin(decorate + Setting("save_progress", "0"),
              Thing(0, 0, Setting("lock_with_level", std::to_string(level)), "<lock_level_obj/>"));
        Use(Card(0));
        Drag(Card(0)->BoundsIn(nullptr).Centre(), {700, 160});
        // An open card gives one copy for the tap and one for the drag. A locked card must refuse
        // both ways.
        EXPECT_EQ(Placed().size(), is_open ? 2u : 0u) << has_levels << level;
    }
}

// The saved record

TEST_F(Template45Test, SavedRecordsAreLookedUpClampedOrSkipped)
{
    // The first entry varies and may be useless; the second is good, so each case also shows that
    // reading goes on after a bad one.
    const auto record = [](const char* category, const char* index) {
        return std::string(R"({"items":[{"category":)") + category + R"(,"item_index":)" + index +
               R"(,"pos_x":512.5,"pos_y":300},{"category":0,"item_index":0,"pos_x":1,"pos_y":2}]})";
    };
    // An empty text counts as no record and brings the first items, but an empty or broken record
    // brings nothing. In the last but one case the number 1 is below the count for category 1, so
    // it is not clamped, and as no item has it the entry is skipped.
    const std::pair<std::string, Ids> cases[] = {
        {"", {{0, 0}, {1, 0}, {2, 0}}}, // the first items
        {R"({"items":[]})", {}},
        {"{broken", {}},
        {"[1]", {}},
        {record("1", "9"), {{1, 9}, {0, 0}}}, // a number beyond the count of entries
        {record("2", "7"), {{2, 3}, {0, 0}}}, // no such number: the count, remove card included, less 1
        {record("99", "-2"), {{2, 0}, {0, 0}}},
        {record("1", "1"), {{0, 0}}},
        {record("null", "0"), {{0, 0}}},
    };
    for (const auto& [text, restored] : cases) {
        Leave();
        SavedData::Set(USED, text);
        // The list of purchases is broken in each case and must not disturb the items.
        SavedData::Set(BOUGHT, "{broken");
        Begin(On("add_first"), Things(0, 1) + Thing(1, 0) + Thing(1, 9) + Things(2, 2) + Thing(2, 3));
        EXPECT_EQ(Placed(), restored) << text;
    }
}

TEST_F(Template45Test, AnItemWithoutAPlaceDoesNotCostTheOthers)
{
    Begin(decorate, Things(0, 2));
    Use(Card(0));
    Use(Card(1));
    // Not a number has no form in JSON. The item is left out, and the one that was put on second
    // becomes depth 0 in the record.
    scene->placed.items[0]->transf->pos_x = std::nan("");
    Leave();
    EXPECT_EQ(SavedData::Get(USED).Text(),
              R"({"items":[{"category":0,"item_index":1,"pos_x":600,"pos_y":300,"depth_index":0}]})");
}

TEST_F(Template45Test, BackAfterAPhotoRestoresWhatWasInIt)
{
    Begin(On("click_to_complete"), Things(0, 2) + Object("photo_frame", 40, BLUE, HOME));
    Use(Card(1));
    Use(scene->photo.btn_take_photo);
    EXPECT_EQ(scene->photo_gallery->photos.size(), 1u);
    // The items are removed after the photo was taken, so what comes back can only be what was
    // kept at that moment.
    scene->placed.RemoveAll();
    Tap(scene->photo.btn_back);
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_EQ(Placed(), (Ids{{0, 1}}));
}

TEST_F(Template45Test, TheSmartObjectGetsNoItemThatIsFlyingOffOrHalfFadedIn)
{
    const std::string things = Thing(0, 0) + Thing(0, 1, Items("appear_ani", {{"keyword", "none"}})) +
                               Object("smart_obj", 29, GREEN, HOME + Point{0, 100});
    for (const bool swipes : {true, false}) {
        Begin(Setting("save_progress", "0"), things);
        Tap(Card(swipes ? 0 : 1));
        // Next follows at once, while the item is still on its way off. It must not be in the
        // picture.
        if (swipes)
            Flick(HOME, {0, -20});
        Tap(scene->btn_next);
        EXPECT_EQ(SceneAfter(), NEXT);
        const Ref<Picture> dressed = ResourceList::GetResource(GREEN)->new_bitmap_data;
        // The smart object is 60 high and stands 100 below the item. Alone it gives 60 and one
        // more, together they span from 30 above HOME to 130 below it, which gives 160 and one
        // more.
        EXPECT_EQ(dressed->Height(), swipes ? 61 : 161);
        // The opaque blue shows that the new item is drawn at full strength, although Next came
        // right after the tap.
        EXPECT_EQ(dressed->Pixel(30, 30), swipes ? 0xFF00FF00 : 0xFF0000FF);
    }
}

TEST_F(Template45Test, AfterNextNothingIsSoldOrPutOn)
{
    AddFile("5.mp3", EncodeSound(std::vector<float>(44100, 0.1f), SoundKind::WAV, 1)); // lasts a second
    Begin(Setting("completed_sound", "res5", "sound_res"), Thing(0, 0) + Thing(0, 1, Setting("price", "5")));
    SavedData::coins = 10;
    const Point priced = Card(1)->BoundsIn(nullptr).Centre();
    Tap(scene->btn_next);
    // The sound keeps the old scene alive for a second. Further taps on Next and on the priced
    // card must neither open an offer nor delay the end.
    for (int i = 0; i < 8; i++)
        Tap(i % 2 ? priced : scene->btn_next->Position());
    EXPECT_FALSE(scene->categories->buy_popup->isActive());
    EXPECT_EQ(SceneAfter(1), NEXT);
}

TEST_F(Template45Test, WithoutCategoriesItCanBeLeft)
{
    Play(45, "", Things(0, 1));
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
    // No panel was made, so there is nothing to record, and an empty record would wrongly count as
    // a choice.
    EXPECT_TRUE(SavedData::Get(USED).IsNone());
}

// Decorating

TEST_F(Template45Test, CopiesAreTappedDraggedBinnedAndPushedOutOfThePanel)
{
    const std::string sparks = Items("idle_visual_effect", {{"keyword", "bubble"}, {"amount", "50"}});
    Begin(Setting("scene_type", "A Decoration Game") + On("show_clear_btn"),
          Thing(0, 0) + Thing(0, 7, sparks) + Object("gameplay_obj", 32, GREEN, BIN));
    Use(Card(7));
    Use(Card(7));
    EXPECT_EQ(Placed(), (Ids{{0, 7}, {0, 7}}));
    // A copy is set 20 beside the one before, so that the child sees there are two.
    EXPECT_NEAR((PlaceOf(1) - PlaceOf(0)).Length(), 20, 1e-6);

    Drag(Card(0)->BoundsIn(nullptr).Centre(), {800, 200});
    EXPECT_EQ(PlaceOf(2), (Point{800, 200}));
    Drag({800, 200}, {200, 500});
    Wait(0.5);
    // The copy was dropped under the panel and is moved to its right edge, 280, plus half its own
    // width. Its height does not change.
    EXPECT_EQ(PlaceOf(2), (Point{130 + 150 + 30, 500}));

    const Point one = PlaceOf(1), other = PlaceOf(2);
    Hold(one, 1);
    Hold(other, 2);
    LetGo(one, 1);
    Wait(0.5);
    EXPECT_EQ(scene->decorating.trash->Alpha(), 1) << "the other finger may still need the bin";
    LetGo(other, 2);
    Wait(0.5);
    EXPECT_EQ(scene->decorating.trash->Alpha(), 0);

    // The bin is 60 high and begins at 670. The finger lifts at 660, so the copy touches the bin
    // and stays; below it goes.
    Drag(PlaceOf(2), BIN - Point{0, 40}); // overlaps the bin, but above its top edge
    EXPECT_EQ(Placed().size(), 3u);
    Drag(PlaceOf(2), BIN + Point{0, 10});
    EXPECT_EQ(Placed().size(), 2u);
    Hold(PlaceOf(1), 1);
    // The finger on the copy is still down when everything is cleared. The bin has to fade even
    // though that finger never lifts from anything.
    Hold(scene->btn_clear->Position(), 2);
    EXPECT_EQ(Placed(), Ids{});
    Wait(0.5);
    EXPECT_EQ(scene->decorating.trash->Alpha(), 0) << "what the finger held has gone";
}

TEST_F(Template45Test, ATapThrowsNothingAwayThatLiesWhereTheBinAppears)
{
    // The bin is placed exactly at the item's home, so a plain tap begins and ends inside it.
    Begin(decorate, Thing(0, 0) + Object("gameplay_obj", 32, GREEN, HOME));
    Use(Card(0));
    Tap(HOME);
    EXPECT_EQ(Placed().size(), 1u);
    Hold(HOME);
    Runtime::Input::LiftFingers();
    Wait(0.5);
    EXPECT_EQ(Placed().size(), 1u) << "nor does a touch that the system takes away";
}

TEST_F(Template45Test, EachTapOnACardAddsOneMoreAndNoneIsLostBeyondTheEdgeOrUnderAButton)
{
    Begin(decorate, Things(0, 2));
    for (int taps = 0; taps < 6; taps++)
        Use(Card(0));
    EXPECT_EQ(Placed(), Ids(6, {0, 0}));
    Use(Card(1));
    // One place lies below the screen, the other under a button that would take the touch. The
    // drag that follows works only if the item has been moved to where a finger can reach it.
    for (const Point place : {Point{500, 900}, scene->btn_next->BoundsIn(nullptr).Centre()}) {
        Drag(PlaceOf(6), place);
        Wait(0.5);
        Drag(PlaceOf(6), {500, 500});
        EXPECT_EQ(PlaceOf(6), (Point{500, 500}));
    }
}

TEST_F(Template45Test, ALargeThingMayReachBeyondTheEdge)
{
    const Point garland = {600, -20};
    // The item is 360 wide and 240 high, so it hangs from 140 above the stage to 100 within it.
    // Its middle is off the stage, but a finger can still take it.
    Begin(decorate, Object("gameplay_obj", 18, RED, garland, "", Tag("scale_x", 6) + Tag("scale_y", 4)));
    Use(Card(0));
    EXPECT_EQ(PlaceOf(0), garland);
    // The finger takes the item 70 below its middle and keeps that distance, so lifting at height
    // 400 leaves the middle at 330.
    Drag({600, 50}, {1030, 400});
    Wait(0.5);
    EXPECT_EQ(PlaceOf(0), (Point{1030, 330}));
}

TEST_F(Template45Test, ACardIsPutOnByDraggingItAcrossEvenIfTheScreenLeavesOutFrames)
{
    Begin("", Things(0, 2));
    const Point card = Card(1)->BoundsIn(nullptr).Centre();
    Press(card);
    Frames(2);
    for (int x = 0; x <= 400; x += 10, Frames())
        if (x % 40)
            Move(card + Point{double(x), 0});
    LetGo(card + Point{400, 0});
    EXPECT_EQ(Placed(), (Ids{{0, 1}}));

    Hold(card);
    Slide(card + Point{11, 0}); // it stops there, so it is about to scroll
    LetGo(card + Point{11, 0});
    // The item is worn already, so a tap would have taken it off. That it stays shows the touch
    // was taken for a scroll.
    EXPECT_EQ(Placed(), (Ids{{0, 1}}));
}

TEST_F(Template45Test, ACardIsNotUsedWhenTheSystemTakesTheTouchAway)
{
    Begin("", Things(0, 2));
    Use(Card(0));
    // Card 0 is worn and card 1 is not. If the lost touch counted as a tap, the first would take
    // the item off and the second would replace it.
    for (const int card : {0, 1}) {
        Hold(Card(card)->BoundsIn(nullptr).Centre());
        Runtime::Input::LiftFingers();
        Wait(0.6);
        EXPECT_EQ(Placed(), (Ids{{0, 0}}));
    }
}

TEST_F(Template45Test, TheOrderOfRaisedItemsOutlastsLeavingInTheMiddle)
{
    const std::string settings =
        decorate + Setting("touch_type_decorate_mode", Template45Play::TYPE_TOUCH_TO_TOP);
    Begin(settings, Things(0, 2));
    Use(Card(0));
    Drag(HOME, {500, 500});
    Use(Card(1));
    // Dragging raises the first item above the second. The record has to keep the new order and
    // not the order in which they were put on.
    Drag({500, 500}, {610, 310});
    Leave();
    Restart();
    Begin(settings, Things(0, 2));
    EXPECT_EQ(Placed(), (Ids{{0, 1}, {0, 0}}));
    EXPECT_EQ(PlaceOf(1), (Point{610, 310}));
}

// The panel

TEST_F(Template45Test, ArrowsStandAtTheEndsOfTheirColumnInEveryLayout)
{
    for (const int side : {100, 101, 102, 103}) {
        // Odd sides lay the cards out in rows, even ones in columns. In 100 and 101 the items
        // stand beyond the categories, one column and the offset of 20 away; in 102 and 103 they
        // begin at the panel's own place.
        const bool in_rows = side % 2;
        Begin(On("scroll_buttons"), Things(0, 9),
              Tag("container_state", side) + Tag("column_offset", 20) +
                  (in_rows
                       ? Tag("horizontal_mode", "true") + Tag("mask_scale_x", 4) + Tag("mask_scale_y", "0.4")
                       : ""));
        const Point size = Column().GetTotalSize(), corner = Column().ToStage({});
        const Point across = in_rows ? Point{0, size.y + 20} : Point{size.x + 20, 0};
        EXPECT_EQ(corner, (Point{130, 120} + across * (side <= 101))) << side;

        const ScrollArrows& arrows = *scene->categories->layout.arrows;
        // Each arrow stands beyond the end of the column by 0.6 of 46, measured from the middle of
        // the visible part.
        const Point reach = in_rows ? Point{size.x / 2 + 0.6 * 46, 0} : Point{0, size.y / 2 + 0.6 * 46};
        const Point middle = corner + size * 0.5;
        EXPECT_LT((arrows.item_up->BoundsIn(nullptr).Centre() - (middle - reach)).Length(), 1) << side;
        EXPECT_LT((arrows.item_down->BoundsIn(nullptr).Centre() - (middle + reach)).Length(), 1) << side;
        EXPECT_TRUE(arrows.item_up->IsVisible());
        // Three categories fit without scrolling, so they need no arrows.
        EXPECT_FALSE(arrows.category_up->IsVisible());
    }
    // This category has no items, so its arrows go as well.
    OpenCategory(1);
    EXPECT_FALSE(scene->categories->layout.arrows->item_up->IsVisible());
}

TEST_F(Template45Test, AHeldArrowOvershootsAndRestsExactlyAtTheEnd)
{
    Begin(On("scroll_buttons"), Things(0, 9));
    // Nine items and the remove card make ten cards of 150 with nine gaps of 20, 1680 in all. The
    // window shows 900, so the end is at -780.
    const double end = 900 - (10 * 150 + 9 * 20);
    EXPECT_EQ(Column().ScrollPosition(), 0);
    const Point arrow = scene->categories->layout.arrows->item_down->BoundsIn(nullptr).Centre();
    Hold(arrow);
    // The column first runs more than 50 past the end and then comes to rest while the arrow is
    // still held.
    EXPECT_TRUE(Await([&] { return Column().ScrollPosition() < end - 50; }));
    EXPECT_TRUE(Await([&] { return scene->categories->state == PlayCategories::STATE_STATIC; }));
    LetGo(arrow);
    Wait(0.5);
    EXPECT_EQ(Column().ScrollPosition(), end);
    // Card 4 covers 680 to 830 and is cut off by the window's start at 780, so it does not count
    // as visible. Card 5 begins at 850.
    EXPECT_EQ(Column().GetMinVisibleCardIndex(), 5);
    EXPECT_EQ(Column().GetMaxVisibleCardIndex(), 9);
}

TEST_F(Template45Test, ASwipeScrollsAndPutsNothingOn)
{
    Begin("", Things(0, 9));
    const Point card = Card(3)->BoundsIn(nullptr).Centre();
    Hold(card);
    // A short first slide settles that this is a scroll before the longer one moves the column.
    Slide(card - Point{0, 20});
    Slide(card - Point{0, 120});
    LetGo(card - Point{0, 120});
    Wait(2);
    EXPECT_LE(Column().ScrollPosition(), -100);
    EXPECT_EQ(Placed(), Ids{});
    // The card has moved with the column, and it must still answer at its new place.
    Use(Card(3));
    EXPECT_EQ(Placed(), (Ids{{0, 3}}));
}

TEST_F(Template45Test, TheIdleHandSwipesThenTapsACardAndGoesAtATouch)
{
    Begin("", Things(0, 9));
    // This is a reference to the scene's own field, so it follows the change from one hand to the
    // next and is empty once the touch has removed it.
    const Ref<Clip>& hand = scene->categories->hints.hint_active;
    ASSERT_TRUE(Await([&] { return hand && hand->name == "vertical_swipe" && hand->IsOnStage(); }));
    ASSERT_TRUE(Await([&] { return hand && hand->SymbolName() == "clickHint"; }));
    // The hand has to point at a card that is really there, wherever the column stands.
    EXPECT_TRUE(std::ranges::any_of(Column().cards,
                                    [&](const auto& card) { return card->HitsBox(hand->Position()); }));
    Tap(Point{700, 500});
    EXPECT_FALSE(hand);
}

TEST_F(Template45Test, SurvivesRoughPlay)
{
    Begin(decorate + On("show_clear_btn") + On("scroll_buttons") + Setting("img_thumb_size", "90"),
          Things(0, 2) + Thing(0, 2, Setting("price", "1")) + Object("gameplay_obj", 32, GREEN, BIN),
          one_column + Tag("horizontal_mode", "true") + Tag("container_state", 103) + Tag("mask_scale_x", 2));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
