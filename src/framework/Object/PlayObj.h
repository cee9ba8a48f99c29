#pragma once

#include "animation/AnimationController/AnimationController.h"
#include "animation/VisualEffects/VisualEffects.h"
#include "data/Resources/Resource.h"
#include "data/TemplateSettings/SettingDataList.h"
#include "framework/Object/ObjectBase.h"
#include "framework/Object/ObjectMotion.h"
#include "framework/Object/ObjectTouch.h"
#include "framework/Object/ObjectVoice.h"

#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

class LockController;
class ObjectLook;
class ObjectRules;
class PlayStatusBar;

/// One object of a running scene, built from its `object` element. The scene passes it touches, updates it
/// every frame and polls its `state`:
///
///     auto image = AddObject<PlayImage>(object_xml); // in a scene: makes it, calls `Init` and shows it
///
/// Subclasses override the behaviour that differs and call the base class for the rest. The work is done by
/// five companions: `look` (image), `voice` (sounds), `motion` (animations), `hand` (touches) and `rules`
/// (status bars, coins and completed scenes). The fields that scenes read and write are here.
class PlayObj : public ObjectBase
{
public:
    enum // `state`
    {
        STAT_ENABLED,
        STAT_CLICKED,  // the scene handles the click and resets the state
        STAT_DELETING, // a subclass is in the process of removing it
        STAT_DELETED   // the scene removes it
    };
    enum // `effects_state`
    {
        EFFECTS_VISIBLE,
        EFFECTS_INVISIBLE // it is hidden, empty or transparent
    };
    /// A `scene_link` with this value opens the list of other games.
    static constexpr int LINK_MORE_APPS_ID = 2;

    /// Whether an object that is carried over to the next scene moves to that scene's position or keeps its
    /// own.
    static constexpr const char* REUSE_TYPE_NEW_TRANSFORM = "setting_reuse_type_new_transform";
    static constexpr const char* REUSE_TYPE_OLD_TRANSFORM = "setting_reuse_type_old_transform";

    explicit PlayObj(const Runtime::Symbol& art = {});

    /// Builds the object from its element, and starts its appear and idle animations and sounds. Without an
    /// element it keeps its current image and position. May use the seeded random generator.
    virtual void Init(const Runtime::Xml& xml = {});
    /// Applies the next scene's element to an object that is carried over. The object keeps its `settings`,
    /// its lock, its web address and its rules for status bars and coins.
    void TransferObjSettings(const Runtime::Xml& xml, const Runtime::Ref<SettingDataList>& settings);

    // Called every frame, in this order. `dt` is in seconds.
    virtual void Update(double dt);
    virtual void UpdateEffects(double dt);

    // Image
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    /// Moves the object towards an edge of a wide screen; see `ObjectAlign`.
    virtual void SetAlignment(int alignment);
    virtual bool PlayObjectAnimation(const std::string& keyword);
    virtual void PlayObjectIdleAnimation();
    virtual bool PlayFrameByLabel(const std::string& label, int frame = -1, bool loop = true);
    virtual void PlayDragonBonesAnimationForOtherObject(const std::string& keyword);
    void Resized() {}

    // Sounds
    /// Reads a sound setting and adds the sound to `sounds`, so that it stops and pauses with the object.
    /// Without the setting it is the built-in sound `default_id` (such as
    /// `SettingData::DEFAULT_SND_CORRECT`), or null. With `end_check` the scene doesn't end while the sound
    /// plays.
    Runtime::Ref<PlaySound> AddSound(std::string_view keyword, const std::string& default_id = "",
                                     bool end_check = true);
    void StopSounds() { voice.StopSounds(); }

    // Animations and effects
    virtual void InitMovements();
    /// Starts the animation for `keyword` on the object, on its image and on linked skeletons. Returns false
    /// if the object itself has no such animation.
    virtual bool StartMovements(const std::string& keyword);
    /// Plays a particle effect. Does nothing if the setting is null or its effect is "none".
    void PlayEffect(const Runtime::Ref<SettingData>& effect);
    void PlayIdleEffect() { PlayEffect(idle_effect); }
    void PlayOnHoldEffect() { PlayEffect(on_hold_effect); }
    virtual void PlayInteractiveEffect();
    Runtime::Rect GetEffectData(const std::string& keyword) const;

    // Touches
    /// Returns how well the touch hits: `TOUCH_NO`, `TOUCH_PARTIAL` or `TOUCH_FULL`.
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    /// Gives the object a new touch, which it follows until the finger is lifted.
    virtual void SetTouch(const Runtime::Ref<InputPoint>& touch);
    void PlayTouchStartEffect() { PlayEffect(touch_start_effect); }
    void PlayTouchEndEffect() { PlayEffect(touch_end_effect); }
    virtual void PlayClickAnim();
    void PlayClickEffect() { PlayEffect(click_effect); }
    virtual bool CanGoToLink();
    virtual void GoToLink();

    // Status bars and locks
    virtual void PlayCustomIdleAnimationByStatus();
    virtual void UpdateStatusBarLocks();
    virtual void SetStatusToSpecificValue();
    /// These two are empty callbacks for a lock whose owner needs no notification.
    void Unlocking(const Runtime::Ref<PlayObj>&) {}
    void Unlocked(const Runtime::Ref<PlayObj>&) {}

    // Queries for `SceneNeeds` and `Hint`
    /// Returns true if the child has done with it what the game asks for.
    virtual bool IsDone() const { return used; }
    /// Returns false if a tap on it no longer does anything.
    virtual bool CanBeTapped() const { return can_set_touch && !click_through; }
    virtual bool IsTargetOf(const Runtime::Ref<PlayObj>&) { return false; }
    virtual bool CanShowHint() { return true; }
    /// Override to return true if hints should point at the object even while it is invisible.
    virtual bool IsHintedWhileHidden() const { return false; }
    virtual Runtime::Rect GetHintArea();

    DragonBonesObject* Skeleton() const override { return dragon_bones_obj.Get(); }
    Runtime::Point ImageShift() const override;

    // Identity
    int state = STAT_ENABLED;
    std::string type; // see `ObjectTypes`
    int subtype = 0;  // see `ObjectSubType`
    OptionalText object_id;
    Runtime::Ref<SettingDataList> settings;
    Runtime::Xml lock_promo_data; // the elements that its locks are built from
    Runtime::Xml lock_level_data;
    Runtime::Xml lock_scene_data;
    bool used = false;      // the game is done with it, so hints skip it
    bool is_reused = false; // it was carried over from the previous scene
    bool in_map = false;

    // Image
    Runtime::Ref<Resource> img_res;
    Runtime::Ref<DragonBonesObject> dragon_bones_obj; // set if the image is a skeleton
    bool is_type_swf = false;                         // true if the image is a vector clip
    int alignment = 0;                                // see `ObjectAlign`
    /// Hidden by its rules. A scene drops the objects that are hidden when it starts.
    bool hidden_object = false;
    bool should_draw_into_smart = false; // it is drawn into the scene's only smart object
    std::string should_draw_into_smart2; // or: into the smart object with this id

    // Sounds
    Runtime::Ref<PlaySound> appear_sound;
    Runtime::Ref<PlaySound> idle_sound;
    Runtime::Ref<PlaySound> click_sound;
    Runtime::Ref<PlaySound> end_sound;
    Runtime::Ref<PlaySound> touch_start_sound;
    Runtime::Ref<PlaySound> touch_end_sound;
    /// The sounds that stop, pause and resume with the object. Entries may be null.
    std::vector<Runtime::Ref<PlaySound>> sounds;
    int sound_mode = ObjectVoice::SOUND_MODE_DONT_OVERRIDE;

    // Animations and effects
    Runtime::Ref<AnimationController> animator;
    Runtime::Ref<VisualEffects> obj_effects; // always its topmost child
    int effects_state = EFFECTS_VISIBLE;
    Runtime::Ref<SettingData> click_effect;
    Runtime::Ref<SettingData> on_hold_effect;
    Runtime::Ref<SettingData> idle_effect;
    Runtime::Ref<SettingData> touch_start_effect;
    Runtime::Ref<SettingData> touch_end_effect;
    Runtime::Ref<SettingData> interactive_effect; // set by subclasses
    std::string effect_keyword;                   // the name of the click effect
    std::string on_hold_effect_keyword;
    std::string idle_effect_keyword;
    std::string touch_start_effect_keyword;
    std::string touch_end_effect_keyword;
    std::string interactive_effect_keyword;
    std::optional<Runtime::Point> startPos; // where a tool returns to when it is released

    // Touches
    Runtime::Ref<InputPoint> touch; // the touch that it holds, or null
    bool can_set_touch = false;
    bool click_through = false; // touches pass through to the objects below
    bool click_on_touch_start = false;
    std::string link; // a web address that a tap opens
    bool url_in_webview = false;
    int scene_link = 0;     // the id of a scene that a tap opens, or 0
    bool goto_link = false; // asks the scene to follow `scene_link` now

    // Status bars, coins and locks
    std::string status_bar_id; // the bar that it raises when used correctly
    int status_amount = 0;     // how much it adds to that bar
    bool status_locked = false;
    Runtime::Ref<PlayStatusBar> status;            // the bar that locks it
    Runtime::Ref<PlayStatusBar> not_enough_status; // asks the scene for this bar's "not enough" pop-up
    Runtime::Ref<LockController> lock_controller;
    bool notify_level_locked = false; // asks the scene to signal that the player's level is too low

private:
    struct Companions; // those that scenes rarely call, so that this header doesn't need theirs
    const std::unique_ptr<Companions> companions;

public:
    ObjectLook& look; // include "framework/Object/ObjectLook.h" to use it
    ObjectVoice voice;
    ObjectMotion motion;
    ObjectTouch hand;
    ObjectRules& rules; // include "framework/Object/ObjectRules.h" to use it

protected:
    ~PlayObj() override;

    double rotate_to = 0; // degrees, added to the resting rotation and the animations

private:
    void ReadElement(const Runtime::Xml& xml);
    void ReadSwitch(bool& value, const char* keyword);
    void ReadSmartTargets(const SettingDataList& list);
    void TransferGeneralSettings(const Runtime::Xml& xml, const SettingDataList& list);
    void PlayDelayedAppear();

    friend class ObjectMotion;
};

/// Returns true if the effect setting is not null and its "keyword" is not "none".
bool HasEffect(const Runtime::Ref<SettingData>& effect);

} // namespace Velm::Kivoro
