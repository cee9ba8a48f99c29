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
/// This class is the state machine, and no other class sets `state`. Its companions do the work: `road`
/// (changing scenes), `pay_out` (rewards), `overlays`, `controls`, `focus` (pausing) and `services` (ads and
/// dialogs).
class GamePlay : public Window
{
public:
    enum // `state`, in addition to the states of `Window`
    {
        STAT_LOADING = 101, // loading the scene's resources
        STAT_FADE_IN = 102, // the scene is built and already takes touches
        STAT_PLAY = 103,
        STAT_FADE_OUT = 104,       // before the next scene
        STAT_FADE_OUT_CLOSE = 105, // before returning to the world map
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

    static Runtime::Ref<GamePlay> New(Mode mode = Mode::HUB); // creates it from its clip
    explicit GamePlay(const Runtime::Symbol& art, Mode mode = Mode::HUB);

    // Called by the hub
    void Show() override;
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch) override { return controls.CheckTouch(touch); }
    void Update(double dt) override;
    void Activate() { focus.Activate(); }
    void Deactivate() { focus.Deactivate(); }
    void Resized() override { controls.Resized(); }
    /// Removes the scenes, saves, and frees all resources of the branch.
    void Destroy();
    std::string GetStatusString() const override;
    bool should_close = false; // the window has finished, and its owner should remove it

    // Control from outside
    void SetScene(const Runtime::Ref<TemplateData>& scene) { template_current = scene; }
    /// Creates and starts the scene `template_current`.
    void StartGame();
    /// Leaves the current scene as completed and moves on to the next.
    void GameCompleted();
    void LoadRewardTemplate();
    /// Stores what the child has made and pays what it has earned, in the scene and in an overlay above it.
    /// This comes first whenever a scene is left or the program may end.
    void KeepWork();
    void Close(double timeout = 0) override;
    void Finalize() override;
    void HideUI() { controls.SetUI(false); }
    void ShowUI() { controls.SetUI(true); }
    void AddCoins(int coins, std::optional<Runtime::Point> from = {}) { pay_out.AddCoins(coins, from); }

    // For scenes. These do nothing while no window is open.
    static inline Runtime::Weak<GamePlay> instance;
    static bool IsSceneOpen();
    /// Returns the template number of a scene, or -1 if there is no such scene.
    static int GetTemplateID(int scene_id);
    static void PauseSounds();
    static void ResumeSounds();
    static void StopSounds(); // stops the background music only

    /// The objects and the background that an ending scene offers to the next one. Both scenes must have
    /// `reuse_objects`.
    static inline std::vector<Runtime::Ref<PlayObj>> reusable_objects;
    static inline Runtime::Ref<Resource> background_res;
    static inline Runtime::Ref<Runtime::DisplayObject> background_obj;
    /// Drops whatever the new scene did not reuse.
    static void FinalizeReusableObjects();

    Runtime::Ref<AppData> app_data;
    /// If set, play begins after this scene instead of after the start scene.
    Runtime::Ref<TemplateData> template_data;
    Runtime::Ref<TemplateData> template_current; // the scene that is playing or about to start
    Runtime::Ref<TemplatePlay> game;
    const Runtime::Ref<SoundtrackList> soundtracksList;
    const bool is_quibbo;      // true in the hub, false in a standalone game
    bool ads_quibbo = false;   // show ads between scenes
    bool show_example = false; // the builder is previewing a single scene
    bool use_example = false;  // the builder's user has accepted that scene

    // Children of its clip
    const Runtime::Ref<Container> game_cont; // holds the scene, and an overlay scene above it
    const Runtime::Ref<SceneFade> gui_fade;
    const Runtime::Ref<TemplateLoader> template_loader;
    const Runtime::Ref<GuiCoins> gui_coins;
    const Runtime::Ref<GuiPause> gui_pause;
    const Runtime::Ref<RateDialog> rate_dialog;
    const Runtime::Ref<Controllers::WebViewController> web_view_controller;
    const Runtime::Ref<Quibbo::PromoVideoPlayer> promo_video_player;
    // Optional children, which may be null
    const Runtime::Ref<PopupLevelUp> level_up;
    const Runtime::Ref<PopupContinue> continue_popup;
    const Runtime::Ref<Clip> gui_waiting; // shown while an ad loads
    const Runtime::Ref<WebViewPanel> web_view_panel;

    SceneRoad road;
    PayOut pay_out;
    WindowOverlays overlays;
    WindowControls controls;
    WindowFocus focus;
    const Runtime::Ref<WindowServices> services;

protected:
    ~GamePlay() override;
    void PaintContent(Runtime::Painter& painter, const Runtime::Matrix& matrix,
                      const Runtime::ColorTransform& colour) override;

private:
    void MeasureScreen();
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
    bool scene_is_restarted = false; // the next scene to start is a restart of the current one
};

} // namespace Velm::Kivoro
