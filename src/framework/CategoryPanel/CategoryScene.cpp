/*
 * Runs a scene with a column of categories and a column of the open category's items, which may
 * cost coins or a video ad. Cards are added in order, each category followed by its items, and
 * ShowFirstGroup then puts the columns on the stage. A category's index in cat_cards is also its
 * index in item_list, and together with an item's place in its group it forms the key under which
 * a purchase is saved. Press and TrackPress tell a tap from a scroll, while the buy window and the
 * video ad are polled until they finish.
 */
#include "framework/CategoryPanel/CategoryScene.h"

#include "ads/Ads/AdServices.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;
using std::to_string;

namespace
{

constexpr Point COLUMN_PLACE = {20, 115.2};
constexpr double COLUMN_HEIGHT = 576;
constexpr double SCROLL_HEIGHT = COLUMN_HEIGHT - 40;
constexpr double CARD_SCALE = 0.95;
constexpr double CARD_GAP = 10;
constexpr int TAP_DELAY = 5; // frames

constexpr double HINT_OFFSET = 61.75; // to the middle of a card
constexpr Point HINT_MARGIN = {40, 70};

void InitColumn(Template31Placeholder& column, ScrollPane& pane)
{
    // Scaled before the pane reads the width: a background 720 high gets a scale of 0.8. It is
    // hidden, but still serves as the measure of the column.
    column.bg->SetScale(COLUMN_HEIGHT / column.bg->Height());
    column.bg->SetVisible(false);
    pane.Init(column.items_holder, column.bg->Width(), SCROLL_HEIGHT, 0, 0);
    pane.pane_pos.x = 0;
    pane.Show();
}

} // namespace

CategoryScene::CategoryScene(const Symbol& art, double window_scale)
    : TemplatePlay(art)
    , libraryHolder(Make<Container>())
    , categoriesHolder(Make<Template31Placeholder>())
    , itemsHolder(Make<Template31Placeholder>())
    , buy_window(Make<Template31Window>())
    , scroll_pane(Make<ScrollPane>())
    , scroll_items(Make<ScrollPane>())
    , photo(*this)
    , buy_snd(Make<VelmSound>(Sound::Named("SoundBuy")))
{
    // The categories come first, because the item column is placed by the scaled width of the
    // category column.
    InitCategories();
    InitItems();
    buy_window->SetScale(window_scale);
    buy_window->SetPosition((Data::default_width - buy_window->Width()) / 2,
                            (Data::default_height - buy_window->Height()) / 2);
}

// Building. The columns are shown by `ShowFirstGroup`, so a scene without categories has none.

void CategoryScene::InitCategories()
{
    Add(libraryHolder);
    InitColumn(*categoriesHolder, *scroll_pane);
    categoriesHolder->SetPosition(COLUMN_PLACE);
}

void CategoryScene::InitItems()
{
    InitColumn(*itemsHolder, *scroll_items);
    itemsHolder->SetPosition(COLUMN_PLACE + Point{categoriesHolder->bg->Width(), 0});
}

void CategoryScene::AddCategoryCard(const Ref<PanelCard>& card, const Ref<Resource>& picture)
{
    card->should_draw_into_smart = false;
    card->AddImage(picture);
    card->SetScale(CARD_SCALE);
    // Assumes cards of equal height: at a height of 100 they start at 10, 120 and 230. The scale
    // has to be set before, since width and height depend on it.
    card->SetPosition((categoriesHolder->bg->Width() - card->Width()) / 2,
                      CARD_GAP + double(cat_cards.size()) * (card->Height() + CARD_GAP));
    categoriesHolder->items_holder->Add(card);
    cat_cards.push_back(card);
    objects.push_back(card);
    // Opens an empty group for this category, which AddItemCard fills until the next category is
    // added.
    item_list.emplace_back();
}

// Adds to the group of the last category, so at least one category card must exist. `top` counts
// only for the first card of a group.
void CategoryScene::AddItemCard(const Ref<PanelCard>& card, int price, double top)
{
    Cards& cards = item_list.back();
    // The card is not in the list yet, so the size is the index it will get. Any saved value
    // counts as bought.
    const bool is_bought =
        !SavedData::Get(GenerateKey(int(item_list.size()) - 1, int(cards.size()))).IsNone();
    // Set before the card is placed, because a price tag adds to the card's height and so moves
    // the cards after it.
    card->SetPrice(is_bought || !template_data->app_data.Lock()->coins_enabled ? 0 : price);
    card->SetScale(CARD_SCALE);
    card->SetPosition((itemsHolder->bg->Width() - card->Width()) / 2,
                      cards.empty() ? top : cards.back()->Y() + cards.back()->Height() + CARD_GAP);
    cards.push_back(card);
}

void CategoryScene::LockWithVideo(PanelCard& card, int number)
{
    card.btn_locked_with_video->Init(GenerateVideoAdKey(int(item_list.size()) - 1, number));
    if (card.btn_locked_with_video->locked)
        can_show_banner_ad = false;
}

void CategoryScene::ShowFirstGroup()
{
    if (cat_cards.empty())
        return;
    libraryHolder->Add(categoriesHolder);
    libraryHolder->Add(itemsHolder);
    scroll_pane->Resized();
    OpenCategory(0);
}

// Saved purchases are found by this text, for example "Category_0_Item_2_Scene_id_7". Changing the
// wording, or the order of categories or items, would detach them from their cards.
std::string CategoryScene::GenerateKey(int category, int card) const
{
    return "Category_" + to_string(category) + "_Item_" + to_string(card) + "_Scene_id_" +
           to_string(template_data->scene_id);
}

std::string CategoryScene::GenerateVideoAdKey(int category, int card) const
{
    return "scene_" + to_string(template_data->scene_id) + "_cat_" + to_string(category) + "_item_" +
           to_string(card) + "_video_ads_left";
}

void CategoryScene::InitHint(const Ref<Hint>& hint)
{
    hint->SetTimeDelay(Hint::DELAY_BEFORE_NEXT);
    hint->SetOffset(HINT_OFFSET, HINT_OFFSET);
    hint->SetMargin(HINT_MARGIN.x, HINT_MARGIN.y);
}

void CategoryScene::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_ITEM);
}

// Touches

bool CategoryScene::Offer(const Ref<PlayButton>& button, const Ref<InputPoint>& touch)
{
    const bool hits = button->TestTouch(touch) != PlayObj::TOUCH_NO;
    if (hits)
        button->SetTouch(touch);
    return hits;
}

bool CategoryScene::StartScrolling(const Ref<InputPoint>& touch)
{
    if (!scroll_pane->TestPoint(*touch) && !scroll_items->TestPoint(*touch))
        return false;
    // Both panes get the touch, although it may lie in only one of them.
    scroll_pane->CheckTouch(touch);
    scroll_items->CheckTouch(touch);
    scroll_items->scroll_x = false;
    return true;
}

// Returns the index of the first card under the touch, or -1. It also starts the countdown that
// TrackPress runs down while the finger stays on the card.
int CategoryScene::Press(const Cards& cards, const Ref<InputPoint>& touch)
{
    for (size_t i = 0; i < cards.size(); i++) {
        if (!cards[i]->HitsBox(touch->Position()))
            continue;
        cards[i]->CheckTouch(touch);
        touch_pos = touch;
        time_out = TAP_DELAY;
        hint->ResetTime();
        return int(i);
    }
    return -1;
}

// Counts time_out down from 5 to 0 while the finger is steady, one step per call. With a
// scroll_step of 10, a move of more than 5 to the right ends the wait at once, and a vertical move
// of 10 or more turns the press into a scroll.
void CategoryScene::TrackPress(double scroll_step)
{
    if (!touch_pos)
        return;
    if (IsFingerSteady(scroll_step)) {
        time_out = touch_pos->dx > scroll_step / 2 ? 0 : std::max(time_out - 1, 0);
    } else {
        // Takes back the click state, so that a card under a scrolling finger is not opened or
        // bought.
        EnableCards();
        time_out = TAP_DELAY;
        touch_pos = nullptr;
    }
}

bool CategoryScene::IsFingerSteady(double step) const
{
    return touch_pos && std::abs(touch_pos->dy) < step;
}

void CategoryScene::EnableCards()
{
    // Groups that are not open are left out, since OpenCategory resets their cards when it shows
    // them.
    for (const Cards* cards : {&std::as_const(cat_cards), &OpenCards()})
        for (const Ref<PanelCard>& card : *cards)
            card->state = PlayObj::STAT_ENABLED;
}

// Categories

const CategoryScene::Cards& CategoryScene::OpenCards() const
{
    // Lets callers loop over a valid, empty list before the first category is opened.
    static const Cards NONE;
    return open_category < 0 ? NONE : item_list[open_category];
}

void CategoryScene::OpenCategory(int category)
{
    // Uses the old index, so it has to run before open_category changes. Opening the same category
    // again is fine, as its mask is shown again below.
    if (open_category >= 0)
        cat_cards[open_category]->blackmask->SetVisible(false);
    open_category = category;
    cat_cards[category]->blackmask->SetVisible(true);

    itemsHolder->items_holder->RemoveAll();
    // Stopped before the jump, so that momentum from the last category does not carry the new one
    // away from its start.
    scroll_items->StopScroll();
    scroll_items->ScrollToStart();
    for (const Ref<PanelCard>& card : OpenCards()) {
        card->state = PlayObj::STAT_ENABLED; // a tap from the last visit must not act now
        card->blackmask->SetVisible(false);
        itemsHolder->items_holder->Add(card);
    }
    // Comes after the cards are added, because the pane has to measure the new content.
    scroll_items->Resized();
}

// Buying

void CategoryScene::InitBuyWindow(const Ref<PanelCard>& card)
{
    Add(buy_window);
    buy_window->Open(card);
    buy_window->added_to_stage = true;
    // Clears the tap that opened the window, so that it does not open it again.
    card->state = PlayObj::STAT_ENABLED;
    HideUi();
}

void CategoryScene::UpdateBuyWindow(double dt)
{
    // The window counts as open while it has a parent.
    if (!buy_window->Parent())
        return;
    if (buy_window->ReadButtons(dt))
        Buy(buy_window->item_target);
    if (buy_window->HasClosed()) {
        buy_window->RemoveFromParent();
        buy_window->added_to_stage = false;
        ShowUi();
    }
}

/// The coins and the item are in the same store, which is written atomically.
void CategoryScene::Buy(const Ref<PanelCard>& card)
{
    const Cards& cards = OpenCards();
    // The place in the open group is needed for the key. A card that is not found there costs
    // nothing.
    const auto place = std::ranges::find(cards, card);
    if (place == cards.end())
        return;
    // Has to read the price before SetPrice(0) below. Saving once after both changes keeps the
    // payment and the item together.
    gui_coins->AddCoins(-card->Price());
    SavedData::Set(GenerateKey(open_category, int(place - cards.begin())), 1);
    SavedData::Save();
    buy_snd->Play();

    card->SetPrice(0);
    for (auto later = place + 1; later != cards.end(); ++later)
        (*later)->SetY((*later)->Y() - (card->priceObj->Height() - PanelCard::TAG_OVERLAP));
    scroll_items->Resized();
    Bought(*card);
}

void CategoryScene::ShowVideoAd(const Ref<PanelCard>& card, const char* placement)
{
    // Cleared even if no ad starts, so that the card can be tapped again.
    card->state = PlayObj::STAT_ENABLED;
    if (!AdServices::ShowAd(placement, true))
        return;
    video_ad_target = card;
    state = STAT_VIDEO_AD;
}

void CategoryScene::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    state = STAT_ENABLED;
    // The flag is cleared as it is read, so one finished ad counts for one card. An ad that was
    // broken off unlocks nothing, but the scene goes on either way.
    if (std::exchange(AdServices::ad_completed, false))
        video_ad_target->btn_locked_with_video->SetAdShown();
}

// Buttons

void CategoryScene::TakePhoto()
{
    // The columns are hidden before the snapshot, so that they are not in the picture.
    categoriesHolder->SetVisible(false);
    itemsHolder->SetVisible(false);
    photo.TakeSnapShot(0);
    libraryHolder->SetVisible(false);
    hint->Disable();
}

void CategoryScene::ReadNextAndBack()
{
    if (btn_next->Clicked()) {
        buy_window->RemoveFromParent(); // nothing is sold any more
        TimeOut();
        Disappear();
    }
    if (photo.btn_back->Clicked())
        state = STAT_FAILED;
}

void CategoryScene::Raise(const Ref<PlayButton>& button)
{
    Add(button);
    // Adding the button puts it in front, so the hint is added again to stay above it. The check
    // keeps a hint that is not in the scene from being brought in.
    if (Holds(hint_cont.Get()))
        Add(hint_cont);
}

void CategoryScene::HideUi()
{
    hint->Disable();
    photo.btn_take_photo->SetVisible(false);
}

void CategoryScene::ShowUi()
{
    // After the photo the hint and the photo button stay away, even if the buy window closes
    // later.
    if (photo.photo_taken)
        return;
    hint->Enable();
    photo.btn_take_photo->SetVisible(photo.click_to_complete);
}

} // namespace Velm::Kivoro
