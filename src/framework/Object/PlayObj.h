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

/// One object of a running scene, built from its `object` element. The scene offers it touches, updates it
/// every frame and polls its state:
///
///     auto image = AddObject<PlayImage>(object_xml); // in a scene: makes it, calls `Init` and shows it
///
/// Kinds of objects override what they do otherwise and call the base for the rest. Five companions do the
/// work: what it shows, what it sounds like, how it moves, how it takes a touch, and how status bars, coins
/// and completed scenes change it. What scenes read and write stands here.
class PlayObj : public ObjectBase
{
public:
    enum // `state`
    {
        STAT_ENABLED,
        STAT_CLICKED,  // the scene acts on it and sets it back
        STAT_DELETING, // its own kind is taking it away
        STAT_DELETED   // the scene removes it
    };
    enum // `effects_state`
    {
        EFFECTS_VISIBLE,
        EFFECTS_INVISIBLE // it is hidden, empty or transparent
    };
    static constexpr int LINK_MORE_APPS_ID = 2; // a scene link to other games

    /// How an object that goes on in the next scene finds its place there.
    static constexpr const char* REUSE_TYPE_NEW_TRANSFORM = "setting_reuse_type_new_transform";
    static constexpr const char* REUSE_TYPE_OLD_TRANSFORM = "setting_reuse_type_old_transform";

    explicit PlayObj(const Runtime::Symbol& art = {});

    /// Builds it from its element, or from nothing but what it holds already.
    virtual void Init(const Runtime::Xml& xml = {});
    /// Goes on in the next scene as that scene's element says. It keeps its own `settings`, its lock, its
    /// address and what status bars and coins do to it.
    void TransferObjSettings(const Runtime::Xml& xml, const Runtime::Ref<SettingDataList>& settings);

    // Every frame, in this order
    virtual void Update(double dt);
    virtual void UpdateEffects(double dt);

    // What it shows
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    virtual void SetAlignment(int alignment); // moves it by the screen's borders
    virtual bool PlayObjectAnimation(const std::string& keyword);
    virtual void PlayObjectIdleAnimation();
    virtual bool PlayFrameByLabel(const std::string& label, int frame = -1, bool loop = true);
    virtual void PlayDragonBonesAnimationForOtherObject(const std::string& keyword);
    void Resized() {}

    // What it sounds like
    /// Reads a sound setting and adds the sound to `sounds`, so that it stops and pauses with the object.
    /// Without the setting it is the built-in sound `default_id` (such as
    /// `SettingData::DEFAULT_SND_CORRECT`), or null. With `end_check` the scene doesn't end while the sound
    /// plays.
    Runtime::Ref<PlaySound> AddSound(std::string_view keyword, const std::string& default_id = "",
                                     bool end_check = true);
    virtual void StopSounds();

    // How it moves
    virtual void InitMovements();
    /// On every level: itself, its image, its partners. False when it has no such animation of its own.
    virtual bool StartMovements(const std::string& keyword);
    void PlayEffect(const Runtime::Ref<SettingData>& effect); // if it names one
    virtual void PlayIdleEffect();
    virtual void PlayOnHoldEffect();
    virtual void PlayInteractiveEffect();
    virtual Runtime::Rect GetEffectData(const std::string& keyword) const;

    // How it takes a touch
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    virtual void SetTouch(const Runtime::Ref<InputPoint>& touch);
    virtual void PlayTouchStartEffect();
    virtual void PlayTouchEndEffect();
    virtual void PlayClickAnim();
    virtual void PlayClickEffect();
    virtual bool CanGoToLink();
    virtual void GoToLink();

    // How status bars change it
    virtual void PlayCustomIdleAnimationByStatus();
    virtual void UpdateStatusBarLocks();
    virtual void SetStatusToSpecificValue();
    void Unlocking(const Runtime::Ref<PlayObj>&) {} // for a lock that has nobody else to tell
    void Unlocked(const Runtime::Ref<PlayObj>&) {}

    // What an idle hint asks
    virtual bool IsTargetOf(const Runtime::Ref<PlayObj>&) { return false; }
    virtual bool CanShowHint() { return true; }
    virtual bool IsHintedWhileHidden() const { return false; } // it stands for a place, seen or not
    virtual Runtime::Rect GetHintArea();

    DragonBonesObject* Skeleton() const override { return dragon_bones_obj.Get(); }
    Runtime::Point ImageShift() const override;

    // What it is
    int state = STAT_ENABLED;
    std::string type; // see `ObjectTypes`
    int subtype = 0;  // see `ObjectSubType`
    OptionalText object_id;
    Runtime::Ref<SettingDataList> settings;
    Runtime::Xml lock_promo_data; // what its locks are made from
    Runtime::Xml lock_level_data;
    Runtime::Xml lock_scene_data;
    bool used = false;      // in the scene's game; hints leave it alone
    bool is_reused = false; // it came from the scene before
    bool in_map = false;

    // What it shows
    Runtime::Ref<Resource> img_res;
    Runtime::Ref<DragonBonesObject> dragon_bones_obj; // when its image is a skeleton
    bool is_type_swf = false;                         // ... or a vector clip
    int alignment = 0;                                // see `ObjectAlign`
    bool hidden_object = false;                       // by its rules; hidden at the start, it is dropped
    bool should_draw_into_smart = false;              // into the scene's only smart object
    std::string should_draw_into_smart2;              // into the one of this id

    // What it sounds like
    Runtime::Ref<PlaySound> appear_sound;
    Runtime::Ref<PlaySound> idle_sound;
    Runtime::Ref<PlaySound> click_sound;
    Runtime::Ref<PlaySound> end_sound;
    Runtime::Ref<PlaySound> touch_start_sound;
    Runtime::Ref<PlaySound> touch_end_sound;
    std::vector<Runtime::Ref<PlaySound>> sounds; // all that stop, pause and go on with it; some may be none
    int sound_mode = ObjectVoice::SOUND_MODE_DONT_OVERRIDE;

    // How it moves
    Runtime::Ref<AnimationController> animator;
    Runtime::Ref<VisualEffects> obj_effects; // always its topmost child
    int effects_state = EFFECTS_VISIBLE;
    Runtime::Ref<SettingData> click_effect;
    Runtime::Ref<SettingData> on_hold_effect;
    Runtime::Ref<SettingData> idle_effect;
    Runtime::Ref<SettingData> touch_start_effect;
    Runtime::Ref<SettingData> touch_end_effect;
    Runtime::Ref<SettingData> interactive_effect; // kinds of objects set it
    std::string effect_keyword;                   // of the click effect
    std::string on_hold_effect_keyword;
    std::string idle_effect_keyword;
    std::string touch_start_effect_keyword;
    std::string touch_end_effect_keyword;
    std::string interactive_effect_keyword;
    std::optional<Runtime::Point> startPos; // where a tool goes back to

    // How it takes a touch
    Runtime::Ref<InputPoint> touch; // the one that it holds
    bool can_set_touch = false;
    bool click_through = false; // touches go to what lies below
    bool click_on_touch_start = false;
    std::string link; // an address to open
    bool url_in_webview = false;
    int scene_link = 0;     // a scene to open
    bool goto_link = false; // ... now

    // How status bars, coins and locks change it
    std::string status_bar_id; // the bar that it raises when used correctly
    int status_amount = 0;     // ... by so much
    bool status_locked = false;
    Runtime::Ref<PlayStatusBar> status;            // the bar that locks it
    Runtime::Ref<PlayStatusBar> not_enough_status; // one to offer the player more of
    Runtime::Ref<LockController> lock_controller;
    bool notify_level_locked = false; // the player is told to earn experience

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

    double rotate_to = 0; // degrees beyond its place and its animations

private:
    void ReadElement(const Runtime::Xml& xml);
    void ReadSwitch(bool& value, const char* keyword);
    void ReadSmartTargets(const SettingDataList& list);
    void TransferGeneralSettings(const Runtime::Xml& xml, const SettingDataList& list);
    void PlayDelayedAppear();

    friend class ObjectMotion;
};

/// An effect setting's "keyword" names something to play.
bool HasEffect(const Runtime::Ref<SettingData>& effect);

} // namespace Velm::Kivoro
