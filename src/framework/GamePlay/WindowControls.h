#pragma once

#include "core/UI/Button.h"
#include "framework/SceneButtons/PlayButtonList.h"

#include <optional>

namespace Velm::Kivoro
{

class GamePlay;
class TemplateData;

/// The game window's buttons and displays: where they stand, which of them a scene shows, and who of all
/// that is on the screen gets a touch.
class WindowControls
{
public:
    explicit WindowControls(GamePlay& window);

    void Init(); // for the branch
    void InitButtons(const Runtime::Xml& buttons_data);
    void CopyHomeButton(const Runtime::Xml& buttons_data, const PlayButton& model); // a map's
    void Resized();

    void ShowFor(const TemplateData& scene); // status bars, exit button and arrows
    void ShowStatusBars(const TemplateData& scene);
    void ShowCoins();
    void ShowPauseButton();
    void SetHomeBtnVisibility() { btn_home->SetVisible(false); } // only an overlay shows it
    void SetUI(bool shown);                                      // the coins and the home button

    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);

    const Runtime::Ref<PlayButton> btn_exit;
    const Runtime::Ref<PlayButton> btn_home;
    const Runtime::Ref<PlayButton> btn_pause;
    const Runtime::Ref<PlayButton> btn_waiting_close;
    const Runtime::Ref<Button> btn_nav_back;
    const Runtime::Ref<Button> btn_nav_forward;
    const Runtime::Ref<Button> btn_back; // the builder's two; they may be missing
    const Runtime::Ref<Button> btn_use;
    const Runtime::Ref<PlayButtonList> buttons;
    bool show_ui = true;

private:
    /// Whether the touch was taken, when its way ends among the panels and pop-ups over the game.
    std::optional<bool> TouchInFront(const Runtime::Ref<InputPoint>& touch);
    bool TouchByState(const Runtime::Ref<InputPoint>& touch);
    bool TouchButtons(const Runtime::Ref<InputPoint>& touch);
    bool Recorded(const Runtime::Ref<InputPoint>& touch); // by the scene's tracking; always true

    GamePlay& window;
    std::vector<Runtime::Point> drawn_places; // of `buttons`, before the screen's borders moved them
    double aligned_border = 0;                // the border by which they are moved
};

} // namespace Velm::Kivoro
