/*
 * Carries a card from pick-up to landing, or back to its start. `SetTouch` and `OnDragFocus` free
 * it from its target and tie it to a pointer; `Update` then calls `OnDrag` while the pointer is
 * down and `OnDragRelease` when it goes up. `GetTarget` looks for a place: with one the card calls
 * `TakePlaceOn`, without one it returns to `start`. `transf` jumps to the goal at once, and
 * inverted animations show the way there; `Land` follows when they have ended. The scene reads
 * `used`, `assigned_target` and `wrong_action`, so keep these in step with the target.
 */
#include "templates/Template20/Template20PlayCard.h"

#include "ads/Ads/AdLocation.h"
#include "core/Configuration/Config.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/Locks/LockController.h"
#include "framework/Scene/SceneNeeds.h"
#include "templates/Template20/Template20Play.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// The margin of a fifth over the snap distance keeps a card at the edge from flipping between
// snapped and free.
constexpr double LEAVE_DISTANCE = 1.2 * Template20PlayCard::TARGET_SNAP_DISTANCE; // before it may come back
constexpr double ARRIVAL = 0.4; // the share of a slide at which it is nearly there

/// Pictures have more pixels than they show; vector clips and skeletons don't.
bool IsScaled(const PlayObj& object)
{
    return object.img_res && object.img_res->format != Resource::FORMAT_SWF &&
           object.img_res->format != Resource::FORMAT_DRAGON_BONES;
}

} // namespace

Template20PlayCard::Template20PlayCard(Template20Play* scene, int card_id)
    : scene(scene)
    , card_id(card_id)
{
    type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    subtype = ObjectSubType::TYPE_GAME_OBJECT;
    should_draw_into_smart = true;
}

void Template20PlayCard::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Kept because `SpawnCard` builds the copy from it.
    data = xml;
    // The pose to which the card returns after a miss, so it is taken before anything can move the
    // card.
    start = GetPose();

    correct_sound = AddSound("correct_sound", SettingData::DEFAULT_SND_CORRECT);
    correct_disappear = settings->IsOn("disappear");
    correct_fall = settings->IsOn("fall");
    spawn_count = settings->GetInt("spawn_count", "value", 1);
    spawn_allowed = spawn_count > 1;
    snap_effect = settings->Get("snap_visual_effect");
    snap_on_hover = settings->IsOn("snap_on_hover");

    release_position_animation = NewReturnAnimation(POSITION_ANIMATION_KEY, POSITION_ANIMATION_NAME);
    release_scale_animation = NewReturnAnimation(SCALE_ANIMATION_KEY, SCALE_ANIMATION_NAME);
    release_rotation_animation = NewReturnAnimation(ROTATE_ANIMATION_KEY, ROTATE_ANIMATION_NAME);
    release_position_animation->AddCallback({this, &Template20PlayCard::OnAnimComplete}, ARRIVAL);

    // The image is fetched just for an id that is in the resource list; otherwise `correct_image`
    // stays null and the card keeps its look on landing.
    const int image_id = ResourceUtils::ParseID(settings->GetValue("correct_image", "value", ""));
    if (ResourceList::resources_assoc.contains(image_id))
        correct_image = ResourceList::GetResource(image_id)->GetBitmap();
    InitLock(scene.Lock()->template_data->scene_id);
}

Ref<ObjectAnimation> Template20PlayCard::NewReturnAnimation(const char* field, const char* kind)
{
    Ref<ObjectAnimation> animation = animator->SetAnimByKeyword(field, kind);
    animation->speed = RETURN_ANIMATION_SPEED;
    // Played backwards, the animation leads from the pose passed to it to the one that `transf`
    // already holds.
    animation->invert = true;
    animation->lock_playing = true;
    return animation;
}

void Template20PlayCard::InitLock(int scene_id)
{
    LockData terms;
    terms.data = lock_promo_data;
    terms.locked_with_ad = settings->IsOn("lock_with_video");
    terms.coins_to_unlock = settings->GetInt("coin_price", "value", 0);
    terms.locked_with_coins = terms.coins_to_unlock > 0;
    terms.is_consumable = settings->IsOn("lock_is_consumable");
    terms.ads_to_unlock = 1;
    // Scene and card id tell the keys apart: card 2 of scene 7 gets "scene_7_locked_obj_id_2".
    // Coins and ads share the key.
    terms.ads_key = "scene_" + std::to_string(scene_id) + "_locked_obj_id_" + std::to_string(card_id);
    terms.coins_key = terms.ads_key;
    terms.ads_keyword = AdLocation::KEYWORD_DRAG_ITEM;

    const auto lock = Make<LockController>(this);
    // If there is nothing to lock, `lock_controller` stays null, which `IsLocked` reads as
    // unlocked.
    if (lock->InitItemLockWithLockData(terms.data, terms))
        Add(lock_controller = lock);
}

void Template20PlayCard::SwapPlaces(Template20PlayCard& other)
{
    // Scale and rotation stay with their card. `start` must change as well as `transf`, or a
    // missed card would slide back to its old place.
    std::swap(start.position, other.start.position);
    for (Template20PlayCard* card : {this, &other})
        card->transf->SetPos(card->start.position.x, card->start.position.y);
}

bool Template20PlayCard::IsLocked() const
{
    return lock_controller && lock_controller->IsLocked();
}

// Picking it up

int Template20PlayCard::TestTouch(const Ref<InputPoint>& point)
{
    if (const int on_lock = hand.TestLock(point))
        return on_lock;
    return PlayObj::TestTouch(point);
}

void Template20PlayCard::SetTouch(const Ref<InputPoint>& point)
{
    if (IsLocked()) {
        lock_controller->SetClicked();
        lock_controller->TryUnlock();
        return;
    }
    const Ref<Template20Play> game = scene.Lock();
    if (!game || !game->tools.empty())
        return;
    // Keeps the card from jumping under the finger. In an unscaled parent, a card at 100 touched
    // at 110 gives -10, so a finger at 150 puts it at 140.
    touch_diff = Position() - point->Position();
    OnDragFocus(point);
    if (game->transform_on_click)
        OnClickTransform();
    SpawnNewCard();
}

bool Template20PlayCard::OnDragFocus(const Ref<InputPoint>& point, const Ref<Template20PlayArea>& area)
{
    const Ref<Template20Play> game = scene.Lock();
    animator->StopByKeyword(SettingDataList::APPEAR_ANI);
    // Where cards can be taken off, neither the state of the scene nor a target holds the card
    // back. Elsewhere the scene must be enabled and the card not yet placed.
    if (!game->decorate_mode && !game->unsnap_objects && (!game->InEnabledState() || assigned_target))
        return false;
    FreeTarget();
    game->CheckBringToTop(this);
    override_with_area = area;
    PlayObj::SetTouch(point);
    // From here on `IsSolved` counts the card as waiting to be placed again.
    used = false;
    return true;
}

/// A card that lies on its target answers a tap only where it can be taken off again.
bool Template20PlayCard::CanBeTapped() const
{
    const Ref<Template20Play> game = scene.Lock();
    const bool stays = assigned_target && game && !game->decorate_mode && !game->unsnap_objects;
    return !stays && PlayObj::CanBeTapped();
}

void Template20PlayCard::OnClickTransform()
{
    // Distance is ignored, so this is the nearest target that the card may use, however far off it
    // is.
    const Ref<Template20PlayTarget> target = GetTarget(false);
    if (!target)
        return;
    const Pose own = GetPose();
    // The animator's offsets are part of what is on the screen. Starting from their sum, a card
    // caught in mid-slide carries on without a jump.
    const Pose shown = {own.position + Point{animator->x, animator->y},
                        own.scale + Point{animator->scaleX, animator->scaleY},
                        own.rotation + animator->rotation};
    TransformTo({own.position, target->end_scale, target->end_rotation}, shown);
}

void Template20PlayCard::SpawnNewCard()
{
    // A card makes one copy at most, on its first pick-up. From a count of 3 the copies carry 2, 1
    // and 0, and the one with 0 makes no more.
    if (spawn_count <= 0 || !std::exchange(spawn_allowed, false))
        return;
    const Ref<Template20PlayCard> copy = scene.Lock()->SpawnCard(this);
    // Links are resolved in the scene's `Init`, which a copy made later has missed.
    copy->target_links = target_links;
    copy->spawn_count = --spawn_count;
}

// Dragging it

void Template20PlayCard::Update(double dt)
{
    const bool was_held = bool(touch);
    PlayObj::Update(dt); // which forgets a finger that has left while the scene stood still
    if (was_held && scene && Parent()) {
        if (!touch || touch->IsUp())
            OnDragRelease();
        else
            OnDrag();
    }
    // If the card was released exactly in its final pose, no animation was started and it lands in
    // the same frame. `Land` clears the flag, so it runs once for a placement.
    if (moving_to_target && !IsSliding() && !release_scale_animation->IsPlaying() &&
        !release_rotation_animation->IsPlaying())
        Land();
    if (state == STAT_CLICKED)
        state = STAT_ENABLED; // a tap alone does nothing here
}

void Template20PlayCard::OnDrag()
{
    // With a tool the card sits right on the area's origin; with a finger it keeps the distance it
    // had when touched.
    const Point place = override_with_area ? Parent()->FromStage(override_with_area->Global())
                                           : Parent()->FromStage(*touch) + touch_diff;
    transf->SetPos(place.x, place.y);
    // Hovering ends the drag by itself, although the finger is still down.
    if (const Ref<Template20PlayTarget> target = snap_on_hover ? GetTarget() : nullptr)
        OnDragRelease(target);
}

bool Template20PlayCard::BelongsOn(const Ref<Template20PlayTarget>& target) const
{
    // Links replace the comparison of images: once a card has any, a target with the same image
    // but no link is wrong.
    return target_links.empty() ? target->HasImageOf(*this) : std::ranges::count(target_links, target) > 0;
}

bool Template20PlayCard::MayUse(const Ref<Template20PlayTarget>& target, const Template20Play& game) const
{
    // In a judged scene a place need just be free, so wrong moves are possible. With several cards
    // to a target even a taken place is open. Otherwise the place must be free and, unless
    // decorating, the right one.
    if (game.correct_on_scene_end)
        return !target->used;
    return game.target_accept_multi_obj || (!target->used && (game.decorate_mode || BelongsOn(target)));
}

const std::vector<Ref<Template20PlayTarget>>& Template20PlayCard::TargetsIn(const Template20Play& game) const
{
    // A judged scene ignores the links here, or a card could land on its right places alone and
    // there would be nothing to judge.
    return target_links.empty() || game.correct_on_scene_end ? game.targets : target_links;
}

bool Template20PlayCard::HasFreeTarget() const
{
    const Ref<Template20Play> game = scene.Lock();
    const auto can_land_on = [&](const auto& target) {
        // Such a card can reach a target without being dragged close to it, so a target outside
        // the screen still counts.
        const bool flies_there = game->go_to_correct || correct_fall;
        return MayUse(target, *game) && (flies_there || SceneNeeds::IsOnScreen(*target));
    };
    return game && std::ranges::any_of(TargetsIn(*game), can_land_on);
}

Ref<Template20PlayTarget> Template20PlayCard::GetTarget(bool check_distance)
{
    const Ref<Template20Play> game = scene.Lock();
    if (!game)
        return nullptr;
    Ref<Template20PlayTarget> nearest;
    double least = 0;
    for (const auto& target : TargetsIn(*game)) {
        if (!MayUse(target, *game))
            continue;
        const Point way = target->Position() - Position();
        // A falling card needs just to be above its target: one that is 30 to the side and 400
        // further down counts as 30 away and not as 401. A target above it is measured in a
        // straight line.
        const double distance = correct_fall && way.y > 0 ? std::abs(way.x) : way.Length();
        // The target just left is passed over until the card is 1.2 snap distances away, or
        // `snap_on_hover` would pull it back at once. After that it is forgotten, so a search can
        // change `last_target`.
        if (target == last_target) {
            if (distance < LEAVE_DISTANCE * target->indicator_size)
                continue;
            last_target = nullptr;
        }
        // Of two targets equally far away, the one listed first wins.
        if (!nearest || distance < least) {
            nearest = target;
            least = distance;
        }
    }
    // A card at exactly the snap distance is too far. The limit grows with the target's
    // `indicator_size`.
    const bool too_far = nearest && check_distance && least >= TARGET_SNAP_DISTANCE * nearest->indicator_size;
    return too_far ? nullptr : nearest;
}

// Letting it go

void Template20PlayCard::OnDragRelease(Ref<Template20PlayTarget> target)
{
    const Ref<Template20Play> game = scene.Lock();
    override_with_area = nullptr;
    hand.DropTouch();
    if (!target) {
        // The search still skips the target that the card was taken from, so a card let go right
        // beside it goes home if no other is near. That is why `last_target` is cleared after the
        // search and not before.
        target = GetTarget(!game->go_to_correct);
        last_target = nullptr;
    }
    FreeTarget();
    if (target) {
        // A judged scene gives nothing away by sound, and with `go_to_correct` the sound waits for
        // `OnAnimComplete`.
        if (correct_sound && !game->correct_on_scene_end && !game->go_to_correct)
            correct_sound->Play();
        TakePlaceOn(target);
    } else {
        wrong_action = true;
        TransformTo(start, GetPose());
    }
    // Comes after `TakePlaceOn`, since PUT_AT_TARGET finds the layer through `assigned_target`.
    game->CheckBringToTop(this);
}

void Template20PlayCard::TakePlaceOn(const Ref<Template20PlayTarget>& target)
{
    motion.StopMovements();
    target->Take(this);
    assigned_target = target;
    // `used` is set at the release and not at the landing, so the scene may be solved while the
    // card still slides.
    used = moving_to_target = true;
    if (const Ref<ObjectAnimation> idle = target->animator->GetAnim(SettingDataList::IDLE_ANI))
        animator->TransferAnim(idle);
    TransformTo(PoseOn(*target), GetPose());
    PlayDragonBonesAnimationForOtherObject(SettingDataList::CUSTOM_DRAGON_BONES_ANI);
}

void Template20PlayCard::GotoStartPos()
{
    wrong_action = true;
    used = moving_to_target = false;
    if (correct_disappear) // it vanished when it landed
        SetVisible(true);
    TransformTo(start, GetPose());
    // This stores the target in `last_target`, so the reset below has to follow it.
    FreeTarget();
    last_target = nullptr; // which may have been the right one
}

void Template20PlayCard::FreeTarget()
{
    if (!assigned_target)
        return;
    // Both sides are released together, and a second call finds no target and does nothing.
    last_target = std::exchange(assigned_target, nullptr);
    last_target->Reactivate();
}

void Template20PlayCard::Land()
{
    moving_to_target = false;
    // The target may be gone by now, as a scene that reuses targets frees it as soon as the card
    // is paid for.
    if (assigned_target)
        assigned_target->PlayDragonBonesAnimationForOtherObject(SettingDataList::CUSTOM_DRAGON_BONES_ANI);
    if (correct_disappear)
        SetVisible(false);
    if (HasEffect(snap_effect))
        obj_effects->PlayEffect(snap_effect);
    if (correct_image)
        ShowCorrectImage();
}

void Template20PlayCard::ShowCorrectImage()
{
    if (image_obj)
        image_obj->RemoveFromParent();
    // The image is handed over and the field emptied, so a second landing doesn't swap the picture
    // again.
    image_obj = std::exchange(correct_image, nullptr);
    // Centres the picture on the card's origin: one of 80 by 60 goes to -40, -30.
    image_obj->SetPosition(-image_obj->Width() / 2, -image_obj->Height() / 2);
    AddAt(image_obj, 0);
}

// Where it belongs

Template20PlayCard::Pose Template20PlayCard::GetPose() const
{
    return {{transf->pos_x, transf->pos_y}, {transf->scale_x, transf->scale_y}, transf->rotation};
}

Template20PlayCard::Pose Template20PlayCard::PoseOn(const Template20PlayTarget& target) const
{
    double factor = 1;
    // A picture and a vector of the same size differ in scale by the global factor. If that is 2,
    // a picture target at 0.5 gives a vector card 1, and a vector target at 1 gives a picture card
    // 0.5. Two of a kind need no correction.
    if (IsScaled(*this) != IsScaled(target))
        factor = IsScaled(target) ? Config::global_assets_scale : 1 / Config::global_assets_scale;
    return {{target.transf->pos_x, target.transf->pos_y}, target.end_scale * factor, target.end_rotation};
}

void Template20PlayCard::TransformTo(const Pose& to, const Pose& from)
{
    // The goal is set at once, so `Position` gives the end of the slide while the card is still
    // seen on its way. Parts of the pose that don't change start no animation.
    transf->SetPos(to.position.x, to.position.y);
    transf->SetScale(to.scale.x, to.scale.y);
    transf->SetRotation(to.rotation);
    if (from.position != to.position) {
        release_position_animation->AnimatePositionTo(from.position.x, from.position.y);
        release_position_animation->Start();
    }
    if (from.scale != to.scale) {
        release_scale_animation->AnimateScaleTo(from.scale.x, from.scale.y);
        release_scale_animation->Start();
    }
    if (from.rotation != to.rotation) {
        // Takes the shorter way round: from 350 to 10 the difference is 340, which becomes -20.
        release_rotation_animation->AnimateRotationTo(std::remainder(from.rotation - to.rotation, 360));
        release_rotation_animation->Start();
    }
    motion.PreheatAnimations();
}

/// A card that flies to its target from afar sounds when it gets there.
void Template20PlayCard::OnAnimComplete(ObjectAnimation&)
{
    if (scene && scene.Lock()->go_to_correct && correct_sound)
        correct_sound->Play();
}

} // namespace Velm::Kivoro
