#pragma once

#include "framework/WebView/WebViewPanel.h"

#include <string>

namespace Velm::Controllers
{

/// The frame in which links of a game open. Its art opens from "anim_start"; the page comes on the frame with
/// the label "anim_in", and "intro" closes it.
class WebViewController : public Runtime::Clip
{
public:
    explicit WebViewController(const Runtime::Symbol& art);

    void Show(const std::string& address);
    void Hide();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    Runtime::Callback<> closed_callback; // the game window brings its panel ads back
    const Runtime::Ref<WebViewPanel> panel;

private:
    void HideCallback();
};

} // namespace Velm::Controllers
