/*
 * Runs a scene where a tap on a panel card makes a sticker, fingers drag stickers about, and one
 * let go over the bin is thrown away. CheckTouch settles what a new finger takes hold of; each
 * frame Update then moves the stickers, reads the buttons and acts on clicked cards. A sticker is
 * held by `itemCont`, `usedItems` and `objects`, which have to change together, as in AddSticker.
 * Init reads the saved layout, and SaveUsedItems writes it back when a photo is asked for, when
 * the scene starts to disappear and in KeepWork.
 */
#include "templates/Template33/Template33Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/WithinReach.h"
#include "templates/Template33/Template33Bin.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template33Play> REGISTERED(33);

// A finger that moves this far up or down in one frame is scrolling.
constexpr double SCROLL_STEP = 8;
constexpr double CATEGORY_SCROLL_STEP = 4;
constexpr int MOST_STICKERS = 5000; // a limit for the memory, which no child reaches

} // namespace

Template33Play::Template33Play(const Symbol& art)
    : CategoryScene(art, 1)
    , trash_bin(RequiredChild<Clip>("trash_bin"))
    , itemCont(Make<Container>())
    , trash_snd(Make<VelmSound>(Sound::Named("SoundTrash")))
{
}

// Building

void Template33Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    photo.Init();
    btn_next->SetVisible(true);
    const Xml xml = data->GetData();
    // Returning here skips LoadUsedItems, so `saves_layout` stays false and an earlier saved
    // layout isn't overwritten with an empty one.
    if (!xml.Child("categories")) {
        photo.btn_take_photo->SetVisible(false);
        return ErrorLog::Trace("Template33Play: the scene has no categories");
    }

    obj_cont->Add(itemCont);
    LoadUsedItems();
    trash_bin->RequiredChild<Template33Bin>("bin")->AddImage(
        ResourceList::GetResource(xml.Child("trash_bin").Child("img_id").Text()));
    for (const Xml& category : xml.Child("categories").Children("category"))
        InitCategory(category);
    ShowFirstGroup();
    // Without categories the library moves to one background width left of their place: with the
    // holder at 900 and a background 120 wide, it goes to 780.
    if (settings->GetValue("categories", "value") == "0") {
        categoriesHolder->SetVisible(false);
        libraryHolder->SetX(categoriesHolder->X() - categoriesHolder->bg->Width());
    }
}

void Template33Play::InitCategory(const Xml& xml)
{
    AddCategoryCard(Make<Template33CardPlay>(),
                    ResourceList::GetResource(xml.Child("category_img_id").Text()));
    int number = 0; // counts the elements without a picture too
    for (const Xml& item : xml.Children("object")) {
        // Counted before the picture is looked up: if the second of three objects has none, the
        // third card still passes 3 to LockWithVideo.
        number++;
        const Ref<Resource> picture = ResourceList::GetResource(item.Child("img_id").Text());
        if (!picture)
            continue;
        const auto card = Make<Template33CardPlay>();
        card->Init(item);
        card->AddImage(picture);
        AddItemCard(card, card->price_coins, 0);
        if (card->locked_with_video)
            LockWithVideo(*card, number);
    }
}

void Template33Play::InitHint(const Ref<Hint>& hint)
{
    CategoryScene::InitHint(hint);
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

// Touches

Ref<PlayObj> Template33Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (HasEnded())
        return TemplatePlay::CheckTouch(touch);
    // The order of these tests is the order of priority, because the first one that takes the
    // touch ends the chain. A touch that starts scrolling but presses no card falls through, and
    // can still grab a sticker.
    const bool has_panel = libraryHolder->IsVisible();
    if ((!has_panel && (Offer(photo.btn_back, touch) || Offer(btn_next, touch))) ||
        photo_gallery->CheckTouch(touch) || (buy_window->added_to_stage && buy_window->CheckTouch(touch)) ||
        Offer(photo.btn_take_photo, touch) || (has_panel && StartScrolling(touch) && PressCard(touch)))
        return nullptr;
    // The next button lies above the stickers, so one that was dropped beneath it must not block it.
    if (btn_next->TestTouch(touch) == PlayObj::TOUCH_NO && GrabSticker(touch))
        return nullptr;
    return TemplatePlay::CheckTouch(touch);
}

bool Template33Play::PressCard(const Ref<InputPoint>& touch)
{
    // The open category's cards are tried only if no category card took the touch.
    return (categoriesHolder->IsVisible() && Press(cat_cards, touch) >= 0) || Press(OpenCards(), touch) >= 0;
}

bool Template33Play::GrabSticker(const Ref<InputPoint>& touch)
{
    const auto is_hit = [&](const auto& sticker) { return sticker->TestTouch(touch) != PlayObj::TOUCH_NO; };
    // `usedItems` runs from bottom to top, so searching from its end finds the uppermost of
    // several overlapping stickers.
    const auto top = std::find_if(usedItems.rbegin(), usedItems.rend(), is_hit);
    if (top == usedItems.rend())
        return false;
    // The click sound belongs to the open category's card, and a negative `open_category` is no
    // index, so the grab is silent then.
    if (open_category >= 0)
        cat_cards[open_category]->click_snd->Play();
    (*top)->SetTouch(touch);
    trash_bin->GoToAndPlay("ani_in");
    return true;
}

// Every frame. The base class updates the stickers too, so they advance twice and fly at double speed.

void Template33Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (HasEnded())
        return;
    if (state == STAT_VIDEO_AD && AdServices::state != AdServices::STAT_SHOWING_AD) {
        ErrorLog::Trace(std::string("Ad completed: ") + (AdServices::ad_completed ? "true" : "false"),
                        ErrorLog::SCREEN);
        WaitForVideo();
    }
    // Stickers are updated before the cards are read, so a sticker made by a card in this frame
    // gets its first update in the next.
    UiInteraction(dt);
    AddItemToStage(dt);
    ChangeCategory(dt);
}

void Template33Play::UiInteraction(double dt)
{
    UpdateStickers(dt);
    photo_gallery->Update(dt);
    // This is the last time the layout is written: with `saves_layout` cleared, later calls of
    // SaveUsedItems from PrepareToDisappear or KeepWork return at once.
    if (photo.IsAskedFor()) {
        GenerateSmartObj();
        SaveUsedItems();
        saves_layout = false;
        TakePhoto();
    }
    ReadNextAndBack();
    UpdateBuyWindow(dt);
}

void Template33Play::UpdateStickers(double dt)
{
    for (const Ref<Template33Item>& sticker : usedItems) {
        // Must be read before the update, which can end the flight. Afterwards a landed sticker
        // and one that a finger let go are both STAT_RELEASED.
        const bool was_flying = sticker->item_state == Template33Item::STAT_GOTO;
        sticker->Update(dt);
        if (sticker->item_state == Template33Item::STAT_ENABLED)
            BringWithinReach(*sticker, *this);
        if (sticker->item_state != Template33Item::STAT_RELEASED)
            continue;
        if (was_flying)
            sticker->PutDown(); // it gets no further update in this state
        const auto is_held = [](const auto& other) { return other->item_state == Template33Item::STAT_DRAG; };
        if (std::ranges::none_of(usedItems, is_held)) // another finger may still need the bin
            trash_bin->GoToAndPlay("ani_out");
        // The finger's last point decides, not the sticker's place. After a tap, a flight or a
        // lost touch there is no such point, so the sticker stays even if it lies over the bin.
        if (!sticker->released_at || !trash_bin->HitsShape(*sticker->released_at)) {
            sticker->item_state = Template33Item::STAT_ENABLED;
            continue;
        }
        // A copy, because `sticker` refers to an element of `usedItems`, which is erased below.
        // The erasure also invalidates the loop's iterators, hence the return; the stickers after
        // this one get their turn in the next frame.
        const Ref<Template33Item> binned = sticker;
        trash_snd->Play();
        binned->StopSounds();
        binned->RemoveFromParent();
        std::erase(objects, Ref<PlayObj>(binned));
        std::erase(usedItems, binned);
        return;
    }
}

void Template33Play::AddItemToStage(double dt)
{
    scroll_pane->Update(dt);
    TrackPress(SCROLL_STEP);
    scroll_items->Update(dt);
    for (const Ref<PanelCard>& card : OpenCards()) {
        card->Update(dt);
        // A click waits while `time_out` runs. With the buy window open it is cleared instead and
        // nothing comes of it, so it can't take effect after the window has closed.
        if (card->state != PlayObj::STAT_CLICKED || (time_out > 0 && !buy_window->added_to_stage))
            continue;
        card->state = PlayObj::STAT_ENABLED;
        if (!buy_window->added_to_stage && IsFingerSteady(SCROLL_STEP))
            UseCard(card.As<Template33CardPlay>());
    }
}

void Template33Play::UseCard(const Ref<Template33CardPlay>& card)
{
    card->click_snd->Play();
    // For a card that is both locked and priced the ad comes first; the price counts once the lock
    // is off.
    if (card->btn_locked_with_video->locked)
        return ShowVideoAd(card, AdLocation::KEYWORD_DECORATE_ITEM);
    if (card->Price() > 0)
        return InitBuyWindow(card);
    if (usedItems.size() >= MOST_STICKERS)
        return;

    const auto sticker = Make<Template33Item>();
    sticker->Init(card->data);
    // Placed at the finger before GoToCentre is called, so that the flight to the middle begins
    // there.
    sticker->transf->SetPos(touch_pos->x, touch_pos->y);
    AddSticker(sticker);
    scroll_items->StopScroll();
    sticker->touch = touch_pos;
    sticker->GoToCentre();
    trash_bin->GoToAndPlay("ani_in");
    Raise(photo.btn_take_photo);
}

void Template33Play::AddSticker(const Ref<Template33Item>& sticker)
{
    itemCont->Add(sticker);
    usedItems.push_back(sticker);
    objects.push_back(sticker);
}

void Template33Play::ChangeCategory(double dt)
{
    for (size_t category = 0; category < cat_cards.size(); category++) {
        PanelCard& card = *cat_cards[category];
        card.Update(dt);
        // Unlike an item card's click, a click on a category is left pending while the buy window
        // is open.
        if (card.state != PlayObj::STAT_CLICKED || buy_window->added_to_stage || time_out > 0)
            continue;
        card.state = PlayObj::STAT_ENABLED;
        if (IsFingerSteady(CATEGORY_SCROLL_STEP)) {
            card.click_snd->Play();
            OpenCategory(int(category));
        }
    }
}

void Template33Play::Bought(PanelCard&)
{
    buy_window->added_to_stage = false; // the cards work again while it is still closing
    ShowUi();
}

// The saved layout

std::string Template33Play::LayoutKey(const std::string& ending) const
{
    // For scene 12 and the ending "_ItemPos0" this gives "_Scene_id_12_ItemPos0", so the scenes'
    // layouts don't mix.
    return "_Scene_id_" + std::to_string(template_data->scene_id) + ending;
}

void Template33Play::LoadUsedItems()
{
    // A count of zero or less loads nothing. An entry that FromEntry can't use is skipped, and the
    // next save closes the gap.
    const int count = std::min(SavedData::GetInt(LayoutKey("_ItemLength")), MOST_STICKERS);
    for (int i = 0; i < count; i++)
        if (const auto sticker =
                Template33Item::FromEntry(SavedData::Get(LayoutKey("_ItemPos" + std::to_string(i)))))
            AddSticker(sticker);
    saves_layout = resumes_work = true;
}

void Template33Play::SaveUsedItems()
{
    if (!saves_layout)
        return;
    // Rises only for stickers that are written, so the entries have no gaps: if the second of
    // three has no picture, entries 0 and 1 are written and the length is 2. Entries left from a
    // longer layout aren't removed here, but the length keeps LoadUsedItems from reading them.
    int count = 0;
    for (const Ref<Template33Item>& sticker : usedItems)
        if (sticker->img_res)
            SavedData::Set(LayoutKey("_ItemPos" + std::to_string(count++)), sticker->GetEntry());
    SavedData::Set(LayoutKey("_ItemLength"), count);
}

void Template33Play::PrepareToDisappear()
{
    SaveUsedItems();
    saves_layout = false; // the stickers may now shrink or fade
}

void Template33Play::KeepWork()
{
    // Leaves `saves_layout` as it is, unlike PrepareToDisappear, so the layout can be saved again
    // as play goes on.
    SaveUsedItems();
    TemplatePlay::KeepWork();
}

} // namespace Velm::Kivoro
