/*
 * Opens pop-ups and whole overlay scenes above the current scene, advances them, and reports
 * through `Outcome` where the player goes next. An overlay scene has to be loaded, then shown,
 * then stepped for as long as the step returns `OPEN`. Showing one adds it to the window's
 * container, and having a parent is what makes `Front` find it. `UncoverScene` undoes this for the
 * `BACK` outcome of both overlay scenes; on the other outcomes the overlay stays in place for the
 * caller to deal with.
 */
#include "framework/GamePlay/WindowOverlays.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Input/Input.h"
#include "data/Resources/ResourceRelation.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "framework/PopUps/PopupContinue.h"
#include "framework/Scene/SceneTester.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Outcome = WindowOverlays::Outcome;

namespace
{

/// Returns true if recorded touches are playing the scene, so that no player answers its pop-ups.
bool IsReplayed(const TemplatePlay& scene)
{
    return scene.tester.scene_testing_preview && scene.tester.scene_testing_preview->player_preview;
}

} // namespace

WindowOverlays::WindowOverlays(GamePlay& window)
    : window(window)
{
}

WindowOverlays::~WindowOverlays() = default;

bool WindowOverlays::OpenLevelUp()
{
    if (PopUpBase::IsAnyActive()) // it would lie on top, take every touch and wait for the stopped scene
        return false;
    // The scene is touched only after every condition holds, so a false result leaves it running
    // as it was.
    if (!window.level_up || !Config::level_up_enabled || !Config::level_screen_pop_up ||
        window.gui_coins->state != GuiCoins::STAT_LEVEL_POP_UP || window.game->template_data->IsStart() ||
        !window.level_up->new_level())
        return false;
    window.game->Deactivate();
    window.level_up->Show();
    window.controls.btn_pause->SetVisible(false);
    AdServices::HideAdsForLocation(AdLocation::KEYWORD_SCENE_BANNER);
    return true;
}

Outcome WindowOverlays::StepLevelUp(double dt)
{
    PopupLevelUp& pop_up = *window.level_up;
    pop_up.Update(dt);
    const int answer = pop_up.state;
    // `STAT_DISABLED` means no answer yet. In a replay nobody will answer, so the pop-up closes
    // after its first step and the result is `BACK`.
    if (answer == PopupLevelUp::STAT_DISABLED && !IsReplayed(*window.game))
        return Outcome::OPEN;
    pop_up.Hide();
    return answer == PopupLevelUp::STAT_COLLECT ? Outcome::ONWARD : Outcome::BACK;
}

bool WindowOverlays::OpenContinue()
{
    if (!window.continue_popup)
        return false;
    window.game->Deactivate();
    window.continue_popup->Show(window.game->price_to_continue);
    // Frame 2 of the restart button is for a scene with a link to follow on failure, frame 1 for
    // one without.
    window.continue_popup->btn_restart->GoToAndStop(window.game->scene_link_on_failure != 0 ? 2 : 1);
    window.controls.btn_pause->SetVisible(false);
    return true;
}

Outcome WindowOverlays::StepContinue(double dt)
{
    PopupContinue& pop_up = *window.continue_popup;
    const bool offers_coins = window.gui_coins->pop_up_get_coins->isShowing();
    // While the offer of coins is showing, the pop-up counts as unanswered, so no choice is acted
    // on beneath it.
    switch (offers_coins ? PopupContinue::STAT_WAITING_FOR_ACTION : pop_up.state) {
    case PopupContinue::STAT_RESTART_LEVEL:
        window.game->Stop();
        window.game->ContinueGame(false);
        pop_up.Hide();
        return Outcome::BACK;
    case PopupContinue::STAT_CONTINUE_FOR_AD:
    case PopupContinue::STAT_CONTINUE_FOR_MONEY:
        // The price is added as a negative amount: a price of 50 adds -50 coins.
        window.gui_coins->AddCoins(-pop_up.price_to_continue);
        ContinuePaid();
        pop_up.Hide();
        return Outcome::BACK;
    case PopupContinue::STAT_NOT_ENOUGH_COINS:
        window.gui_coins->NotEnoughCoins();
        // Back to waiting, or `NotEnoughCoins` would be called again on later steps.
        pop_up.state = PopupContinue::STAT_WAITING_FOR_ACTION;
        break;
    }
    // The switch above has already run, so the restart can be acted on in the next call at the
    // earliest.
    if (IsReplayed(*window.game))
        pop_up.state = PopupContinue::STAT_RESTART_LEVEL;
    pop_up.Update(dt);
    return Outcome::OPEN;
}

void WindowOverlays::ContinuePaid()
{
    TemplatePlay& scene = *window.game;
    // A scene with its own link for continuing takes the same path as a restart, but with that
    // link put in place of the failure link.
    if (scene.scene_link_on_pop_up_continue != 0) {
        scene.scene_link_on_failure = scene.scene_link_on_pop_up_continue;
        return scene.ContinueGame(false);
    }
    // The time is refilled only if it has run out: 0 seconds become `Config::time_value`, while 12
    // remaining seconds stay 12. The pointer is null-checked, so a scene may have no time at all.
    if (double* seconds = scene.GameTime(); seconds && *seconds <= 0)
        *seconds = Config::time_value;
    scene.Silence();
    scene.ContinueGame(true);
}

bool WindowOverlays::LoadStickerBook()
{
    game_sticker_book = Load(window.app_data->template_sticker_book);
    return bool(game_sticker_book);
}

// Needs a successful `LoadStickerBook` first. Unlike `ShowRewards` it does not deactivate the
// scene; on the way from the level-up pop-up, `OpenLevelUp` has already done that.
void WindowOverlays::ShowStickerBook()
{
    game_sticker_book->Init(window.app_data->template_sticker_book);
    window.controls.btn_home->SetVisible(false);
    PutOverScene(game_sticker_book);
}

Outcome WindowOverlays::StepStickerBook(double dt)
{
    const Ref<TemplatePlay> book = game_sticker_book;
    book->Update(dt);
    // The choice is handed to the scene beneath as soon as it is made, but the player moves on
    // only when the book is also completed. A book completed without a choice falls through to
    // `IsDismissed` and leads back.
    if (book->next_scene != 0) {
        window.game->next_scene = book->next_scene;
        if (book->state == TemplatePlay::STAT_COMPLETED) {
            book->state = TemplatePlay::STAT_ENABLED;
            return Outcome::ONWARD;
        }
    }
    if (!IsDismissed(*book))
        return Outcome::OPEN;
    UncoverScene();
    return Outcome::BACK;
}

void WindowOverlays::DoNotAgeRewardResources()
{
    if (const Ref<TemplateData> rewards = window.app_data->template_rewards)
        for (const Ref<ResourceRelation>& relation : rewards->resource_relations)
            if (relation->res)
                relation->res->do_not_age = true;
}

bool WindowOverlays::IsRewardPending() const
{
    return window.gui_coins->IsVisible() && window.gui_coins->experience_actions->has_reward();
}

bool WindowOverlays::LoadRewardTemplate()
{
    game_rewards = Load(window.app_data->template_rewards);
    if (game_rewards) // creating it has stopped the scene's skeletons
        window.game->AddDragonBonesObjToWorldClock();
    return bool(game_rewards);
}

void WindowOverlays::ShowRewards()
{
    window.gui_coins->SetVisible(false);
    game_rewards->Init(window.app_data->template_rewards);
    window.soundtracksList->Merge(*game_rewards);
    window.game->Deactivate();
    window.controls.btn_home->SetVisible(true);
    window.controls.btn_pause->SetVisible(false);
    PutOverScene(game_rewards);
}

Outcome WindowOverlays::StepRewards(double dt)
{
    const Ref<TemplatePlay> rewards = game_rewards;
    rewards->Update(dt);
    // The overlay is not dropped here, because the caller still reads `next_scene` from
    // `game_rewards`.
    if (rewards->next_scene != 0)
        return Outcome::ONWARD;
    if (!IsDismissed(*rewards))
        return Outcome::OPEN;
    // Checked before `UncoverScene`, so that a scene that had already finished is not activated
    // and shown again.
    if (window.game->state == TemplatePlay::STAT_COMPLETED)
        return Outcome::ON_AS_SCENE;

    UncoverScene();
    window.game->RemoveLocksByLevel();
    window.controls.ShowStatusBars(*window.template_current);
    window.controls.ShowCoins();
    return Outcome::BACK;
}

Ref<TemplatePlay> WindowOverlays::Load(const Ref<TemplateData>& data)
{
    Ref<TemplatePlay> overlay = data ? TemplatePlayInitializer::Init(data) : nullptr;
    if (!overlay)
        return nullptr;
    overlay->gui_waiting = window.gui_waiting;
    window.template_loader->LoadScene(data, true, true);
    window.template_loader->Show();
    return overlay;
}

void WindowOverlays::PutOverScene(const Ref<TemplatePlay>& overlay)
{
    // The shared coins and buttons are handed over before the overlay joins the window. The scene
    // beneath is only hidden, so `UncoverScene` can bring it back.
    overlay->gui_coins = window.gui_coins;
    overlay->gameplay_buttons = window.controls.buttons;
    window.game_cont->Add(overlay);
    window.game->SetVisible(false);
    window.controls.HideArrows();
    window.soundtracksList->PlaySoundtrack(*overlay);
    overlay->PlayIntroSound();
}

bool WindowOverlays::IsDismissed(TemplatePlay& overlay)
{
    // Read once and first, so the overlay hears of the home click even if the back key or its own
    // completion would close it anyway.
    const bool goes_home = window.controls.btn_home->Clicked();
    if (goes_home)
        overlay.OnHomeButtonClick();
    return goes_home || Input::clicked_back || overlay.state == TemplatePlay::STAT_COMPLETED;
}

void WindowOverlays::UncoverScene()
{
    Drop();
    GlobalEffects::SetTemplate(window.game); // the overlay had taken its place there
    window.game->Activate();
    window.game->SetVisible(true);
    window.controls.SetHomeBtnVisibility();
    window.controls.ShowArrows(*window.game->template_data);
    window.soundtracksList->PlaySoundtrack(*window.game);
}

// An overlay that is loaded but not yet shown has no parent and is passed over. `WindowFocus`
// relies on this to choose which scene to pause.
Ref<TemplatePlay> WindowOverlays::Front() const
{
    for (const Ref<TemplatePlay>& overlay : {game_sticker_book, game_rewards})
        if (overlay && overlay->Parent())
            return overlay;
    return nullptr;
}

void WindowOverlays::Stop()
{
    if (const Ref<TemplatePlay> overlay = Front())
        overlay->Stop();
}

void WindowOverlays::Drop()
{
    // `RemoveFromParent` is what ends the loop, since `Front` then skips that overlay. Saving and
    // paying are guarded separately, so an exception in either still lets the overlay be stopped
    // and removed.
    while (const Ref<TemplatePlay> overlay = Front()) {
        Guarded([&] { overlay->KeepWork(); });
        Guarded([&] { window.pay_out.PayPosted(); });
        overlay->Stop();
        overlay->RemoveFromParent();
    }
    game_sticker_book = game_rewards = nullptr;
}

} // namespace Velm::Kivoro
