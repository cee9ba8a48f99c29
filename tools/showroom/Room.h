#pragma once

#include "core/Input/InputPoint.h"
#include "showroom/Server.h"

#include "runtime/display/Container.h"

#include <functional>
#include <string>
#include <vector>

namespace Showroom
{

/// The owner of something that the hub never starts. A room is a subclass in a file of its own, with one line
/// that gives it its name:
///
///     const RoomKind<GameRoom> REGISTERED("game");
///
/// It is made when the server and the application stand, but before any service has started. Its constructor
/// is the place for routes. The showroom's document then puts it on the stage and calls `Open`.
class Room : public Runtime::Container
{
public:
    using Words = std::vector<std::string>;

    explicit Room(Server& server)
        : server(server)
    {
    }

    /// True starts the unchanged hub in place of the showroom's document. Of the functions below only `Obey`
    /// is called then.
    virtual bool ShowsHub() const { return false; }

    /// Runs once in the first frame, when the services have started.
    virtual void Open() {}
    virtual void CheckTouch(const Runtime::Ref<Velm::InputPoint>& /*touch*/) {}
    virtual void Update(double /*dt*/) {}
    virtual void Activate() {}
    virtual void Deactivate() {}
    virtual void Resized() {}

    /// Carries out a `tell` line of a script, or a line typed in the terminal. Returns false for a command
    /// that the room does not know, and throws for one that fails. The `tell` lines with which a run begins
    /// arrive before `Open`.
    virtual bool Obey(const Words& /*command*/) { return false; }

    /// Returns the path of a file or folder that the content builder has made from tools/showroom/samples/.
    static std::string SamplePath(const std::string& name);

protected:
    Server& server;
};

/// All rooms by their names.
std::map<std::string, std::function<Runtime::Ref<Room>(Server&)>>& Rooms();

template <class T>
struct RoomKind
{
    explicit RoomKind(const std::string& name)
    {
        Rooms()[name] = [](Server& server) -> Runtime::Ref<Room> { return Runtime::Make<T>(server); };
    }
};

} // namespace Showroom
