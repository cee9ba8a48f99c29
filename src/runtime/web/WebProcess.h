#pragma once

#include "runtime/web/WebMessages.h"
#include "runtime/web/WebView.h"

namespace Runtime
{

/// A web view whose page is shown by another program. The hub never waits for it, and ends one that has
/// stopped listening or talks nonsense.
class WebProcess : public WebView
{
public:
    /// The program is told the number of the system's window in which it is to show. Throws when it can't be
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
    double next_way_out = 0; // by the clock's milliseconds
    WebMessages::Reader reader;
};

} // namespace Runtime
