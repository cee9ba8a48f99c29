#pragma once

#include "core/UI/Button.h"
#include "framework/SceneButtons/PlayButtonList.h"

#include <optional>

namespace Velm::Kivoro
{

class GamePlay;
class TemplateData;

/// The part of the game window that manages its buttons and counters: their positions, which of them a scene
/// shows, and which element on the screen gets a touch.
class WindowControls
{
public:
    explicit WindowControls(GamePlay& window);

    void Init(); // call when a branch opens
    void InitButtons(const Runtime::Xml& buttons_data);
    /// Gives the home button the look and position of `model`, the home button of a map.
    void CopyHomeButton(const Runtime::Xml& buttons_data, const PlayButton& model);
    void Resized();

    /// Shows or hides the status bars, the exit button and the navigation arrows for a scene.
    void ShowFor(const TemplateData& scene);
    void ShowStatusBars(const TemplateData& scene);
    void ShowArrows(const TemplateData& scene);
    void HideArrows();
    void ShowCoins();
    void ShowPauseButton();
    /// Hides the home button, which only overlay scenes show.
    void SetHomeBtnVisibility() { btn_home->SetVisible(false); }
    /// Shows or hides the coin counter and the home button.
    void SetUI(bool shown);

    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);

    const Runtime::Ref<PlayButton> btn_exit;
    const Runtime::Ref<PlayButton> btn_home;
    const Runtime::Ref<PlayButton> btn_pause;
    const Runtime::Ref<PlayButton> btn_waiting_close;
    const Runtime::Ref<Button> btn_nav_back;
    const Runtime::Ref<Button> btn_nav_forward;
    const Runtime::Ref<Button> btn_back; // this and the next are for the builder, and may be null
    const Runtime::Ref<Button> btn_use;
    const Runtime::Ref<PlayButtonList> buttons;
    bool show_ui = true;

private:
    /// Offers the touch to the panels and pop-ups over the game. Returns the result for `CheckTouch` if one
    /// of them ends the search, or no value if the search goes on.
    std::optional<bool> TouchInFront(const Runtime::Ref<InputPoint>& touch);
    bool TouchByState(const Runtime::Ref<InputPoint>& touch);
    bool TouchButtons(const Runtime::Ref<InputPoint>& touch);
    /// Passes the touch to the scene's recorder. Always returns true.
    bool Recorded(const Runtime::Ref<InputPoint>& touch);

    GamePlay& window;
    /// The positions of `buttons` before they were aligned to the screen's edges.
    std::vector<Runtime::Point> drawn_places;
    double aligned_border = 0; // the screen border that they are currently aligned to
};

} // namespace Velm::Kivoro
