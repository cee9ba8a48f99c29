#pragma once

#include "runtime/loop/Application.h"

#include <map>
#include <string>
#include <vector>

/// The start-up code that the hub's own program and `drive` share.
namespace Velm
{

/// A program's arguments. Options may appear anywhere among them, each followed by its value. A flag is an
/// option without a value.
struct CommandLine
{
    /// Throws for an option that is not in the list or has no value.
    CommandLine(int argc, char** argv, const std::vector<std::string>& known_options,
                const std::vector<std::string>& known_flags = {});

    std::map<std::string, std::string> options;
    std::vector<std::string> arguments;
};

/// Reads "--home DIR", where the hub keeps its files (by default the user's data folder), and "--size WxH",
/// the window in device pixels. Without a size the window is maximised.
Runtime::ApplicationSettings HubSettings(const CommandLine& line);

/// Keeps a storage folder for this program, since of two hubs the one that saves last would undo what the
/// other has saved. The lock ends with the program, even if that crashes.
class StorageLock
{
public:
    /// Throws if another program holds the folder.
    explicit StorageLock(const std::string& folder);
    StorageLock(const StorageLock&) = delete;
    ~StorageLock();

private:
    int number; // a file descriptor; -1 if the folder can't be opened
};

/// Puts the hub onto the stage of a new application.
void StartHub(Runtime::Application& application);

} // namespace Velm
