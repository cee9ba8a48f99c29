/*
 * Sets up one run of a room and carries it through the frames. The constructor starts the server
 * and writes an application folder whose settings name it; the application is then made with the
 * changed `settings`, and `Start` creates the room. From then on `Update` moves the server's time
 * along and logs its requests, while `Tell` offers a command first to the server and then to the
 * room. `held_back` links `TellServer` to `PatienceFor`, which shortens the wait for the addresses
 * listed there.
 */
#include "showroom/Visit.h"

#include "core/Debugging/ErrorLog.h"
#include "hub/Start.h"
#include "showroom/RoomDocument.h"

#include "runtime/base/Text.h"
#include "runtime/data/Digest.h"
#include "runtime/data/Xml.h"
#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/loop/Clock.h"
#include "runtime/net/Request.h"

#include <cstdlib>
#include <filesystem>
#include <set>

namespace Showroom
{

using namespace Runtime;

namespace
{

constexpr const char* SETTINGS = "settings.xml";
constexpr const char* CONSOLE_CODE = "showroom";
constexpr size_t LONGEST_LOGGED_BODY = 400; // bytes

/// The parts of the addresses whose answers a script has stalled or slowed down.
std::set<std::string> held_back;

/// The simulated clock waits for an answer, however busy the machine is. If it ran on, the remote
/// configuration could come too late for the first scene. Only for those held back it soon does.
double PatienceFor(const std::string& address)
{
    constexpr double FOR_ANY = 60, IF_HELD_BACK = 2; // real seconds
    const auto is_in_address = [&](const std::string& part) { return address.find(part) != address.npos; };
    return std::ranges::any_of(held_back, is_in_address) ? IF_HELD_BACK : FOR_ANY;
}

const std::map<std::string, Server::Fault> FAULTS = {
    {"fails", Server::Fault::FAIL},   {"cuts", Server::Fault::CUT},     {"garbles", Server::Fault::GARBLE},
    {"dawdles", Server::Fault::SLOW}, {"stalls", Server::Fault::STALL}, {"drops", Server::Fault::DROP}};

/// The shipped settings with every server, property and code filled in.
std::string SettingsFor(const std::string& shipped_settings, const std::string& address)
{
    const Xml settings = Xml::Read(shipped_settings);
    // The list is walked by value, yet `settings` changes, as an `Xml` refers to its node. A
    // server named cross_promotion gets the address followed by "/cross_promotion", the folder of
    // its samples.
    for (Xml server : settings.Child("servers").Children())
        server.SetText(address + "/" + server.Name());
    for (Xml key : settings.Child("like").Children())
        key.SetText("showroom_" + key.Name());
    settings.Child("probe").SetText(address + "/probe");
    settings.Child("hub_property").SetText("UA-1-1");
    settings.Child("cross_promotion_property").SetText("UA-1-2");
    settings.Child("console_digest").SetText(Md5(Md5(CONSOLE_CODE)));
    return settings.ToText();
}

std::string Describe(const Server::Request& request)
{
    std::string line = "server: " + request.method + " " + request.target;
    if (request.body.empty())
        return line;
    // A line break already makes a body count as bytes: two lines of 20 letters appear as "(41
    // bytes)". The `uint8_t` keeps `std::isprint` from getting a negative value.
    const bool is_plain = request.body.size() <= LONGEST_LOGGED_BODY &&
                          std::ranges::all_of(request.body, [](uint8_t byte) { return std::isprint(byte); });
    return line + " " + (is_plain ? request.body : "(" + std::to_string(request.body.size()) + " bytes)");
}

} // namespace

// Belongs before the constructor, which doesn't look the name up; `Start` would fail in `at`,
// without the list of names.
void Visit::CheckRoom(const std::string& name)
{
    if (Rooms().contains(name))
        return;
    std::vector<std::string> names;
    for (const auto& room : Rooms())
        names.push_back(room.first);
    throw Error("there is no room \"" + name + "\"; the rooms are: " + Text::Join(names, ", "));
}

// The server starts in the initialiser list, while `settings` still has the original storage
// folder, and before the body needs its address.
Visit::Visit(const std::string& room_name, ApplicationSettings& settings)
    : room_name(room_name)
    , server({Room::SamplePath(room_name), Room::SamplePath("common")},
             Files::Join(settings.storage_folder, "server"))
{
    held_back.clear();
    Transfers::patience = &PatienceFor;
    setenv("no_proxy", "*", 1);
    Device::OnlyLogAddresses();
    MakeApplicationFolder(settings.application_folder);
    settings.application_folder = application_folder.path;
    settings.storage_folder = Files::Join(settings.storage_folder, "device");
    settings.title = "Showroom: " + room_name;
}

/// All but the settings are links: to the room's own application files, and to the shipped ones.
void Visit::MakeApplicationFolder(const std::string& shipped) const
{
    // Written first, so that the loop finds the name taken and doesn't link the shipped settings.
    Files::WriteText(Files::Join(application_folder.path, SETTINGS),
                     SettingsFor(Files::ReadText(Files::Join(shipped, SETTINGS)), server.Address()));
    // The room's entries come first and win. Just the top level is compared, so a room's folder
    // replaces the shipped one of that name whole.
    for (const std::string& folder : {Room::SamplePath(room_name + "/application"), shipped})
        for (const Files::Entry& entry : Files::List(folder))
            if (const std::string link = Files::Join(application_folder.path, entry.name);
                !Files::Exists(link))
                std::filesystem::create_symlink(Files::Join(folder, entry.name), link);
}

void Visit::Start(Application& application)
{
    server.SetTime(Clock::UnixMilliseconds() / 1000);
    application.on_frame.Add(this, &Visit::Update);
    room = Rooms().at(room_name)(server);
    if (room->ShowsHub())
        return Velm::StartHub(application);
    Velm::ErrorLog::HearRuntime();
    application.GetStage()->Add(Make<RoomDocument>(room));
}

void Visit::Update(double)
{
    server.SetTime(Clock::UnixMilliseconds() / 1000);
    // Logged here and not in `Serve`, so that `Log` is called from the frame loop and not from a
    // server thread.
    for (const Server::Request& request : server.TakeRequests())
        Log(Describe(request));
}

void Visit::Tell(const std::string& line)
{
    Room::Words command = Text::Split(Text::Trim(line), " ");
    // Drops what double spaces leave behind. The check for an empty command then lets `Obey` rely
    // on `command[0]`.
    std::erase(command, "");
    if (!command.empty() && !TellServer(command) && !room->Obey(command))
        throw Error("the room does not know the command \"" + line + "\"");
}

bool Visit::TellServer(const Room::Words& command)
{
    if (command.size() < 2 || command[0] != "server")
        return false;
    if (command[1] == "works") {
        server.ClearFaults();
        held_back.clear();
        return true;
    }
    // An unknown verb goes on to the room, which may have a "server" command of its own.
    if (!FAULTS.contains(command[1]))
        return false;
    const Server::Fault fault = FAULTS.at(command[1]);
    const std::string part = command.size() > 2 ? command[2] : "";
    server.SetFault(part, fault);
    if (fault == Server::Fault::STALL || fault == Server::Fault::SLOW)
        held_back.insert(part);
    return true;
}

} // namespace Showroom
