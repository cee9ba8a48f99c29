#pragma once

#include "core/UI/ScrollPane.h"
#include "framework/CategoryPanel/Template31Placeholder.h"
#include "framework/CategoryPanel/Template31Window.h"
#include "framework/PhotoGallery/PhotoView.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

/// The base of the scenes that have a panel of two scrolling columns at their left: the category cards, and
/// the item cards of the open category. It lays the cards out, tells taps from scrolling, and sells priced
/// items through the buy window. What an item does is up to the subclass.
///
/// Categories and cards are numbered from 0 by their places in the columns; saved keys use these numbers.
class CategoryScene : public TemplatePlay
{
public:
    enum // `state`
    {
        STAT_VIDEO_AD = 100
    };
    using Cards = std::vector<Runtime::Ref<PanelCard>>;

    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;

    /// Returns the key that exists once the item has been bought.
    std::string GenerateKey(int category, int card) const;
    std::string GenerateVideoAdKey(int category, int card) const;

    const Runtime::Ref<Container> libraryHolder; // the panel
    const Runtime::Ref<Template31Placeholder> categoriesHolder;
    const Runtime::Ref<Template31Placeholder> itemsHolder;
    const Runtime::Ref<Template31Window> buy_window;
    const Runtime::Ref<ScrollPane> scroll_pane; // of the categories
    const Runtime::Ref<ScrollPane> scroll_items;
    PhotoView photo;
    Cards cat_cards;
    std::vector<Cards> item_list; // for each category
    int open_category = -1;       // -1 while there is none

protected:
    CategoryScene(const Runtime::Symbol& art, double window_scale);

    // Building
    /// Adds a category with an empty list of items.
    void AddCategoryCard(const Runtime::Ref<PanelCard>& card, const Runtime::Ref<Resource>& picture);
    /// Appends a card that has its picture to the last category. `top` is the place of a category's first
    /// card. The price is dropped if the item was bought or the branch has no coins.
    void AddItemCard(const Runtime::Ref<PanelCard>& card, int price, double top);
    void LockWithVideo(PanelCard& card, int number);
    /// Opens the first category, if there is one.
    void ShowFirstGroup();

    // Touches
    /// Hands the touch to the button if it hits, and returns true then.
    static bool Offer(const Runtime::Ref<PlayButton>& button, const Runtime::Ref<InputPoint>& touch);
    /// Returns false for a touch outside both columns. Otherwise the column under it follows it.
    bool StartScrolling(const Runtime::Ref<InputPoint>& touch);
    /// Presses the first of the cards that lies under the touch. Returns its index, or -1.
    int Press(const Cards& cards, const Runtime::Ref<InputPoint>& touch);
    /// Counts down the frames for which a pressed card waits. A vertical step of `scroll_step` or more in one
    /// frame drops all presses; a step to the right of more than half as much ends the wait at once.
    void TrackPress(double scroll_step);
    bool IsFingerSteady(double step) const;

    // Every frame
    const Cards& OpenCards() const;
    void OpenCategory(int category);
    void InitBuyWindow(const Runtime::Ref<PanelCard>& card);
    void UpdateBuyWindow(double dt);
    /// Called when the card's item has been paid for.
    virtual void Bought(PanelCard& card) = 0;
    void ShowVideoAd(const Runtime::Ref<PanelCard>& card, const char* placement);
    /// Leaves `STAT_VIDEO_AD` when the video is over, and counts it if it was watched to its end.
    void WaitForVideo();
    /// Takes the photo without the columns, and then hides the whole panel.
    void TakePhoto();
    /// Ends the scene after a click on next, and restarts it after one on back.
    void ReadNextAndBack();
    /// Puts a button on top of everything but the hint's hand.
    void Raise(const Runtime::Ref<PlayButton>& button);
    void HideUi();
    void ShowUi();

    Runtime::Ref<InputPoint> touch_pos; // the touch that pressed a card last
    int time_out = 0;                   // frames until a pressed card may act

private:
    void InitCategories();
    void InitItems();
    void EnableCards();
    void Buy(const Runtime::Ref<PanelCard>& card);

    Runtime::Ref<PanelCard> video_ad_target;
    const Runtime::Ref<VelmSound> buy_snd;
};

} // namespace Velm::Kivoro
