/*
 * Collects messages in a ring of lines, mirrors some of them in two text fields and sends the
 * whole ring at the first fatal error. Trace and Report may show a message, pass it to the
 * runtime's log and append it with a time stamp. HearRuntime brings the runtime's own lines and
 * errors into the same ring. Once Fatal has set `fatal_error`, Trace and Report return at once.
 * Init creates the text fields, so nothing shows on the screen before it has run.
 */
#include "core/Debugging/ErrorLog.h"

#include "core/Configuration/Config.h"
#include "core/Loading/DataLoader.h"

#include "runtime/base/Error.h"
#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/Stage.h"
#include "runtime/display/TextField.h"
#include "runtime/loop/Application.h"
#include "runtime/loop/Clock.h"

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr size_t MOST_LINES = 128;
constexpr double SHARE_OF_WIDTH = 0.9;
constexpr double HEIGHT = 700;
constexpr double HEIGHT_SMALL = 17;
constexpr double CORNER = 27; // a press here opens the whole log

std::vector<std::string> last_log;
size_t last_log_pos = 0; // index of the oldest line, once the log is full
// True while this log itself writes to the runtime's log. The listener in HearRuntime skips those
// lines, because Trace and Report append them themselves; otherwise they would be stored twice.
bool is_printing = false;

/// Prefixes the message with the seconds since start-up.
std::string Stamped(const std::string& message)
{
    return Numbers::ToFixed(Clock::Milliseconds() / 1000, 3) + ": " + message;
}

void Print(const std::string& message)
{
    is_printing = true;
    Log(message);
    is_printing = false;
}

/// The log's two text fields. They are null until the log has a container.
struct Texts
{
    explicit operator bool() const { return all && last; }
    void Switch(bool to_all) const
    {
        all->SetVisible(to_all);
        last->SetVisible(!to_all);
    }

    const Ref<TextField> all = ErrorLog::error_cont.Lock();
    const Ref<TextField> last = ErrorLog::error_cont_small.Lock();
};

void Show(const std::string& message)
{
    const Texts texts;
    if (!texts)
        return;
    texts.all->Append(message + "\n");
    texts.last->SetText(std::string(Text::Trim(message))); // reports begin with empty lines
    // Keeps the last line hidden while the whole log is open, so that only one of the two fields
    // shows.
    if (!texts.all->IsVisible())
        texts.last->SetVisible(true);
}

void OnPress(PointerEvent& event)
{
    const Texts texts;
    if (!texts)
        return;
    const Point at = event.position;
    if (texts.last->IsVisible() && at.x < CORNER && at.y < CORNER)
        texts.Switch(true);
    else if (texts.all->IsVisible() && (at.x < 0 || at.x > texts.all->Width() || at.y > texts.all->Height()))
        texts.Switch(false);
}

Ref<TextField> NewText(double height)
{
    TextFormat format;
    format.size = 20;
    format.colour = 0xAA0000;
    auto text = Make<TextField>(format);
    text->SetWrap(true);
    text->SetBox(SHARE_OF_WIDTH * Stage::WIDTH, height);
    text->SetVisible(false);
    text->SetTouchable(false); // the buttons under it must still work
    return text;
}

/// Replaces each run of characters that would end a line or a URL component with one space.
std::string Clean(const std::string& title)
{
    // The length is given because the first character is a zero byte, at which the literal would
    // otherwise end. "A\r\n#B" becomes "A B".
    constexpr std::string_view BREAKS("\0\r\n\t#&", 6);
    std::string clean;
    bool in_run = false;
    for (const char c : title) {
        const bool is_break = BREAKS.find(c) != std::string_view::npos;
        if (!is_break)
            clean += c;
        else if (!in_run)
            clean += ' ';
        in_run = is_break;
    }
    return clean;
}

} // namespace

void ErrorLog::Init(const Ref<Container>& container)
{
    enabled = Config::debug;
    // The fields are held weakly, so a second call reuses them if both still live and makes new
    // ones otherwise.
    Ref<TextField> all = error_cont.Lock(), last = error_cont_small.Lock();
    if (!all || !last) {
        error_cont = all = NewText(HEIGHT);
        all->SetBackground(true);
        all->ScrollToEnd();
        error_cont_small = last = NewText(HEIGHT_SMALL);
    }
    container->Add(all);
    container->Add(last);
    FlushLog();
    // The stage also receives presses that hit no object.
    Application::Current()->GetStage()->Pointer().press.Add(&OnPress);
}

void ErrorLog::HearRuntime()
{
    SetLogListener([](std::string_view line) {
        if (!is_printing && !fatal_error)
            AppendLog(Stamped(std::string(line)));
    });
    SetErrorHook([](const Error& error) {
        const std::string text = error.Name() + ": " + error.Message() + "\n" + error.Stack();
        fatal_error ? Log(text) : Report(text); // developers see it also when the log is closed
    });
}

void ErrorLog::Trace(const std::string& message, int level)
{
    if (fatal_error)
        return;
    // Breadcrumbs take no line of the ring; Fatal adds the latest one after the ring's lines in
    // its report.
    if (level < LINE) {
        last_message = Stamped("(last message) " + message);
        return;
    }
    if (enabled && level >= SCREEN)
        Show(message);
    Print(message);
    AppendLog(Stamped(message));
}

void ErrorLog::Report(const std::string& message)
{
    if (fatal_error)
        return;
    if (enabled)
        Show(message);
    Print("------- Error: " + message);
    AppendLog(Stamped(message));
}

void ErrorLog::Fatal(const std::string& message, const std::string& app_title)
{
    // Must come before `fatal_error` is set, or Report would return without adding the crash to
    // the ring.
    Report(message);
    if (std::exchange(fatal_error, true))
        return;
    std::string report = GetAllLog();
    if (!last_message.empty())
        report += DEFAULT_MESSAGE_SPACER + last_message + DEFAULT_MESSAGE_SPACER;
    const std::string path = "insert/error?version=" + Numbers::ToText(Config::version) +
                             "&minor_version=" + Numbers::ToText(Config::minor_version) +
                             "&app=" + Text::EncodeQuery(Clean(app_title));
    Make<DataLoader>()->Load(path, Bytes(report.begin(), report.end()));
}

void ErrorLog::SetEnabled(bool value)
{
    // Config::debug has to follow, because Init takes the mode from there.
    enabled = Config::debug = value;
    if (const Texts texts; texts) {
        texts.all->SetVisible(false);
        texts.last->SetVisible(value);
    }
}

void ErrorLog::AppendLog(const std::string& line)
{
    if (last_log.size() < MOST_LINES) {
        last_log.push_back(line);
        return;
    }
    last_log[last_log_pos] = line;
    last_log_pos = (last_log_pos + 1) % MOST_LINES;
}

std::string ErrorLog::GetAllLog(const std::string& separator)
{
    std::string all;
    // Until the ring is full the position is 0, so the loop starts at the first line. An empty
    // ring gives no pass, so the modulo never divides by zero.
    for (size_t i = 0; i < last_log.size(); i++)
        all += last_log[(last_log_pos + i) % last_log.size()] + separator;
    return all;
}

void ErrorLog::PrintAllLog()
{
    // Show adds only errors and lines from SCREEN upwards to this field; here its text is replaced
    // by all lines of the ring. Its visibility stays as it is.
    if (const Texts texts; texts)
        texts.all->SetText(GetAllLog("\n"));
}

void ErrorLog::FlushLog()
{
    last_log.clear();
    // Has to be zero while the ring refills, or GetAllLog would begin in the middle.
    last_log_pos = 0;
    if (const Texts texts; texts) {
        texts.all->SetText("");
        texts.last->SetText("");
    }
}

} // namespace Velm
