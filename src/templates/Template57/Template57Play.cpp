/*
 * Fills a scene's slots with randomly drawn cards and decides when the scene is over. Loading puts
 * the cards in all_objs and the slots in targets, without showing a card; Init then draws from the
 * cards that aren't locked. Placing adds a card to cards and objects and takes its slot out of
 * targets for good, so the size of targets is the room that is left. Update may fill that room
 * with cards that have a price, and ends the scene once no placed card is still waiting for a
 * touch.
 */
#include "templates/Template57/Template57Play.h"

#include "core/Storage/SavedData.h"
#include "data/ObjectTypes.h"
#include "framework/BranchMap/Template25PlayForeground.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/ObjectRules.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template57Play> REGISTERED(57);

/// Returns true the first time that it is asked about a card, on this device.
bool IsJustUnlocked(const Template57PlayCard& card)
{
    // Cards without an id share the key that ends in "null", so only the first of them counts as
    // new.
    const std::string key = "magic_scene_obj_locked" + card.object_id.value_or("null");
    if (!SavedData::Get(key).IsNone())
        return false;
    SavedData::Set(key, 1);
    return true;
}

/// Returns true for a card that the player has chosen: its link is being followed, or it has none and was
/// tapped. A swipe that began on a card only scrolls.
bool IsTaken(const Ref<Template57PlayCard>& card)
{
    return card->goto_link || (card->scene_link == 0 && card->state == PlayObj::STAT_CLICKED);
}

// The list must not be empty. With three items, a draw of 0.5 gives 1.5, which is cut to index 1.
template <class T>
T TakeAny(std::vector<T>& list)
{
    const auto drawn = list.begin() + ptrdiff_t(Random::Next() * double(list.size()));
    T taken = *drawn;
    list.erase(drawn);
    return taken;
}

} // namespace

Template57Play::Template57Play(const Symbol& art)
    : TemplatePlay(art)
    , scroll(*this)
{
}

// Building

void Template57Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    const Cards pool = FirstChoice();
    take_targets_scale = settings->IsOn("take_targets_scale");
    PlaceCards(pool);
    // Only cards placed at the start give this; those that Update adds later don't.
    for (const Ref<Template57PlayCard>& card : cards)
        card->GiveStartStatus();

    const bool scroll_map = settings->IsOn("scroll_map", true);
    scroll.InitArrows(settings->IsOn("show_arrows", true) && scroll_map);
    if (scroll_map && scroll.Init()) {
        for (const Ref<PlayObj>& object : objects)
            if (const auto foreground = object.As<Template25PlayForeground>())
                scroll.AddParallax(foreground, foreground->startPos_x, foreground->scrollRate);
        scroll.GlideIn();
    }
    click_only_one = settings->IsOn("click_only_one");
    // Comes after the placing, which puts the cards into objects.
    SetObjectsLinks(objects);
}

void Template57Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        InitCard(xml);
    else if (type == ObjectTypes::TYPE_TARGET)
        InitSlot(xml);
    else if (type == ObjectTypes::TYPE_FOREGROUND)
        AddObject<Template25PlayForeground>(xml, bg_img ? bg_img->Width() : 0);
    else
        TemplatePlay::InitObject(xml);
}

void Template57Play::InitCard(const Xml& xml)
{
    // The ordinal becomes part of the key for the card's unlocking, so it counts all cards in
    // loading order, not just those drawn, and doesn't depend on the random choice.
    const auto card = Make<Template57PlayCard>(template_data->scene_id, int(all_objs.size()));
    card->Init(xml);
    card->StopStartSounds();
    card->UpdateStatusBarLocks();
    all_objs.push_back(card);
}

void Template57Play::InitSlot(const Xml& xml)
{
    const auto read = [&](const char* name, double otherwise) {
        return Numbers::Or(Numbers::LeadingReal(xml.Child(name).Text()), otherwise);
    };
    const auto placeholder = Make<Container>();
    obj_cont->Add(placeholder);
    targets.push_back({{read("pos_x", 0), read("pos_y", 0)},
                       {read("scale_x", 1), read("scale_y", 1)},
                       placeholder,
                       targets.size()});
}

Template57Play::Cards Template57Play::FirstChoice()
{
    const bool prefers_new = settings->IsOn("display_recently_unlocked_first");
    Cards available, unseen;
    for (const Ref<Template57PlayCard>& card : all_objs) {
        // A locked card doesn't get in at the start, whichever lock holds it. One with a price may
        // still come in through InsertNewClientIfNeeded.
        if (!card->MayBeShown() || card->IsLocked() ||
            card->rules.scene_lock_state == LockController::SCENE_LOCK_STATE_LOCKED)
            continue;
        available.push_back(card);
        if (prefers_new && IsJustUnlocked(*card))
            unseen.push_back(card);
    }
    // New cards push out all the others: with 10 available and 2 of them new, only those 2 are
    // placed, even if there are 5 slots.
    return unseen.empty() ? available : unseen;
}

void Template57Play::PlaceCards(Cards pool)
{
    while (!pool.empty() && !targets.empty()) {
        const Ref<Template57PlayCard> card = TakeAny(pool);
        Place(card, TakeAny(targets));
    }
}

void Template57Play::Place(const Ref<Template57PlayCard>& card, const Slot& slot)
{
    card->transf->SetPos(slot.place.x, slot.place.y);
    if (take_targets_scale)
        card->transf->SetScale(slot.scale.x, slot.scale.y);
    card->motion.ApplyAnimatorValues();
    // Cards are inserted by slot number, or at the end if the list is shorter: slot 5 with 2
    // objects gives index 2.
    objects.insert(objects.begin() + ptrdiff_t(std::min(slot.z, objects.size())), card);
    // The placeholder must still be in obj_cont here, as its index gives the card its depth.
    obj_cont->AddAt(card, obj_cont->IndexOf(slot.placeholder.Get()));
    slot.placeholder->RemoveFromParent();
    card->StopStartSounds();
    cards.push_back(card);
}

// Playing

Ref<PlayObj> Template57Play::CheckTouch(const Ref<InputPoint>& touch)
{
    scroll.SetTouch(touch);
    if (click_only_one && std::ranges::any_of(cards, IsTaken)) {
        if (btn_next && btn_next->TestTouch(touch) != PlayObj::TOUCH_NO)
            btn_next->SetTouch(touch);
        return nullptr;
    }
    return TemplatePlay::CheckTouch(touch);
}

void Template57Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    scroll.UpdateScroll(dt);
    InsertNewClientIfNeeded();

    const auto reach = scroll.scroll_offset > 0 ? SceneNeeds::BY_SCROLLING : SceneNeeds::ON_SCREEN;
    // A card follows its link only when the finger is lifted, and the scene must still be there then.
    const auto is_done = [&](const auto& card) {
        const bool is_taken = card->scene_link == 0 || !card->touch;
        return (card->clicked && is_taken) || !SceneNeeds::CanBeTouched(*this, *card, reach);
    };
    const auto is_only_click = [&](const auto& card) {
        return click_only_one && card->scene_link == 0 && IsTaken(card);
    };
    // With no cards placed, all_of is true and CanBeWon alone decides. The second test ends the
    // scene at a tap on a card without a link, if click_only_one is set.
    if (state == STAT_ENABLED && ((std::ranges::all_of(cards, is_done) && SceneNeeds::CanBeWon(*this)) ||
                                  std::ranges::any_of(cards, is_only_click)))
        TimeOut();
}

void Template57Play::InsertNewClientIfNeeded()
{
    Cards candidates;
    for (const Ref<Template57PlayCard>& card : all_objs) {
        if (card->MayBeShown() && card->lock_controller)
            candidates.push_back(card);
        card->UpdateStatusBarLocks();
    }
    // Counts priced cards, placed or not, against all placed cards: with 3 cards placed, new ones
    // come only if at least 4 cards with a lock may be shown.
    if (targets.empty() || candidates.size() <= cards.size())
        return;
    std::erase_if(candidates, [&](const auto& card) { return std::ranges::count(cards, card) > 0; });
    PlaceCards(candidates);
}

void Template57Play::OpenSceneLink(const Ref<PlayObj>& object)
{
    SceneLockManager::CheckScene(template_data);
    TemplatePlay::OpenSceneLink(object);
}

} // namespace Velm::Kivoro
