/*
 * Builds the wardrobe panel's columns from XML, fills them with cards and turns touches into
 * requests. CheckTouch chooses a state when a finger goes down, and Update carries that state on
 * every frame until the finger is gone, the scrolling ends, or an ad or popup is over. Items are
 * not placed or removed here: the outcome is left in flags such as should_init_playobj,
 * should_remove_items, should_ignore and need_updating. The categories have to be filled before
 * ShowContainers makes cards of them.
 */
#include "templates/Template45/PlayCategories.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/ObjectAlign.h"
#include "data/Resources/ResourceList.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/PopUps/PopUpBuyWithCoins.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

constexpr double GESTURE_DISTANCE = 10; // a longer path of the finger is no tap
constexpr double LARGEST_LENGTH = 10000;
constexpr double SMALLEST_SCALE = 0.01, LARGEST_SCALE = 20;
constexpr double LARGEST_THUMB_PERCENT = 1000;

double LengthIn(const Xml& xml, const char* name)
{
    // Anything that is no number becomes 0 first, because a NaN would pass through the clamp. The
    // limit also keeps the later cast of item_offset to int within range.
    return std::clamp(Numbers::Or(Numbers::LeadingReal(xml.Child(name).Text()), 0), -LARGEST_LENGTH,
                      LARGEST_LENGTH);
}

double ScaleIn(const Xml& xml, const char* name)
{
    const double scale = Numbers::LeadingReal(xml.Child(name).Text());
    // Zero, negative values and NaN all fail this comparison and give the neutral scale 1; a tiny
    // 0.001 is raised to 0.01.
    return scale > 0 ? std::clamp(scale, SMALLEST_SCALE, LARGEST_SCALE) : 1;
}

} // namespace

// Building

PlayCategories::PlayCategories(int scene_id, const Xml& xml, double thumb_percent,
                               const Ref<GuiCoins>& gui_coins)
    : one_category_mode(xml.Child("one_column_mode").Text() == "true")
    , horizontal_mode(xml.Child("horizontal_mode").Text() == "true")
    , gui_coins(gui_coins)
    , buy_popup(Make<PopUpBuyWithCoins>())
    , purchase_list(scene_id)
    , layout(*this, Numbers::Integer(xml.Child("container_state").Text()), LengthIn(xml, "column_offset"))
    , hints(*this)
    , bg_res(ResourceList::GetResource(xml.Child("item_background").Text()))
    , click_snd(Make<VelmSound>(Sound::Named("SoundClick")))
{
    SetPosition(LengthIn(xml, "pos_x"), LengthIn(xml, "pos_y"));
    const ColumnStyle style = {horizontal_mode,
                               int(LengthIn(xml, "item_offset")),
                               std::clamp(Numbers::Or(thumb_percent, 0), 0.0, LARGEST_THUMB_PERCENT),
                               {ScaleIn(xml, "scale_x"), ScaleIn(xml, "scale_y")},
                               {ScaleIn(xml, "mask_scale_x"), ScaleIn(xml, "mask_scale_y")}};
    if (one_category_mode) {
        // The single category exists from the start and gets no column of its own, so
        // categories_holder stays null in this mode and has to be checked before use.
        m_categories.push_back(Make<PlayCategory>());
    } else {
        Add(categories_holder = Make<ContainerPlay>(style));
        categories_holder->name = "categories_holder";
    }
    Add(m_active_holder = items_holder = Make<ContainerPlay>(style));
    items_holder->name = one_category_mode ? "one_category_holder" : "items_holder";
    items_holder->m_scene_id = scene_id;
    // Needs both columns, so it comes after they are made.
    layout.PlaceColumns();
    buy_popup->callback_confirm = {this, &PlayCategories::ConfirmPurchase};
}

PlayCategories::~PlayCategories() = default;

void PlayCategories::InitCategory(const Ref<Resource>& icon)
{
    if (one_category_mode)
        return;
    const auto category = Make<PlayCategory>();
    // The id is the category's place in the list. GetCategory and SetSelectedCategoryIndex rely on
    // that, so categories must not be reordered or removed later.
    category->m_id = int(m_categories.size());
    category->m_img = icon;
    m_categories.push_back(category);
}

Ref<PlayCategory> PlayCategories::GetCategory(int number) const
{
    // With a single category the number doesn't matter; otherwise a number out of range gives
    // null.
    if (one_category_mode)
        return m_categories.front();
    return number >= 0 && number < int(m_categories.size()) ? m_categories[number] : nullptr;
}

void PlayCategories::SortItems()
{
    // The sort is stable, so items with equal ids keep the order in which they were added.
    for (const Ref<PlayCategory>& category : m_categories)
        std::ranges::stable_sort(category->items, {}, [](const auto& item) { return item->m_id; });
}

void PlayCategories::ShowContainers()
{
    if (m_categories.empty())
        return;
    // Done for all categories before the first card is made.
    for (const Ref<PlayCategory>& category : m_categories)
        category->CalcRelations();
    if (one_category_mode) {
        m_selected_card = -1;
    } else {
        for (const Ref<PlayCategory>& category : m_categories)
            categories_holder->AddCard(PlayCategoryItem::PictureOf(category->m_img), category->m_id, nullptr);
        categories_holder->FinishFilling(bg_res);
    }
    m_active_category = m_categories.front();
    FillItemColumn();
}

void PlayCategories::FillItemColumn()
{
    items_holder->ClearAll();
    for (const Ref<PlayCategoryItem>& item : m_active_category->items)
        if (item->HasCard())
            items_holder->AddCard(item->m_img, m_active_category->m_id, item.Get());
    items_holder->FinishFilling(bg_res);
}

std::vector<Ref<ContainerPlay>> PlayCategories::Columns() const
{
    if (one_category_mode)
        return {items_holder};
    return {items_holder, categories_holder};
}

void PlayCategories::ShowPreviews()
{
    for (const Ref<ContainerPlay>& column : Columns())
        column->StartPreview();
}

void PlayCategories::Align(int alignment)
{
    // The shift is relative to the current position, so a second call would move the panel again.
    if (alignment == ObjectAlign::ALIGN_LEFT)
        SetX(X() - Data::border_x);
    else if (alignment == ObjectAlign::ALIGN_RIGHT)
        SetX(X() + Data::border_x);
}

void PlayCategories::Hide()
{
    for (const Ref<ContainerPlay>& column : Columns())
        column->SetVisible(false);
    if (const auto& arrows = layout.arrows)
        for (const auto& arrow :
             {arrows->category_up, arrows->category_down, arrows->item_up, arrows->item_down})
            arrow->SetVisible(false);
    // Update no longer runs the hints after this, so a hand that is still showing has to be taken
    // away by Reset.
    hints_enabled = false;
    hints.Reset();
}

// The selection

void PlayCategories::SetSelectedCategoryIndex(int index)
{
    if (index < 0 || index >= int(m_categories.size()))
        return ErrorLog::Trace("Error in PlayCategories::SetSelectedCategoryIndex(categoryNo). There is no "
                               "category with a given index.");
    // The old index is kept because card ids are looked up within a category: while the two
    // indices differ, DecideDressUp doesn't take an equal card id for the same card. Choosing the
    // current category again makes them equal.
    m_previous_selected_category = std::exchange(m_selected_category, index);
    m_active_category = m_categories[index];
    FillItemColumn();
    layout.AnimateItemArrows();
}

int PlayCategories::GetSelectedCardIndex()
{
    // A value of -1 means that no card is selected. Lower values are written back as -1, and the
    // caller gets 0 for them, so the result can serve as an index.
    m_selected_card = std::max(m_selected_card, -1);
    return std::max(m_selected_card, 0);
}

// Touch-down

bool PlayCategories::CheckTouch(const Ref<InputPoint>& touch)
{
    // Any touch counts as activity, even one outside the panel, and restarts the idle countdown.
    hints.Reset();
    if (state == STATE_WATCH_AD_GET_COINS) {
        gui_coins->pop_up_get_coins->CheckTouch(touch);
        return true;
    }
    if (buy_popup->isActive() && buy_popup->Parent())
        return true;
    if (!IsHit(*touch)) // a finger elsewhere leaves the one on a card alone
        return false;
    input_pos = touch;
    if (state == STATE_SCROLL_BTN)
        ReleaseArrow(); // the panel no longer follows the finger that holds it
    if (PressArrow(*touch))
        return true;

    if (categories_holder && categories_holder->IsInWindow(*touch)) {
        m_active_holder = categories_holder;
        // A press between two category cards selects nothing, but it still enters STATE_TOUCHED so
        // that a drag from there can scroll. CheckTouch then returns false unless the item column
        // lies under the finger too.
        state = categories_holder->CheckTouch(*touch) ? STATE_SWITCHING_CATEGORY : STATE_TOUCHED;
        if (state == STATE_SWITCHING_CATEGORY)
            return true;
    }
    if (!items_holder->IsInWindow(*touch))
        return false;
    PressItemColumn(*touch);
    return true;
}

bool PlayCategories::IsHit(const InputPoint& touch) const
{
    const auto is_arrow_hit = [&](const Ref<PlayButton>& arrow) {
        return arrow->IsVisible() && arrow->HitsBox(touch.Position());
    };
    if (const auto& arrows = layout.arrows;
        arrows && (is_arrow_hit(arrows->category_up) || is_arrow_hit(arrows->category_down) ||
                   is_arrow_hit(arrows->item_up) || is_arrow_hit(arrows->item_down)))
        return true;
    return std::ranges::any_of(Columns(), [&](const auto& column) { return column->IsInWindow(touch); });
}

bool PlayCategories::PressArrow(const InputPoint& touch)
{
    if (!layout.arrows)
        return false;
    const auto press = [&](const Ref<PlayButton>& arrow, const Ref<ContainerPlay>& column, int direction) {
        if (!column || !arrow->IsVisible() || !arrow->HitsBox(touch.Position()))
            return false;
        m_active_holder = column;
        // An arrow whose column can't scroll still swallows the touch, so that it doesn't reach
        // what lies beneath.
        if (column->IsScrollableSize()) {
            active_scroll_btn = arrow;
            arrow->Play();
            state = STATE_SCROLL_BTN;
            click_snd->Play();
            column->StartBtnScroll(direction);
        }
        return true;
    };
    const ScrollArrows& arrows = *layout.arrows;
    return press(arrows.category_up, categories_holder, 1) ||
           press(arrows.category_down, categories_holder, -1) || press(arrows.item_up, items_holder, 1) ||
           press(arrows.item_down, items_holder, -1);
}

void PlayCategories::PressItemColumn(const InputPoint& touch)
{
    state = STATE_TOUCHED;
    m_active_holder = items_holder;
    touched_between_cards = !items_holder->CheckTouch(touch);
    if (touched_between_cards) {
        // Clears the card of the last press, or Release would use it again.
        items_holder->m_active_card_index = -1;
        return;
    }
    const Ref<CardContainer> card = items_holder->ActiveCard();
    if (decorate_mode)
        should_init_playobj = true;
    else
        DecideDressUp(card->id);
    // The order matters: the locks may cancel what was just decided, and DecideDressUp compares
    // the card with the previous m_selected_card, which is therefore overwritten last.
    CheckLocksAtPress(*card);
    m_selected_card = card->id;
}

// Decides at press what the tap will do; need_updating follows at release. With
// item_existence_switch on, the first tap on card 4 asks to remove the old items and put it on,
// and sets card_exists_switch. A second tap clears the switch and asks for removal alone, and a
// third puts the card on again. Without item_existence_switch, a repeated tap is ignored.
void PlayCategories::DecideDressUp(int card_id)
{
    const bool is_same_card = card_id == m_selected_card &&
                              (one_category_mode || m_selected_category == m_previous_selected_category);
    const auto request = [&](bool puts_on) {
        should_remove_items = true;
        should_init_playobj = puts_on;
    };
    should_ignore = false;
    if (card_id == PlayCategoryItem::REMOVE_CARD) {
        request(false);
    } else if (!is_same_card) {
        request(true);
        card_exists_switch |= item_existence_switch;
    } else if (was_scrolled) {
        was_scrolled = false; // if the swipe began on this card, the flags still hold what was decided then
    } else if (item_existence_switch) {
        card_exists_switch = !card_exists_switch;
        request(card_exists_switch);
    } else {
        should_ignore = true;
    }
}

void PlayCategories::CheckLocksAtPress(const CardContainer& card)
{
    if (card.btn_locked_with_video->locked) {
        need_updating = false;
        CancelRequest();
    } else if (!one_category_mode && card.lock_controller) {
        if (card.IsLevelLocked()) {
            CancelRequest();
            gui_coins->NotEnoughExp();
        }
    } else if (const Ref<PlayCategoryItem> item = m_active_category->GetItemById(card.id)) {
        // Only remembered here; the popup opens at release, in DetermineLockMethod, so that a
        // press that turns into a scroll doesn't open it at once.
        should_invoke_buy_popup |= item->IsCoinLocked();
    }
}

void PlayCategories::CancelRequest()
{
    should_ignore = true;
    should_init_playobj = should_remove_items = false;
}

// Every frame

void PlayCategories::Update(double dt)
{
    items_holder->Update(dt);
    if (categories_holder)
        categories_holder->Update(dt);
    if (hints_enabled)
        hints.Update(dt);

    // Checked before the switch, so that a finger which is already gone in this frame ends as a
    // scroll and reaches neither Release nor ReleaseCategory.
    if ((state == STATE_TOUCHED || state == STATE_SWITCHING_CATEGORY) && std::isinf(input_pos->distance))
        state = STATE_SCROLLING; // the card isn't used
    switch (state) {
    case STATE_TOUCHED:
        return input_pos->IsGone() ? Release() : RecogniseGesture();
    case STATE_SWITCHING_CATEGORY:
        return input_pos->IsGone() ? ReleaseCategory() : RecogniseGesture();
    case STATE_SCROLLING:
        was_scrolled = true;
        if (input_pos->IsGone())
            state = STATE_STATIC;
        return;
    case STATE_SCROLL_BTN:
        return FollowArrow();
    case STATE_VIDEO_AD:
        return WaitForVideo();
    case STATE_WATCH_AD_GET_COINS:
        if (!gui_coins->pop_up_get_coins->isActive())
            state = STATE_STATIC;
        return;
    }
}

void PlayCategories::RecogniseGesture()
{
    if (input_pos->distance <= GESTURE_DISTANCE)
        return;
    const double dx = std::abs(input_pos->dx), dy = std::abs(input_pos->dy);
    const bool moves = dx + dy > 0;
    if (std::exchange(was_moving, moves) && !moves)
        return; // many screens leave out a frame now and then; a finger that stands still does so for two
    // Across means at right angles to the scrolling. In a vertical panel, a step of dx = 6 and dy
    // = 3 pulls the card out, while dx = 3 and dy = 6 scrolls the column. Equal steps, and a
    // finger at rest, count as scrolling.
    const bool moves_across = horizontal_mode ? dx < dy : dx > dy;
    if (moves_across && !touched_between_cards)
        return HandleDraggedIfItemUnlocked();
    if (input_pos->HasEnded() || !IsHit(*input_pos))
        return; // a card that was carried to the picture is used when it is let go
    for (const Ref<ContainerPlay>& column : Columns())
        column->StartDrag(input_pos);
    state = STATE_SCROLLING;
}

void PlayCategories::HandleDraggedIfItemUnlocked()
{
    // This also replaces STATE_SWITCHING_CATEGORY: a category card that is pulled sideways then
    // ends in Release, which returns early for that column, and the category doesn't change.
    state = STATE_TOUCHED;
    const Ref<CardContainer> card = items_holder->ActiveCard();
    if (!decorate_mode || m_active_holder != items_holder || !card) {
        // Nothing is placed yet; in dress-up mode the card is used when the finger lets go.
        should_ignore = false;
        return;
    }
    const Ref<PlayCategoryItem> item = m_active_category->GetItemById(card->id);
    if (!item || !item->IsUnlocked()) {
        should_ignore = true;
        return;
    }
    // A decoration is requested while the finger is still down. The state becomes static below, so
    // the later lift doesn't run Release and request it a second time.
    should_init_playobj = need_updating = item_dragged = true;
    click_snd->Play();
    items_holder->PlayPulsate();
    state = STATE_STATIC;
}

void PlayCategories::FollowArrow()
{
    if (input_pos->IsGone())
        ReleaseArrow();
    // The column may reach its end while the finger still holds the arrow, so the button is reset
    // here as well.
    if (m_active_holder->IsScrollFinished()) {
        active_scroll_btn->GoToAndStop(1);
        state = STATE_STATIC;
    }
}

void PlayCategories::ReleaseArrow()
{
    m_active_holder->SlowBtnScroll();
    active_scroll_btn->GoToAndStop(1);
    state = STATE_STATIC;
}

void PlayCategories::ReleaseCategory()
{
    // Cards were added in the order of the categories, so the card's index is also the category's.
    SetSelectedCategoryIndex(categories_holder->m_active_card_index);
    m_active_holder = categories_holder;
    click_snd->Play();
    categories_holder->PlayPulsate();
    state = STATE_STATIC;
}

void PlayCategories::Release()
{
    // Set first, because DetermineLockMethod may replace it with a state that waits for an ad or
    // for coins. If it does, need_updating isn't raised below. An open purchase popup leaves the
    // state static, but the request has been cancelled by then.
    state = STATE_STATIC;
    if (m_active_holder != items_holder)
        return;
    if (!touched_between_cards)
        click_snd->Play();
    items_holder->PlayPulsate();
    if (const Ref<CardContainer> card = items_holder->ActiveCard()) {
        DetermineLockMethod(*card);
        need_updating |= state == STATE_STATIC;
    }
}

void PlayCategories::DetermineLockMethod(const CardContainer& card)
{
    // The level lock goes before the video lock, and that before the price, so a card with several
    // locks shows one obstacle at a time.
    if (card.IsLevelLocked()) {
        CancelRequest();
        gui_coins->NotEnoughExp();
    } else if (card.btn_locked_with_video->locked && !item_dragged) {
        if (AdServices::ShowAd(AdLocation::KEYWORD_DRESS_UP_ITEM, true))
            state = STATE_VIDEO_AD;
    } else if (std::exchange(should_invoke_buy_popup, false)) {
        // Uses the card stored at press and checks the lock again, as the item may have been
        // bought since the flag was set.
        if (const auto item = m_active_category->GetItemById(m_selected_card); item && item->IsCoinLocked())
            OfferPurchase(item);
    }
}

// Buying

void PlayCategories::OfferPurchase(const Ref<PlayCategoryItem>& item)
{
    CancelRequest();
    item_on_offer = item;
    buy_popup->SetImage(item->m_res ? item->m_res->GetBitmap() : nullptr);
    // A balance equal to the price is enough. With too few coins the child is offered an ad, or
    // just a warning if ads are turned off.
    if (SavedData::coins >= item->GetPrice()) {
        buy_popup->ActivateAsConfirm(item->GetPrice());
    } else if (IAPList::ads_enabled) {
        gui_coins->NotEnoughCoins();
        state = STATE_WATCH_AD_GET_COINS;
    } else {
        buy_popup->ActivateAsWarning();
    }
}

/// The coins and the item are in one store, which is written whole or not at all.
void PlayCategories::ConfirmPurchase()
{
    // The offer is taken out before use, so a second confirmation finds null and charges nothing.
    const Ref<PlayCategoryItem> item = std::exchange(item_on_offer, nullptr);
    if (!item)
        return;
    // The coins go first because HandOver saves the store, which must then hold both the payment
    // and the item. HandOver files the item under the active category, so that must still be the
    // one it was offered from.
    gui_coins->AddCoins(-buy_popup->last_price);
    HandOver(*item);
    items_holder->SetPurchase();
}

void PlayCategories::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD) {
        need_updating = false;
        return CancelRequest();
    }
    state = STATE_STATIC;
    const Ref<CardContainer> card = items_holder->ActiveCard();
    // The completion flag is consumed even if no card is active, so that it can't pay for a later
    // ad. A video that was broken off gives nothing.
    if (!std::exchange(AdServices::ad_completed, false) || !card)
        return;
    card->btn_locked_with_video->SetAdShown();
    HandOver(*m_active_category->GetItemById(card->id));
}

/// Records the item as bought, and asks the scene to place it.
void PlayCategories::HandOver(PlayCategoryItem& item)
{
    item.SetBought();
    purchase_list.Add(m_active_category->m_id, item.m_id);
    purchase_list.SavePurchases();
    SavedData::Save();

    m_selected_card = item.m_id;
    // Revives the request that CancelRequest dropped when the lock was found. With
    // card_exists_switch set, the item counts as worn, so where item_existence_switch is on, the
    // next tap on the same card takes it off.
    should_init_playobj = should_remove_items = need_updating = card_exists_switch = true;
    should_ignore = false;
}

} // namespace Velm::Kivoro::Template45
