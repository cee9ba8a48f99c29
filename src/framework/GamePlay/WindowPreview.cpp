#include "framework/GamePlay/WindowPreview.h"

#include "core/Configuration/Config.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "framework/Scene/SceneTester.h"
#include "telemetry/SceneTesting/PreviewControl.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using SceneTesting::PreviewControl;
using SceneTesting::TestPreview;

namespace
{

constexpr double TOP_STRIP = 10; // a touch above it may show the hidden panel again

Ref<TestPreview> PreviewOf(const GamePlay& window)
{
    return window.game ? window.game->tester.scene_testing_preview : nullptr;
}

/// Shows the coins and the level of the player whose saved data has just been taken. That level is where the
/// preview begins, so it is nothing to celebrate.
void ShowProgress(GamePlay& window)
{
    window.gui_coins->Init();
    window.gui_coins->RecalcExpToLevel();
    window.gui_coins->CalculateExp();
    if (window.level_up)
        window.level_up->Init(window.app_data);
}

} // namespace

Ref<PreviewControl> WindowPreview::test_preview_control;

void WindowPreview::Update(GamePlay& window, double dt)
{
    if (!test_preview_control && window.game && Config::scene_testing)
        test_preview_control = Make<PreviewControl>();
    if (!test_preview_control || !window.app_data)
        return;
    if (!window.Holds(test_preview_control.Get())) {
        const Ref<TemplateData> start = window.app_data->template_start;
        PreviewControl::start_scene_id = start ? start->scene_id : 0;
        window.Add(test_preview_control);
    }
    test_preview_control->Update(dt);
    if (const Ref<TestPreview> preview = PreviewOf(window);
        preview && std::exchange(preview->saved_data_replaced, false))
        ShowProgress(window);
}

bool WindowPreview::CheckTouch(GamePlay& window, const Ref<InputPoint>& touch)
{
    if (!window.Holds(test_preview_control.Get()) || touch->id == InputPoint::FAKE_TOUCH_ID)
        return false;
    if (test_preview_control->IsVisible())
        return test_preview_control->CheckTouch(touch);
    const Ref<TestPreview> preview = PreviewOf(window);
    if (Config::debug && preview && !preview->points_data.empty() && touch->y < TOP_STRIP &&
        touch->x > PreviewControl::click_position)
        test_preview_control->SetVisible(true);
    return false;
}

void WindowPreview::End(GamePlay& window)
{
    if (const Ref<TestPreview> preview = PreviewOf(window))
        preview->EndPreview();
    else if (window.Holds(test_preview_control.Get())) // a completed branch has dropped its scene already
        Config::scene_testing = false;
    PreviewControl::DropRecords();
    PreviewControl::info = PreviewControl::info2 = PreviewControl::info3 = "";
}

} // namespace Velm::Kivoro
