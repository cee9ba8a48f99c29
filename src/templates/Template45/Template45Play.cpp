/*
 * Runs a scene in which the player dresses a figure or decorates a picture with items from a
 * wardrobe panel. `Init` reads the mode, builds the panel and its items, and then puts on first
 * items and restores saved work. `CheckTouch` offers a touch to buttons, gallery and panel before
 * any placed item. `Update` lets the panel run first and then carries out the requests it has left
 * in its flags. `placed` holds the items outside the panel, and `SavePlayerData` stores them
 * together with the purchases.
 */
#include "templates/Template45/Template45Play.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "data/ObjectSubType.h"
#include "data/Resources/ResourceList.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/PopUps/PopUpBuyWithCoins.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;
using namespace Template45;

namespace
{

const SceneKind<Template45Play> REGISTERED(45);

constexpr double DEFAULT_THUMB_PERCENT = 90;

int IntegerIn(const Xml& xml, const char* name)
{
    return Numbers::Integer(xml.Child(name).Text());
}

/// Reads a setting straight from an object's element, which is much cheaper than building its settings.
int SettingIn(const Xml& object, std::string_view keyword)
{
    // The first setting with the keyword wins. A missing one gives 0, which `InitItems` takes as
    // no lock and no price.
    for (const Xml& setting : object.Child("settings").Children("setting"))
        if (setting.Attribute("keyword") == keyword)
            return Numbers::Integer(setting.Child("item").Attribute("value"));
    return 0;
}

} // namespace

Template45Play::Template45Play(const Symbol& art)
    : TemplatePlay(art)
    , placed(*this)
    , decorating(placed)
    , photo(*this)
    , btn_clear(Child<PlayButton>("btn_clear"))
    , arrows{RequiredChild<PlayButton>("scroll_cat_up_btn"), RequiredChild<PlayButton>("scroll_cat_dn_btn"),
             RequiredChild<PlayButton>("scroll_itm_up_btn"), RequiredChild<PlayButton>("scroll_itm_dn_btn")}
{
    sounds.push_back(decorating.trash_sound);
    // The arrows stay hidden unless `InitSettings` hands them to the layout, and the clear button
    // until its setting is read there.
    for (const auto& arrow : {arrows.category_up, arrows.category_down, arrows.item_up, arrows.item_down})
        arrow->SetVisible(false);
    if (btn_clear) {
        btn_clear->SetVisible(false);
        btn_clear->alignment = ObjectAlign::ALIGN_RIGHT;
    }
}

// Building

void Template45Play::InitObject(const Xml& xml)
{
    if (IntegerIn(xml, "subtype") == ObjectSubType::TYPE_TRASH_BIN &&
        settings->GetValue("scene_type", "value") != TYPE_DRESS_UP) {
        decorating.trash = Make<TrashBinPlay>();
        decorating.trash->Init(xml);
        // The bin is kept in `decorating` as well as in the display, because `Update` and
        // `CheckTouch` drive it directly.
        obj_cont->Add(decorating.trash);
    } else if (!photo.InitObject(xml)) {
        TemplatePlay::InitObject(xml);
    }
}

void Template45Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    btn_next->SetVisible(true);
    const std::string scene_type = ReadSceneType();
    placed.is_decorating = scene_type == TYPE_DECORATE;
    if (scene_type == TYPE_DRESS_UP)
        ReadExclusions();

    const Xml xml = data->GetData();
    // Both early returns leave `categories` null, which is why later methods test it before they
    // use the panel.
    if (!xml)
        return ErrorLog::Report("Template45Play::Init(_template) :: Error. xml = null");
    const Xml panel = xml.Child("categories");
    if (!panel)
        return ErrorLog::Report(
            "Template45Play::Init(_template) :: Error loading the xml, categories were not "
            "found. Please check if xml is well-formatted");

    categories =
        Make<PlayCategories>(data->scene_id, panel,
                             settings->GetReal("img_thumb_size", "value", DEFAULT_THUMB_PERCENT), gui_coins);
    // The categories must exist before `InitItems`, which looks up one for each item and skips an
    // item that has none.
    for (const Xml& category : panel.Children("category"))
        categories->InitCategory(ResourceList::GetResource(category.Child("img_id").Text()));
    // Only a stored "0" turns the remove card off, so a scene without the setting shows it.
    const bool shows_remove_btn =
        !placed.is_decorating && settings->GetValue("show_remove_btn", "value") != "0";
    InitItems(xml.Child("objects"), shows_remove_btn && scene_type == TYPE_DRESS_UP);
    // Sorting waits until all items are in their lists, and comes before the columns are built
    // from them.
    categories->SortItems();
    Add(categories);
    categories->ShowContainers();
    categories->ShowPreviews();
    InitSettings(shows_remove_btn);
    RaiseButtons();
}

void Template45Play::InitHint(const Ref<Hint>& hand)
{
    hand->SetTimeDelay(Hint::DELAY_BEFORE_NEXT);
}

/// Old documents name the mode in words.
std::string Template45Play::ReadSceneType()
{
    std::string stored = settings->GetValue("scene_type", "value", TYPE_DRESS_UP);
    if (stored != "A Dress-up Game" && stored != "A Decoration Game")
        return stored;
    std::string converted = stored == "A Dress-up Game" ? TYPE_DRESS_UP : TYPE_DECORATE;
    // The new form is written back into the settings, so that later reads of them see it too.
    settings->Get("scene_type")->SetValue("value", converted);
    return converted;
}

void Template45Play::ReadExclusions()
{
    for (const Ref<SettingData>& pair : settings->GetSettingDataVector("one_category_removes_other"))
        placed.exclusions.emplace_back(Numbers::Integer(pair->GetValue("value", "0")),
                                       Numbers::Integer(pair->GetValue("second_value", "0")));
}

void Template45Play::InitItems(const Xml& objects_xml, bool has_remove_cards)
{
    const std::vector<Xml> elements = objects_xml.Children("object");
    for (size_t i = 0; i < elements.size(); i++) {
        const Xml& xml = elements[i];
        if (IntegerIn(xml, "subtype") != ObjectSubType::TYPE_ITEM)
            continue;
        // The exchange makes this run once, at the first item element, so the remove card enters
        // each category ahead of its items. A scene without item elements gets no remove cards.
        if (std::exchange(has_remove_cards, false))
            for (const Ref<PlayCategory>& category : categories->m_categories)
                category->items.push_back(Make<PlayCategoryItem>(PlayCategoryItem::REMOVE_CARD, false, 0));

        const Ref<PlayCategory> category = categories->GetCategory(IntegerIn(xml, "category_num"));
        if (!category) {
            ErrorLog::Trace("Template45Play::Init() ERROR initializing item " + std::to_string(i),
                            ErrorLog::SCREEN);
            continue;
        }
        const int position = IntegerIn(xml, "position_in_category");
        // The card shows the picture named by `item_id`, or the object's own picture if that is
        // empty.
        const std::string card = xml.Child("item_id").Text();
        const auto item = Make<PlayCategoryItem>(
            position, SettingIn(xml, "lock_with_video") != 0 && IAPList::ads_locks_enabled,
            template_data->app_data.Lock()->coins_enabled ? SettingIn(xml, "price") : 0,
            ResourceList::GetResource(card.empty() ? xml.Child("img_id").Text() : card), xml);
        // Must follow the construction, which sets the price and the video lock from the element
        // again on every start. A level lock survives a purchase.
        if (categories->purchase_list.Contains(category->m_id, position))
            item->SetBought();
        category->items.push_back(item);
    }
}

void Template45Play::InitSettings(bool shows_remove_btn)
{
    photo.Init();
    categories->decorate_mode = placed.is_decorating;
    placed.brings_to_top =
        settings->GetValue("touch_type_decorate_mode", "value", TYPE_TOUCH_MAINTAIN) == TYPE_TOUCH_TO_TOP;
    if (btn_clear)
        btn_clear->SetVisible(settings->IsOn("show_clear_btn"));
    categories->item_existence_switch = settings->IsOn("secondary_tap_removes_items", true);
    // These flags are set before the calls below create items, because `PlayItem` needs its swipe
    // flag before its `Init`.
    placed.can_be_swiped_off_screen = settings->IsOn("swipe_items_off_screen", true);

    // Place 1 skips the remove card at place 0.
    if (settings->IsOn("add_first") && !placed.is_decorating)
        AddFirstItems(shows_remove_btn ? 1 : 0);
    resumes_work = settings->IsOn("save_progress", true);
    if (resumes_work)
        placed.Restore(*categories);

    categories->Align(ObjectAlign::ConvertFromOldValue(settings->GetInt("align_to_screen", "alignment", 0)));
    if (settings->IsOn("scroll_buttons"))
        categories->layout.ActivateScrollButtons(arrows);
    else
        categories->layout.CalculateContainerSizes();
}

void Template45Play::AddFirstItems(size_t place_in_list)
{
    // With place 1 and a list of remove card, hat and scarf, the hat is put on. A list that holds
    // just the remove card is too short and is skipped. A locked item is passed over without
    // trying the next one.
    for (const Ref<PlayCategory>& category : categories->m_categories) {
        if (place_in_list >= category->items.size())
            continue;
        if (const PlayCategoryItem& entry = *category->items[place_in_list];
            entry.m_data && entry.IsUnlocked())
            placed.PutOn(category->m_id, entry, true);
    }
}

// Runs at the end of `Init`, so that the panel added there doesn't lie over the buttons and the
// hint.
void Template45Play::RaiseButtons()
{
    for (const Ref<PlayButton>& button : {btn_clear, photo.btn_back, btn_next, photo.btn_take_photo})
        if (button)
            Add(button);
    Add(hint_cont);
}

// Touches

Ref<PlayObj> Template45Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (HasEnded())
        return TemplatePlay::CheckTouch(touch);
    hint->ResetTime(); // the hand points at the next button, which a busy child doesn't need to see
    // Stored before the touch is offered to anyone, so `decorating` also knows a touch that the
    // panel takes, such as one that pulls an item out.
    decorating.input_pos = touch;
    // The first taker ends the search, so a placed item under a button or the panel can't be
    // grabbed through it. After the photo the panel is no longer asked.
    if (OfferToButtons(touch) || (photo_gallery && photo_gallery->CheckTouch(touch)) ||
        (categories && !photo.photo_taken && categories->CheckTouch(touch)))
        return nullptr;

    if (placed.is_decorating)
        decorating.RaiseItemUnder(touch);
    // Anything that isn't a `PlayItem` becomes null here, so the caller gets no object for it and
    // the bin stays as it is.
    const Ref<PlayItem> item = TemplatePlay::CheckTouch(touch).As<PlayItem>();
    if (item && placed.is_decorating && decorating.trash)
        decorating.trash->AnimateIn();
    return item;
}

bool Template45Play::OfferToButtons(const Ref<InputPoint>& touch)
{
    for (const Ref<PlayButton>& button : {photo.btn_back, photo.btn_take_photo, btn_next, btn_clear}) {
        if (!button || button->TestTouch(touch) == PlayObj::TOUCH_NO)
            continue;
        button->SetTouch(touch);
        // Clearing happens when the finger comes down. The other buttons only receive the touch
        // here, and `CheckPhotoButton` asks later whether they were clicked.
        if (button == btn_clear)
            placed.RemoveAll();
        return true;
    }
    return false;
}

// Every frame

void Template45Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (HasEnded())
        return;
    if (categories) {
        // The panel must run before its flags are read, since it raises `need_updating` in its own
        // `Update`.
        categories->Update(dt);
        photo_gallery->Update(dt);
        if (decorating.trash)
            decorating.trash->Update(dt);
        // The exchange stands first in the condition, so the request is used up even when
        // `should_ignore` holds, and doesn't linger into the next frame.
        if (placed.is_decorating)
            decorating.Update(*categories);
        else if (std::exchange(categories->need_updating, false) && !categories->should_ignore)
            UpdateDressupMode();
    }
    CheckPhotoButton();
    CheckForRemovedItems();
}

// Carries out one request of the panel in a dress-up scene. Each flag is put back as it is read,
// so a request takes effect once. `m_active_category` must not be null when a request is raised.
void Template45Play::UpdateDressupMode()
{
    PlayCategories& panel = *categories;
    const PlayCategory& category = *panel.m_active_category;
    panel.should_ignore = true;
    // Taking off comes before putting on. In the other order the new item would be removed too, as
    // it belongs to the same category.
    if (std::exchange(panel.should_remove_items, false))
        placed.RemoveIf([&](const PlayItem& item) { return item.m_categ_index == category.m_id; });
    if (!std::exchange(panel.should_init_playobj, false))
        return;
    const Ref<PlayCategoryItem> entry = category.GetItemById(panel.GetSelectedCardIndex());
    // A remove card has no element, so there is nothing to put on after the category has been
    // cleared.
    if (!entry || !entry->m_data)
        return;
    // Changed only here, when an item is really put on, and not when a request merely takes items
    // off.
    panel.m_previous_selected_category = panel.m_selected_category;
    placed.PutOn(category.m_id, *entry, false)
        ->PlayDragonBonesAnimationForOtherObject(SettingDataList::SHOW_ANI);
}

// Handles one item a frame. If two swiped items finish their flights together, the second goes in
// the next frame.
void Template45Play::CheckForRemovedItems()
{
    const auto gone =
        std::ranges::find_if(placed.items, [](const auto& item) { return item->ShouldBeRemoved(); });
    if (gone == placed.items.end())
        return;
    placed.Remove(*gone);
    // The selected card is forgotten, because the item that flew off may have been the one it
    // stands for.
    categories->SetSelectedCardIndex(-1);
}

void Template45Play::CheckPhotoButton()
{
    // The order matters: the panel is hidden and the items are brought to rest before the picture
    // is taken, so that it shows neither columns nor items in mid-flight.
    if (photo.IsAskedFor()) {
        categories->Hide();
        placed.BringToRest();
        SavePlayerData();
        // Holds back the save in `KeepWork` from now on. `PrepareToDisappear` still saves.
        is_saved_for_good = true;
        photo.TakeSnapShot(0);
    }
    if (photo.btn_back->Clicked())
        state = STAT_FAILED;
    if (btn_next->Clicked())
        TimeOut();
}

// The end

void Template45Play::RecordCompletion()
{
    // When the scene is to be completed by a click, it counts only once the photo has been taken.
    // Calls before that do nothing.
    if (!photo.click_to_complete || photo.photo_taken)
        TemplatePlay::RecordCompletion();
}

/// The scene is reported a second time here, and redirections that count completions rely on that.
void Template45Play::PrepareToDisappear()
{
    RecordCompletion();
    SavePlayerData();
    is_saved_for_good = true;
    if (categories) {
        categories->hints_enabled = false;
        categories->hints.Reset();
        // A buy window that is still open is closed along with the scene.
        if (categories->buy_popup->isActive())
            categories->buy_popup->Close();
    }
}

void Template45Play::GenerateSmartObj()
{
    // Placed items are drawn into the smart object, so fades and flights are ended first.
    placed.BringToRest();
    TemplatePlay::GenerateSmartObj();
}

void Template45Play::KeepWork()
{
    // After the final save the record stays as it was, even if the scene is asked to keep its work
    // again.
    if (!is_saved_for_good)
        SavePlayerData();
    TemplatePlay::KeepWork();
}

void Template45Play::SavePlayerData()
{
    // Purchases are stored even if `save_progress` is off. That setting covers only the placed
    // items.
    if (categories)
        categories->purchase_list.SavePurchases();
    if (resumes_work)
        placed.Save();
}

} // namespace Velm::Kivoro
