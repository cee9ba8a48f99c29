#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/device/Extension.h"
#include "runtime/loop/Clock.h"

#include <map>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

/// The native library's own side on a device that has neither ads nor notifications of its own: it keeps what
/// is scheduled, shows nothing, and has no ads.
class AirKivoroLibrary : public Extension
{
public:
    Value Call(const std::string& function, const std::vector<Value>& arguments) override
    {
        DropPast();
        if (function == "ScheduleNotification")
            return Schedule(arguments);
        if (function == "CancelAllNotifications") {
            pending.clear();
            return true;
        }
        if (function == "CancelNotificationById")
            return pending.erase(arguments.at(0).Whole()) > 0;
        if (function == "GetActiveNotificationCount")
            return int(pending.size());
        if (function == "GetActiveNotificationList")
            return Ids();
        if (function == "GetNotificationID")
            return -1; // no notification has opened the program
        return function == "SetDebugMode";
    }

private:
    bool Schedule(const std::vector<Value>& arguments)
    {
        const int64_t seconds = arguments.at(2).Whole(), id = arguments.at(3).Whole();
        if (seconds <= 0)
            return false;
        pending[id] = Clock::UnixMilliseconds() + 1000.0 * double(seconds);
        return true;
    }
    std::string Ids() const
    {
        std::vector<std::string> ids;
        ids.reserve(pending.size());
        for (const auto& [id, due] : pending)
            ids.push_back(Numbers::ToText(id));
        return Text::Join(ids, ",");
    }
    void DropPast()
    {
        std::erase_if(pending, [](const auto& entry) { return entry.second <= Clock::UnixMilliseconds(); });
    }

    std::map<int64_t, double> pending; // notifications, with the moment at which they are due
};

const Extension::Library REGISTERED("com.kivoro.ane.AirKivoro", [] { return Make<AirKivoroLibrary>(); });

} // namespace
} // namespace Velm::Kivoro
