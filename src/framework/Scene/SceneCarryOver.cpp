/*
 * Moves the previous scene's background and images into the scene that is being built. Everything
 * on offer is first put on the stage, then the background is compared, and each image element may
 * claim a matching object. What nobody has claimed is sent off at the end of building and animated
 * from frame to frame until it is gone. The static members of `GamePlay` are the shared state; a
 * claimed object leaves `reusable_objects` at once, so two elements can't get the same one.
 */
#include "framework/Scene/SceneCarryOver.h"

#include "core/Storage/Data.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/ObjectKinds/PlayImage.h"
#include "framework/ObjectKinds/ScrollStrip.h"
#include "framework/Scene/TemplatePlay.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// An endless disappear animation would never complete, so it counts as done, as does an object
// without an animator. Otherwise such an object would stay in `leaving` for good.
bool HasDisappeared(const PlayObj& object)
{
    constexpr const char* FIELD = SettingDataList::DISAPPEAR_ANI;
    return !object.animator || object.animator->FieldIsCompleted(FIELD) ||
           object.animator->GetAnim(FIELD)->IsEndless();
}

/// Returns the settings that an object which is carried over would go on following from its first scene: what
/// locks it, shows and hides it, and sells through it.
std::vector<std::vector<OptionalText>> RulesOf(const SettingDataList& settings)
{
    std::vector<std::vector<OptionalText>> rules;
    // A row whose `item` has one of the values in `none` is left out. An object with "level_lock"
    // 0 thus has the same rules as one without that setting.
    const auto add = [&](const char* keyword, const char* item, std::initializer_list<const char*> none) {
        for (const Ref<SettingData>& row : settings.GetSettingDataVector(keyword))
            if (std::ranges::count(none, row->GetValue(item, "")) == 0) {
                rules.push_back(row->values);
                // The keyword becomes part of the rule, or equal values under two keywords, such
                // as the two kinds of status popup, would pass for the same rule.
                rules.back().push_back(keyword);
            }
    };
    add("level_lock", "value", {"", "0"});
    add("action_on_scene_complete", "second_value", {"", "show", "hide", "hard_show", "hard_hide"});
    add("lock_with_status", "value", {"", "0", "-1"});
    add("show_or_hide_on_stat", "status_id", {""});
    add("show_or_hide_on_stat_eq", "status_id", {""});
    add("action_if_coin_val_is_higher", "value", {""});
    add("get_status_for_coins", "status", {"", "0"});
    add("set_status_amount", "value", {"", "0"});
    add("increase_status_popup_with_coins", "value_2", {"", "0"});
    add("increase_status_popup_with_coins_v2", "value_2", {"", "0"});
    return rules;
}

/// Reconnects the effects and the skeleton of a carried-over object in the new scene.
void BringAlong(PlayObj& object)
{
    if (object.obj_effects) {
        object.Add(object.obj_effects);
        object.obj_effects->AssignNewContainer();
    }
    if (object.dragon_bones_obj)
        object.dragon_bones_obj->AddToWorldClock();
}

} // namespace

void SceneCarryOver::TransferAllReusableObjects()
{
    // The scene adopts the old background for the time being; `InitBackground` then decides
    // whether it stays.
    if (GamePlay::background_obj)
        scene.bg_cont->Add(scene.bg_img = GamePlay::background_obj);
    for (const Ref<PlayObj>& object : GamePlay::reusable_objects) {
        // Clears the mark of an earlier reuse, or `DisappearNonReusables` would pass over an
        // object that this scene has not claimed.
        object->is_reused = false;
        scene.obj_cont->Add(object);
    }
}

// The background

void SceneCarryOver::InitBackground(const Xml& scene_xml)
{
    scene.bg_res = ResourceList::GetResource(scene_xml.Child("background").Text());
    if (IsBackgroundReusable()) {
        scene.bg_res->ResetAge();
        scene.bg_cont->Add(scene.bg_img);
        return;
    }
    // This comes before the early return, so a scene without a background image doesn't keep the
    // old one. It must also come before the new image is stored, because it empties `bg_img`.
    RemoveBackground();
    const Ref<DisplayObject> image = scene.bg_res ? scene.bg_res->GetBitmap() : nullptr;
    if (!image)
        return;
    image->SetScale(CoverScale(*image));
    // Centers the image, and what doesn't fit sticks out equally on both sides: one that is 200
    // wider than the screen's default width starts at -100.
    image->SetPosition((Data::default_width - image->Width()) / 2,
                       (Data::default_height - image->Height()) / 2);
    // The setting is a percentage: 40 gives an alpha of 0.4, and without it the image is opaque.
    image->SetAlpha(scene.settings->GetReal("background_opacity", "value", 100) / 100);
    scene.bg_cont->Add(scene.bg_img = image);
}

bool SceneCarryOver::IsBackgroundReusable() const
{
    return scene.reuse_objects && scene.bg_res && scene.bg_img && GamePlay::background_res &&
           GamePlay::background_res->id == scene.bg_res->id;
}

void SceneCarryOver::RemoveBackground()
{
    if (const Ref<DisplayObject> image = std::exchange(scene.bg_img, nullptr))
        image->RemoveFromParent();
    GamePlay::background_res = nullptr;
}

// Objects

bool SceneCarryOver::IsObjectReusable(const Xml& xml)
{
    if (!scene.reuse_objects)
        return false;
    const auto settings = Make<SettingDataList>();
    if (const Xml element = xml.Child("settings"))
        settings->InitWithXML(element);
    const std::string id = settings->GetValue("obj_id", "value", "");
    if (xml.Child("type").Text() != ObjectTypes::TYPE_IMAGE)
        return false;

    const int image_id = ResourceUtils::ParseID(xml.Child("img_id").Text());
    const Point place = {Numbers::LeadingReal(xml.Child("pos_x").Text()),
                         Numbers::LeadingReal(xml.Child("pos_y").Text())};
    const auto rules = RulesOf(*settings);
    const auto fits = [&](const Ref<PlayObj>& object) {
        if (object->type != ObjectTypes::TYPE_IMAGE)
            return false;
        // There are two ways to match. The same `obj_id`, unless it is empty, is enough even if
        // the image or the place has changed. Otherwise the image and the initial position must be
        // equal, and the object must not have faded to an alpha of 0.
        const bool is_same = (!id.empty() && object->object_id == id) ||
                             (object->img_res && object->img_res->id == image_id &&
                              object->transf->initial_pos == place && object->Alpha() != 0);
        // Equal rules are required either way, so an image with another "level_lock" is built anew
        // whatever its id.
        return is_same && RulesOf(*object->settings) == rules;
    };
    std::vector<Ref<PlayObj>>& offered = GamePlay::reusable_objects;
    const auto found = std::find_if(offered.begin(), offered.end(), fits);
    if (found == offered.end())
        return false;

    // This must be a copy of the reference: after `erase`, the iterator no longer leads to this
    // object.
    const Ref<PlayObj> object = *found;
    offered.erase(found);
    ReuseObject(object);
    object->TransferObjSettings(xml, settings);
    if (const Ref<PlayImage> image = object.As<PlayImage>())
        image->RenewLock(xml, *settings);
    return true;
}

void SceneCarryOver::ReuseObject(const Ref<PlayObj>& object)
{
    object->is_reused = true;
    scene.Append(object);
    BringAlong(*object);
}

void SceneCarryOver::DisappearNonReusables()
{
    for (const Ref<PlayObj>& object : GamePlay::reusable_objects) {
        if (object->is_reused || object->Parent() != scene.obj_cont)
            continue;
        // A scene that reuses nothing removes the leftovers at once, together with their sounds
        // and without a disappear animation.
        if (!scene.reuse_objects) {
            object->StopSounds();
            object->RemoveFromParent();
            continue;
        }
        BringAlong(*object);
        // What has nothing to play is dismissed right away; the rest goes to `leaving`, where
        // `UpdateNonReusables` watches for the end.
        if (HasDisappeared(*object)) {
            scene.Dismiss(*object);
        } else {
            object->StartMovements(SettingDataList::DISAPPEAR_ANI);
            leaving.push_back(object);
        }
    }
    // Until this is set, `UpdateNonReusables` returns at once, so nothing is advanced while the
    // scene is still being built.
    scene.update_non_reusables = true;
}

void SceneCarryOver::UpdateNonReusables(double dt)
{
    if (!scene.update_non_reusables)
        return;
    for (size_t i = 0; i < leaving.size();) {
        // Don't call its `Update`, because the scene that it belonged to is gone.
        leaving[i]->motion.AnimateObject(dt);
        leaving[i]->obj_effects->Update(dt);
        // The index stays where it is after an `erase`, because the next object moves up into the
        // gap. With three objects, removing number 1 makes the former number 2 the next one to be
        // looked at.
        if (HasDisappeared(*leaving[i])) {
            scene.Dismiss(*leaving[i]);
            leaving.erase(leaving.begin() + i);
        } else {
            i++;
        }
    }
}

} // namespace Velm::Kivoro
