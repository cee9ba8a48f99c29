#pragma once

#include "runtime/web/WebMessages.h"
#include "runtime/web/WebView.h"

namespace Runtime
{

/// A web view whose page is shown by another process. The hub never waits for that process, and ends it if it
/// stops reading or sends invalid messages.
class WebProcess : public WebView
{
public:
    /// Starts `program` and passes it the id of the native window to show the page in. Throws if it can't be
    /// started.
    WebProcess(const std::string& program, unsigned long window, Source source = Source::NETWORK);

    void SetViewPort(const Rect& view_port) override;
    void Load(const std::string& address) override;
    void Dispose() override;
    bool IsRunning() const { return socket >= 0; }

protected:
    ~WebProcess() override;

private:
    void Send(std::string_view word, const std::string& text);
    void LoadLocal(const std::string& address);
    void Listen(double dt);
    void TellLocation(const std::string& address);
    void GiveUp();

    const Source source;
    int socket = -1;
    int process = 0;
    double next_way_out = 0; // clock time in milliseconds until which non-web addresses are ignored
    WebMessages::Reader reader;
};

} // namespace Runtime
