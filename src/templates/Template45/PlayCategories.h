#pragma once

#include "templates/Template45/ContainerPlay.h"
#include "templates/Template45/PanelHints.h"
#include "templates/Template45/PanelLayout.h"
#include "templates/Template45/PurchaseList.h"

namespace Velm::Kivoro
{
class GuiCoins;
class PopUpBuyWithCoins;
} // namespace Velm::Kivoro

namespace Velm::Kivoro::Template45
{

/// The wardrobe panel: a column of item cards, and beside it, unless there is only one category, a column of
/// category cards. It turns touches into taps, drags and swipes, and enforces prices and level locks.
///
/// It never places an item. What a tap is to do is decided when the finger comes down and written into the
/// request flags. When the finger is lifted the panel raises `need_updating`, and the scene carries the flags
/// out right after the panel's `Update`.
class PlayCategories : public Runtime::Container
{
public:
    enum // `state`
    {
        STATE_STATIC = 0,
        STATE_TOUCHED = 1,            // follows a touch on a column
        STATE_SWITCHING_CATEGORY = 4, // follows a touch on a category card
        STATE_SCROLLING = 5,
        STATE_VIDEO_AD = 6,
        STATE_SCROLL_BTN = 11,        // an arrow is held
        STATE_WATCH_AD_GET_COINS = 12 // the coin counter offers coins for a video
    };

    /// `xml` is the scene's `categories` element, and `thumb_percent` how much of a card its picture takes.
    PlayCategories(int scene_id, const Runtime::Xml& xml, double thumb_percent,
                   const Runtime::Ref<GuiCoins>& gui_coins);

    // Building, in this order
    void InitCategory(const Runtime::Ref<Resource>& icon); // ignored in one-category mode
    /// Returns the category with this number, or null. In one-category mode any number means the only one.
    Runtime::Ref<PlayCategory> GetCategory(int number) const;
    void SortItems();
    void ShowContainers();
    void ShowPreviews();
    /// Moves the panel towards the left or right edge of a wide screen; see `ObjectAlign`.
    void Align(int alignment);

    /// Returns true if the panel takes the touch. It follows only the last touch that it was offered.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    const Runtime::Ref<InputPoint>& Finger() const { return input_pos; } // the last one on the panel, or null
    void Update(double dt);
    void SetSelectedCategoryIndex(int index);
    /// Returns the position number of the selected card, or 0 if no item is selected.
    int GetSelectedCardIndex();
    void SetSelectedCardIndex(int id) { m_selected_card = id; }
    /// Hides columns, arrows and hints for good, for the photo.
    void Hide();

    const bool one_category_mode;
    const bool horizontal_mode;
    bool decorate_mode = false;
    bool item_existence_switch = true; // a second tap on the selected card takes its item off
    bool hints_enabled = true;
    int state = STATE_STATIC;

    // Requests to the scene
    bool need_updating = false;       // carry out the others now
    bool should_ignore = true;        // dress-up: do nothing
    bool should_remove_items = false; // dress-up: first take off what the active category wears
    bool should_init_playobj = false; // put on the selected item, or add a copy of it
    bool item_dragged = false;        // the copy follows the finger

    std::vector<Runtime::Ref<PlayCategory>> m_categories; // holds just one in one-category mode
    Runtime::Ref<PlayCategory> m_active_category;         // null if there is none
    int m_selected_category = 0;
    /// The scene sets it to the selected category when it puts an item on.
    int m_previous_selected_category = -1;

    Runtime::Ref<ContainerPlay> categories_holder; // null in one-category mode
    Runtime::Ref<ContainerPlay> items_holder;
    const Runtime::Ref<GuiCoins> gui_coins;
    const Runtime::Ref<PopUpBuyWithCoins> buy_popup;
    PurchaseList purchase_list;
    PanelLayout layout;
    PanelHints hints;

protected:
    ~PlayCategories() override;

private:
    std::vector<Runtime::Ref<ContainerPlay>> Columns() const;
    void FillItemColumn();

    // Touch-down
    bool IsHit(const InputPoint& touch) const;
    bool PressArrow(const InputPoint& touch);
    void PressItemColumn(const InputPoint& touch);
    void DecideDressUp(int card_id);
    void CheckLocksAtPress(const CardContainer& card);

    // While the touch lasts, and after it
    void RecogniseGesture();
    void HandleDraggedIfItemUnlocked();
    void FollowArrow();
    void ReleaseArrow();
    void ReleaseCategory();
    void Release();
    void DetermineLockMethod(const CardContainer& card);
    void CancelRequest();

    // Buying
    void OfferPurchase(const Runtime::Ref<PlayCategoryItem>& item);
    void ConfirmPurchase();
    void WaitForVideo();
    void HandOver(PlayCategoryItem& item);

    const Runtime::Ref<Resource> bg_res; // the background of every card
    const Runtime::Ref<VelmSound> click_snd;
    Runtime::Ref<InputPoint> input_pos;
    Runtime::Ref<ContainerPlay> m_active_holder; // the column that was touched last
    Runtime::Ref<PlayButton> active_scroll_btn;
    Runtime::Ref<PlayCategoryItem> item_on_offer; // what the buy window shows
    int m_selected_card = 0;                      // a position number, or -1
    bool card_exists_switch = false;              // the selected card's item is being worn
    bool was_scrolled = false;                    // since the last repeated tap on the selected card
    bool touched_between_cards = false;
    bool was_moving = false; // the finger, in the last frame
    bool should_invoke_buy_popup = false;
};

} // namespace Velm::Kivoro::Template45
