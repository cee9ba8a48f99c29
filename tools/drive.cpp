/*
 * Runs the hub by a script: main gives a Program its usage text, the function that starts the hub
 * and the hub's commands, and returns what Run returns.
 */
#include "drive/HubCommands.h"
#include "drive/Program.h"

int main(int argc, char** argv)
{
    Drive::Program program;
    program.usage = "./drive SCRIPT [--out DIR] [--size WxH] [--home DIR] [--draw-all]\n\n"
                    "Runs the hub without a window, on the simulated clock. It draws every sixth beat;\n"
                    "--draw-all draws them all and counts those that took longer than 1/60 s.\n";
    program.start = Velm::StartHub;
    for (const Drive::Command& command : Drive::HubCommands())
        program.commands.push_back(command);
    return program.Run(argc, argv);
}
