/*
 * Plays three kinds of dressing-up scene the way a child would. Each player goes through the
 * categories of its scene, taps an item, buys it if a window asks for that, and checks that the
 * scene has really taken it. All of them end with a photo, after which the child leaves the scene.
 */
#include "content/Child.h"
#include "core/Storage/SavedData.h"
#include "framework/PopUps/PopUpBuyWithCoins.h"
#include "templates/Template31/Template31Play.h"
#include "templates/Template33/Template33Play.h"
#include "templates/Template45/Template45Play.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

void TapAndWait(Child& child, const Ref<DisplayObject>& object)
{
    child.ExpectLargeEnough(object);
    child.Tap(object);
    child.Wait(40);
}

void TakePhotoAndLeave(Child& child, const PhotoView& photo)
{
    child.Look("done");
    // The wait inside this call is all the time the scene gets to take the photo before the check.
    TapAndWait(child, photo.btn_take_photo);
    EXPECT_TRUE(photo.photo_taken);
    child.Look("photo");
    child.Leave();
}

/// Takes the last item of each category, which is the one that costs coins, if the child has enough.
void DressUp(Child& child, Template31Play& scene)
{
    for (size_t category = 0; category < scene.cat_cards.size(); category++) {
        TapAndWait(child, scene.cat_cards[category]);
        const CategoryScene::Cards& cards = scene.item_list[category];
        // The second card is the fallback when the coins do not reach for the last one.
        Ref<PanelCard> card = cards.at(1);
        if (cards.back()->Price() <= SavedData::coins) {
            card = cards.back();
            // The finger moves up by 400 to bring the end of the list into reach before the last
            // card is tapped.
            child.Drag({{245, 600}, {245, 200}});
            child.Wait(30);
        }
        TapAndWait(child, card);
        // The window is only dealt with if the tap has brought it up, since not every card has to
        // be bought.
        if (scene.buy_window->added_to_stage) {
            child.Look("buying");
            TapAndWait(child, scene.buy_window->buy_btn);
        }
        EXPECT_EQ(scene.targets[category], card.As<Template31CardPlay>()->target);
    }
    TakePhotoAndLeave(child, scene.photo);
}

void PlaceStickers(Child& child, Template33Play& scene)
{
    // The scene may already hold stickers, so the check at the end counts from here. At most four
    // categories are played.
    const size_t before = scene.usedItems.size(), count = std::min<size_t>(scene.cat_cards.size(), 4);
    for (size_t category = 0; category < count; category++) {
        TapAndWait(child, scene.cat_cards[category]);
        TapAndWait(child, scene.item_list[category].at(0));
        child.ExpectLargeEnough(scene.usedItems.back());
        // Categories 0 to 3 go to (520, 540), (630, 240), (740, 540) and (850, 240), which keeps
        // the stickers apart.
        child.Drag(
            {scene.usedItems.back()->Position(), {520.0 + 110 * category, category % 2 ? 240.0 : 540.0}});
    }
    EXPECT_EQ(scene.usedItems.size(), before + count);
    TakePhotoAndLeave(child, scene.photo);
}

/// Holds the down arrow, and takes the last item of each category unless it is locked or too dear.
void UseWardrobe(Child& child, Template45Play& scene)
{
    Template45::PlayCategories& panel = *scene.categories;
    for (size_t category = 0; category < panel.m_categories.size(); category++) {
        TapAndWait(child, panel.categories_holder->cards[category]);
        const Ref<PlayButton> arrow = panel.layout.arrows->item_down;
        child.ExpectLargeEnough(arrow);
        child.Hold(Child::Middle(arrow));
        child.Wait(80);
        child.LetGo();
        child.Wait(20);

        // Walks from the last card towards the first, and relies on each category having one that
        // is open and affordable. With 50 coins and open cards at 0, 40 and 90, it passes over 90
        // and takes 40.
        auto card = panel.items_holder->cards.rbegin();
        while ((*card)->IsLevelLocked() || (*card)->price > SavedData::coins)
            ++card;
        TapAndWait(child, *card);
        if (panel.buy_popup->isActive())
            TapAndWait(child, panel.buy_popup->btn_confirm);
        // An item is known by its category and its id together, and it may be anywhere among the
        // placed ones.
        EXPECT_TRUE(std::ranges::any_of(scene.placed.items, [&](const auto& item) {
            return item->m_categ_index == int(category) && item->m_index == (*card)->id;
        }));
    }
    TakePhotoAndLeave(child, scene.photo);
}

const Player<Template31Play> DRESS_UP(31, DressUp);
const Player<Template33Play> STICKERS(33, PlaceStickers);
const Player<Template45Play> WARDROBE(45, UseWardrobe);

} // namespace
