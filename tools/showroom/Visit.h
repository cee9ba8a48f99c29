#pragma once

#include "TemporaryFolder.h"
#include "showroom/Room.h"

#include "runtime/loop/Application.h"

namespace Showroom
{

/// One run of a room: the server, the application folder that names it, and the room itself. Every request
/// that the server answers is logged as "server: GET /path?query".
class Visit : public Runtime::Object
{
public:
    /// Throws when there is no room of that name.
    static void CheckRoom(const std::string& name);

    /// Starts the server and points the two folders of `settings` at the showroom's own. The folder that was
    /// the storage folder then holds "device" (the new storage folder) and "server".
    Visit(const std::string& room_name, Runtime::ApplicationSettings& settings);

    /// Puts the room onto the stage of the application that was made with those settings.
    void Start(Runtime::Application& application);
    /// Carries out a command for the server or the room. Throws for one that neither knows.
    void Tell(const std::string& line);

private:
    void MakeApplicationFolder(const std::string& shipped) const;
    bool TellServer(const Room::Words& command);
    void Update(double dt);

    const std::string room_name;
    Server server;
    const TemporaryFolder application_folder;
    Runtime::Ref<Room> room;
};

} // namespace Showroom
