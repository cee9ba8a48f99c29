/*
 * Holds one object in the editor: its settings, image, transform, drag state and scene lock.
 * `InitSettings` declares the settings, `InitWithXML` fills them from a saved document and
 * `GetXML` writes them back. The image decides which further settings exist, so `SetImage` and
 * `checkSwfSetting` declare sounds, animations and frames to suit it. `Update` runs every frame:
 * it steps the drag, which ends in an undo action, then shows or removes the scene lock and
 * updates the transform.
 */
#include "builder/Editor/EditorObj.h"

#include "builder/Editor/LockControllerEditor.h"
#include "builder/Editor/SettingTables.h"
#include "builder/UndoManager/UndoManager.h"
#include "core/Configuration/Config.h"
#include "data/ObjectSubType.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/Locks/LockBase.h"
#include "framework/Object/DragonBonesObject.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/Bitmap.h"

#include <algorithm>

namespace Velm::Builder
{

using namespace Runtime;
using namespace Kivoro;
using List = SettingDataList;

namespace
{

constexpr double FIRST_SCALE = 0.5; // images are drawn at twice their size in the scene

constexpr int TAPPED_SUBTYPES[] = {ObjectSubType::TYPE_BUTTON, ObjectSubType::TYPE_CORRECT_OBJECT,
                                   ObjectSubType::TYPE_GAME_OBJECT, ObjectSubType::TYPE_STICKER,
                                   ObjectSubType::TYPE_TOOL};

// Only the text is escaped, so `name` must already be a valid element name.
std::string Element(const std::string& name, const std::string& text)
{
    return "<" + name + ">" + Text::EscapeXml(text) + "</" + name + ">";
}

// A missing value counts as "0", so only a stored text other than exactly "0" makes this true.
bool HasValueBesideZero(const List& list, const char* keyword, const char* item)
{
    return std::ranges::any_of(list.GetValuesArray(keyword, item),
                               [](const OptionalText& value) { return value.value_or("0") != "0"; });
}

/// Returns the value of the first "coin_value" row, which older documents have for coins and experience.
OptionalText OldCoinValue(const Xml& settings)
{
    for (const Xml& row : settings.Children("setting")) {
        if (row.Attribute("keyword") != "coin_value")
            continue;
        // The first "coin_value" row decides. If it has several items, or one with another name,
        // the search ends without a value.
        if (row.Count("item") == 1 && row.Child("item").Attribute("name") == "value")
            return row.Child("item").Attribute("value");
        break;
    }
    return {};
}

void TakeValues(SettingData& setting, const SettingData& from)
{
    if (setting.keyword == SettingData::CHANGE_FRAME) // its items have no names
        setting.values = from.values;
    // `names` and `values` run in parallel. Items that only `setting` has are kept.
    for (size_t i = 0; i < from.names.size(); i++)
        setting.AddValue(from.names[i], from.values[i]);
    // `MigrateCoins` leaves settings with this mark alone. The added state is passed on, but never
    // taken away.
    setting.changed_by_user = true;
    if (from.setting_state == SettingData::SETTING_STATE_ADDED)
        setting.setting_state = SettingData::SETTING_STATE_ADDED;
}

} // namespace

// `default_objects` is filled before any image or lock is added, so it holds just the art's own
// children, which `HandleDefaultObjects` hides and shows.
EditorObj::EditorObj(const Symbol& art)
    : ObjectBase(art)
    , default_objects(Children())
{
    transf = Make<TouchTransform>(this);
}

EditorObj::~EditorObj() = default;

// Settings

void EditorObj::InitSettings()
{
    // An existing list is kept, so a second call declares into the same one.
    if (!settings)
        settings = Make<List>();
    PrepareAnimationSettings();
    SettingTables::DeclareMain(*this);
    SettingTables::DeclareSounds(*this);
    SettingTables::DeclareEffects(*this);
    // Must follow the declarations, since it removes presets from the choices of settings that
    // they add.
    FilterAnimations();
    if (Config::custom_status_bar_enabled)
        SettingTables::DeclareStatusBars(*this);
    SettingTables::DeclareClosing(*this);
}

void EditorObj::PrepareAnimationSettings()
{
    if (settings)
        SettingTables::DeclareAnimations(*this);
}

void EditorObj::FilterAnimations()
{
    // Only the choices offered in the editor shrink; a value that is already stored is not
    // touched. Keywords without a setting are skipped.
    for (const auto& [keyword, presets] : disabled_animations)
        if (const Ref<SettingData> setting = settings->GetDependency(keyword))
            for (const std::string& preset : presets)
                std::erase(setting->editor_data.Items(), Value(preset));
}

void EditorObj::SetSubType(int subtype)
{
    obj_subtype = subtype;
    obj_title = ObjectSubType::GetTitleByType(subtype);
    // Has no effect until the click animation has been declared. While loading, this runs before
    // the saved settings are read.
    if (std::ranges::count(TAPPED_SUBTYPES, subtype))
        SetDefaultAnimation(List::CLICK_ANI, "pulsate_click");
}

void EditorObj::SetDefaultAnimation(const std::string& keyword, const std::string& animation, double speed)
{
    const Ref<SettingData> setting = settings ? settings->GetDependency(keyword) : nullptr;
    if (!setting)
        return;
    // This is the item named "keyword", which holds the chosen animation, and not the keyword of
    // the setting itself.
    setting->SetValue("keyword", animation);
    // A speed of -1 leaves the stored one as it is.
    if (speed != -1)
        setting->SetValue("speed", Numbers::ToText(speed));
}

void EditorObj::RemoveAnimations()
{
    for (const char* keyword : {List::IDLE_ANI, List::APPEAR_ANI, List::DISAPPEAR_ANI, List::CLICK_ANI,
                                List::CORRECT_ANI, List::WRONG_ANI})
        settings->RemoveSettingByKeyword(keyword);
}

void EditorObj::RemoveEffects()
{
    for (const char* keyword : {List::EFF_ON_CLICK, List::EFF_ON_HOLD, List::EFF_ON_IDLE})
        settings->RemoveSettingByKeyword(keyword);
}

void EditorObj::RemoveWrongSymbolsFromObjectID()
{
    // Goes through every "obj_id" row, and writes only those that change: a<b> becomes ab.
    // `GetXML` calls this before it writes anything.
    for (const Ref<SettingData>& setting : settings->GetSettingDataVector("obj_id")) {
        std::string id = setting->GetValue("value", "");
        if (std::erase_if(id, [](char c) { return c == '<' || c == '>' || c == '"'; }) > 0)
            setting->SetValue("value", id);
    }
}

SettingData::Dependency EditorObj::GenerateDependency(const List& list, const std::string& keyword,
                                                      const std::string& item, const std::string& value)
{
    return {list.GetDependency(keyword), item, value};
}

bool EditorObj::HasOldIncreasePopupSetting() const
{
    return HasValueBesideZero(*settings, "increase_status_popup", "value");
}

bool EditorObj::HasOldIncreaseWithPopupSetting() const
{
    return HasValueBesideZero(*settings, "increase_status_popup_with_coins", "value_1");
}

bool EditorObj::IsObjectLockedWithScene() const
{
    // Either action counts, so an object that a scene unlocks also shows the scene lock in
    // `UpdateSceneLock`.
    return std::ranges::any_of(
        settings->GetValuesArray("action_on_scene_complete", "second_value"),
        [](const OptionalText& action) { return action == "lock" || action == "unlock"; });
}

bool EditorObj::IsObjectLockedWithSceneOld() const
{
    return HasValueBesideZero(*settings, "level_lock", "value");
}

bool EditorObj::IsObjectLockedWithLevel() const
{
    return std::ranges::any_of(
        settings->GetValuesArray("lock_with_level", "value"),
        [](const OptionalText& level) { return Numbers::Integer(level.value_or("")) > 0; });
}

// As XML

void EditorObj::InitWithXML(const Xml& xml)
{
    // `InitSettings` must have run, since the list is used below without a test. Elements that are
    // absent leave their fields unchanged.
    if (const Xml element = xml.Child("type"))
        type = element.Text();
    if (const Xml element = xml.Child("subtype"))
        SetSubType(Numbers::Integer(element.Text()));
    if (const Xml element = xml.Child("link"))
        link = element.Text();

    const Xml settings_element = xml.Child("settings");
    if (settings_element)
        setting_data = settings_element; // first, since it decides which frame setting the image gets
    // 0 means no image, and is what `GetXML` writes for an object without one.
    if (const int id = ResourceUtils::ParseID(xml.Child("img_id").Text())) {
        SetImage(ResourceList::GetResource(id));
        checkSwfSetting();
    }
    if (settings_element) {
        // Read after the image is set, because the image brings settings of its own, such as
        // frames and sound events.
        document.Read(*settings, setting_data);
        object_id = settings->GetValue("obj_id", "value");
        MigrateCoins();
    }

    // These elements are only stored here. `UpdateSceneLock` builds the scene lock from
    // `lock_scene_data` later.
    for (const auto& [name, kept] :
         {std::pair("lock_obj", &lock_promo_data), std::pair("lock_level_obj", &lock_level_data),
          std::pair("scene_lock_obj", &lock_scene_data)})
        if (const Xml element = xml.Child(name))
            *kept = element;
    // Comes after `SetImage`, which gives a first image the default scale and sets the default
    // size.
    transf->InitWithXML(xml);
}

void EditorObj::MigrateCoins()
{
    // One old value serves both settings: an old 5 becomes 5 coins and 5 experience, except where
    // a setting is marked as changed and keeps its own.
    const OptionalText value = OldCoinValue(setting_data);
    for (const char* keyword : {"give_coins", "give_exp"})
        if (const Ref<SettingData> setting = settings->GetDependency(keyword);
            value && setting && !setting->changed_by_user)
            setting->SetValue("value", value);
}

std::string EditorObj::GetXML(const std::string& prefix)
{
    RemoveWrongSymbolsFromObjectID();
    std::string xml = prefix + Element("type", type.value_or(""));
    xml += Element("subtype", Numbers::ToText(obj_subtype));
    xml += Element("img_id", image ? image->GetIDString() : "0");
    xml += Element("depth_index", Numbers::ToText(depth_index));
    xml += Element("align", Numbers::ToText(align));
    if (link)
        xml += Element("link", *link);
    xml += transf->GetXML() + document.Write(*settings);
    return lock_controller_editor ? xml + lock_controller_editor->GetXML() : xml;
}

// Takes over the values of `other` for the keywords that this object has, and ignores the rest.
// Main rows are overwritten in place, while each duplicated row of `other` becomes a new row here.
// With one main and two duplicated rows, the main one is merged and two are added. Returns the
// merged settings as XML.
std::string EditorObj::MergeSettings(const List& other)
{
    std::vector<Ref<SettingData>> further_rows;
    for (const Ref<SettingData>& setting : *settings) {
        if (setting != settings->GetDependency(setting->keyword))
            continue; // each keyword is merged once
        for (const Ref<SettingData>& theirs : other.GetSettingDataVector(setting->keyword)) {
            if (theirs->setting_type == SettingData::SETTING_TYPE_DUBLICATED_SETTING)
                further_rows.push_back(theirs);
            else
                TakeValues(*setting, *theirs);
        }
    }
    // Added only now, because the loop above iterates over the same list.
    for (const Ref<SettingData>& theirs : further_rows) {
        const auto row = Make<SettingData>(theirs->keyword);
        row->AppendFromSettingData(*theirs);
        TakeValues(*row, *theirs);
        settings->Add(row, true);
    }
    return document.Write(*settings);
}

// The image

void EditorObj::SetImage(const ResourceRef& given)
{
    // NOLINTNEXTLINE(performance-unnecessary-copy-initialization)
    const ResourceRef resource = given; // which may be the field `image`
    ResetImage();
    image = resource;
    if (resource) {
        const Ref<DisplayObject> shown = resource->GetBitmap();
        // The resource stays in `image` although nothing is shown, and the declarations below are
        // skipped.
        if (!shown)
            return;
        StopAllClips(shown);
        // Must come before `Skeleton`, which looks at the object being shown.
        ShowImage(shown);
        if (const DragonBonesObject* skeleton = Skeleton())
            DeclareSoundEvents(*skeleton);
    }
    InitSwfAnimationSetting();
    SettingTables::DeclareActionsForOthers(*this);
}

// Reads position and size from `image`, which must therefore be set before the call.
void EditorObj::ShowImage(const Ref<DisplayObject>& shown)
{
    shown->SetPosition(image->Corner());
    Add(image_obj = shown);
    transf->default_width = image->img_width;
    transf->default_height = image->img_height;
}

// Takes the picture off the stage but leaves `image` alone. Returns whether there was one, which
// tells `ResetImage` if a scale is already in use.
bool EditorObj::RemoveImage()
{
    const Ref<DisplayObject> shown = std::exchange(image_obj, nullptr);
    if (shown)
        shown->RemoveFromParent();
    return bool(shown);
}

void EditorObj::ResetImage()
{
    // Only a first image gets the default scale. One that replaces another at a scale of 0.8 is
    // shown at 0.8 too.
    if (!RemoveImage())
        transf->SetScale(FIRST_SCALE, FIRST_SCALE);
}

void EditorObj::ResetToDefault()
{
    SetImage(nullptr);
    // Needed because `SetImage` keeps the scale when it has just removed an image.
    transf->SetScale(FIRST_SCALE, FIRST_SCALE);
}

// Returns null if nothing is shown or the image is of another kind. The pointer is borrowed from
// `image_obj`, so don't keep it across a change of image.
DragonBonesObject* EditorObj::Skeleton() const
{
    return image_obj.As<DragonBonesObject>().Get();
}

void EditorObj::StopAllClips(const Ref<DisplayObject>& object)
{
    const auto clip = object.As<Clip>();
    if (!clip)
        return;
    // Goes to the first frame before listing the children, so those of that frame are the ones
    // stopped. The search descends only through clips.
    clip->GoToAndStop(1);
    for (const Ref<DisplayObject>& child : clip->Children())
        StopAllClips(child);
}

void EditorObj::HandleDefaultObjects(const ResourceRef& resource)
{
    // The art's children are in one list at a time, and the swap at the end records whether they
    // are hidden. Hidden children return only on a call without a resource.
    const bool hides = hidden_objects.empty();
    if (!hides && resource)
        return;
    for (const Ref<DisplayObject>& child : hides ? default_objects : hidden_objects)
        child->SetVisible(!hides);
    std::swap(default_objects, hidden_objects);
}

// The settings that come with an image

void EditorObj::DeclareSoundEvents(const DragonBonesObject& skeleton)
{
    for (const std::string& event : skeleton.sound_events) {
        // Checked before the declaration, after which the setting would be found in any case. Only
        // a new event is filled from the loaded XML, so one that exists keeps its current values.
        const bool is_new = !settings->GetDependency(event);
        SettingTables::DeclareSoundEvent(*this, event);
        if (is_new)
            document.Read(*settings, setting_data, event);
    }
}

void EditorObj::InitSwfAnimationSetting()
{
    if (HasClipImage() && image_obj)
        SettingTables::DeclareClipAnimations(*this);
    if (!HasSkeletonImage())
        return;
    // A skeleton without an armature is replaced by a plain bitmap. `RemoveImage` is used instead
    // of `ResetImage` so that the scale isn't affected, and afterwards `Skeleton` returns null.
    if (const DragonBonesObject* skeleton = Skeleton(); skeleton && !skeleton->armature) {
        image->InitEmpty();
        RemoveImage();
        ShowImage(Make<Bitmap>(image->bitmap_data));
    }
    SettingTables::DeclareSkeletonAnimations(*this);
}

// Offers as many frames as the clip has, or as many as the skeleton has animations. Other images
// get no frame setting.
void EditorObj::checkSwfSetting()
{
    if (const auto clip = image_obj.As<Clip>(); clip && HasClipImage())
        SettingTables::DeclareFrames(*this, clip->TotalFrames());
    else if (const DragonBonesObject* skeleton = Skeleton(); skeleton && skeleton->armature)
        SettingTables::DeclareFrames(*this, skeleton->AnimationsCount());
    else
        return;
    InitSettingChangeFrame();
}

/// An object that was saved with the older frame setting keeps it. Every other is offered the newer one.
void EditorObj::InitSettingChangeFrame()
{
    settings->InitSettingFrame(setting_data);
    // Values in the older setting show that the object was saved with it. It is looked up without
    // a test, so it must exist by now.
    const bool has_older = !settings->GetDependency(SettingData::CHANGE_FRAME)->values.empty();
    settings->RemoveSettingByKeyword(has_older ? "change_frame_new" : SettingData::CHANGE_FRAME);
}

// Touches and frames

Ref<EditorObj> EditorObj::SetTouch(const Ref<InputPoint>& touch)
{
    // Remembered before the transform takes the new touch, to see whether that touch has replaced
    // the first finger. A second finger leaves `touch1` as it was, and the drag goes on.
    const Ref<InputPoint> dragging = transf->touch1;
    transf->SetTouch(touch);
    // The last drag ends here if the next one begins before its finger is forgotten.
    if (dragging && transf->touch1 == touch)
        EndDrag();
    // Kept for the undo action, because `UpdateDrag` reaches `STAT_START_DRAG` later, when the
    // object may already have moved.
    touch_pos = {transf->pos_x, transf->pos_y};
    return this;
}

void EditorObj::Delete()
{
    // `UpdateDrag` has no case for this state, so it doesn't leave it.
    state = STAT_DELETED;
    transf->ClearTouches();
}

void EditorObj::Update(double dt)
{
    UpdateDrag();
    // In the frame that creates a lock, neither the transform nor the lock is updated.
    if (UpdateSceneLock())
        return;
    transf->Update(dt);
    if (lock_controller_editor)
        lock_controller_editor->Update(dt);
}

void EditorObj::EndDrag()
{
    // Only a drag that has reached `STAT_DRAG` has a valid `undo_start_pos`; an earlier end adds
    // no undo action.
    if (state == STAT_DRAG)
        UndoManager::AddAction({transf,
                                TouchTransform::UNDO_ACTION_MOVE,
                                {transf->undo_start_pos, Point{transf->pos_x, transf->pos_y}}});
    state = STAT_END_DRAG;
}

// Takes one step per frame. A touch seen in frame 1 gives `STAT_START_DRAG`, frame 2 stores the
// start position and enters `STAT_DRAG`, and the first frame without the touch ends it.
// `STAT_END_DRAG` then lasts until the next update.
void EditorObj::UpdateDrag()
{
    switch (state) {
    case STAT_STATIC:
        if (transf->touch1)
            state = STAT_START_DRAG;
        break;
    case STAT_START_DRAG:
        transf->undo_start_pos = touch_pos;
        state = STAT_DRAG;
        break;
    case STAT_DRAG:
        if (transf->touch1) {
            // Follows the touch in every frame, so a press that hasn't moved sets it to false.
            modified = transf->touch1->distance != 0;
            break;
        }
        EndDrag();
        break;
    case STAT_END_DRAG:
        state = STAT_STATIC;
    }
}

/// Shows a scene lock for as long as the settings ask for one. Returns true when it has just made it.
bool EditorObj::UpdateSceneLock()
{
    if (!IsObjectLockedWithScene() && !IsObjectLockedWithSceneOld()) {
        // Locks of other types are left in place, and below they also prevent a scene lock from
        // being made.
        if (lock_controller_editor && lock_controller_editor->GetLockType() == LockBase::TYPE_SCENE_LOCK)
            std::exchange(lock_controller_editor, nullptr)->RemoveFromParent();
        return false;
    }
    if (lock_controller_editor)
        return false;
    const auto lock = Make<LockControllerEditor>();
    // On failure the field stays null, so the next update tries again.
    if (!lock->InitSceneLock(lock_scene_data))
        return false;
    Add(lock_controller_editor = lock);
    return true;
}

// Children that stand upright

void EditorObj::IgnoreParentTransformation(DisplayObject& child, int) const
{
    Matrix inverse = transf->translation_obj.Lock()->GetMatrix().Inverted();
    // Without its translation, the inverse cancels only the parent's rotation and scale, and the
    // child still moves along with the parent.
    inverse.tx = inverse.ty = 0;
    child.SetMatrix(inverse);
}

void EditorObj::IgnoreEditorObjTransform(EditorObj& child) const
{
    // A scale of 0 can't be inverted, so the child keeps its matrix.
    if (transf->scale_x == 0 || transf->scale_y == 0)
        return;
    // Undoes this object's rotation and scale, then applies the child's own. With rotations of 30
    // here and 10 in the child, the turn is -20; a scale of 2 here contributes a factor of 0.5.
    child.SetMatrix(Matrix()
                        .Rotate(ToRadians(-transf->rotation))
                        .Rotate(ToRadians(child.transf->rotation))
                        .Scale(1 / transf->scale_x, 1 / transf->scale_y)
                        .Scale(child.ScaleX() / 2, child.ScaleY() / 2)
                        .Translate(child.transf->pos_x, child.transf->pos_y));
}

} // namespace Velm::Builder
