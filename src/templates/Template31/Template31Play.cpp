/*
 * Runs a dress-up scene in which each category lends at most one item to the character. Init reads
 * the categories and items into cards and puts on what was saved. CheckTouch only presses cards;
 * Update acts on the presses in a later step, so locks, prices, scrolling and the buy window are
 * checked in one place. A picked item is saved and sent flying at once, but it replaces the worn
 * one in targets a frame later. Category numbers index targets, item_list and cat_cards alike, so
 * the three must grow together.
 */
#include "templates/Template31/Template31Play.h"

#include "ads/Ads/AdLocation.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/SmartObjectGenerator.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template31Play> REGISTERED(31);

constexpr double WINDOW_SCALE = 1.2;
constexpr double FIRST_CARD_Y = 10;
constexpr double SCROLL_STEP = 4; // a finger that moves this far up or down in one frame is scrolling
constexpr int FLIGHT_FRAMES = 20;

// Gives null when the list has no such picture, and the callers then skip the whole category or
// item.
Ref<Resource> PictureIn(const Xml& xml, const char* name)
{
    return ResourceList::GetResource(xml.Child(name).Text());
}

} // namespace

Template31Play::Template31Play(const Symbol& art)
    : CategoryScene(art, WINDOW_SCALE)
{
}

// Building

void Template31Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    first_item = settings->IsOn("first_item");
    photo.Init();
    // With 0 frames a picked item still starts at its card, but its first step lands it.
    animation_timer = settings->IsOn("animated_objects", true) ? FLIGHT_FRAMES : 0;
    btn_next->SetVisible(true);

    const Xml xml = data->GetData();
    if (!xml)
        return;
    if (!xml.Child("categories"))
        return ErrorLog::Trace("XML Does not have  categories property");
    for (const Xml& category : xml.Child("categories").Children("category"))
        InitCategory(category);
    resumes_work = true;
    ShowFirstGroup();
    ArrangeTargets();
}

void Template31Play::InitCategory(const Xml& xml)
{
    // The check comes before anything is added, so a category without a picture takes no number
    // and the later ones move up.
    const Ref<Resource> picture = PictureIn(xml, "category_img_id");
    if (!picture)
        return;
    AddCategoryCard(Make<Template31CardPlay>(), picture);
    // Every category gets its slot here, even one without items, because the slot's index is the
    // category number.
    targets.emplace_back();

    const std::vector<Xml> items = xml.Children("object");
    if (items.empty())
        return;
    // The empty card takes position 0, so the items count from 1 and a saved 0 can stand for "none
    // of them".
    const auto empty_card = Make<Template31CardPlay>();
    empty_card->empty_mc->SetVisible(true);
    AddItemCard(empty_card, 0, FIRST_CARD_Y);
    for (const Xml& item : items)
        InitItem(item, item == items.front());
}

void Template31Play::InitItem(const Xml& xml, bool is_first)
{
    // The picture may be named by either element. An item with neither gets no card and no
    // position, so saved positions count cards, not elements.
    Ref<Resource> picture = PictureIn(xml, "image_id");
    if (!picture && !(picture = PictureIn(xml, "img_id")))
        return;
    // Both numbers are read before AddItemCard: the newest list belongs to this category, and its
    // present size is the position that the card will get.
    const int category = int(item_list.size()) - 1, position = int(item_list.back().size());
    const auto item = Make<Template31PlayTarget>();
    item->Init(xml);
    const auto card = Make<Template31CardPlay>();
    card->AddImage(picture);
    card->AddTarget(item);
    card->category_num = category;

    // Only the first element can be the gift. If it has no picture, the next item does not inherit
    // the free price.
    const bool is_gift = is_first && first_item;
    AddItemCard(card, is_gift ? 0 : item->price_coins, FIRST_CARD_Y);
    if (item->locked_with_video && IAPList::ads_locks_enabled)
        LockWithVideo(*card, position);
    // A saved 3 puts on the item of card 3 alone. A saved 0 matches no item's position, since
    // items start at 1, and puts on the gift if there is one.
    if (const int worn = GetUsedItem(category); worn == position || (worn == 0 && is_gift))
        libraryHolder->Add(targets[category] = item);
}

// Touches

Ref<PlayObj> Template31Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (HasEnded())
        return TemplatePlay::CheckTouch(touch);
    // The order decides who gets the touch: buttons, then the buy window, then the cards. The
    // gallery sees it on the way but does not stop it.
    for (const Ref<PlayButton>& button : buttons->buttons)
        if (Offer(button, touch))
            return nullptr;
    if (buy_window->added_to_stage && buy_window->CheckTouch(touch))
        return nullptr;
    photo_gallery->CheckTouch(touch);
    if (libraryHolder->IsVisible() && StartScrolling(touch) && PressCard(touch))
        return nullptr;
    return TemplatePlay::CheckTouch(touch);
}

bool Template31Play::PressCard(const Ref<InputPoint>& touch)
{
    // Category cards are tried first and even while the buy window is up, whereas item cards are
    // not. The hint then points at the cards of the pressed category.
    if (const int category = Press(cat_cards, touch); category >= 0) {
        hint->OverrideObjList(item_list[category]);
        return true;
    }
    return !buy_window->added_to_stage && Press(OpenCards(), touch) >= 0;
}

// Every frame

void Template31Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (HasEnded())
        return;
    // Nothing below runs during the ad, so a card that was clicked keeps its state until the ad is
    // over.
    if (state == STAT_VIDEO_AD)
        return WaitForVideo();
    photo_gallery->Update(dt);
    // The smart object is made before the photo because making it lands the items that are still
    // flying.
    if (photo.IsAskedFor()) {
        GenerateSmartObj();
        TakePhoto();
    }
    ReadNextAndBack();
    UpdateBuyWindow(dt);
    scroll_pane->Update(dt);
    TrackPress(SCROLL_STEP);
    // OpenCards and Pick need an open category, so item cards are left alone until there is one.
    if (open_category >= 0) {
        scroll_items->Update(dt);
        UpdateItems(dt);
    }
    UpdateCards(dt);
}

// A click that is refused here is not lost: the card stays in STAT_CLICKED and is tested again in
// the next frame. Movement of the finger beyond the scroll step counts as scrolling, not as a tap.
bool Template31Play::MayAct(const PanelCard& card) const
{
    return card.state == PlayObj::STAT_CLICKED && time_out <= 0 && !buy_window->added_to_stage &&
           IsFingerSteady(SCROLL_STEP);
}

void Template31Play::UpdateItems(double dt)
{
    ErrorLog::Trace("Template31Play.UpdateItems", ErrorLog::BREADCRUMB);
    // This comes before the cards so that Pick finds targets up to date. The card's own
    // category_num is used because UpdateCards may have opened another category since the pick.
    // The exchange makes sure that a pick is carried out once.
    if (const auto picked = std::exchange(item_in_action, nullptr); picked && picked->target)
        UpdateItemTarget(picked->target, picked->category_num);

    // Only the open category's items are animated, but none may freeze half-way through appearing.
    for (int category = 0; category < int(targets.size()); category++)
        if (const auto& item = targets[category];
            item && category != open_category && item->motion.IsPlaying(SettingDataList::APPEAR_ANI))
            item->Update(dt);

    const Cards& cards = OpenCards();
    bool has_acted = false; // of two cards that two fingers tapped, the second waits for the next frame
    for (size_t position = 0; position < cards.size(); position++) {
        const auto card = cards[position].As<Template31CardPlay>();
        card->Update(dt);
        if (has_acted || !MayAct(*card))
            continue;
        has_acted = true;
        card->click_snd->Play();
        // The video lock is asked first, so a card with both a lock and a price shows the ad and
        // not the buy window.
        if (card->btn_locked_with_video->locked)
            ShowVideoAd(card, AdLocation::KEYWORD_DRESS_UP_ITEM);
        else if (card->Price() > 0)
            InitBuyWindow(card);
        else
            Pick(card, int(position));
    }
}

void Template31Play::UpdateCards(double dt)
{
    for (size_t category = 0; category < cat_cards.size(); category++) {
        PanelCard& card = *cat_cards[category];
        card.Update(dt);
        if (!MayAct(card))
            continue;
        card.click_snd->Play();
        // Without this reset the category would be opened again in every frame.
        card.state = PlayObj::STAT_ENABLED;
        last_item = nullptr;
        OpenCategory(int(category));
    }
}

// MayAct refuses the card while the buy window is on stage, so UpdateItems comes back to this
// click afterwards and looks at the lock and the price once more.
void Template31Play::Bought(PanelCard& card)
{
    card.state = PlayObj::STAT_CLICKED; // it is put on when the window has closed
}

// Wearing

void Template31Play::Pick(const Ref<Template31CardPlay>& card, int position)
{
    // The old mark is hidden before the new one is shown; the other way round, picking the same
    // card twice would leave it unmarked.
    if (last_item)
        last_item->blackmask->SetVisible(false);
    scroll_items->StopScroll();
    card->blackmask->SetVisible(true);

    const Ref<Template31PlayTarget> item = card->target;
    // An item that already has a parent is being worn, so neither branch runs and only the mark is
    // renewed.
    if (!item && targets[open_category]) {
        std::exchange(targets[open_category], nullptr)->RemoveFromParent();
        SaveUsedItem(open_category, 0);
    } else if (item && !item->Parent()) {
        const Ref<DisplayObject> picture = card->img ? card->img : Ref<DisplayObject>(card);
        ErrorLog::Trace("Template31Play.UpdateItems item img: " +
                            (card->resource ? card->resource->GetIDString() : "null"),
                        ErrorLog::BREADCRUMB);
        // The start is measured in the coordinates of libraryHolder, the item's future parent, so
        // the flight begins over the card's picture. It is set before the item is added, which
        // keeps the item from showing in its final place first.
        item->DragAnimation(animation_timer, picture->BoundsIn(libraryHolder.Get()).Centre(),
                            {picture->ScaleX(), picture->ScaleY()});
        SaveUsedItem(open_category, position);
        libraryHolder->Add(item);
        ArrangeTargets();
    }
    last_item = item_in_action = card;
    card->state = PlayObj::STAT_ENABLED;
}

void Template31Play::UpdateItemTarget(const Ref<Template31PlayTarget>& item, int category)
{
    // Picking the worn item again gives the same object on both sides, and without the comparison
    // it would be taken off.
    if (const auto before = std::exchange(targets[category], item); before && before != item)
        before->RemoveFromParent();
    ArrangeTargets();
}

// Later categories lie above earlier ones. Empty slots use no layer: if only categories 0 and 2
// are worn, they get layers 0 and 1. The button is raised last so that no item covers it.
void Template31Play::ArrangeTargets()
{
    int layer = 0;
    for (const Ref<Template31PlayTarget>& item : targets)
        if (item)
            libraryHolder->AddAt(item, layer++);
    Raise(btn_next);
}

// Category 2 of scene 45 gives "Category_2_Scene_id_45_ItemUsed". A change to this text makes the
// choices saved so far unreachable.
std::string Template31Play::UsedItemKey(int category) const
{
    return "Category_" + std::to_string(category) + "_Scene_id_" + std::to_string(template_data->scene_id) +
           "_ItemUsed";
}

int Template31Play::GetUsedItem(int category) const
{
    return SavedData::GetInt(UsedItemKey(category));
}

void Template31Play::SaveUsedItem(int category, int position)
{
    SavedData::Set(UsedItemKey(category), position);
}

// The end

std::vector<Ref<PlayObj>> Template31Play::ObjectsAndWornItems() const
{
    // Items that are in objects already are left out, so calling PrepareToDisappear twice adds
    // nothing twice.
    std::vector<Ref<PlayObj>> all = objects;
    for (const Ref<Template31PlayTarget>& item : targets)
        if (item && std::ranges::count(objects, Ref<PlayObj>(item)) == 0)
            all.push_back(item);
    return all;
}

void Template31Play::GenerateSmartObj()
{
    for (const Ref<Template31PlayTarget>& item : targets)
        if (item)
            item->FinishFlight(); // or the character would keep a hat that hangs in the air
    SmartObjectGenerator::GenerateN(ObjectsAndWornItems());
}

void Template31Play::PrepareToDisappear()
{
    objects = ObjectsAndWornItems();
}

void Template31Play::Stop()
{
    TemplatePlay::Stop();
    // Goes through all the cards and not just targets, because an item that was replaced a moment
    // ago may still be sounding.
    for (const Cards& cards : item_list)
        for (const Ref<PanelCard>& card : cards)
            if (const auto item = card.As<Template31CardPlay>()->target)
                item->StopSounds();
}

} // namespace Velm::Kivoro
