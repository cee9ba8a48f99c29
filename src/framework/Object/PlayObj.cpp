/*
 * Builds a scene object from its XML element, adapts it when it is carried into another scene,
 * advances it every frame and forwards its virtual methods to the companions. Init parses the
 * settings into `settings` first, then lets the companions read their parts, with the element's
 * image and position applied halfway through. A carry-over repeats a shorter form of that reading
 * from the list it is given. The companions are constructed with the object itself and share its
 * public fields, so the order of the reading steps matters.
 */
#include "framework/Object/PlayObj.h"

#include "data/AppData/TemplateData.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/Locks/LockController.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/ObjectRules.h"

#include "runtime/base/Numbers.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// A missing element leaves the value alone, so a default or an earlier value survives.
void ReadWhole(int& value, const Xml& element)
{
    if (element)
        value = Numbers::Integer(element.Text());
}

// As with ReadWhole, a missing element keeps the old data, so calling Init again without a lock
// element doesn't clear a lock's data.
void Keep(Xml& field, const Xml& element)
{
    if (element)
        field = element;
}

// ReadElement takes a result of 0 to mean that the element names no image.
int ImageId(const Xml& xml)
{
    return ResourceUtils::ParseID(xml.Child("img_id").Text());
}

int SceneLink(const SettingDataList& settings)
{
    return TemplateData::DecodeSceneID(settings.GetValue("scene_link", "value", "0"));
}

} // namespace

// The null test must come first, as GetValue is called through the reference.
bool HasEffect(const Ref<SettingData>& effect)
{
    return effect && effect->GetValue("keyword") != VisualEffects::EFFECT_NONE;
}

struct PlayObj::Companions
{
    ObjectLook look;
    ObjectRules rules;
};

// Members are initialised in the order of their declaration, so `companions` must stay declared
// before `look` and `rules`, which are references into it. The other companions receive an object
// whose construction isn't finished.
PlayObj::PlayObj(const Symbol& art)
    : ObjectBase(art)
    , animator(Make<AnimationController>(this))
    , obj_effects(Make<VisualEffects>())
    , companions(new Companions{ObjectLook(*this), ObjectRules(*this)})
    , look(companions->look)
    , voice(*this)
    , motion(*this)
    , hand(*this)
    , rules(companions->rules)
{
    obj_effects->effects_enabled = true;
    Add(obj_effects);
}

// Defined here because the unique_ptr can delete Companions only where that type is complete.
PlayObj::~PlayObj() = default;

// Looking up a keyword that has several settings draws a random number, so the order of the steps counts.
void PlayObj::Init(const Xml& xml)
{
    used = false;
    // A transform that was set before this call is kept.
    if (!transf)
        transf = Make<TouchTransform>(this);
    // A new list is made on each call, so settings from an earlier Init don't linger. It has to be
    // filled before ReadElement and AddSound, which read from it.
    settings = Make<SettingDataList>();
    settings->InitWithXML(xml.Child("settings"));
    ReadWhole(depth_index, xml.Child("depth_index"));

    motion.ReadEffects(*settings);
    look.ReadFrameChanges(*settings);
    // Exactly 1 turns this on, whereas the switches read below accept any positive number.
    click_on_touch_start = settings->GetInt("click_on_touch_start", "value", 0) == 1;
    status_bar_id = settings->GetValue("status_bar_increase", "value", "0");
    status_amount = settings->GetInt("status_bar_increase", "amount", 10);
    ReadSwitch(click_through, "tap_through");
    ReadSwitch(clickable_transparent_part, "clickable_transparent_part");
    hand.ReadLinks(*settings);
    rules.ReadSettings(*settings);

    if (xml)
        ReadElement(xml);
    else
        SetAlignment(alignment);

    // Clears a request left from before, so that the scene doesn't follow the new link without a
    // tap.
    goto_link = false;
    scene_link = SceneLink(*settings);
    look.ReadAnimations(*settings);
    look.ReadSceneChoices(*settings);
    hand.ReadSceneLinks(*settings);
    hand.ReadBlocks(*settings);
    object_id = settings->GetValue("obj_id", "value");
    hand.ReadAddress(*settings);
    // This calls the virtual method, so a subclass's override already runs during Init.
    PlayObjectAnimation(SettingDataList::APPEAR_ANI);

    // The rules run before the test of `hidden_object` below, which decides whether the start
    // sounds play now.
    rules.ActionWhenSceneIsCompleted();
    look.InitChangeFrame();
    voice.InitDragonBonesSounds();
    look.ReadStatusImages(*settings);
    look.ChangeImageOnStatusChange();
    rules.StatShowOrHide();
    rules.InitStatusBarLocks();
    rules.TryLockWithStatus();

    // An object that starts hidden plays its appear sound when it is shown.
    if (!hidden_object &&
        (settings->IsOn("play_show_ani_at_start") || !animator->HasField(SettingDataList::SHOW_ANI)))
        voice.PlayStartAndIdleSound();
    // Set last, so CanBeTapped returns false during a first Init.
    can_set_touch = true;
}

void PlayObj::ReadElement(const Xml& xml)
{
    if (const Xml element = xml.Child("type"))
        type = element.Text();
    ReadWhole(subtype, xml.Child("subtype"));
    // An id of 0 keeps the image that the object already has.
    if (const int image = ImageId(xml)) {
        SetImage(ResourceList::GetResource(image));
        look.PrepareClip();
    }
    Keep(lock_promo_data, xml.Child("lock_obj"));
    Keep(lock_level_data, xml.Child("lock_level_obj"));
    Keep(lock_scene_data, xml.Child("scene_lock_obj"));
    transf->InitWithXML(xml);
    // Uses the list that Init has just filled, not the element.
    ReadSmartTargets(*settings);
    look.AlignAsSet();
    if (const Xml element = xml.Child("link"))
        link = element.Text();
    voice.InitSounds();
    InitMovements();
}

// The current value is passed as the default. For example, a switch that is true passes 1, and
// without the setting 1 > 0 keeps it true, while a stored 0 turns it off.
void PlayObj::ReadSwitch(bool& value, const char* keyword)
{
    value = settings->GetInt(keyword, "value", value) > 0;
}

// When its setting is missing, the flag keeps its value but the id becomes empty.
void PlayObj::ReadSmartTargets(const SettingDataList& list)
{
    should_draw_into_smart = list.GetInt("draw_into_smart_object", "value", should_draw_into_smart) > 0;
    should_draw_into_smart2 = list.GetValue("draw_into_smart_object2", "value", "");
}

// The general settings go first, so the image has already been changed when effects, sounds and
// animations are transferred.
void PlayObj::TransferObjSettings(const Xml& xml, const Ref<SettingDataList>& next)
{
    TransferGeneralSettings(xml, *next);
    motion.TransferEffects(*next);
    voice.TransferSounds(*next);
    motion.TransferAnimations(next, xml);
    look.TransferAnimations(*next);
}

// The switches are read with IsOn and not with ReadSwitch, so the previous scene's values don't
// act as defaults.
void PlayObj::TransferGeneralSettings(const Xml& xml, const SettingDataList& list)
{
    // Worked out before `img_res` is cleared below, since it describes the old image.
    const bool is_redrawn = img_res && img_res->smart_object != 0; // by the scene that has just ended
    // Having no image counts as id 0. If the old and new ids are both 7, the image is left alone
    // unless it was a smart object, in which case it is loaded again to replace what was drawn.
    if (const int image = ImageId(xml); image != (img_res ? img_res->id : 0) || is_redrawn) {
        img_res = nullptr; // the new image keeps the old one's scale, whatever their formats
        SetImage(ResourceList::GetResource(image));
        look.PrepareClip();
    }
    hand.ReadLinks(list);
    click_on_touch_start = list.GetInt("click_on_touch_start", "value", 0) == 1;
    ReadWhole(depth_index, xml.Child("depth_index"));
    look.ReadFrameChanges(list);
    look.ReadSceneChoices(list);
    hand.ReadSceneLinks(list);
    rules.TransferSettings(list);

    clickable_transparent_part = list.IsOn("clickable_transparent_part");
    goto_link = false;
    scene_link = SceneLink(list);
    ReadSmartTargets(list);
    click_through = list.IsOn("tap_through");
    object_id = list.GetValue("obj_id", "value");

    rules.ActionWhenSceneIsCompleted();
    look.InitChangeFrame();
    // Turned on again in case it was cleared during the previous scene.
    can_set_touch = true;
}

void PlayObj::Update(double dt)
{
    motion.AnimateObject(dt);
    UpdateStatusBarLocks();
    PlayCustomIdleAnimationByStatus();
    if (lock_controller)
        lock_controller->Update(dt);
    // Once the object is being deleted or is deleted, its status no longer shows or hides it,
    // though the other updates go on.
    if (state == STAT_ENABLED || state == STAT_CLICKED)
        rules.UpdateShowHideOnStat();
    hand.Update();
}

void PlayObj::PlayEffect(const Ref<SettingData>& effect)
{
    if (HasEffect(effect))
        obj_effects->PlayEffect(effect);
}

// Needs `settings`, so it can't be called before Init has made the list. A null sound is returned
// but not added.
Ref<PlaySound> PlayObj::AddSound(std::string_view keyword, const std::string& default_id, bool end_check)
{
    Ref<PlaySound> sound = ResourceUtils::GetSoundFromSetting(settings->Get(keyword), default_id, end_check);
    if (sound)
        sounds.push_back(sound);
    return sound;
}

// The position is the object's middle, so half the size is taken off to get the corner: at X 100
// and width 40, the left edge is 80. The keyword makes no difference here.
Rect PlayObj::GetEffectData(const std::string&) const
{
    return {X() - Width() / 2, Y() - Height() / 2, Width(), Height()};
}

// Passes the position itself, without the shift by half the size that GetEffectData makes.
Rect PlayObj::GetHintArea()
{
    return {X(), Y(), Width(), Height()};
}

// Without an image, or with an image that has no offset, the shift is zero.
Point PlayObj::ImageShift() const
{
    return img_res ? img_res->center_diff.value_or(Point{}) : Point{};
}

// The companions call these virtual methods, and not each other, so that overrides in subclasses run.

// clang-format off
void PlayObj::UpdateEffects(double dt) { motion.UpdateEffects(dt); }

void PlayObj::SetImage(const Ref<Resource>& resource) { look.SetImage(resource); }
void PlayObj::SetAlignment(int code) { look.SetAlignment(code); }
bool PlayObj::PlayObjectAnimation(const std::string& keyword) { return look.PlayObjectAnimation(keyword); }
// Private, but ObjectMotion can call it as a friend.
void PlayObj::PlayDelayedAppear() { PlayObjectAnimation(SettingDataList::APPEAR_ANI); }
void PlayObj::PlayObjectIdleAnimation() { look.PlayObjectIdleAnimation(); }
bool PlayObj::PlayFrameByLabel(const std::string& label, int frame, bool loop)
{
    return look.PlayFrameByLabel(label, frame, loop);
}
void PlayObj::PlayDragonBonesAnimationForOtherObject(const std::string& keyword)
{
    motion.PlayDragonBonesAnimationForOtherObject(keyword);
}

void PlayObj::InitMovements() { motion.InitMovements(); }
bool PlayObj::StartMovements(const std::string& keyword) { return motion.StartMovements(keyword); }
// The effect is null until a subclass sets it, and PlayEffect then does nothing.
void PlayObj::PlayInteractiveEffect() { PlayEffect(interactive_effect); }

int PlayObj::TestTouch(const Ref<InputPoint>& point) { return hand.TestTouch(point); }
void PlayObj::SetTouch(const Ref<InputPoint>& point) { hand.SetTouch(point); }
void PlayObj::PlayClickAnim() { hand.PlayClickAnim(); }
bool PlayObj::CanGoToLink() { return hand.CanGoToLink(); }
void PlayObj::GoToLink() { hand.GoToLink(); }

void PlayObj::PlayCustomIdleAnimationByStatus() { rules.PlayCustomIdleAnimationByStatus(); }
void PlayObj::UpdateStatusBarLocks() { rules.UpdateStatusBarLocks(); }
void PlayObj::SetStatusToSpecificValue() { rules.SetStatusToSpecificValue(); }
// clang-format on

} // namespace Velm::Kivoro
