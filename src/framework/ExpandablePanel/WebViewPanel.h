#pragma once

#include "framework/ExpandablePanel/ExpandablePanel.h"
#include "framework/WebView/WebViewPanel.h"

#include <string>
#include <utility>
#include <vector>

namespace Velm::Kivoro
{

/// A panel that shows a web page once it has opened.
///
///     panel->InitContent();
///     panel->url = Config::privacy_policy_link;
///     panel->Show();
class WebViewPanel : public ExpandablePanel
{
public:
    explicit WebViewPanel(const Runtime::Symbol& art);

    void InitContent() override;
    void Collapse(const Runtime::Ref<Button>& button = nullptr) override;
    void Expand(bool wait = true) override;
    void Destroy() override;
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) override;

    /// Called with the phrase and the address whenever the page navigates to an address that contains the
    /// phrase.
    using LocationAction = Runtime::Callback<const std::string&, const std::string&>;
    void AddLocationAction(const std::string& phrase, const LocationAction& action);

    std::string url; // the page to show, or ""
    const Runtime::Ref<Controllers::WebViewPanel> web_view;

protected:
    void HandleExpanded() override;
    void ApplyUpdate(double dt) override;

private:
    void ShowWebContent();
    void OnWebViewLocationChanging(const std::string& location);
    void OnWebViewHide() { Collapse(); }

    std::vector<std::pair<std::string, LocationAction>> location_actions;
};

} // namespace Velm::Kivoro
