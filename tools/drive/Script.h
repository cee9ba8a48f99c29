#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Drive
{

class Session;

using Arguments = std::vector<std::string>;

/// Returns an argument as a number, or `fallback` if the script has left it out.
double Number(const Arguments& arguments, size_t index, double fallback = 0);

/// One kind of command.
struct Command
{
    std::string name;
    /// One letter for each argument, a capital if it may be left out: n is a number, s a number of seconds,
    /// d a longer time in seconds, f a finger's number, k a key, t a text and p a name for a file.
    std::string takes;
    std::string example; // its arguments in the usage text
    std::string help;
    /// Throws to make the script fail at this line. It is null for "restart", which the runner does itself.
    std::function<void(Session&, const Arguments&)> run;
    /// If true, it runs before the first beat, provided that only such commands precede it.
    bool sets_up = false;
};
using Commands = std::vector<Command>;

/// One line of a script that holds a command.
struct Step
{
    /// Runs the command. An error is thrown again with the line's number and text in front.
    void Run(Session& session) const;

    int line = 0;
    std::string text;
    Command command;
    Arguments arguments;
};

/// Reads a script and checks every argument, so that a mistake is reported before anything runs.
std::vector<Step> ReadScript(const std::string& text, const Commands& commands);

} // namespace Drive
