#pragma once

#include "core/UI/Window.h"
#include "data/AppData/AppData.h"
#include "framework/GamePlay/PayOut.h"
#include "framework/GamePlay/SceneFade.h"
#include "framework/GamePlay/SceneRoad.h"
#include "framework/GamePlay/SoundtrackList.h"
#include "framework/GamePlay/TemplateLoader.h"
#include "framework/GamePlay/WindowControls.h"
#include "framework/GamePlay/WindowFocus.h"
#include "framework/GamePlay/WindowOverlays.h"
#include "framework/GamePlay/WindowServices.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/WebView/WebViewController.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Quibbo
{
class PromoVideoPlayer;
}

namespace Velm::Kivoro
{

class GuiCoins;
class GuiPause;
class PopupContinue;
class PopupLevelUp;
class RateDialog;

/// The window that plays one branch, scene by scene.
///
///     const Ref<GamePlay> window = GamePlay::New();
///     window->app_data = branch;
///     Add(window);
///     window->Show();
///     ... // `CheckTouch` and `Update` in every frame, `Destroy` at the end
///
/// This class is the state machine, and nothing else sets `state`. Its companions do the work: the road from
/// scene to scene, the pay-out, the overlays, the controls, the focus and the services.
class GamePlay : public Window
{
public:
    enum // `state`, beside those of every window
    {
        STAT_LOADING = 101, // the scene's resources
        STAT_FADE_IN = 102, // the scene stands and takes touches
        STAT_PLAY = 103,
        STAT_FADE_OUT = 104,       // towards the next scene
        STAT_FADE_OUT_CLOSE = 105, // towards the world map
        STAT_AD_SHOWING = 106,
        STAT_LEVEL_UP = 108,
        STAT_STICKER_BOOK = 109,
        STAT_RATE_POP_UP = 110,
        STAT_STICKER_BOOK_LOADING = 111,
        STAT_CONTINUE_POPUP = 112,
        STAT_REWARDS_LOADING = 113,
        STAT_REWARDS = 114,
        STAT_MORE_APPS_LIST = 115,
        STAT_SHOWING_FORCED_AD = 116
    };

    enum class Mode
    {
        HUB,
        STANDALONE // a game on its own: it has ads, products, the rate dialog and the promotion panel
    };

    static Runtime::Ref<GamePlay> New(Mode mode = Mode::HUB); // with its art
    explicit GamePlay(const Runtime::Symbol& art, Mode mode = Mode::HUB);

    // What the hub calls
    void Show() override;
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch) override { return controls.CheckTouch(touch); }
    void Update(double dt) override;
    void Activate() { focus.Activate(); }
    void Deactivate() { focus.Deactivate(); }
    void Resized() override { controls.Resized(); }
    void Destroy(); // with all resources of the branch
    std::string GetStatusString() const override;
    bool should_close = false; // it has closed itself: there was no scene to go to

    // For those who steer it
    void SetScene(const Runtime::Ref<TemplateData>& scene) { template_current = scene; }
    void StartGame();     // makes and starts `template_current`
    void GameCompleted(); // moves on from the scene
    void LoadRewardTemplate();
    void Close(double timeout = 0) override;
    void Finalize() override;
    void HideUI() { controls.SetUI(false); }
    void ShowUI() { controls.SetUI(true); }
    void AddCoins(int coins, std::optional<Runtime::Point> from = {}) { pay_out.AddCoins(coins, from); }

    // For scenes. They do nothing while no window is open.
    static inline Runtime::Weak<GamePlay> instance;
    static int GetTemplateID(int scene_id); // the kind of that scene; -1 when there is none
    static void PauseSounds();
    static void ResumeSounds();
    static void StopSounds(); // the music

    /// What the scene that ends leaves to the next one. Both must want it.
    static inline std::vector<Runtime::Ref<PlayObj>> reusable_objects;
    static inline Runtime::Ref<Resource> background_res;
    static inline Runtime::Ref<Runtime::DisplayObject> background_obj;
    static void FinalizeReusableObjects(); // what nobody took

    Runtime::Ref<AppData> app_data;
    Runtime::Ref<TemplateData> template_data;    // to begin after, in place of the start scene
    Runtime::Ref<TemplateData> template_current; // played, or about to be
    Runtime::Ref<TemplatePlay> game;
    const Runtime::Ref<SoundtrackList> soundtracksList;
    const bool is_quibbo;      // in the hub, not a game on its own
    bool ads_quibbo = false;   // ads between scenes
    bool show_example = false; // the builder shows one scene
    bool use_example = false;  // ... and its user has taken it

    // Its art
    const Runtime::Ref<Container> game_cont; // the scene, and an overlay scene above it
    const Runtime::Ref<SceneFade> gui_fade;
    const Runtime::Ref<TemplateLoader> template_loader;
    const Runtime::Ref<GuiCoins> gui_coins;
    const Runtime::Ref<GuiPause> gui_pause;
    const Runtime::Ref<RateDialog> rate_dialog;
    const Runtime::Ref<Controllers::WebViewController> web_view_controller;
    const Runtime::Ref<Quibbo::PromoVideoPlayer> promo_video_player;
    // ... and what may be missing of it
    const Runtime::Ref<PopupLevelUp> level_up;
    const Runtime::Ref<PopupContinue> continue_popup;
    const Runtime::Ref<Clip> gui_waiting; // while an ad loads
    const Runtime::Ref<WebViewPanel> web_view_panel;

    SceneRoad road;
    PayOut pay_out;
    WindowOverlays overlays;
    WindowControls controls;
    WindowFocus focus;
    const Runtime::Ref<WindowServices> services;

protected:
    ~GamePlay() override;

private:
    void UpdateParts(double dt);
    void Step(double dt);
    void StepPlay(double dt);
    void FollowScene();
    void StepContinue(double dt);
    void StepLevelUp(double dt);
    void StepStickerBook(double dt);
    void StepRewards(double dt);

    void ShowAbout();
    void Exit();
    void Navigate(bool forward);
    void ShowFadeOut();
    void FadeOutCompleted(bool skip_ads = false);
    void RateFinished();
    void CloseBGLBranch(bool next);
    bool ClosedByBuilder();
    void BackToPlay();
    void ShowOverlay();
    void DropScenes();
    void LeaveForChosenScene();

    int transition = 1;              // 0: this change of scene has no fade
    bool scene_is_restarted = false; // the next one to start is the one that has failed
};

} // namespace Velm::Kivoro
