/*
 * Sets up a link on the map, works out what keeps it locked and passes its taps on. Init reads the
 * settings and may swap the link for a borrowed promo scene; InitLock then searches from that
 * link, so it has to come later, and may swap it back. Two kinds of lock exist side by side:
 * lock_controller for promo, level and scene locks, and the status bars in rules, which are
 * compared anew each time. Update hands a click to HandleClick, which either points out the bar
 * that is too low or calls opening_callback.
 */
#include "framework/BranchMap/Template25PlayButton.h"

#include "core/Configuration/Config.h"
#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/PromoTemplateSearch.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/ObjectRules.h"
#include "framework/PhotoGallery/ImageFileList.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* LOCKED_ANI = SettingDataList::CUSTOM_DRAGON_BONES_ANI_B; // replaces the idle animation

bool HasPhotos()
{
    const auto photos = ImageFileList::GetAllImageFiles();
    return photos && !photos->empty();
}

} // namespace

Template25PlayButton::Template25PlayButton()
{
    type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    subtype = ObjectSubType::TYPE_LINK_BUTTON;
}

void Template25PlayButton::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    status_locked = false; // recomputed in every frame
    startPos_x = transf->initial_pos.x;
    branch_data = BranchData(xml);
    click_sound = AddSound("click_sound", SettingData::DEFAULT_SND_CLICK, false);

    borrowed_promo_scene_id =
        TemplateData::DecodeSceneID(settings->GetValue("borrow_promo_scene", "value", ""));
    // Saved before the link is overwritten, since RestorePromoLink has no other source for it.
    original_branch_link_id = branch_data.link_scene_id;
    if (borrowed_promo_scene_id != 0)
        branch_data.link_scene_id = borrowed_promo_scene_id;

    // Looks up the scene that the link opens now, which is the borrowed one if there is one.
    const Ref<TemplateData> scene = Data::current_app->GetTemplateById(branch_data.link_scene_id);
    if (scene && scene->IsPhotoGallery() && !HasPhotos()) {
        state = STAT_DELETED;
        SetVisible(false);
        // The settings below are not read for a deleted link, so its title stays empty and its
        // scroll rate stays 1.
        return;
    }
    branch_title =
        settings->GetValue("branch_title", "value", "Branch " + std::to_string(branch_data.branch_id));
    // The setting is a percentage: 150 becomes 1.5.
    scrollRate = settings->GetReal("scrollRate", "value", 100) / 100;
    invisible_while_locked = settings->IsOn("invisible_while_locked");
    inactive = scene && scene->IsMovieTheater() && !IAPList::ads_enabled;
    if (inactive)
        SetVisible(false);
}

// The lock

void Template25PlayButton::InitLock(const std::unordered_map<int, Ref<TemplateData>>& scenes)
{
    // Such a link never gets a lock_controller, so IsLocked stays false for it and only the status
    // bars can hide it.
    if (invisible_while_locked)
        return;
    const auto lock = Make<LockController>(this);
    promo_data = PromoTemplateSearch::Search(branch_data.link_scene_id, scenes);
    // The promo or level lock goes first, and the scene lock is tried only if neither holds. The
    // controller is stored only when some lock holds, so a null lock_controller means unlocked.
    if (InitPromoLock(*lock) || lock->InitSceneLockWithState(lock_scene_data, rules.GetSceneLockState())) {
        PlayObjectAnimation(LOCKED_ANI);
        Add(lock_controller = lock);
    }
}

bool Template25PlayButton::InitPromoLock(LockController& lock)
{
    if (!promo_data)
        return false;
    const bool holds =
        promo_data->promo_is_active && (lock.InitPromoLock(lock_promo_data, promo_data) ||
                                        lock.InitLevelLockWithPromoData(lock_level_data, promo_data));
    // The borrowed scene is offered only while its lock holds; after that the link leads to its
    // own scene. Without a borrowed scene both ids are equal and this changes nothing.
    if (!holds)
        RestorePromoLink();
    return holds;
}

bool Template25PlayButton::IsLocked() const
{
    return lock_controller && lock_controller->IsLocked();
}

bool Template25PlayButton::HasLevelLock() const
{
    return lock_controller && lock_controller->GetLockType() == LockBase::TYPE_LEVEL_LOCK;
}

bool Template25PlayButton::CanShowHint()
{
    return IsVisible() && !IsLocked();
}

void Template25PlayButton::TryUnlock()
{
    if (lock_controller)
        lock_controller->TryUnlock();
}

void Template25PlayButton::Purchase()
{
    if (lock_controller)
        lock_controller->Purchase();
}

void Template25PlayButton::RestorePromoLink()
{
    branch_data.link_scene_id = original_branch_link_id;
}

Ref<PlayStatusBar> Template25PlayButton::LockingStatusBar() const
{
    for (const ObjectRules::StatusLock& lock : rules.status_locks)
        if (lock.bar->value < lock.minimum)
            return lock.bar;
    return nullptr;
}

void Template25PlayButton::UpdateStatusBarLocks()
{
    if (!Config::custom_status_bar_enabled || rules.status_locks.empty())
        return;
    const bool locked = bool(LockingStatusBar());
    // Acts only when the lock changes. A link without invisible_while_locked stays in view when it
    // locks, so that a tap can still point out the bar that is too low.
    if (locked != status_locked && (invisible_while_locked || !locked)) {
        SetVisible(!locked);
        click_through = locked;
    }
    status_locked = locked;
}

// Taps

int Template25PlayButton::TestTouch(const Ref<InputPoint>& point)
{
    // Testing a touch is enough to set this, even if no click follows. The point must not be null.
    if (borrowed_promo_scene_id != 0 && HitsShape(*point))
        override_next_scene = original_branch_link_id;
    if (const int on_lock = hand.TestLock(point))
        return on_lock;
    return PlayObj::TestTouch(point);
}

void Template25PlayButton::SetTouch(const Ref<InputPoint>& point)
{
    if (state != STAT_DELETING)
        PlayObj::SetTouch(point);
}

void Template25PlayButton::Update(double dt)
{
    PlayObj::Update(dt);
    if (state == STAT_CLICKED && !inactive)
        HandleClick();
}

void Template25PlayButton::HandleClick()
{
    // Reset first, so that one click is handled once.
    state = STAT_ENABLED;
    rules.TryLockWithStatus();
    if (lock_controller)
        lock_controller->SetClicked();

    const bool is_hidden = animator->HasField(SettingDataList::HIDE_ANI) &&
                           animator->FieldIsCompleted(SettingDataList::HIDE_ANI);
    // A bar that is too low keeps the link from opening. IsLocked is not asked here, so
    // opening_callback also receives taps on a link that lock_controller holds, and has to decide
    // about them itself.
    if (const Ref<PlayStatusBar> bar = Config::custom_status_bar_enabled ? LockingStatusBar() : nullptr) {
        bar->StatusNotEnough();
        // While the timer is zero or more, a further tap still reaches the bar but leaves
        // not_enough_status as it is.
        if (PopupStatusNotEnough::timer < 0)
            not_enough_status = bar;
    } else if (!is_hidden) {
        opening_callback(*this);
    }
}

void Template25PlayButton::PlayClickEffects()
{
    StartMovements(SettingDataList::CLICK_ANI);
    PlayClickEffect();
}

// Appearance

void Template25PlayButton::SetImage(const Ref<Resource>& resource)
{
    PlayObj::SetImage(resource);
    // Added again so that the lock lies over the new image.
    if (lock_controller)
        Add(lock_controller);
}

bool Template25PlayButton::PlayObjectAnimation(const std::string& keyword)
{
    return PlayObj::PlayObjectAnimation(keyword == SettingDataList::IDLE_ANI && IsLocked() ? LOCKED_ANI
                                                                                           : keyword);
}

void Template25PlayButton::PlayObjectIdleAnimation()
{
    std::vector<std::string> locked_looks;
    for (const ObjectLook::Mapping& row : look.dragon_bones_animations)
        if (row.keyword == LOCKED_ANI && IsLocked())
            locked_looks.push_back(row.animation);
    if (locked_looks.empty()) {
        PlayObj::PlayObjectIdleAnimation();
    } else if (!dragon_bones_obj->IsPlaying() && look.playing_keyword != SettingDataList::DISAPPEAR_ANI) {
        look.playing_label = locked_looks[XorRandom::Range(0, double(locked_looks.size() - 1))];
        // Recorded as idle although a locked look plays, because it stands in for the idle
        // animation.
        look.playing_keyword = SettingDataList::IDLE_ANI;
        dragon_bones_obj->PlayAnimationByKeyword(look.playing_label);
        PlayDragonBonesAnimationForOtherObject(SettingDataList::IDLE_ANI);
    }
}

} // namespace Velm::Kivoro
