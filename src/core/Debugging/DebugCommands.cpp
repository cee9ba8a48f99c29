/*
 * Runs the debug console's text commands from a single table. Run compares the line with the
 * entries in table order, cuts off the matched text and passes the rest to that entry's function,
 * which may ignore it. The functions set flags or call other services, and some answer through
 * ErrorLog. ShowCommands walks the same table, so a new entry is listed without further work.
 */
#include "core/Debugging/DebugCommands.h"

#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/DebugConsole.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Input/InputPoint.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "telemetry/BranchAnalytics.h"
#include "telemetry/ConfigLoader.h"

#include "runtime/base/Numbers.h"

namespace Velm::DebugCommands
{

using namespace Runtime;
using Kivoro::AdServices;
using Numbers::Integer;

namespace
{

using Parameter = const std::string&;

const std::string BEGIN = " \n ======================= BEGIN =====================\n";
const std::string END = "\n ======================= END =======================\n";

// INFORMATION lies below the log's SCREEN level, so a note goes to the log but not onto the
// screen.
void Note(const std::string& message)
{
    ErrorLog::Trace(message, ErrorLog::INFORMATION);
}

// ALWAYS lies above the SCREEN level, so an answer shows on the screen while debug mode is on.
void Answer(const std::string& message)
{
    ErrorLog::Trace(message, ErrorLog::ALWAYS);
}

// Declared early because the table names this function, and the function in turn reads the table.
void ShowCommands(Parameter);

void ClearSavedData(Parameter)
{
    Note("Clear saved data");
    SavedData::Reset();
    SavedData::MustRestart();
}

// Only stores the amount in DebugConsole and changes no saved data, unlike AddExperience.
void AddCoins(Parameter amount)
{
    DebugConsole::add_coins = Integer(amount);
    Note("Add coins: " + Numbers::ToText(DebugConsole::add_coins));
}

void AddExperience(Parameter amount)
{
    Note("Add experience: " + Numbers::ToText(Integer(amount)));
    SavedData::AddExperience(Integer(amount));
}

void SetSoundtrack(bool enabled)
{
    Note(std::string("Soundtrack will be ") + (enabled ? "enabled" : "disabled") + " in next scene");
    Config::soundtrack_enabled = enabled;
}

// The report closes the log for the run, so later calls of Note and Answer do nothing. The throw
// then also sends the error through the caller's own error handling.
void GenerateError(Parameter)
{
    const Error error("Fake error");
    CrashReporter::Report(error);
    throw error;
}

void ShowField(const std::string& owner, std::optional<std::string> (*value_of)(std::string_view),
               std::string name)
{
    // Removes only the first blank, so "title " is looked up as "title", and a lone blank ends
    // below without an answer.
    if (const size_t blank = name.find(' '); blank != std::string::npos)
        name.erase(blank, 1);
    if (name.empty())
        return;
    if (const std::optional<std::string> value = value_of(name))
        Note(owner + "." + name + ": " + *value);
    else
        ErrorLog::Trace(owner + "." + name + " not existing or private!");
}

void Ads(Parameter what)
{
    if (what.empty() || what == "status") {
        AdServices::PrintStatus();
    } else if (what == "log 1") {
        ErrorLog::Trace("DEBUG CONSOLE:: Ads logging enabled", ErrorLog::SCREEN);
        AdServices::EnableLogging();
    } else if (what == "log 0") {
        ErrorLog::Trace("DEBUG CONSOLE:: Ads logging disabled", ErrorLog::SCREEN);
        AdServices::DisableLogging();
    } else {
        ErrorLog::Trace("Unrecognised 'ads' command param: " + what, ErrorLog::SCREEN);
    }
}

void PrintConfig(Parameter)
{
    ErrorLog::Trace("\n\nDEBUG CONSOLE::PRINT LOADED CONFIG" + BEGIN + ConfigLoader::GetConfigDataAsString() +
                        END,
                    ErrorLog::SCREEN);
}

void ShowSavedData(Parameter)
{
    Answer("\n\nDEBUG CONSOLE:: COMMAND_SHOW_SAVEDDATA" + BEGIN);
    SavedData::DumpData();
    Answer(END);
}

struct Command
{
    // The space also belongs to the match: "ads" alone finds no command, while "ads " runs Ads
    // with an empty parameter.
    std::string_view text; // ends in a space if it takes a parameter
    void (*run)(Parameter);
    const char* help = "(param)"; // describes the parameter; null for an unlisted command
};

// The order matters when one text begins another, since the first match wins. An entry "add"
// placed ahead of "add coins " would take its lines.
const Command ALL_COMMANDS[] = {
    {"show commands", ShowCommands},
    {"echo ", Answer},
    {"flush", [](Parameter) { ErrorLog::FlushLog(); }},
    {"close", [](Parameter) { DebugConsole::Hide(); }},
    {"debug show", [](Parameter) { DebugConsole::KeepDebugMode(true); }},
    {"debug print", [](Parameter) { ErrorLog::PrintAllLog(); }},
    {"debug hide", [](Parameter) { DebugConsole::KeepDebugMode(false); }},
    {"clear saved data", ClearSavedData},
    {"add coins ", AddCoins},
    {"add exp ", AddExperience},
    {"show arrows ", [](Parameter on) { Config::navigation_arrows_enabled = Integer(on) > 0; }},
    {"select template ", [](Parameter number) { Data::test_template = Integer(number); }},
    {"soundtrack enable", [](Parameter) { SetSoundtrack(true); }},
    {"soundtrack disable", [](Parameter) { SetSoundtrack(false); }},
    {"generate error", GenerateError},
    {"show touches ", [](Parameter on) { InputPoint::debug = Integer(on) > 0; }},
    {"get data ", [](Parameter name) { ShowField("Data", Data::ValueOf, name); }},
    {"test", [](Parameter) { BranchAnalytics::ResetStatistics(); }, nullptr},
    {"ads ", Ads, "(params: 'status', 'log 1'-(on), 'log 0'-(off))"},
    {"get config ", [](Parameter name) { ShowField("Config", Config::ValueOf, name); }},
    {"scene testing ", [](Parameter on) { Config::scene_testing = Integer(on) == 1; }},
    {"print config", PrintConfig},
    {"show saveddata", ShowSavedData},
};

void ShowCommands(Parameter)
{
    Note("Available commands:");
    for (const Command& command : ALL_COMMANDS)
        if (command.help)
            Answer(std::string(command.text) + (command.text.ends_with(' ') ? command.help : ""));
}

} // namespace

void Run(const std::string& line)
{
    // "add coins 50" loses the ten characters of "add coins " and leaves "50". What follows the
    // text isn't checked, so "flush now" runs "flush" too, which ignores the rest.
    for (const Command& command : ALL_COMMANDS)
        if (line.starts_with(command.text))
            return command.run(line.substr(command.text.size()));
    Answer("DebugConsole.ParseCommand command not found: " + line);
}

} // namespace Velm::DebugCommands
