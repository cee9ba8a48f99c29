/*
 * Stresses one scene in two ways: with random touches until the time is up or an error turns up,
 * and with short plays of damaged copies of its XML. Both go through `Start`, which brings the
 * scene up again in the same window where possible. `Errors` and `Watchdog` wrap these runs and
 * work through process-wide hooks, so only one of each may live at a time. Damaged data is put
 * into the loaded document under the scene's id, and the original is put back when all damages are
 * done.
 */
#include "templates/RoughPlay.h"

#include "drive/Shortcuts.h"
#include "drive/Toddler.h"
#include "framework/PopUps/PopUpBase.h"
#include "templates/BranchWindow.h"

#include "runtime/base/Numbers.h"
#include "runtime/screen/Screen.h"

#include <cmath>
#include <csignal>
#include <sanitizer/common_interface_defs.h>
#include <sys/time.h>
#include <tuple>
#include <unistd.h>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* HUGE_NUMBER = "1000000000";
// Each group of numbers yields five damages, one for each value. The value also ends the name of
// the damage, which `HostileDocuments` uses to decide when to draw.
constexpr const char* HOSTILE_VALUES[] = {"0", "-1", HUGE_NUMBER, "NaN", "text"};
// 0.75 s at 60 frames a second are 45 frames, and at 0.1 s each they carry the scene through about
// 4.5 s.
constexpr double BRIEF_PLAY = 0.75; // seconds' worth of frames ...
constexpr double LONG_FRAME = 0.1;  // ... of this length, so that the scene gets through a few seconds
constexpr int LONGEST_LOAD = 600;   // frames
// Time spent waiting does not count, so a busy machine does not set it off.
constexpr int HANG = 15;            // seconds of processor time

/// While it lives, it collects the errors that are thrown, and those in the log if asked to.
struct Errors
{
    explicit Errors(bool with_log)
    {
        ErrorLog::fatal_error = false;
        // The hooks hold a pointer to this object, so it must stay where it is, and the destructor
        // has to clear them.
        SetErrorHook([this](const Error& error) { Add(error); });
        SetLogListener([this, with_log](std::string_view line) {
            if (with_log && line.find("Error:") != line.npos)
                text.append(line).append("\n");
        });
    }
    ~Errors()
    {
        SetErrorHook(nullptr);
        SetLogListener(nullptr);
    }
    void Add(const Error& error)
    {
        // Keeps the first thrown error only. Lines from the log are appended without this limit.
        if (text.empty())
            text = error.Message() + "\n" + error.Stack();
    }

    std::string text;
};

/// While it lives, a crash or a hang prints what was being tried.
struct Watchdog
{
    explicit Watchdog(const std::string& what)
    {
        // Kept in a static and composed ahead, because neither callback is handed an object, and
        // `Tell` then has nothing left to allocate.
        last_words = "\nThe program ended while it tried: " + what + "\n";
        __sanitizer_set_death_callback(Tell);
        // Set before the timer starts, since a SIGPROF without a handler would end the program
        // without a word.
        std::signal(SIGPROF, [](int) {
            Tell();
            __sanitizer_print_stack_trace();
            _exit(1);
        });
        SetTimer(HANG);
    }
    ~Watchdog()
    {
        SetTimer(0);
        __sanitizer_set_death_callback(nullptr);
    }
    static void SetTimer(int seconds)
    {
        // The empty interval makes it fire once; 0 seconds disarm it.
        const itimerval timer = {{}, {seconds, 0}};
        setitimer(ITIMER_PROF, &timer, nullptr);
    }
    static void Tell() { std::ignore = write(STDERR_FILENO, last_words.data(), last_words.size()); }

    static inline std::string last_words;
};

// Damage to a scene's element

/// A number in a document: an item's value, or the text of a field.
struct Slot
{
    std::string Get() const { return element.Name() == "item" ? element.Attribute("value") : element.Text(); }
    void Set(const std::string& value)
    {
        element.Name() == "item" ? element.SetAttribute("value", value) : element.SetText(value);
    }
    // A handle into the document the slot was found in, so `Set` changes that document.
    Xml element;
};
using Slots = std::map<std::string, std::vector<Slot>>;

std::string KindOf(const Xml& object)
{
    return object.Child("type").Text() + " " + object.Child("subtype").Text();
}

/// Returns what an element adds to the name of a group of numbers.
std::string GroupOf(const Xml& element)
{
    // `pos_x` and `pos_y` of a "gameplay_obj 3" both end up in "gameplay_obj 3 pos", and its
    // setting `give_coins` in "gameplay_obj 3 give_coins". Items add nothing, which keeps them
    // with their setting.
    const std::string name = element.Name(), keyword = element.Attribute("keyword");
    if (name == "objects" || name == "settings" || name == "item")
        return "";
    if (name == "object")
        return KindOf(element);
    if (name != "setting")
        return " " + (name.ends_with("_x") || name.ends_with("_y") ? name.substr(0, name.size() - 2) : name);
    const bool is_decoration =
        keyword.ends_with("_ani") || keyword.ends_with("_effect") || keyword == "template_completed";
    return is_decoration ? " animations and effects" : " " + keyword;
}

/// Sorts the numbers inside an element into groups that are damaged together: a setting with all its items,
/// or a field, in all objects of one kind. Plain images are the same in every scene and are one group.
void FindSlots(const Xml& parent, const std::string& path, Slots& slots)
{
    // The scene is looked up by `scene_id`, and `subtype` is half of what `KindOf` names a kind
    // by, so these have to keep their values.
    static const std::set<std::string> SPARED = {"template", "scene_id", "next_scene_id", "resources",
                                                 "subtype"};
    for (const Xml& child : parent.Children()) {
        if (SPARED.contains(child.Name()))
            continue;
        // Inside a plain image the path stops growing, which puts all its numbers into the group
        // "image 0".
        const std::string group = path == "image 0" ? path : path + GroupOf(child);
        if (!child.Children().empty())
            FindSlots(child, group, slots);
        else if (const Slot slot{child}; !std::isnan(Numbers::LeadingReal(slot.Get())))
            slots[group].push_back(slot);
    }
}

void RemoveObjects(const Xml& scene, const std::string& kind)
{
    Xml objects = scene.Child("objects");
    for (const Xml& object : objects.Children("object"))
        if (kind.empty() || KindOf(object) == kind)
            objects.Remove(object);
}

/// Replaces every reference to a resource.
void ReplaceResources(const Xml& parent, const std::string& value)
{
    for (const Xml& child : parent.Children()) {
        Slot slot{child};
        // A number must follow, so that a text such as "restart" is not taken for a reference.
        if (slot.Get().starts_with("res") && !std::isnan(Numbers::LeadingReal(slot.Get().substr(3))))
            slot.Set(value);
        else
            ReplaceResources(child, value);
    }
}

using Damage = std::function<void(const Xml& scene)>;

// Names each damage and keeps it as a function to be run on a copy. Objects of the same kind share
// a name and so yield one damage. The map is sorted by name, so the same scene gives the same
// order each time, which the division into shares needs.
std::map<std::string, Damage> DamagesFor(const Xml& scene)
{
    std::map<std::string, Damage> damages;
    damages["no objects"] = [](const Xml& copy) { RemoveObjects(copy, ""); };
    damages["no pictures and sounds"] = [](const Xml& copy) { ReplaceResources(copy, "0"); };
    damages["unknown pictures and sounds"] = [](const Xml& copy) { ReplaceResources(copy, "res987654"); };
    for (const Xml& object : scene.Child("objects").Children("object"))
        damages["no " + KindOf(object)] = [kind = KindOf(object)](const Xml& copy) {
            RemoveObjects(copy, kind);
        };

    Slots slots;
    FindSlots(scene, "", slots);
    for (const auto& entry : slots)
        for (const std::string value : HOSTILE_VALUES)
            damages[entry.first + " = " + value] = [group = entry.first, value](const Xml& copy) {
                // The slots found below belong to the original, so the group is looked up again in
                // the copy.
                Slots copied;
                FindSlots(copy, "", copied);
                for (Slot& slot : copied[group])
                    slot.Set(value);
            };
    return damages;
}

} // namespace

RoughPlay::RoughPlay(BranchWindow& rig, int scene_id)
    : rig(rig)
    , scene_id(scene_id)
{
    const std::string description = "/app/application.xml"; // some buttons read it
    Files::Write(rig.folder + description, Files::Read(Device::ProgramFolder() + description));
}

bool RoughPlay::IsShowing() const
{
    const GamePlay& window = *rig.window;
    return window.game && window.game->template_data->scene_id == scene_id &&
           window.state != GamePlay::STAT_DISABLED;
}

/// The window is kept if it can be, since a new one loads every resource again.
void RoughPlay::Start()
{
    const int state = rig.window->state;
    const bool is_ordinary = state == GamePlay::STAT_LOADING || state == GamePlay::STAT_FADE_IN ||
                             state == GamePlay::STAT_PLAY || state == GamePlay::STAT_FADE_OUT;
    if (!is_ordinary || rig.window->focus.paused) {
        // A new window reads the document afresh and would lose the damage, so the scene's current
        // data is fetched first and put back afterwards.
        const Ref<TemplateData> before = rig.app->GetTemplateById(scene_id);
        rig.OpenWindow(rig.document);
        rig.app->GetTemplateById(scene_id)->SetData(before->data);
    }
    GamePlay& window = *rig.window;
    PopUpBase::RemoveActive();
    window.road.StopScene();
    window.Finalize();
    window.SetScene(rig.app->GetTemplateById(scene_id));
    window.road.LoadForward();
    // Waits at most 600 frames, or 10 s of the scene's time, and then starts the game even if
    // something is still loading.
    for (int i = 0; i < LONGEST_LOAD && window.template_loader->IsLoading(); i++) {
        rig.application->Beat(1.0 / 60, false);
        window.template_loader->Update(1.0 / 60);
    }
    window.StartGame();
}

std::string RoughPlay::RandomFingers(double seconds, unsigned seed)
{
    Errors errors(true);
    // `has_left` begins as true so that the first pass starts the scene.
    bool in_foreground = true, has_left = true;
    Drive::Toddler toddler(*rig.application, seed);
    toddler.targets = [&] { return Drive::ObjectPlaces(rig.window); };
    toddler.beat = [&] { // what the hub does for its window
        // The time is counted here, in the background too, so 30 s are 1800 beats.
        seconds -= 1.0 / 60;
        if (std::exchange(in_foreground, rig.application->IsInForeground()) !=
            rig.application->IsInForeground())
            in_foreground ? rig.window->Activate() : rig.window->Deactivate();
        if (!in_foreground)
            return rig.application->Beat(1.0 / 60, false);
        rig.Frames();
        // Remembered until the next pass, which starts the scene again even if it is still
        // showing.
        has_left |= Input::clicked_back;
    };
    while (seconds > 0 && errors.text.empty()) {
        // A new one for each pass, so the limit applies to a single step and not to the whole run.
        const Watchdog watchdog("random fingers in scene " + std::to_string(scene_id));
        Guarded([&] {
            if (std::exchange(has_left, false) || !IsShowing())
                Start();
            toddler.Play(1.0 / 60);
        });
    }
    toddler.LetGo();
    return errors.text;
}

void RoughPlay::Touch(unsigned seed)
{
    Drive::Toddler toddler(*rig.application, seed);
    toddler.presses_back = false;
    toddler.targets = [&] { return Drive::ObjectPlaces(rig.window); };
    toddler.beat = [&] {
        // Once the scene fades out or is gone, the remaining beats do nothing, so the scene after
        // it is not played.
        if (IsShowing() && rig.window->state != GamePlay::STAT_FADE_OUT)
            rig.Frames(1, LONG_FRAME);
    };
    toddler.Play(BRIEF_PLAY);
    toddler.LetGo();
}

std::string RoughPlay::Briefly(unsigned seed, bool draws)
{
    Errors errors(false);
    const bool has_finished = Guarded([&] {
        Start();
        Touch(seed);
        if (draws)
            rig.application->GetScreen().Draw(*rig.stage);
    });
    // An error may have cut `Touch` short with fingers down or the application in the background,
    // so both are reset before a new window opens.
    if (!has_finished) {
        Runtime::Input::LiftFingers();
        rig.application->SetForeground(true);
        rig.OpenWindow(rig.document);
    }
    return errors.text;
}

std::string RoughPlay::HostileDocuments(std::set<std::string>& tried, size_t share, size_t shares)
{
    const Xml sound = rig.app->GetTemplateById(scene_id)->data;
    std::string report;
    for (const auto& [name, damage] : DamagesFor(sound)) {
        // A new name is counted even if another share plays it, so shares that begin with equal
        // sets agree on the numbering. With three shares the first new name goes to share 1, the
        // second to 2 and the third to 0. `shares` must not be 0.
        if (!tried.insert(name).second || tried.size() % shares != share)
            continue;
        const Watchdog watchdog("scene " + std::to_string(scene_id) + " with " + name);
        const Xml copy = sound.Copy();
        damage(copy);
        rig.app->GetTemplateById(scene_id)->SetData(copy);
        const bool draws = name.ends_with(HUGE_NUMBER); // drawing costs more than all the rest
        // The count serves as the seed, so the same set gives the same touches again. Only the
        // first error is reported with its stack, the others with their first line.
        if (const std::string error = Briefly(unsigned(tried.size()), draws); !error.empty())
            report +=
                "with " + name + ": " + (report.empty() ? error : error.substr(0, error.find('\n'))) + "\n";
    }
    rig.app->GetTemplateById(scene_id)->SetData(sound);
    return report;
}

} // namespace Velm::Kivoro
