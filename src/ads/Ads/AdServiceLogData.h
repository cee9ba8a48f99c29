#pragma once

#include "runtime/base/Ref.h"
#include "runtime/base/Value.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// The events of one ad network in this run. Each entry is a map of parameters with the time of its making.
///
///     log->CountEntriesWhere(AdServiceLogData::EventTypeIs("loaded"))
class AdServiceLogData : public Runtime::Object
{
public:
    using Value = Runtime::Value;
    using Condition = std::function<bool(const Value& entry)>;

    static constexpr const char* PARAM_EVENT_TYPE = "event_type";
    static constexpr const char* PARAM_TIME_CREATED = "time_created";
    static constexpr const char* PARAM_SESSION = "session";
    static constexpr const char* PARAM_NETWORK = "network";
    static constexpr const char* PARAM_ID = "id";
    static constexpr const char* PARAM_AD_TYPE = "ad_type";
    static constexpr const char* PARAM_ERROR_MSG = "error_msg";
    static constexpr const char* PARAM_LOCATION = "location";
    static constexpr const char* EVENT_PARAM_TRACKED = "event_url_tracked"; // a parameter too

    static constexpr const char* EVENT_PARAM_LOAD = "load";
    static constexpr const char* EVENT_PARAM_SHOW = "show";
    static constexpr const char* EVENT_PARAM_OPEN = "open";
    static constexpr const char* EVENT_PARAM_LOADED = "loaded";
    static constexpr const char* EVENT_PARAM_OPENED = "opened";
    static constexpr const char* EVENT_PARAM_STARTED = "started";
    static constexpr const char* EVENT_PARAM_CLOSED = "closed";
    static constexpr const char* EVENT_PARAM_CANCELED = "canceled";
    static constexpr const char* EVENT_PARAM_COMPLETED = "completed";
    static constexpr const char* EVENT_PARAM_CLICKED = "clicked";
    static constexpr const char* EVENT_PARAM_NO_FILL = "no_fill";
    static constexpr const char* EVENT_PARAM_ERROR = "error";
    static constexpr const char* EVENT_PARAM_UNPACKED = "unpacked";

    /// Begins with an entry that names the session, and joins the list of all logs.
    AdServiceLogData();
    void Init(int service_id);

    void CreateNewEntry(const std::string& name, const Value& value);
    void AddNewEntry(Value entry);
    void UpdateLastEntry(const std::string& name, const Value& value);
    void UpdateLastWhere(const Condition& condition, const std::string& name, const Value& value);

    int CountEntriesWhere(const Condition& condition) const;
    /// Returns the list of those entries. When there is none it logs that and returns a value of none.
    Value GetAllWhere(const Condition& condition) const;
    // These return JSON, or nothing when it can't be written or there is no log.
    std::optional<std::string> OutputAll() const;
    std::optional<std::string> OutputAllWhere(const Condition& condition) const;
    static std::optional<std::string> OutputAllLogs();

    static Condition ParamIs(const std::string& name, const Value& value); // "17" equals 17 here
    static Condition ParamIsOneOf(const std::string& name, const Value::List& values);
    static Condition IdIs(const Value& id) { return ParamIs(PARAM_ID, id); }
    static Condition EventTypeIs(const std::string& type) { return ParamIs(PARAM_EVENT_TYPE, type); }
    static Condition EventTypeIsOneOf(const Value::List& types)
    {
        return ParamIsOneOf(PARAM_EVENT_TYPE, types);
    }
    static Condition OlderThan(double seconds, bool include_equals = true);
    static Condition EarlierThan(double seconds, bool include_equals = true); // younger than that

    /// Returns the seconds since the first log was made, or -1 before that.
    static double CurrentTime();
    static void Reset(); // forgets all logs and that moment

    int service_id = 0;
    const std::string session_id;
    Value::List log_entries;
};

} // namespace Velm::Kivoro
