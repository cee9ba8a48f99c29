/*
 * Copies the player page to storage, opens it in a web view and drives it with javascript:
 * addresses. Play only stores the file until the page has loaded; OnComplete then starts it. Word
 * comes back as an address with a state in its query, which OnLocation turns into one of the
 * callbacks. Pausing and resuming follow the application's deactivation and activation.
 */
#include "promo/MoreApps/VidPlayer/PlayerPage.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/files/Files.h"
#include "runtime/loop/Application.h"

namespace Velm::Quibbo::MoreApps::VidPlayer
{

using namespace Runtime;

namespace
{

Rect WholeScreen()
{
    return Data::GetViewPort(-Data::border_x, 0, Data::default_width + 2 * Data::border_x,
                             Data::default_height);
}

/// Returns the text as a string of the page's script, in single quotes.
std::string Quoted(const std::string& text)
{
    constexpr const char* HEX = "0123456789abcdef";
    std::string quoted = "'";
    for (const char c : text) {
        // An apostrophe becomes \x27 and a line feed \x0a, so neither can end the script string.
        // The cast keeps UTF-8 bytes, negative where char is signed, from passing for control
        // characters.
        if (c == '\'' || c == '\\' || uint8_t(c) < ' ')
            quoted += {'\\', 'x', HEX[c >> 4], HEX[c & 15]};
        else
            quoted += c;
    }
    return quoted + "'";
}

std::string ReportedState(const std::string& address)
{
    // VideoPlayer.html?state=video_ended gives "video_ended"; an address without a query gives "",
    // which OnLocation ignores.
    const std::vector<std::string> parts = Text::Split(address, ".html?");
    if (parts.size() > 1)
        for (const std::string& variable : Text::Split(parts[1], "&"))
            if (const std::vector<std::string> pair = Text::Split(variable, "=");
                pair.size() == 2 && Text::Decode(pair[0]) == "state")
                return Text::Decode(pair[1]);
    return "";
}

} // namespace

Ref<PlayerPage> PlayerPage::Open()
{
    const Ref<WebView> view = WebView::Open(WholeScreen(), WebView::Source::LOCAL_PAGE);
    if (!view)
        return nullptr;
    const std::string folder = Files::Join(Files::StorageFolder(), "Temp");
    Files::Delete(folder);
    Files::Copy(Files::Join(Files::ApplicationFolder(), "HTMLVideoPlayer"), folder);
    // Made before Load, since the constructor sets the handler that must hear of the page's
    // completion.
    auto page = Make<PlayerPage>(view);
    const std::string address = Files::ToAddress(Files::Join(folder, "VideoPlayer.html"));
    ErrorLog::Trace("VidPlayer. Page: " + address);
    view->Load(address);
    return page;
}

PlayerPage::PlayerPage(const Ref<WebView>& view)
    : web_view(view)
{
    view->on_complete = {this, &PlayerPage::OnComplete};
    view->on_location = {this, &PlayerPage::OnLocation};
    Application::Current()->on_deactivate.Add(this, &PlayerPage::Pause);
    Application::Current()->on_activate.Add(this, &PlayerPage::Resume);
}

void PlayerPage::Play(const std::string& video_file)
{
    file = video_file;
    if (is_loaded)
        StartVideo();
}

void PlayerPage::OnComplete()
{
    // Later completions must not start the video again.
    if (!std::exchange(is_loaded, true))
        StartVideo();
}

void PlayerPage::StartVideo()
{
    web_view->Load("javascript:LoadVideo(" + Quoted("file://" + file) + ")");
    Resize();
    // If the application was left while the page was loading, SetHidden did nothing then, so the
    // pause is made up for here.
    if (!Application::Current()->IsInForeground())
        Pause();
}

void PlayerPage::SetHidden(bool is_hidden)
{
    if (is_loaded)
        web_view->Load(std::string("javascript:SetHidden(") + (is_hidden ? "true" : "false") + ")");
}

void PlayerPage::Resize()
{
    web_view->SetViewPort(WholeScreen());
    if (is_loaded)
        web_view->Load("javascript:ResizeUI(" + Quoted(Numbers::ToText(Data::border_x)) + ", " +
                       Quoted(Numbers::ToText(Data::border_y)) + ")");
}

void PlayerPage::OnLocation(const std::string& address)
{
    const std::string state = ReportedState(address);
    // The callback may close this page, as VidPlayer does on back and on failure, so nothing
    // follows it.
    if (state == "back_clicked")
        on_back();
    else if (state == "video_ended")
        on_ended();
    else if (state == "video_failed")
        on_failed();
}

} // namespace Velm::Quibbo::MoreApps::VidPlayer
