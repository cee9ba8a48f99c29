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

class GuiCoins;
class PhotoGallery;
class SceneCarryOver;
class SceneLinks;
class SceneTester;
class SceneTouch;
class SceneVideo;
class SoundtrackList;
class StatusOffer;

/// One running scene of a branch. The game window makes it, calls `Init` with the scene's data, then `Update`
/// every frame, and reads its state and what it pays out:
///
///     PostReward(Reward::Of(*card), card->Position());
///     ...
///     TimeOut(); // won
///
/// A kind of scene derives from it and overrides the steps below. An override calls the base method as well:
/// usually first, but last where the base must see the subclass's changes (`Disappear` draws the smart
/// objects, `Init` needs whatever `InitObject` reads). It builds its own objects in `InitObject`:
///
///     void Template20Play::InitObject(const Xml& xml)
///     {
///         if (xml.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
///             cards.push_back(AddObject<Template20PlayCard>(xml));
///         else
///             TemplatePlay::InitObject(xml);
///     }
///
/// Children from the bottom: the background, the objects, what the scene's own clip holds, its effects, the
/// hint.
class TemplatePlay : public EffectScene
{
public:
    enum // `state`; kinds of scenes have their own from 100 on
    {
        STAT_ENABLED = 0,
        STAT_RESTART = 1,
        STAT_EXIT = 2, // back to where the branch was opened
        STAT_ABOUT = 3,
        STAT_COMPLETED = 4,
        STAT_FAILED = 5, // the scene starts again
        STAT_OPEN_MORE_APPS = 7,
        STAT_DISAPPEARING = 8,   // objects play their last animations
        STAT_WAITING_NEXT = 9,   // for the next button
        STAT_RATE_POP_UP = 10,   // for one frame
        STAT_TIMEOUT = 11,       // won; `timeout` runs
        STAT_PURCHASE_LIVE = 12, // out of lives; `ContinueGame` answers
        STAT_SHOWING_VIDEO_AD = 13,
        STAT_FREEZE = 14
    };

    explicit TemplatePlay(const Runtime::Symbol& art = {});

    // Where kinds of scenes step in
    virtual void Init(const Runtime::Ref<TemplateData>& data);
    virtual void InitObject(const Runtime::Xml& xml);
    virtual void Update(double dt);
    virtual Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch); // returns who took it
    virtual void InitHint(const Runtime::Ref<Hint>&) {}
    virtual void RefreshHintActions(const Runtime::Ref<Hint>&) {}
    virtual void FreezeEnded() {}
    virtual void OnHomeButtonClick() {}
    /// The seconds that are left in scenes that end by the clock. A player who pays to continue gets new
    /// ones.
    virtual double* GameTime() { return nullptr; }

    // Rewards. The game window pays after each frame, so a second reward in one frame replaces the first.
    /// Pays a reward whose coins fly from `place` on the screen, and plays `click_sound` if there is one.
    void PostReward(const Reward& reward, Runtime::Point place);
    /// Pays a reward without `click_sound`. It sets `coin_pos` where `PostReward` sets `correct_pos`.
    void PostSilentReward(const Reward& reward, Runtime::Point place);
    /// Sets what the next payment gives, without asking for one.
    void SetReward(const Reward& reward);
    /// The reward that was set last; 10 coins and 10 experience before the first.
    Reward LastReward() const;

    // The end of a scene
    virtual void TimeOut();   // won; `timeout` seconds later it disappears
    virtual void Disappear(); // at once
    virtual void EndAnimations();
    virtual void CheckIfDisappeared();
    virtual bool SoundsAndAnimationsEndedIn(const std::vector<Runtime::Ref<PlayObj>>& list);
    virtual void PlayTemplateCompleteEffect();
    virtual bool RestartOnFail(); // a status bar asks for it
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
    virtual void FreezeFor(double seconds);
    virtual void ContinueGame(bool go_on); // what the player chose when out of lives

    // What the game window asks
    virtual void PlayAnimationOnSceneRestart();
    virtual void PlayIntroSound();
    virtual void Activate();
    virtual void Deactivate();
    virtual void Stop();
    virtual void ForceStopObjectSounds();
    virtual void FinalizeAndCleanUp();
    virtual void ReadStatusBarsSettings();
    virtual void RemoveLocksByLevel();
    virtual void AddDragonBonesObjToWorldClock(); // after another scene has used it

    // Objects
    template <class T, class... Args>
    Runtime::Ref<T> AddObject(const Runtime::Xml& xml, Args&&... args)
    {
        auto object = Runtime::Make<T>(std::forward<Args>(args)...);
        object->Init(xml);
        Append(object);
        return object;
    }
    void Append(const Runtime::Ref<PlayObj>& object);              // on top
    virtual void AddNewChild(const Runtime::Ref<PlayObj>& object); // by its depth
    /// Among the scene's objects and buttons.
    virtual Runtime::Ref<PlayObj> GetObjectById(const std::string& id);
    template <class T>
    static Runtime::Ref<T> GetObjectById(const std::string& id, const std::vector<Runtime::Ref<T>>& list)
    {
        for (const Runtime::Ref<T>& object : list)
            if (object->object_id == id)
                return object;
        return nullptr;
    }
    virtual void SetObjectsLinks(const std::vector<Runtime::Ref<PlayObj>>& list);
    virtual void SetLinkedDragonBonesObjects(const std::vector<Runtime::Ref<PlayObj>>& list);
    virtual bool Animate(const Runtime::Ref<PlayObj>& object, const std::string& keyword);
    void AnimateAll(const std::string& keyword); // every object starts that animation
    virtual void PlayCorrectSoundForImages();
    virtual void PlayWrongSoundForImages();
    virtual void GenerateSmartObj(); // draws what the next scenes show

    // Links
    virtual void OpenSceneLink(const Runtime::Ref<PlayObj>& object);
    virtual void OpenLink(const std::string& link, bool in_web_view = false);

    virtual void TrackUserTouch(const Runtime::Ref<InputPoint>& touch);
    virtual void SetTestingPreviewBgCont();

    Runtime::DisplayObject* Background() const override { return bg_cont.Get(); }

    // What it is made of
    Runtime::Ref<TemplateData> template_data;
    Runtime::Ref<SettingDataList> settings;
    std::vector<Runtime::Ref<PlayObj>> objects; // a later one is drawn above
    std::vector<Runtime::Ref<PlayObj>>
        status_bars; // and their backgrounds: the window shows, the scene updates
    Runtime::Ref<PlayButtonList> buttons;
    Runtime::Ref<PlayButton> btn_next; // in the art of most scenes
    Runtime::Ref<Container> bg_cont;
    Runtime::Ref<Container> obj_cont;
    Runtime::Ref<Container> hint_cont;
    Runtime::Ref<VisualEffects> effects;
    Runtime::Ref<Hint> hint;
    Runtime::Ref<PhotoGallery> photo_gallery; // in scenes that take photos
    Runtime::Ref<Resource> bg_res;
    Runtime::Ref<DisplayObject> bg_img;

    // The window's, given before `Init`
    Runtime::Ref<GuiCoins> gui_coins;
    Runtime::Ref<Clip> gui_waiting;
    bool first_time_scene_opened = false;
    std::string saved_data_tracking_string;
    // ... and after it
    Runtime::Ref<PlayButtonList> gameplay_buttons;
    Runtime::Ref<SoundtrackList> soundtracksList;

    int state = STAT_ENABLED;
    double timeout = 0;       // seconds, for `STAT_TIMEOUT` and `STAT_FREEZE`
    bool next_button = false; // when it has run out the player goes on by `btn_next`

    // Pay-out: the window pays when a position is set, and clears it
    std::optional<Runtime::Point> correct_pos; // with the click sound
    std::optional<Runtime::Point> wrong_pos;   // the click sound and the status bar alone
    std::optional<Runtime::Point> coin_pos;    // without a sound
    int setting_coin_value = 10;
    int setting_exp_value = 10;
    int initial_coin_value = 10; // for objects that don't say what they give
    int initial_exp_value = 10;
    std::string status_bar_id = "0";
    int status_amount = 10;
    std::vector<OptionalText> status_amount_arr; // paid when the scene is completed
    std::vector<OptionalText> status_bar_id_arr;
    Runtime::Ref<Resource> click_sound;
    int correct_actions = 0;
    int wrong_actions = 0;

    // Where the player goes from here. 0 is no scene.
    int next_scene = 0;
    int redirect_to_scene = 0; // instead, unless a link was followed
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
    std::vector<Runtime::Ref<PlaySound>>
        sounds; // the scene waits for those with an end check; some may be none

    Runtime::Ref<SettingData> complete_effect;
    bool tools_auto_picked = false;    // its only tool comes to a touch on nothing
    bool reuse_objects = false;        // with the scenes before and after it
    bool update_non_reusables = false; // what it didn't take over from the scene before is still leaving

private:
    struct Companions;
    const std::unique_ptr<Companions> companions;

public:
    // Its companions. Scenes rarely call them; one that does includes the companion's header.
    SceneCarryOver& carry_over;
    SceneLinks& scene_links;
    SceneTouch& touches;
    SceneVideo& video;
    StatusOffer& offer;
    SceneTester& tester;

protected:
    ~TemplatePlay() override;

private:
    void Begin(const Runtime::Ref<TemplateData>& data);
    void ReadSettings();
    void DropHiddenObjects();
    void UpdateHint(double dt);
    bool UpdateObject(const Runtime::Ref<PlayObj>& object, double dt); // false when it has left the list
    void UpdateState(double dt);

    bool show_hints = true;
};

} // namespace Velm::Kivoro
