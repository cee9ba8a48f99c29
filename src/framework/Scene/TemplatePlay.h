#pragma once

#include "animation/VisualEffects/GlobalEffects.h"
#include "data/AppData/TemplateData.h"
#include "framework/Hints/Hint.h"
#include "framework/Object/PlayObj.h"
#include "framework/Scene/Reward.h"
#include "framework/SceneButtons/PlayButtonList.h"

#include <optional>

namespace Velm::Kivoro
{

class BannerManager;
class Farewell;
class GuiCoins;
class PhotoGallery;
class SceneCarryOver;
class SceneLinks;
class SceneTester;
class SceneTouch;
class SceneVideo;
class SoundtrackList;
class StatusOffer;

/// One running scene of a branch. The game window creates it, calls `Init` with the scene's data and then
/// `Update` every frame, and polls its state and its rewards:
///
///     PostReward(Reward::Of(*card), card->Position());
///     ...
///     TimeOut(); // won
///
/// A kind of scene derives from it and overrides the steps below. An override calls the base method as well:
/// usually first, but last where the base must see the subclass's changes (`Init` needs whatever `InitObject`
/// reads). It builds its own objects in `InitObject`:
///
///     void Template20Play::InitObject(const Xml& xml)
///     {
///         if (xml.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
///             cards.push_back(AddObject<Template20PlayCard>(xml));
///         else
///             TemplatePlay::InitObject(xml);
///     }
///
/// The drawing order, from back to front: the background, the objects, the children of the scene's own clip,
/// its effects, the hint.
class TemplatePlay : public EffectScene
{
public:
    enum // `state`; subclasses number their own states from 100
    {
        STAT_ENABLED = 0,
        STAT_RESTART = 1,
        STAT_EXIT = 2, // back to where the branch was opened
        STAT_ABOUT = 3,
        STAT_COMPLETED = 4,
        STAT_FAILED = 5, // the scene starts again
        STAT_OPEN_MORE_APPS = 7,
        STAT_DISAPPEARING = 8,   // objects play their disappear animations
        STAT_WAITING_NEXT = 9,   // waiting for a tap on the next button
        STAT_RATE_POP_UP = 10,   // lasts one frame
        STAT_TIMEOUT = 11,       // won; `timeout` is counting down
        STAT_PURCHASE_LIVE = 12, // lost; waiting for `ContinueGame`
        STAT_SHOWING_VIDEO_AD = 13,
        STAT_FREEZE = 14,
        STAT_GAME_FINISHED = 15 // won; `TimeOut` follows when the coins have arrived
    };

    explicit TemplatePlay(const Runtime::Symbol& art = {});

    // The main methods for subclasses to override
    virtual void Init(const Runtime::Ref<TemplateData>& data);
    /// Builds one `object` element. The base class handles images, moving images and smart objects.
    virtual void InitObject(const Runtime::Xml& xml);
    /// Advances the scene by `dt` seconds.
    virtual void Update(double dt);
    /// Passes a new touch to the object that it hits. Returns that object, or null.
    virtual Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Called once, near the end of `Init`, to configure the hint.
    virtual void InitHint(const Runtime::Ref<Hint>&) {}
    /// Called when a hint is due, to add the steps that it should show.
    virtual void RefreshHintActions(const Runtime::Ref<Hint>&) {}
    /// Called when the time given to `FreezeFor` is over. The override must set a new `state`.
    virtual void FreezeEnded() {}
    /// A timed scene returns a pointer to its remaining seconds. If they have run out and the player pays to
    /// continue, the game window writes new time there.
    virtual double* GameTime() { return nullptr; }

    // Rewards. They queue, and the game window pays all of them after the frame.
    /// Pays a reward whose coins fly from `place` on the screen, and plays `click_sound` if there is one.
    void PostReward(const Reward& reward, Runtime::Point place);
    /// Pays a reward without `click_sound`.
    void PostSilentReward(const Reward& reward, Runtime::Point place);
    /// Pays once for a picture made of several layers, without `click_sound`: the amounts of the last layer
    /// that the child can see. A layer that sets none takes those of the layer before it.
    template <class Layers>
    void PostPictureReward(const Layers& layers)
    {
        Reward reward = LastReward();
        std::optional<Runtime::Point> place;
        for (const auto& layer : layers)
            if (layer->hand.IsShown()) {
                reward = Reward::OrCoinValue(*layer, reward);
                place = layer->Position();
            }
        if (place)
            PostSilentReward(reward, *place);
    }
    /// Returns true if the game window still has something to pay.
    bool HasPostedRewards() const { return !posted_rewards.empty() || correct_pos || wrong_pos || coin_pos; }
    /// Plays `click_sound`, and pays the status that is set but was not paid yet.
    void PostMistake(Runtime::Point place);
    /// Returns what has been posted since the last call, in that order. Only the game window calls it.
    std::vector<PostedReward> TakePostedRewards();
    /// The reward that was set last; 10 coins and 10 experience before the first.
    Reward LastReward() const;

    // The end of a scene
    /// Ends the scene as won: plays the completion effect and sound and records the scene as completed. After
    /// `timeout` seconds the scene disappears, or shows the next button. Only the first call counts.
    void TimeOut();
    /// Starts the disappear animations now and draws the smart objects. The state becomes `STAT_COMPLETED`
    /// when all that `farewell` waits for has ended. Only the first call counts.
    void Disappear();
    /// Returns true once the scene is won or disappears. From then on its buttons don't click, except the
    /// next button in `STAT_WAITING_NEXT`.
    bool HasEnded() const { return is_won || is_leaving; }
    /// Called once, when the scene is won.
    virtual void RecordCompletion();
    /// Called once, when the scene disappears, before its smart objects are drawn.
    virtual void PrepareToDisappear() {}
    virtual void EndAnimations();
    virtual void CheckIfDisappeared();
    void PlayTemplateCompleteEffect();
    /// Returns true if a status bar is at a value at which a failure restarts the scene.
    bool RestartOnFail();
    /// Which of two rules `LoseGame` tests first.
    enum FailureOrder
    {
        RESTART_RULE_FIRST, // a status bar that asks for a restart wins over the continue pop-up
        POP_UP_FIRST
    };
    /// Ends the scene as lost. It restarts if `RestartOnFail` says so, or opens the continue pop-up if
    /// `offer_to_continue` is true. If neither applies it leaves for its failure scene, or restarts when it
    /// has none.
    void LoseGame(bool offer_to_continue, FailureOrder order);
    /// Makes the failure scene the next one, whatever link or redirection was set before.
    void LeaveForFailureScene();
    /// Enters `STAT_FREEZE`, and calls `FreezeEnded` after `seconds`.
    void FreezeFor(double seconds);
    /// Receives the answer of the continue pop-up: true resumes play, false restarts the scene or leaves for
    /// its failure scene.
    virtual void ContinueGame(bool go_on);

    // Called by the game window
    /// Stores what the child has made here and pays what it has earned, as far as that hasn't happened yet.
    /// The window calls it before it saves, whatever way the scene is left or the program ends. Play may go
    /// on afterwards, so an override leaves the scene as it is, and pays nothing twice.
    virtual void KeepWork();
    /// Returns true from the moment the scene is won, or left for a link, until it has gone.
    bool IsEnding() const;
    virtual void PlayAnimationOnSceneRestart();
    virtual void PlayIntroSound();
    virtual void OnHomeButtonClick() {} // when the home button closes a scene that lies over another
    virtual void Activate();
    virtual void Deactivate();
    virtual void Silence(); // stops all sounds; the scene may go on
    virtual void Stop();
    void ForceStopObjectSounds();
    virtual void FinalizeAndCleanUp();
    virtual void ReadStatusBarsSettings();
    void RemoveLocksByLevel();
    /// Registers the scene's skeletons again after an overlay scene has cleared the skeleton clock.
    void AddDragonBonesObjToWorldClock();

    // Objects
    /// Creates a `T` from `args`, initialises it from the element and adds it in front of the other objects.
    template <class T, class... Args>
    Runtime::Ref<T> AddObject(const Runtime::Xml& xml, Args&&... args)
    {
        auto object = Runtime::Make<T>(std::forward<Args>(args)...);
        object->Init(xml);
        Append(object);
        return object;
    }
    /// Adds an object in front of the others.
    void Append(const Runtime::Ref<PlayObj>& object);
    /// Inserts an object according to its `depth_index`.
    void AddNewChild(const Runtime::Ref<PlayObj>& object);
    /// Removes an object from the screen and stops its sounds. Its particles keep flying until they end.
    void Dismiss(PlayObj& object);
    /// Dismisses an object and takes it out of `objects` at once. Don't call it from an object's `Update`.
    void RemoveObject(Runtime::Ref<PlayObj> object);
    /// Searches the scene's objects and then its buttons. Returns null if none has this id.
    Runtime::Ref<PlayObj> GetObjectById(const std::string& id);
    template <class T>
    static Runtime::Ref<T> GetObjectById(const std::string& id, const std::vector<Runtime::Ref<T>>& list)
    {
        for (const Runtime::Ref<T>& object : list)
            if (object->object_id == id)
                return object;
        return nullptr;
    }
    void SetObjectsLinks(const std::vector<Runtime::Ref<PlayObj>>& list);
    void SetLinkedDragonBonesObjects(const std::vector<Runtime::Ref<PlayObj>>& list);
    /// Starts an object's animation unless it is playing already. Returns false if it can't be started.
    bool Animate(const Runtime::Ref<PlayObj>& object, const std::string& keyword);
    /// Starts this animation on every object.
    void AnimateAll(const std::string& keyword);
    void PlayCorrectSoundForImages();
    void PlayWrongSoundForImages();
    /// Draws and saves the scene's smart objects, which later scenes show.
    virtual void GenerateSmartObj();

    /// Follows the object's link to another scene.
    virtual void OpenSceneLink(const Runtime::Ref<PlayObj>& object);

    Runtime::DisplayObject* Background() const override { return bg_cont.Get(); }

    // Contents
    Runtime::Ref<TemplateData> template_data;
    Runtime::Ref<SettingDataList> settings;
    std::vector<Runtime::Ref<PlayObj>> objects; // in drawing order, back to front
    /// The game window displays these; the scene updates them and follows their links.
    std::vector<Runtime::Ref<PlayObj>> status_bars;
    Runtime::Ref<PlayButtonList> buttons;
    Runtime::Ref<PlayButton> btn_next; // null if the scene's clip has none
    Runtime::Ref<Container> bg_cont;
    Runtime::Ref<Container> obj_cont;
    Runtime::Ref<Container> hint_cont;
    Runtime::Ref<VisualEffects> effects;
    Runtime::Ref<Hint> hint;
    Runtime::Ref<PhotoGallery> photo_gallery; // null unless the scene takes photos
    Runtime::Ref<Resource> bg_res;
    Runtime::Ref<DisplayObject> bg_img;

    // Set by the game window before `Init`
    Runtime::Ref<GuiCoins> gui_coins;
    Runtime::Ref<Clip> gui_waiting;
    Runtime::Ref<BannerManager> banner_manager; // new at each start
    bool first_time_scene_opened = false;
    std::string saved_data_tracking_string;
    // Set by the game window after `Init`
    Runtime::Ref<PlayButtonList> gameplay_buttons;
    Runtime::Ref<SoundtrackList> soundtracksList;

    int state = STAT_ENABLED;
    double timeout = 0;       // seconds, for `STAT_TIMEOUT` and `STAT_FREEZE`
    bool next_button = false; // after `timeout`, wait for a tap on `btn_next`

    // The reward that is posted next. `PostReward` fills these fields and queues them. Setting one of the
    // positions asks for a payment too, but only for one in a frame.
    std::optional<Runtime::Point> correct_pos; // pays the reward and plays `click_sound`
    std::optional<Runtime::Point> wrong_pos;   // pays only the status and plays `click_sound`
    std::optional<Runtime::Point> coin_pos;    // pays the reward without a sound
    int setting_coin_value = 10;
    int setting_exp_value = 10;
    int initial_coin_value = 10; // default for objects without a reward setting
    int initial_exp_value = 10;
    std::string status_bar_id = "0";
    int status_amount = 10;                      // 0 once it was posted, except with `coin_pos`
    std::vector<OptionalText> status_amount_arr; // paid when the scene is completed
    std::vector<OptionalText> status_bar_id_arr;
    Runtime::Ref<Resource> click_sound;
    int correct_actions = 0;
    int wrong_actions = 0;

    // Where the player goes next. A scene id of 0 means not set.
    int next_scene = 0;
    int redirect_to_scene = 0; // replaces `next_scene`, unless a link was followed
    bool go_to_link = false;
    int scene_link_on_failure = 0;
    int scene_link_on_pop_up_continue = 0;
    int price_to_continue = 0;
    int override_home_button = 0;
    std::vector<std::string> override_home_button_with_condition;
    bool home_button_disabled = false;
    bool setting_show_home_button = true;
    bool can_show_ad = true;
    bool can_show_banner_ad = true;

    // Sounds
    Runtime::Ref<PlaySound> intro_sound;
    Runtime::Ref<PlaySound> completed_sound;
    std::vector<Runtime::Ref<PlaySound>> soundtrackList;
    /// The scene doesn't end while one of these with `end_check` is playing. Entries may be null.
    std::vector<Runtime::Ref<PlaySound>> sounds;

    Runtime::Ref<SettingData> complete_effect;
    bool show_hints = true;
    bool hides_things = false;      // rules have hidden a part of the game from the start
    bool tools_auto_picked = false; // a touch that hits nothing may pick up the only tool
    /// The next visit goes on with what was made in this one. So it is drawn for later scenes even if the
    /// child leaves without finishing.
    bool resumes_work = false;
    bool reuse_objects = false;        // objects are carried over from and to neighbouring scenes
    bool update_non_reusables = false; // leftovers of the previous scene are being animated

private:
    struct Companions;
    const std::unique_ptr<Companions> companions;

public:
    // Its companions. Scenes rarely call them; one that does includes the companion's header.
    Farewell& farewell;
    SceneCarryOver& carry_over;
    SceneLinks& scene_links;
    SceneTouch& touches;
    SceneVideo& video;
    StatusOffer& offer;
    SceneTester& tester;

protected:
    ~TemplatePlay() override;

private:
    void Prepare(const Runtime::Ref<TemplateData>& data);
    void ReadSceneSettings();
    void SetReward(const Reward& reward);
    void QueueReward();
    void RetireButtons();
    void DropHiddenObjects();
    void UpdateHint(double dt);
    void UpdateParticles(double dt);
    /// Returns false if the object was removed from `objects`.
    bool UpdateObject(const Runtime::Ref<PlayObj>& object, double dt);
    void UpdateState(double dt);

    std::vector<PostedReward> posted_rewards;
    std::vector<Runtime::Ref<ParticleSystem>> particles; // of dismissed objects
    bool is_won = false;
    bool is_leaving = false;
};

} // namespace Velm::Kivoro
