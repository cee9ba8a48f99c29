/*
 * Stores events as maps of parameters and finds them again with conditions, which are functions
 * built by ParamIs, OlderThan and the like. The logs share one start time and one list: the
 * constructor sets the time if there is none yet, writes the session entry and joins the list,
 * which OutputAllLogs reads. Entries can grow after they are made, as UpdateLastEntry adds to the
 * newest one.
 */
#include "ads/Ads/AdServiceLogData.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/data/Json.h"
#include "runtime/loop/Clock.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

struct AllLogs
{
    std::optional<double> start_time; // milliseconds
    // These references keep a log alive after its service is gone, until Reset.
    std::vector<Ref<AdServiceLogData>> data_objects;
} all;

std::optional<std::string> Write(const Value& entries, const std::string& caller)
{
    try {
        return Json::Write(entries);
    } catch (const std::exception& error) {
        ErrorLog::Trace("AdServiceLogData." + caller + "(): Error - " + error.what(), ErrorLog::SCREEN);
        return {};
    }
}

/// Not a number for an entry without a time.
double AgeOf(const Value& entry)
{
    // Comparisons with not a number are false, so neither OlderThan nor EarlierThan picks such an
    // entry.
    return AdServiceLogData::CurrentTime() - entry[AdServiceLogData::PARAM_TIME_CREATED].Real(Numbers::NONE);
}

} // namespace

AdServiceLogData::AdServiceLogData()
    : session_id(SavedData::session_id)
{
    // The clock has to start before the first entry, which would otherwise get the time -1.
    if (!all.start_time)
        all.start_time = Clock::Milliseconds();
    CreateNewEntry(PARAM_SESSION, session_id);
    all.data_objects.push_back(this);
}

void AdServiceLogData::Init(int id)
{
    service_id = id;
    CreateNewEntry(PARAM_NETWORK, id);
}

void AdServiceLogData::CreateNewEntry(const std::string& name, const Value& value)
{
    Value entry = Value::NewMap();
    entry.Entries().Set(name, value);
    AddNewEntry(entry);
}

void AdServiceLogData::AddNewEntry(Value entry)
{
    // A time that the caller has put in is kept.
    if (!entry.Entries().Find(PARAM_TIME_CREATED))
        entry.Entries().Set(PARAM_TIME_CREATED, CurrentTime());
    log_entries.push_back(entry);
}

void AdServiceLogData::UpdateLastEntry(const std::string& name, const Value& value)
{
    // back() needs an entry. The session entry from the constructor provides it, as long as
    // log_entries is not emptied.
    log_entries.back().Entries().Set(name, value);
}

void AdServiceLogData::UpdateLastWhere(const Condition& condition, const std::string& name,
                                       const Value& value)
{
    // The search runs from the end, so only the newest match changes; without a match nothing
    // does.
    const auto last = std::find_if(log_entries.rbegin(), log_entries.rend(), condition);
    if (last != log_entries.rend())
        last->Entries().Set(name, value);
}

int AdServiceLogData::CountEntriesWhere(const Condition& condition) const
{
    return int(std::ranges::count_if(log_entries, condition));
}

Value AdServiceLogData::GetAllWhere(const Condition& condition) const
{
    Value::List found;
    std::ranges::copy_if(log_entries, std::back_inserter(found), condition);
    if (!found.empty())
        return Value::NewList(found);
    ErrorLog::Trace("AdServiceLogData.GetAllWhere(): No entries with given condition are found.",
                    ErrorLog::SCREEN);
    return {};
}

std::optional<std::string> AdServiceLogData::OutputAll() const
{
    return Write(Value::NewList(log_entries), "OutputAll");
}

std::optional<std::string> AdServiceLogData::OutputAllWhere(const Condition& condition) const
{
    return Write(GetAllWhere(condition), "OutputAllWhere");
}

std::optional<std::string> AdServiceLogData::OutputAllLogs()
{
    if (all.data_objects.empty())
        return {};
    std::vector<std::string> texts;
    texts.reserve(all.data_objects.size());
    // The texts are JSON already and are only joined, so a log that can't be written becomes null
    // and the others remain.
    for (const Ref<AdServiceLogData>& log : all.data_objects)
        texts.push_back(log->OutputAll().value_or("null"));
    return "[" + Text::Join(texts, ",\n") + "]";
}

AdServiceLogData::Condition AdServiceLogData::ParamIs(const std::string& name, const Value& value)
{
    // The name and value are captured as copies, so the condition may outlive the arguments. An
    // entry without the parameter doesn't match.
    return
        [=](const Value& entry) { return !entry[name].IsNone() && Value::EqualAsText(entry[name], value); };
}

AdServiceLogData::Condition AdServiceLogData::ParamIsOneOf(const std::string& name, const Value::List& values)
{
    // This uses the equality of Value itself, not the comparison as text in ParamIs.
    return [=](const Value& entry) {
        return !entry[name].IsNone() && std::count(values.begin(), values.end(), entry[name]) > 0;
    };
}

AdServiceLogData::Condition AdServiceLogData::OlderThan(double seconds, bool include_equals)
{
    // The age is taken when the condition runs, not when it is made. At 42 seconds an entry made
    // at 12 has the age 30, so OlderThan(30) takes it only with include_equals.
    return
        [=](const Value& entry) { return include_equals ? AgeOf(entry) >= seconds : AgeOf(entry) > seconds; };
}

AdServiceLogData::Condition AdServiceLogData::EarlierThan(double seconds, bool include_equals)
{
    return
        [=](const Value& entry) { return include_equals ? AgeOf(entry) <= seconds : AgeOf(entry) < seconds; };
}

double AdServiceLogData::CurrentTime()
{
    return all.start_time ? (Clock::Milliseconds() - *all.start_time) / 1000 : -1;
}

void AdServiceLogData::Reset()
{
    // Logs still in use don't rejoin the list, and CurrentTime gives -1 until another log is made.
    all = {};
}

} // namespace Velm::Kivoro
