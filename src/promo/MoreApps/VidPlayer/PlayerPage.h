#pragma once

#include "runtime/web/WebView.h"

namespace Velm::Quibbo::MoreApps::VidPlayer
{

/// The page that plays a video file in a web view over the whole screen. It is told what to play by script
/// calls, and answers by trying to go to its own address with a query.
class PlayerPage : public Runtime::Object
{
public:
    /// Returns null where the device has no web view. Throws when the page cannot be copied to storage.
    static Runtime::Ref<PlayerPage> Open();
    explicit PlayerPage(const Runtime::Ref<Runtime::WebView>& view);

    void Play(const std::string& video_file); // as soon as the page has loaded
    void Resize();
    void Close() { web_view->Dispose(); }

    Runtime::Callback<> on_back;
    Runtime::Callback<> on_ended;
    Runtime::Callback<> on_failed; // the file can't be played

private:
    void Pause() { SetHidden(true); }
    void Resume() { SetHidden(false); }
    void SetHidden(bool is_hidden);
    void OnComplete();
    void OnLocation(const std::string& address);
    void StartVideo();

    const Runtime::Ref<Runtime::WebView> web_view;
    std::string file;
    bool is_loaded = false;
};

} // namespace Velm::Quibbo::MoreApps::VidPlayer
