/*
 * Runs the buttons and bars that lie over the game: places them, shows those that suit the current
 * scene and decides who gets a touch. `InitButtons` lays the buttons out and records the border
 * used, and `Resized` later shifts aligned objects by the difference. `CheckTouch` asks the layers
 * from front to back: first whatever covers the window, then coins and dialogs, then the buttons
 * and the scene, depending on the window's state.
 */
#include "framework/GamePlay/WindowControls.h"

#include "ads/PlayableAd/PlayableAdController.h"
#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "data/ObjectAlign.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/ExpandablePanel/WebViewPanel.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/WindowPreview.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "framework/PopUps/PopupContinue.h"
#include "framework/RateDialog/RateDialog.h"
#include "framework/Scene/SceneTester.h"
#include "promo/Panel/MoreApps.h"
#include "promo/PromoVideoPlayer.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Distances from the edge of the visible area
constexpr double EXIT_MARGIN = 80;
constexpr double ARROW_MARGIN = 20;
constexpr double BACK_MARGIN = 185;
constexpr double USE_MARGIN = 324;

constexpr std::array PAUSABLE_TEMPLATES = {24, 26, 29}; // the runners

void Show(const Ref<DisplayObject>& optional, bool shown)
{
    if (optional)
        optional->SetVisible(shown);
}

/// Moves an object that is aligned to the left or right edge of the screen after that edge has moved
/// outwards.
void FollowEdge(PlayObj& object, double growth)
{
    const int alignment = object.alignment;
    const bool is_left = alignment == ObjectAlign::ALIGN_LEFT || alignment == ObjectAlign::SNAP_LEFT;
    const bool is_right = alignment == ObjectAlign::ALIGN_RIGHT || alignment == ObjectAlign::SNAP_RIGHT;
    // The factor is -1 for the left edge, 1 for the right and 0 for other alignments. With a
    // growth of 20, x 50 becomes 30 on the left, and 900 becomes 920 on the right.
    if (const Ref<TouchTransform> place = object.transf)
        place->SetPos(place->pos_x + (is_right - is_left) * growth, place->pos_y);
}

bool Takes(PlayButton& button, const Ref<InputPoint>& touch)
{
    if (!button.IsVisible() || button.TestTouch(touch) == PlayObj::TOUCH_NO)
        return false;
    button.SetTouch(touch);
    return true;
}

} // namespace

WindowControls::WindowControls(GamePlay& window)
    : btn_exit(window.RequiredChild<PlayButton>("btn_exit"))
    , btn_home(window.RequiredChild<PlayButton>("btn_home"))
    , btn_pause(window.RequiredChild<PlayButton>("btn_pause"))
    , btn_waiting_close(window.RequiredChild<PlayButton>("btn_waiting_close"))
    , btn_nav_back(window.RequiredChild<Button>("btn_nav_back"))
    , btn_nav_forward(window.RequiredChild<Button>("btn_nav_forward"))
    , btn_back(window.Child<Button>("btn_back"))
    , btn_use(window.Child<Button>("btn_use"))
    , buttons(Make<PlayButtonList>(window))
    , window(window)
{
    btn_home->alignment = btn_exit->alignment = ObjectAlign::ALIGN_LEFT;
    btn_pause->alignment = btn_waiting_close->alignment = ObjectAlign::ALIGN_RIGHT;
    // Keeps the places as drawn, in the order of `buttons->buttons`. `InitButtons` walks both
    // lists with one index, so the button list must keep its size and order.
    for (const Ref<PlayButton>& button : buttons->buttons)
        drawn_places.push_back(button->Position());
    btn_waiting_close->SetVisible(false);
    Show(btn_use, false);
}

void WindowControls::Init()
{
    window.gui_coins->Init();
    window.gui_coins->SetVisible(false);
    if (window.level_up) {
        window.level_up->gui_coins = window.gui_coins;
        window.level_up->Init(window.app_data);
    }
    btn_home->ResetToDefault();
    InitButtons({}); // the branch's own pictures and sounds are not loaded yet
    for (const Ref<Button>& button : {btn_back, btn_use})
        if (button)
            button->Reset();
    for (const Ref<DisplayObject>& part : std::initializer_list<Ref<DisplayObject>>{
             btn_home, btn_pause, btn_back, btn_nav_back, btn_nav_forward, window.gui_waiting})
        Show(part, false);
    Show(btn_use, window.show_example);
    if (!window.app_data->template_rewards)
        window.gui_coins->experience_actions->HideRewardNotification();
    // `InitButtons` has just stored the current border, so the growth is zero here and aligned
    // buttons are not shifted a second time.
    Resized();
}

void WindowControls::InitButtons(const Xml& buttons_data)
{
    // Each `Init` moves a button by the border, from wherever it stands.
    for (size_t i = 0; i < drawn_places.size(); i++)
        if (const Ref<TouchTransform> place = buttons->buttons[i]->transf)
            place->SetPos(drawn_places[i].x, drawn_places[i].y);
    buttons->Init(buttons_data);
    // The buttons are now laid out for this border, and `Resized` measures the next shift from it.
    aligned_border = Data::border_x;
    // The visible area begins at minus the border. With a border of 50 the button stands at 30,
    // which is 80 from the edge.
    btn_exit->transf->SetPos(EXIT_MARGIN - Data::border_x, btn_exit->transf->pos_y);
}

void WindowControls::CopyHomeButton(const Xml& buttons_data, const PlayButton& model)
{
    const std::vector<Xml> objects = buttons_data.Children("object");
    const auto own = std::ranges::find_if(
        objects, [&](const Xml& object) { return object.Child("name").Text() == btn_home->name; });
    // Without an entry of its own the button gets empty data. The picture, scale and position are
    // copied afterwards, so that the model's values replace those from `Init`.
    btn_home->Init(own == objects.end() ? Xml() : *own);
    btn_home->SetImage(model.img_res);
    btn_home->transf->SetScale(model.transf->scale_x, model.transf->scale_y);
    btn_home->transf->SetPos(model.transf->pos_x, model.transf->pos_y);
}

void WindowControls::Resized()
{
    // The border widens the stage on both sides. For a width of 1000 and a border of 50, the
    // visible area runs from -50 to 1050, so the arrows stand at -30 and 1030.
    const double left = -Data::border_x;
    const double right = Data::default_width + Data::border_x;
    btn_nav_back->SetX(left + ARROW_MARGIN);
    btn_nav_forward->SetX(right - ARROW_MARGIN);
    if (btn_back)
        btn_back->SetX(right - BACK_MARGIN);
    if (btn_use)
        btn_use->SetX(right - USE_MARGIN);

    // `exchange` returns the old border and stores the new one. From 50 to 70 the growth is 20,
    // and a repeated call gives 0. A smaller border gives a negative growth, which moves the
    // objects back inwards.
    const double growth = Data::border_x - std::exchange(aligned_border, Data::border_x);
    for (const Ref<PlayButton>& button : buttons->buttons)
        FollowEdge(*button, growth);
    if (const Ref<GuiStatusBar> bars = GuiStatusBar::obj.Lock()) // a map's bars stay for its games
        for (const Ref<DisplayObject>& part : bars->Children())
            if (const Ref<PlayObj> object = part.As<PlayObj>())
                FollowEdge(*object, growth);
    buttons->Resized();
}

void WindowControls::ShowFor(const TemplateData& scene)
{
    ShowStatusBars(scene);
    btn_exit->SetVisible(!scene.IsPromo());
    ShowArrows(scene);
}

void WindowControls::ShowArrows(const TemplateData& scene)
{
    // One of the three switches is enough, but a map or a playing ad overrules them.
    const bool arrows = !scene.IsMap() && !PlayableAdController::playing &&
                        (window.app_data->navigation_arrows_enabled || Config::navigation_arrows_enabled ||
                         Config::editor_mode);
    btn_nav_back->Reset();
    btn_nav_forward->Reset();
    btn_nav_back->SetVisible(arrows && !scene.IsStart() && !scene.IsAbout());
    btn_nav_forward->SetVisible(arrows && !scene.IsEnd());
}

void WindowControls::HideArrows()
{
    btn_nav_back->SetVisible(false);
    btn_nav_forward->SetVisible(false);
}

void WindowControls::ShowStatusBars(const TemplateData& scene)
{
    if (!Config::custom_status_bar_enabled)
        return GuiStatusBar::Display(false);
    // The setting reverses the branch's default. If the bars are hidden by default, a value of 1
    // shows them, and if they are visible, it hides them.
    const bool inverted = scene.settings->GetInt("disable_status_bars", "value", 0) != 0;
    GuiStatusBar::Display(window.app_data->status_bars_visible_by_default != inverted);
}

void WindowControls::ShowCoins()
{
    const TemplateData& scene = *window.template_current;
    // `show_ui` is checked here too, so that a later call doesn't bring back coins that `SetUI`
    // has hidden.
    if (scene.IsStart() || scene.IsRewards() || !show_ui)
        window.gui_coins->SetVisible(false);
    else
        window.gui_coins->Show(window.app_data->coins_enabled, window.app_data->level_up_score);
}

void WindowControls::ShowPauseButton()
{
    // Clicks that came while a pop-up or the pause screen lay over the scene don't count.
    btn_pause->state = PlayObj::STAT_ENABLED;
    btn_nav_back->Reset();
    btn_nav_forward->Reset();
    if (window.template_current)
        btn_pause->SetVisible(
            std::ranges::count(PAUSABLE_TEMPLATES, window.template_current->template_number));
}

void WindowControls::SetUI(bool shown)
{
    show_ui = shown;
    window.gui_coins->SetVisible(shown);
    btn_home->SetVisible(shown);
}

bool WindowControls::CheckTouch(const Ref<InputPoint>& touch)
{
    // An empty result means that no front layer took or blocked the touch. A result of false ends
    // the search as well, so nothing below reacts to a touch that a covering layer has stopped.
    if (const std::optional<bool> taken = TouchInFront(touch))
        return *taken;
    if (window.focus.paused || window.state == GamePlay::STAT_AD_SHOWING)
        return false;
    if (window.gui_coins->IsVisible()) {
        if (window.gui_coins->experience_actions->CheckTouch(touch)) {
            if (window.state == GamePlay::STAT_PLAY) // or the scene would miss its beginning or its end
                window.LoadRewardTemplate();
            return true;
        }
        if (window.gui_coins->CheckTouch(touch))
            return true;
    }
    if (window.state == GamePlay::STAT_RATE_POP_UP)
        return window.rate_dialog->CheckTouch(touch) && Recorded(touch);
    if (!window.game)
        return false;
    if (Quibbo::PromoVideoPlayer::state == Quibbo::PromoVideoPlayer::STAT_LOADED)
        return window.promo_video_player->CheckTouch(touch);
    return TouchByState(touch);
}

std::optional<bool> WindowControls::TouchInFront(const Ref<InputPoint>& touch)
{
    if (window.web_view_controller->CheckTouch(touch))
        return true;
    if (MoreApps::MoreApps::CheckTouch(touch))
        return Recorded(touch);
    // Before the pop-ups: the one that waits for the ad must neither close nor keep the touch from this
    // button.
    if (window.gui_waiting && window.gui_waiting->IsVisible()) {
        if (btn_waiting_close->IsVisible() && btn_waiting_close->TestTouch(touch) != PlayObj::TOUCH_NO)
            window.services->CloseWaiting();
        // The waiting screen stops the touch whether or not it hit the button, so nothing beneath
        // reacts.
        return false;
    }
    if (PlayableAdController::CoversScene())
        return false;
    if (PopUpBase::CheckTouchActive(touch))
        return true;
    if (const auto offer = PopupStatusNotEnough::obj.Lock(); offer && offer->IsVisible()) {
        // A touch that the offer doesn't take hides it, but not while its clip is playing. Either
        // way the touch ends here and doesn't reach the game.
        if (!offer->CheckTouch(touch) && !offer->IsPlaying())
            PopupStatusNotEnough::Hide();
        return false;
    }
    if (const Ref<WebViewPanel> privacy = window.services->privacy_web_view;
        privacy && privacy->CheckTouch(touch))
        return true;
    if (GuiStatusBar::state == GuiStatusBar::STATE_ENABLED && GuiStatusBar::CheckTouch(touch))
        return true;
    if (WindowPreview::CheckTouch(window, touch))
        return true;
    if (window.web_view_panel && window.web_view_panel->CheckTouch(touch))
        return true;
    return {};
}

bool WindowControls::TouchByState(const Ref<InputPoint>& touch)
{
    Ref<TemplatePlay> scene = window.game;
    switch (window.state) {
    case GamePlay::STAT_LEVEL_UP:
        return window.level_up->CheckTouch(touch);
    case GamePlay::STAT_CONTINUE_POPUP:
        // Recording comes before the pop-up decides, so a touch that misses it is recorded too.
        return Recorded(touch) && window.continue_popup->CheckTouch(touch);
    case GamePlay::STAT_STICKER_BOOK:
    case GamePlay::STAT_REWARDS:
        // In these two states the front overlay stands in for the game, both for the check of its
        // state and for the touch.
        scene = window.overlays.Front();
        [[fallthrough]];
    case GamePlay::STAT_FADE_IN:
    case GamePlay::STAT_PLAY:
    case GamePlay::STAT_MORE_APPS_LIST:
        // Only the exit button works while a scene disappears, since its last song may be long.
        if (scene->state == TemplatePlay::STAT_DISAPPEARING ? Takes(*btn_exit, touch) : TouchButtons(touch))
            return true;
        // Recorded here, because a scene that overrides `CheckTouch` may keep a touch from its base class.
        scene->tester.TrackUserTouch(touch);
        // The tester is asked first and can keep the touch from the scene. Neither answer is
        // passed on, so the method returns false even if the scene used the touch.
        if (!scene->tester.CheckTouch(touch))
            scene->CheckTouch(touch);
    }
    return false;
}

bool WindowControls::TouchButtons(const Ref<InputPoint>& touch)
{
    const bool is_replayed = touch->id == InputPoint::FAKE_TOUCH_ID;
    // A replayed touch can't press `btn_back`, but `btn_use` accepts it.
    if ((btn_back && !is_replayed && btn_back->CheckTouch(touch)) || (btn_use && btn_use->CheckTouch(touch)))
        return Recorded(touch);
    // Touches on the arrows and the exit button are not recorded, unlike those on the other
    // buttons here.
    if (btn_nav_back->CheckTouch(touch) || btn_nav_forward->CheckTouch(touch))
        return true;
    if (Takes(*btn_pause, touch) || Takes(*btn_home, touch))
        return Recorded(touch);
    return Takes(*btn_exit, touch);
}

// Returns true with or without a game, so that callers can append it to a condition or return it
// directly for a touch that was taken.
bool WindowControls::Recorded(const Ref<InputPoint>& touch)
{
    if (window.game)
        window.game->tester.TrackUserTouch(touch);
    return true;
}

} // namespace Velm::Kivoro
