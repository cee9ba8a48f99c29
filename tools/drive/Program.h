#pragma once

#include "drive/BasicCommands.h"
#include "hub/Start.h"

namespace Drive
{

/// A program that runs a script against an application, without a window and on the simulated clock. The
/// caller sets what goes onto the stage, and may add commands and options:
///
///     Drive::Program program;
///     program.start = Velm::StartHub;
///     program.commands.push_back({"ring", "s", "2", "rings the bell for 2 seconds", Ring});
///     return program.Run(argc, argv);
struct Program
{
    /// Reads the command line, runs the script that it names and prints the figures. Returns the exit code.
    int Run(int argc, char** argv) const;

    /// These two are called at the start and again after each "restart", each time in a new process.
    /// `prepare` may be null; it runs before the application is made and may change its settings.
    std::function<void(const Velm::CommandLine&, Runtime::ApplicationSettings&)> prepare;
    std::function<void(Runtime::Application&)> start;
    /// May be null. It is called when the steps up to a "restart" or the end have run or failed.
    std::function<void()> finish;

    Commands commands = BasicCommands();
    std::vector<std::string> options = {"--out", "--size", "--home"}; // each is followed by a value
    std::string usage;                                                // printed above the list of commands
};

} // namespace Drive
