/*
 * Resolves sample paths under the program's folder and holds the room registry.
 */
#include "showroom/Room.h"

#include "runtime/device/Device.h"
#include "runtime/files/Files.h"

namespace Showroom
{

using namespace Runtime;

std::string Room::SamplePath(const std::string& name)
{
    return Files::Join(Files::Join(Device::ProgramFolder(), "samples"), name);
}

std::map<std::string, std::function<Ref<Room>(Server&)>>& Rooms()
{
    // Built on first use, because `RoomKind` objects call this during static initialisation.
    static std::map<std::string, std::function<Ref<Room>(Server&)>> rooms;
    return rooms;
}

} // namespace Showroom
