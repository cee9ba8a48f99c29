/*
 * Builds a map scene from its XML and runs it: the picture scrolls, collected objects are paid
 * for, and a tap on a link decides which scene comes next. Init() lets the base build the objects,
 * then filters the links and hands the remaining ones to the scroll, so its steps depend on their
 * order. A tap arrives in TryOpenBranch(), which opens the link, opens its promo scene or tries
 * its lock; a lock that opens reports back through BranchUnlocking() and BranchUnlocked(). Opening
 * sets next_scene and calls Disappear(), while the home button sets 0, which ends in STAT_EXIT.
 * Stop() saves the position that InitMapScroll() reads later.
 */
#include "templates/Template25/Template25Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/ObjectKinds/PlayImage.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/SceneNeeds.h"
#include "framework/Scene/SceneTester.h"
#include "framework/TimedGift/PlayTimedGift.h"
#include "telemetry/BranchAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

#include <unordered_set>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template25Play> REGISTERED(25);

// One key serves all maps, whereas the position is saved per scene under PositionKey().
constexpr const char* PLAY_TIME_KEY = "PlayTime"; // when a map was last left, in milliseconds of that run
constexpr double HINT_DELAY = 8;                  // seconds

/// What a link offers, from what the hand shows last to what it shows first.
enum Offer
{
    // The values are not ranked by number: RefreshHintActions() lists them in its own order, and a
    // value left out there would keep its links from being picked.
    NOTHING,  // a status bar is too low for it
    WON_GAME, // it has done its part in opening another link
    PASTIME,  // no link waits for it
    OPENED,   // games have opened it, such as the prize
    NEXT_GAME // it opens another link
};

/// One game may follow another before the way leads back to a map.
Offer OfferOf(const Template25PlayButton& link, const AppData& app)
{
    // This comes before the walk through the scenes, so a link closed by a status bar ranks last
    // even if its game would open another.
    if (link.status_locked)
        return NOTHING;
    Offer offer = link.settings->GetSettingDataVector("level_lock").empty() ? PASTIME : OPENED;
    // next_scene_id may lead in a circle without touching a map; a scene met twice ends the walk.
    std::unordered_set<int> seen;
    for (Ref<TemplateData> scene = app.GetTemplateById(link.branch_data.link_scene_id);
         scene && !scene->IsMap() && seen.insert(scene->scene_id).second;
         scene = app.GetTemplateById(scene->next_scene_id)) {
        // Say the link leads to 12, then 13, then a map, and locks wait for both. If the lock for
        // 12 has a saved entry and the one for 13 has none, 12 sets WON_GAME and 13 returns
        // NEXT_GAME. That is why a won game doesn't end the loop.
        const int key = SceneLockManager::CompletionKey(scene->scene_id);
        if (!std::ranges::count(SceneLockManager::unlock_scenes, key))
            continue;
        if (SavedData::Get(SceneLockManager::LevelLockKey(key)).IsNone())
            return NEXT_GAME;
        offer = WON_GAME;
    }
    return offer;
}

/// Counts the visit and tells the tracker. Only a game that runs without the hub does this.
void TrackVisit(const Template25PlayButton& link, const AppData& app)
{
    if (const Ref<GamePlay> window = GamePlay::instance.Lock(); window && !window->is_quibbo)
        BranchAnalytics::EnterBranch(link.branch_data.branch_id, link.branch_data.link_scene_id,
                                     link.branch_title, app.templates_assoc);
}

} // namespace

Template25Play::Template25Play(const Symbol& art)
    : MapScene(art)
    , scroll(*this)
{
    btn_home->alignment = ObjectAlign::ALIGN_LEFT; // beside the window's exit button
    can_show_banner_ad = false;
}

// Building

void Template25Play::Init(const Ref<TemplateData>& data)
{
    playTime = Clock::Milliseconds();
    // InitObject() hands bars, backgrounds and players to GuiStatusBar while the base builds the
    // scene, so the map id is set before TemplatePlay::Init() and Finalize() follows it.
    GuiStatusBar::current_map_id = data->scene_id;
    GuiStatusBar::SaveAllWithForceUpdate();
    TemplatePlay::Init(data);
    GuiStatusBar::Finalize();
    // The window has kept either the old bar or the new one. The other must not drain too.
    std::erase_if(status_bars, [](auto& bar) { return !bar->Parent(); });
    for (const auto& player : players)
        player->InitStatusBarAnimations();
    // Has to precede InitMapScroll(), which would otherwise register the removed links for
    // parallax.
    RemoveInvisibleLinks();

    const bool scroll_map = settings->IsOn("scroll_map", true);
    auto_open_branch = settings->IsOn("auto_open", true);
    // Without scrolling the arrows are off, whatever "show_arrows" says.
    scroll.InitArrows(settings->IsOn("show_arrows", true) && scroll_map);
    if (scroll_map && scroll.Init())
        InitMapScroll();

    if (!setting_show_home_button || data->IsMainMap())
        btn_home->SetVisible(false);
    // NewStatusObject() makes these without AddObject(), so they are linked separately, after the
    // bars without a parent have been dropped.
    SetObjectsLinks(status_bars);
    for (const auto& object : objects)
        object->in_map = true;
    InitWalkingArea();
}

// The order of the tests matters: a status background is known by its subtype alone, so it must be
// caught before TYPE_IMAGE, which would take an image of that subtype. A foreground gets the width
// of the background, or 0 if there is no background yet when its turn comes.
void Template25Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    const int subtype = Numbers::Integer(xml.Child("subtype").Text());
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        InitLink(xml);
    else if (type == ObjectTypes::TYPE_FOREGROUND)
        foregrounds.push_back(AddObject<Template25PlayForeground>(xml, bg_img ? bg_img->Width() : 0));
    else if (type == ObjectTypes::TYPE_GIFT)
        InitGift(xml);
    else if (type == ObjectTypes::TYPE_CORRECT_OBJECT && subtype == ObjectSubType::TYPE_RANDOM_OBJECT)
        InitRandomObject(xml);
    else if (type == ObjectTypes::TYPE_STATUS_BAR)
        GuiStatusBar::AddStatusBar(NewStatusObject<PlayStatusBar>(xml));
    else if (subtype == ObjectSubType::TYPE_STATUS_BACKGROUND)
        GuiStatusBar::AddStatusBarBackground(NewStatusObject<PlayImage>(xml));
    else if (type == ObjectTypes::TYPE_PLAYER_OBJ)
        GuiStatusBar::SetPlayer(players.emplace_back(AddObject<Template25PlayPlayer>(xml)));
    else if (type == ObjectTypes::TYPE_IMAGE)
        SetImageLocksCallbacks(*AddObject<PlayImage>(xml));
    else
        TemplatePlay::InitObject(xml);
}

void Template25Play::InitLink(const Xml& xml)
{
    const auto link = links.emplace_back(AddObject<Template25PlayButton>(xml));
    link->SetCallbacks({this, &Template25Play::TryOpenBranch});
    // Comes before the callbacks because they are set on lock_controller; a link without one never
    // reports to BranchUnlocking().
    link->InitLock(template_data->app_data.Lock()->templates_assoc);
    if (link->lock_controller)
        link->lock_controller->SetCallbacks({this, &Template25Play::BranchUnlocking},
                                            {this, &Template25Play::BranchUnlocked});
}

void Template25Play::InitGift(const Xml& xml)
{
    const auto gift = Make<TemplateBase::TimedGift::PlayTimedGift>();
    gift->scene_id = template_data->scene_id;
    gift->gui_coins = gui_coins;
    gift->Init(xml);
    Append(gift);
}

// Init() runs first because the saved state is looked up by image and position. An object that
// isn't due is neither shown nor listed, and its sounds are stopped before the reference is
// dropped.
void Template25Play::InitRandomObject(const Xml& xml)
{
    const auto object = Make<Template25PlayRandomObject>();
    object->Init(xml);
    if (object->SpawnNewRandomObject())
        Append(random_objects.emplace_back(object));
    else
        object->StopSounds();
}

// Does not append the object itself. Init() later drops those that still have no parent from
// status_bars.
template <class T>
Ref<T> Template25Play::NewStatusObject(const Xml& xml)
{
    auto object = Make<T>();
    object->Init(xml);
    status_bars.push_back(object);
    return object;
}

void Template25Play::RemoveInvisibleLinks()
{
    // The predicate also takes the link off the scene and out of `objects`; forgetting one of the
    // three places would leave a link that is half there.
    std::erase_if(links, [&](const Ref<Template25PlayButton>& link) {
        if (link->invisible_while_locked) {
            link->StopSounds();
            link->RemoveFromParent();
            std::erase(objects, Ref<PlayObj>(link));
        }
        return link->invisible_while_locked;
    });
}

void Template25Play::InitMapScroll()
{
    for (const auto& foreground : foregrounds)
        scroll.AddParallax(foreground, foreground->startPos_x, foreground->scrollRate);
    for (const auto& link : links)
        scroll.AddParallax(link, link->startPos_x, link->scrollRate);

    // The glide starts a tenth of the picture's width short of `end` from the saved place and
    // finishes exactly on it. With end 500, width 3000 and saved 200, start is 500 + 200 - 300 =
    // 400 and the way is -200. With saved 480 the sum is 680, clamped to 500, and the way is -20.
    // std::clamp() needs `end` not to be negative.
    const double end = scroll.scroll_offset;
    const int left_at = SavedData::GetInt(PLAY_TIME_KEY);
    // Both times count from the start of the program. A map left at 900000 in a long earlier run
    // is not below a playTime of 4000, so it glides in afresh. 0 means that nothing was saved.
    if (left_at != 0 && left_at < playTime) { // back to where the player was
        const double saved = Numbers::Or(SavedData::Get(PositionKey()).Real(), 0);
        const double start = std::clamp(end + saved - bg_cont->Width() / 10, -end, end);
        scroll.GlideFrom(start, saved - start);
    } else {
        scroll.GlideIn();
    }
}

// "area_x" is the middle of the area, not its left edge: 600 with a width of 400 gives 400 to 800.
// The height only has to be positive. If no area is set, the players keep to the visible part of
// the map.
void Template25Play::InitWalkingArea()
{
    const auto areas = settings->GetSettingDataVector("movement_area");
    if (areas.empty() || !areas.front()->Has("area_x"))
        return;
    const auto read = [&](const char* item) {
        return Numbers::LeadingReal(areas.front()->GetValue(item, ""));
    };
    const double middle = Numbers::ToInt(read("area_x"));
    const double half = Numbers::ToInt(read("area_w") / 2);
    if (read("area_w") > 0 && read("area_h") > 0)
        for (const auto& player : players)
            player->moving_area = {middle - half, middle + half};
}

void Template25Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetTimeDelay(HINT_DELAY);
}

/// If the open links that offer most are all out of sight, the hand shows the arrow that scrolls there.
void Template25Play::RefreshHintActions(const Ref<Hint>& hint)
{
    const Ref<AppData> app = template_data->app_data.Lock();
    const auto is_shown = [](double x) { return SceneNeeds::IsOnScreen(Point{x, 0}); }; // it scrolls sideways
    // A link near the end of the map may never bring its middle onto the screen. Once no arrow
    // leads closer to it, a visible left or right edge is enough.
    const auto is_in_sight = [&](const auto& link) {
        const double middle = link->ToStage({}).x;
        const Rect box = link->BoundsIn(nullptr);
        const bool comes_no_nearer = !scroll.ArrowTowards(middle);
        return is_shown(middle) || (comes_no_nearer && (is_shown(box.Left()) || is_shown(box.Right())));
    };
    const auto is_within_reach = [&](const auto& link) {
        return is_in_sight(link) || scroll.ArrowTowards(link->ToStage({}).x);
    };
    Hint::Objects best;
    // Only the first offer with a match fills the list, so everything in `best` ranks the same.
    // With two OPENED links and one PASTIME link within reach, it holds the two.
    for (const Offer offer : {NEXT_GAME, OPENED, PASTIME, WON_GAME, NOTHING})
        if (best.empty())
            std::ranges::copy_if(links, std::back_inserter(best), [&](const auto& link) {
                return link->CanShowHint() && is_within_reach(link) && OfferOf(*link, *app) == offer;
            });
    if (!best.empty() && std::ranges::none_of(best, is_in_sight)) {
        // Not null here: each link in `best` is in sight or has an arrow towards it, and none is
        // in sight.
        const Ref<PlayButton> arrow = scroll.ArrowTowards(best.front()->ToStage({}).x);
        // The distance from the arrow's origin to its centre, so that the hand points at the
        // middle wherever the origin lies.
        const Point middle = arrow->BoundsIn(nullptr).Centre() - arrow->ToStage({});
        hint->SetOffset(middle.x, middle.y);
        hint->EnforceLastObj(arrow);
        return hint->Add2(ActionData::TYPE_CLICK);
    }
    // Clears the offset that an earlier call may have set for an arrow.
    hint->SetOffset(0, 0);
    // At least one link remains if there were any, since the case with none in sight has returned
    // above. An empty list leaves the hint to search by type and subtype.
    std::erase_if(best, std::not_fn(is_in_sight));
    if (!best.empty())
        hint->OverrideObjList(best);
    hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_LINK_BUTTON);
}

// Playing

Ref<PlayObj> Template25Play::CheckTouch(const Ref<InputPoint>& touch)
{
    // The scroll learns of the touch before the objects are asked, whichever of them takes it.
    scroll.SetTouch(touch);
    return TemplatePlay::CheckTouch(touch);
}

void Template25Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    kidoz_panel.Update(*this);
    // A player without a moving_area works out the visible part of the map from this, so it has to
    // follow the scroll each frame.
    for (const auto& player : players)
        player->bg_cont_x = bg_cont->X();
    PayCollected();
    // Payment above goes on in other states too, but once the map is closing neither the home
    // button nor scrolling reacts.
    if (state == STAT_ENABLED) {
        if (btn_home->Clicked()) {
            AdServices::HideAdsForLocation(AdLocation::KEYWORD_MAIN_MAP_PANEL);
            AdServices::HideAdsForLocation(AdLocation::KEYWORD_MAP_PANEL);
            // CheckIfDisappeared() takes 0 as leaving for good, not as a scene id.
            next_scene = 0;
            Disappear();
        }
        scroll.UpdateScroll(dt);
    }
    tester.SetTestingPreviewBgCont();
}

// Normally an object is paid for once the finger is off it and its click animation is no longer
// worth waiting for; `at_once` skips that wait. Erasing it from the list in the same step keeps it
// from being paid twice.
void Template25Play::PayCollected(bool at_once)
{
    const auto is_busy = [](const Template25PlayRandomObject& object) {
        return object.touch ||
               SceneEnding::IsWorthWaitingFor(object.animator->GetAnim(SettingDataList::CLICK_ANI));
    };
    std::erase_if(random_objects, [&](const Ref<Template25PlayRandomObject>& object) {
        if (!object->collected || (!at_once && is_busy(*object)))
            return false;
        // The object's position is relative to the scrolled picture. At x 900 with the picture at
        // -400, the reward starts from 500.
        PostReward({object->coins_value, object->exp_value, object->status_bar_id, object->status_amount},
                   object->Position() + Point{bg_cont->X(), 0});
        object->state = PlayObj::STAT_DELETED;
        return true;
    });
}

// Opening a link

void Template25Play::TryOpenBranch(Template25PlayButton& link)
{
    // An inactive promo is ignored, locks included. An active one that may be shown goes to its
    // own scene, unless the link has a level lock. The third case takes promos that must not be
    // shown and locked links without a promo. What is left for the fourth is an active, shown
    // promo behind a closed level lock; if that lock is open, or there is neither promo nor lock,
    // the link simply opens.
    const Ref<PromoTemplateData> promo = link.promo_data;
    // NOLINTNEXTLINE(bugprone-branch-clone): the order of the cases matters
    if (promo && !promo->promo_is_active) {
        OpenBranch(link);
    } else if (promo && !promo->do_not_show_promo && !link.HasLevelLock()) {
        OpenPromoScene(link);
    } else if (promo ? promo->do_not_show_promo : link.IsLocked()) {
        if (!link.IsLocked())
            OpenBranch(link);
        link.TryUnlock();
        // The map stays if the lock doesn't open, so the link must accept the next tap.
        link.state = PlayObj::STAT_ENABLED;
    } else if (link.HasLevelLock() && link.IsLocked()) {
        link.goto_link = false;
    } else {
        OpenBranch(link);
    }
}

void Template25Play::OpenBranch(Template25PlayButton& link)
{
    gui_coins->StartRecordingCoins();
    link.PlayClickEffects();
    // BranchUnlocking() may have put all links in STAT_DELETING, this one too.
    link.state = PlayObj::STAT_ENABLED;
    // Promo scenes at the start of the branch are passed over. With nullopt the map still closes,
    // and next_scene stays as it was.
    if (const std::optional<int> first = SkipPromoScenes(link.branch_data.link_scene_id)) {
        next_scene = *first;
        template_data->transition = link.branch_data.transition;
        SceneLockManager::CheckScene(template_data);
        TrackVisit(link, *template_data->app_data.Lock());
    }
    Disappear();
}

// Unlike OpenBranch(), this doesn't skip promo scenes, because the promo is what it wants to show.
// If the scene is missing, the map stays open.
void Template25Play::OpenPromoScene(Template25PlayButton& link)
{
    gui_coins->StartRecordingCoins();
    link.PlayClickEffects();
    const int scene_id = link.branch_data.link_scene_id;
    if (!template_data->app_data.Lock()->GetTemplateById(scene_id)) {
        ErrorLog::Trace("Template25Play::OpenPromoScene() there is no scene " + std::to_string(scene_id), 1);
        return;
    }
    next_scene = scene_id;
    TrackVisit(link, *template_data->app_data.Lock());
    Disappear();
}

std::optional<int> Template25Play::SkipPromoScenes(int scene_id) const
{
    const Ref<AppData> app = template_data->app_data.Lock();
    Ref<TemplateData> scene = app->GetTemplateById(scene_id);
    if (!scene)
        return {};
    // Follows next_scene_id past the promos: 40 and 41 being promos and 42 a game, 40 gives 42. If
    // 41 led back to 40, the second insert of 40 would fail and end the search with nullopt.
    for (std::unordered_set<int> seen; scene && scene->IsPromo(); scene = app->GetTemplateById(scene_id)) {
        if (!seen.insert(scene_id).second)
            return {};
        scene_id = scene->next_scene_id;
    }
    return scene_id;
}

// Locks that open

void Template25Play::BranchUnlocking(const Ref<PlayObj>& object)
{
    if (auto_open_branch)
        for (const auto& link : links)
            link->state = PlayObj::STAT_DELETING; // no other may open meanwhile
    // Purchase() below may unlock another link and so call this method again. The flag turns the
    // nested call away before it starts a loop of its own.
    if (std::exchange(is_unlocking_branches, true))
        return;
    // The unlocked link may have borrowed the promo of another scene. Links that lead to that very
    // scene count as bought along with it.
    const int promo_scene_id = object.As<Template25PlayButton>()->borrowed_promo_scene_id;
    for (const auto& link : links) {
        if (link->branch_data.link_scene_id == promo_scene_id) {
            link->RestorePromoLink();
            link->Purchase();
        }
    }
    is_unlocking_branches = false;
}

void Template25Play::BranchUnlocked(const Ref<PlayObj>& object)
{
    const auto link = object.As<Template25PlayButton>();
    // The link gets its own target back first, since OpenBranch() reads the scene from
    // branch_data.
    link->RestorePromoLink();
    if (auto_open_branch && !link->HasLevelLock())
        OpenBranch(*link);
}

void Template25Play::SetImageLocksCallbacks(PlayImage& image)
{
    // Only the start of unlocking matters for an image, so the second callback stays empty.
    if (image.lock_controller)
        image.lock_controller->SetCallbacks({this, &Template25Play::UnlockingImageCallback}, nullptr);
}

/// What was won through an image is open through every link.
void Template25Play::UnlockingImageCallback(const Ref<PlayObj>& image)
{
    // This runs only as a callback of the image's own lock, so lock_controller is set.
    const LockController& lock = *image->lock_controller;
    const int kind = lock.GetLockSubtype();
    if (lock.GetLockType() != LockBase::TYPE_PROMO_LOCK ||
        (kind != LockBase::SUBTYPE_ADS_LOCK && kind != LockBase::SUBTYPE_COINS_LOCK))
        return;
    for (const auto& link : links) {
        // Links without a lock or without a promo are passed over; the others are matched by
        // purchase_id, not by scene.
        const auto promo = link->lock_controller ? link->lock_controller->GetPromoData() : nullptr;
        if (promo && promo->purchase_id == lock.GetPromoData()->purchase_id)
            link->lock_controller->Unlock();
    }
}

// Leaving

void Template25Play::CheckIfDisappeared()
{
    // The base has to go first, as it may be what sets STAT_COMPLETED in this call.
    TemplatePlay::CheckIfDisappeared();
    if (state == STAT_COMPLETED && next_scene == 0)
        state = STAT_EXIT;
}

void Template25Play::KeepWork()
{
    // A touch saves the object as collected at once, while its reward waits for the animation.
    // Leaving in between would lose the reward without this.
    PayCollected(true); // they are saved as taken
    TemplatePlay::KeepWork();
}

void Template25Play::Stop()
{
    TemplatePlay::Stop();
    PopupStatusNotEnough::Hide();
    SavePlayProgress();
}

void Template25Play::SavePlayProgress()
{
    // Saved as it stands; the next visit clamps the start of its glide, not this value.
    SavedData::Set(PositionKey(), bg_cont->X());
    SavedData::Set(PLAY_TIME_KEY, Numbers::ToInt(Clock::Milliseconds()));
}

std::string Template25Play::PositionKey() const
{
    // Scene 7 gives "_Scene_id_7_BG_Pos.x". Another format would orphan the positions already
    // saved.
    return "_Scene_id_" + std::to_string(template_data->scene_id) + "_BG_Pos.x";
}

} // namespace Velm::Kivoro
