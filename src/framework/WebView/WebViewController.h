#pragma once

#include "framework/WebView/WebViewPanel.h"

#include <string>

namespace Velm::Controllers
{

/// The frame in which a game's web links open. Its clip opens from the label "anim_start", the page loads on
/// the frame labelled "anim_in", and "intro" starts the closing animation.
class WebViewController : public Runtime::Clip
{
public:
    explicit WebViewController(const Runtime::Symbol& art);

    void Show(const std::string& address);
    void Hide();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    Runtime::Callback<> closed_callback; // the game window uses this to restore its panel ads
    const Runtime::Ref<WebViewPanel> panel;

private:
    void HideCallback();
};

} // namespace Velm::Controllers
