#include "hub/Start.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/display/Clip.h"
#include "runtime/display/Stage.h"
#include "runtime/display/TextField.h"
#include "runtime/input/Input.h"
#include "runtime/picture/Picture.h"
#include "runtime/screen/Screen.h"

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <filesystem>
#include <optional>
#include <span>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Runtime;

namespace
{

constexpr const char* USAGE = R"(./drive SCRIPT [--out DIR] [--size WxH] [--home DIR]

Runs the hub without a window, on the simulated clock. A script has one command a line; # begins a comment.

    wait 2.5                        seconds of the hub's own time
    until "text of a log line" 20   a line since the last thing done; 20 seconds at most
    tap 512 300                     design coordinates
    press 512 300 2                 finger 2; also move and release; without a number finger 1
    drag 700 400 200 400 0.4
    key back                        also enter, left, f1, a, 7 ...
    type "show commands"            into the text field that has the focus
    background 3                    leaves the foreground for 3 seconds
    restart                         closes the hub and starts it again, with the files that it has left
    shot map                        DIR/map.png
    tree map                        DIR/map.txt: the display list
    expect btn_next_slot            a visible node of that name or text is on the stage
)";

constexpr double BEAT = 1.0 / 60;
constexpr double TAP = 0.1; // seconds that a finger stays down
/// Beats from one drawing to the next. Drawing takes most of the time; this is enough to measure it.
constexpr size_t DRAWING = 6;

volatile std::sig_atomic_t interrupted = 0;

struct KeyStroke
{
    int code = 0; // 0 for no key
    uint32_t character = 0;
};

const std::map<std::string, KeyStroke> KEYS = {{"back", {Key::BACK}},
                                               {"backspace", {Key::BACKSPACE, 8}},
                                               {"tab", {Key::TAB, 9}},
                                               {"enter", {Key::ENTER, 13}},
                                               {"space", {Key::SPACE, ' '}},
                                               {"delete", {Key::DELETE}},
                                               {"shift", {Key::SHIFT}},
                                               {"control", {Key::CONTROL}},
                                               {"alt", {Key::ALT}},
                                               {"left", {Key::LEFT}},
                                               {"up", {Key::UP}},
                                               {"right", {Key::RIGHT}},
                                               {"down", {Key::DOWN}}};

/// A key by its name: one of the list, a letter, a digit, or "f1" to "f12".
KeyStroke FindKey(const std::string& name)
{
    if (const auto found = KEYS.find(name); found != KEYS.end())
        return found->second;
    if (name.size() == 1 && std::isalnum(uint8_t(name[0])))
        return {std::toupper(uint8_t(name[0])), uint32_t(name[0])};
    const double number = name[0] == 'f' ? Numbers::WholeReal(name.substr(1)) : 0;
    return {number >= 1 && number <= 12 ? Key::F1 + int(number) - 1 : 0};
}

double Percentile(std::vector<double> values, double share)
{
    if (values.empty())
        return 0;
    const auto place = values.begin() + ptrdiff_t(double(values.size() - 1) * share);
    std::nth_element(values.begin(), place, values.end());
    return *place;
}

/// The running hub and what a script can do with it.
class Drive
{
public:
    using Arguments = std::vector<std::string>;

    Drive(const ApplicationSettings& settings, const std::string& out);
    ~Drive() { SetLogHook(nullptr); }

    void Wait(const Arguments& arguments) { Pass(Number(arguments, 0)); }
    void Until(const Arguments& arguments);
    void Tap(const Arguments& arguments);
    void Press(const Arguments& arguments);
    void Move(const Arguments& arguments);
    void Release(const Arguments& arguments);
    void Drag(const Arguments& arguments);
    void PushKey(const Arguments& arguments);
    void Type(const Arguments& arguments);
    void LeaveForeground(const Arguments& arguments);
    void Shoot(const Arguments& arguments);
    void WriteTree(const Arguments& arguments);
    void Expect(const Arguments& arguments);

    void Close() { application->Exit(); }
    void PrintCost() const;

private:
    static double Number(const Arguments& arguments, size_t index, double fallback = 0)
    {
        return index < arguments.size() ? Numbers::WholeReal(arguments[index]) : fallback;
    }
    static Point Place(const Arguments& arguments) { return {Number(arguments, 0), Number(arguments, 1)}; }
    static int64_t Finger(const Arguments& arguments) { return int64_t(Number(arguments, 2, 1)); }

    void Beat(double seconds = BEAT);
    void Pass(double seconds);
    void Act() { heard = log.size(); }

    std::string out;
    Ref<Application> application;
    std::vector<std::string> log;
    size_t heard = 0; // lines of the log before the last thing done, or up to the last one waited for
    std::vector<double> updates, drawings;
};

Drive::Drive(const ApplicationSettings& settings, const std::string& out)
    : out(out)
{
    SetLogHook([this](std::string_view line) {
        log.emplace_back(line);
        std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
    });
    application = Make<Application>(settings);
    Velm::StartHub(*application);
    Beat();
}

void Drive::Beat(double seconds)
{
    if (interrupted)
        throw Error("interrupted");
    if (application->IsExiting())
        throw Error("the hub has closed itself");
    application->Beat(seconds, updates.size() % DRAWING == 0);
    const Application::Cost cost = application->LastCost();
    updates.push_back(cost.update);
    if (cost.draw > 0)
        drawings.push_back(cost.draw);
}

void Drive::Pass(double seconds)
{
    for (int beats = int(std::lround(seconds / BEAT)); beats > 0; beats--)
        Beat();
}

void Drive::Until(const Arguments& arguments)
{
    const double limit = Number(arguments, 1);
    for (double passed = 0;; passed += BEAT) {
        while (heard < log.size())
            if (log[heard++].find(arguments[0]) != std::string::npos)
                return;
        if (passed >= limit)
            throw Error("no such line in " + arguments[1] + " s");
        Beat();
    }
}

void Drive::Press(const Arguments& arguments)
{
    Act();
    Input::TouchBegin(Finger(arguments), Place(arguments));
    Beat();
}

void Drive::Move(const Arguments& arguments)
{
    Input::TouchMove(Finger(arguments), Place(arguments));
    Beat();
}

void Drive::Release(const Arguments& arguments)
{
    Act();
    Input::TouchEnd(Finger(arguments), Place(arguments));
    Beat();
}

void Drive::Tap(const Arguments& arguments)
{
    Press(arguments);
    Pass(TAP);
    Release(arguments);
}

void Drive::Drag(const Arguments& arguments)
{
    const Point from = Place(arguments), to{Number(arguments, 2), Number(arguments, 3)};
    const int steps = std::max(1, int(std::lround(Number(arguments, 4) / BEAT)));
    Act();
    Input::TouchBegin(1, from);
    for (int step = 1; step <= steps; step++) {
        Beat();
        Input::TouchMove(1, from + (to - from) * (double(step) / steps));
    }
    Beat();
    Input::TouchEnd(1, to);
    Beat();
}

void Drive::PushKey(const Arguments& arguments)
{
    const KeyStroke key = FindKey(arguments[0]);
    Act();
    Input::KeyPress(key.code, key.character);
    Beat();
    Input::KeyRelease(key.code, key.character);
    if (!application->IsExiting())
        Beat();
}

void Drive::Type(const Arguments& arguments)
{
    Act();
    Input::TypeText(arguments[0]);
    Beat();
}

void Drive::LeaveForeground(const Arguments& arguments)
{
    Act();
    application->SetForeground(false);
    for (double rest = Number(arguments, 0); rest > 0; rest -= 1)
        Beat(std::min(rest, 1.0));
    application->SetForeground(true);
    Beat();
}

void Drive::Shoot(const Arguments& arguments)
{
    Screen& screen = application->GetScreen();
    screen.Draw(*application->GetStage());
    Files::Write(Files::Join(out, arguments[0] + ".png"), screen.Capture()->EncodePng());
}

std::string ClassName(const DisplayObject& object)
{
    int status = 0;
    char* readable = abi::__cxa_demangle(typeid(object).name(), nullptr, nullptr, &status);
    const std::string name = status == 0 ? readable : typeid(object).name();
    std::free(readable);
    return name.substr(name.rfind(':') + 1);
}

std::string Rounded(double value)
{
    return Numbers::ToText(std::round(value * 100) / 100);
}

void DescribeTree(const DisplayObject& object, const std::string& indent, std::string& text)
{
    text += indent + ClassName(object);
    if (!object.name.empty())
        text += " " + object.name;
    text += "  at " + Rounded(object.X()) + "," + Rounded(object.Y());
    text += "  size " + Rounded(object.Width()) + "x" + Rounded(object.Height());
    if (const auto* clip = dynamic_cast<const Clip*>(&object)) {
        if (!clip->SymbolName().empty())
            text += "  symbol " + clip->SymbolName();
        if (!clip->CurrentLabel().empty())
            text += "  label " + clip->CurrentLabel();
        if (clip->TotalFrames() > 1)
            text += "  frame " + Numbers::ToText(clip->CurrentFrame());
    }
    if (!object.IsVisible())
        text += "  hidden";
    if (object.Alpha() != 1)
        text += "  alpha " + Rounded(object.Alpha());
    if (const auto* field = dynamic_cast<const TextField*>(&object))
        text += "  text \"" + Text::Replace(field->Text(), "\n", "\\n") + "\"";
    text += "\n";
    if (const auto* container = dynamic_cast<const Container*>(&object))
        for (const Ref<DisplayObject>& child : container->Children())
            DescribeTree(*child, indent + "    ", text);
}

void Drive::WriteTree(const Arguments& arguments)
{
    std::string text;
    DescribeTree(*application->GetStage(), "", text);
    Files::WriteText(Files::Join(out, arguments[0] + ".txt"), text);
}

bool Shows(const DisplayObject& object, const std::string& wanted)
{
    if (!object.IsVisible() || object.Alpha() <= 0)
        return false;
    const auto* field = dynamic_cast<const TextField*>(&object);
    if (object.name == wanted || (field && field->Text() == wanted))
        return true;
    const auto* container = dynamic_cast<const Container*>(&object);
    return container && std::any_of(container->Children().begin(), container->Children().end(),
                                    [&](const Ref<DisplayObject>& child) { return Shows(*child, wanted); });
}

void Drive::Expect(const Arguments& arguments)
{
    if (!Shows(*application->GetStage(), arguments[0]))
        throw Error("nothing of that name or text is to be seen");
}

void Drive::PrintCost() const
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto print = [](const char* name, const std::vector<double>& times) {
        std::printf("%s %.2f ms median, %.2f ms 99th percentile\n", name, Percentile(times, 0.5),
                    Percentile(times, 0.99));
    };
    std::printf("beats   %zu, %zu drawn\n", updates.size(), drawings.size());
    print("update ", updates);
    print("draw   ", drawings);
    std::printf("memory  %ld MB peak\n", usage.ru_maxrss / 1024);
}

/// One kind of command. `takes` has a letter for each argument: n a number, s a number of seconds, f a
/// finger's number, k a key, t a text, p a name for a file; in capitals when it may be left out.
struct Command
{
    const char* takes;
    void (Drive::*run)(const Drive::Arguments&);
};

const std::map<std::string, Command> COMMANDS = {
    {"wait", {"s", &Drive::Wait}},      {"until", {"ts", &Drive::Until}},
    {"tap", {"nnF", &Drive::Tap}},      {"press", {"nnF", &Drive::Press}},
    {"move", {"nnF", &Drive::Move}},    {"release", {"nnF", &Drive::Release}},
    {"drag", {"nnnns", &Drive::Drag}},  {"key", {"k", &Drive::PushKey}},
    {"type", {"t", &Drive::Type}},      {"background", {"s", &Drive::LeaveForeground}},
    {"restart", {"", nullptr}},         {"shot", {"p", &Drive::Shoot}},
    {"tree", {"p", &Drive::WriteTree}}, {"expect", {"t", &Drive::Expect}},
};

void Check(char kind, const std::string& argument)
{
    const double number = argument.empty() ? Numbers::NONE : Numbers::WholeReal(argument);
    switch (std::tolower(kind)) {
    case 'n':
        if (!std::isfinite(number))
            throw Error("\"" + argument + "\" is no number");
        return;
    case 's':
        if (!(number >= 0 && number <= 1e6))
            throw Error("\"" + argument + "\" is no number of seconds");
        return;
    case 'f':
        if (!(number >= 0 && number <= 100 && number == std::floor(number)))
            throw Error("\"" + argument + "\" is no finger's number");
        return;
    case 'k':
        if (argument.empty() || !FindKey(argument).code)
            throw Error("there is no key \"" + argument + "\"");
        return;
    case 'p':
        if (argument.empty() || !Files::IsInside(argument))
            throw Error("\"" + argument + "\" is no name for a file");
        return;
    }
}

struct Step
{
    int line = 0;
    std::string text;
    Command command;
    Drive::Arguments arguments;
};

/// Words are parted by blanks; quotes hold one together.
std::vector<std::string> Words(const std::string& line)
{
    std::vector<std::string> words;
    for (size_t i = 0; i < line.size() && line[i] != '#';) {
        if (std::isspace(uint8_t(line[i]))) {
            i++;
            continue;
        }
        const bool quoted = line[i] == '"';
        const size_t start = i + quoted;
        const size_t end = line.find_first_of(quoted ? "\"" : " \t\r", start);
        if (quoted && end == std::string::npos)
            throw Error("a quote is not closed");
        words.push_back(line.substr(start, end - start));
        i = end == std::string::npos ? end : end + quoted;
    }
    return words;
}

void ReadCommand(std::vector<std::string> words, Step& step)
{
    const auto found = COMMANDS.find(words[0]);
    if (found == COMMANDS.end())
        throw Error("there is no command \"" + words[0] + "\"");
    step.command = found->second;
    step.arguments.assign(words.begin() + 1, words.end());
    const std::string takes = step.command.takes;
    const auto needed =
        size_t(std::count_if(takes.begin(), takes.end(), [](char c) { return std::islower(c); }));
    if (step.arguments.size() < needed || step.arguments.size() > takes.size())
        throw Error("it needs " + Numbers::ToText(int(needed)) + " arguments");
    for (size_t i = 0; i < step.arguments.size(); i++)
        Check(takes[i], step.arguments[i]);
}

/// Runs `action` and names the line in the error that it ends in.
template <class Action>
void AtLine(const Step& step, Action&& action)
{
    try {
        action();
    } catch (const std::exception& error) {
        throw Error("line " + Numbers::ToText(step.line) + ": " + step.text + ": " + error.what());
    }
}

std::vector<Step> ReadScript(const std::string& path)
{
    std::vector<Step> steps;
    int number = 0;
    for (const std::string& line : Text::Split(Files::ReadText(path), "\n")) {
        Step step{++number, std::string(Text::Trim(line)), {}, {}};
        AtLine(step, [&] {
            const std::vector<std::string> words = Words(line);
            if (words.empty())
                return;
            ReadCommand(words, step);
            steps.push_back(step);
        });
    }
    return steps;
}

/// A new folder that goes with this object.
struct TemporaryFolder
{
    TemporaryFolder()
        : path(std::filesystem::temp_directory_path() / "hub-home-XXXXXX")
    {
        if (!mkdtemp(path.data()))
            throw Error("no temporary folder can be made");
    }
    ~TemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    std::string path;
};

int Fail(const std::exception& error)
{
    std::fprintf(stderr, "drive: %s\n", error.what());
    return 1;
}

/// From the start of the hub to its end. Gives the exit code.
int Run(std::span<const Step> steps, const ApplicationSettings& settings, const std::string& out)
{
    std::optional<Drive> drive;
    int exit_code = 0;
    try {
        drive.emplace(settings, out);
        for (const Step& step : steps)
            AtLine(step, [&] { (*drive.*step.command.run)(step.arguments); });
        drive->Close();
    } catch (const std::exception& error) {
        exit_code = Fail(error);
    }
    if (drive)
        drive->PrintCost();
    return exit_code;
}

/// What comes before a restart runs in a process of its own, so that nothing but its files outlives it.
int RunScript(std::span<const Step> steps, const ApplicationSettings& settings, const std::string& out)
{
    const auto restart = std::ranges::find_if(steps, [](const Step& step) { return !step.command.run; });
    if (restart == steps.end())
        return Run(steps, settings, out);
    const pid_t process = fork();
    if (process == 0)
        std::exit(Run({steps.begin(), restart}, settings, out));
    int status = 0;
    if (process < 0 || waitpid(process, &status, 0) < 0)
        throw Error("no process for the hub");
    return status == 0 ? RunScript({restart + 1, steps.end()}, settings, out) : 1;
}

} // namespace

int main(int argc, char** argv)
{
    for (const int signal : {SIGINT, SIGTERM})
        std::signal(signal, [](int) { interrupted = 1; });
    setenv("LC_ALL", "C.UTF-8", 1); // the same pictures whoever runs it
    try {
        const Velm::CommandLine line(argc, argv, {"--out", "--size", "--home"});
        if (line.arguments.size() != 1) {
            std::fputs(USAGE, stderr);
            return 1;
        }
        const std::vector<Step> steps = ReadScript(line.arguments[0]);

        std::optional<TemporaryFolder> fresh_home;
        ApplicationSettings settings = Velm::HubSettings(line);
        if (!line.options.count("--home"))
            settings.storage_folder = fresh_home.emplace().path;
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        const auto out = line.options.find("--out");
        return RunScript(steps, settings, out == line.options.end() ? "." : out->second);
    } catch (const std::exception& error) {
        return Fail(error);
    }
}
