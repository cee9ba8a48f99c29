#pragma once

#include "builder/Editor/SettingChoices.h"
#include "builder/Editor/SettingsDocument.h"
#include "data/Resources/Resource.h"
#include "framework/Object/ObjectBase.h"

#include "runtime/data/Xml.h"

#include <map>

namespace Velm::Builder
{

class LockControllerEditor;

/// A scene object as the builder edits it: the twin of `PlayObj`. It declares every setting that an object
/// can have, reads and writes the object's element, and can be dragged, with undo.
///
///     const auto object = Make<EditorObj>();
///     object->InitWithXML(element);
///     ... // `SetTouch` for each touch on it, `Update` in every frame
///     document += "<object>" + object->GetXML() + "</object>";
class EditorObj : public Kivoro::ObjectBase
{
public:
    enum // `state`
    {
        STAT_STATIC,
        STAT_START_DRAG,
        STAT_DRAG,
        STAT_END_DRAG,
        STAT_DELETED,
        STAT_CHANGE_OBJECT_TYPE, // only the builder enters the last two
        STAT_DELETING
    };
    using ResourceRef = Runtime::Ref<Kivoro::Resource>;

    explicit EditorObj(const Runtime::Symbol& art = {});
    void Created() override { InitSettings(); } // so that the override of a subclass runs

    // As XML

    /// Reads an object's element. What is absent stays as it is. The depth and the alignment are the
    /// builder's to set.
    virtual void InitWithXML(const Runtime::Xml& xml);
    /// Returns the prefix and the children of the object's element. Side effect: cleans the object's id.
    virtual std::string GetXML(const std::string& prefix = "");
    /// Takes the values of the settings that both lists have, and returns this object's `settings` element.
    std::string MergeSettings(const Kivoro::SettingDataList& other);

    // Its image

    /// Shows the resource, centred and standing still, and declares the settings that come with it.
    void SetImage(const ResourceRef& resource) override;
    void ReplaceWithImage(const ResourceRef& resource) { SetImage(resource); }
    void InitWithImage(const ResourceRef& resource) { SetImage(resource); }
    /// Removes the image. An object without one gets the scale for its first image instead.
    virtual void ResetImage();
    virtual void ResetToDefault();
    /// Hides the children that the object's art has placed. Once they are hidden, null shows them again.
    void HandleDefaultObjects(const ResourceRef& resource);
    static void StopAllClips(const Runtime::Ref<DisplayObject>& object);
    bool HasClipImage() const { return image && image->type == Kivoro::Resource::TYPE_SWF; }
    bool HasSkeletonImage() const { return image && image->type == Kivoro::Resource::TYPE_DRAGON_BONES; }
    Kivoro::DragonBonesObject* Skeleton() const override;

    // Its settings

    /// Side effect: objects that are made for tapping get a click animation.
    void SetSubType(int subtype);
    void SetDefaultAnimation(const std::string& keyword, const std::string& animation, double speed = -1);
    void RemoveAnimations();
    void RemoveEffects();
    void RemoveWrongSymbolsFromObjectID();
    static Kivoro::SettingData::Dependency GenerateDependency(const Kivoro::SettingDataList& list,
                                                              const std::string& keyword,
                                                              const std::string& item = "value",
                                                              const std::string& value = "1");
    bool HasOldIncreasePopupSetting() const;
    bool HasOldIncreaseWithPopupSetting() const;
    bool IsObjectLockedWithScene() const;
    bool IsObjectLockedWithSceneOld() const;
    bool IsObjectLockedWithLevel() const;

    // Touches and frames

    /// The first touch drags the object, while `transf->active_movement` is on; a second one pinches it.
    Runtime::Ref<EditorObj> SetTouch(const Runtime::Ref<InputPoint>& touch);
    virtual void Update(double dt);
    virtual void Delete();

    // For subclasses whose children must not turn and grow with them

    void IgnoreParentTransformation(DisplayObject& child, int direction = 1) const;
    void IgnoreEditorObjTransform(EditorObj& child) const;
    virtual void ChildrenIgnoreParentTransform() {}
    static double FlipTargetArrow(int direction) { return direction < 0 ? 180 : 0; }

    Kivoro::OptionalText type; // see `ObjectTypes`
    int obj_subtype = 0;       // see `ObjectSubType`
    std::string obj_title;     // of the subtype
    Kivoro::OptionalText link;
    Kivoro::OptionalText object_id = ""; // the setting "obj_id" as it was read
    int align = 0;                       // see `ObjectAlign`
    ResourceRef image;

    Runtime::Ref<Kivoro::SettingDataList> settings;
    const SettingChoices choices{*this};
    Runtime::Xml setting_data; // the `settings` element that was read last
    /// Presets that the object doesn't offer, by animation keyword. A subclass fills it before it calls the
    /// base `InitSettings`.
    std::map<std::string, std::vector<std::string>> disabled_animations;
    std::string custom_dragon_bones_ani; // titles of two more animations that a subclass may offer
    std::string custom_dragon_bones_ani_b;

    int state = STAT_STATIC;
    bool modified = false;    // the finger that drags it has moved
    Runtime::Point touch_pos; // where the object stood when it was touched

    /// The lock that it shows and writes. A scene lock comes by itself; the builder makes all others, from
    /// the elements below.
    Runtime::Ref<LockControllerEditor> lock_controller_editor;
    Runtime::Xml lock_promo_data, lock_level_data, lock_scene_data;

    std::vector<Runtime::Ref<DisplayObject>> default_objects, hidden_objects; // children placed by its art

    // Kept for the builder
    bool save_to_xml = true;
    bool reset_to_default = false;
    double lock_level = 0;

protected:
    ~EditorObj() override;

    /// Declares the settings of a new object. An override calls the base first.
    virtual void InitSettings();
    void PrepareAnimationSettings();
    void FilterAnimations();
    /// Returns false when no image was shown.
    bool RemoveImage();

private:
    void ShowImage(const Runtime::Ref<DisplayObject>& shown);
    void DeclareSoundEvents(const Kivoro::DragonBonesObject& skeleton);
    void InitSwfAnimationSetting();
    void checkSwfSetting();
    void InitSettingChangeFrame();
    void MigrateCoins();
    void UpdateDrag();
    void EndDrag();
    bool UpdateSceneLock();

    SettingsDocument document;
};

} // namespace Velm::Builder
