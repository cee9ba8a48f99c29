/*
 * Reads the command line, locks the storage folder and runs the hub; a standard exception ends it
 * with a message and exit code 1.
 */
#include "hub/Start.h"

#include <cstdio>

int main(int argc, char** argv)
{
    try {
        const Velm::CommandLine line(argc, argv, {"--home", "--size"});
        if (!line.arguments.empty())
            throw Runtime::Error("it takes no argument: " + line.arguments.front());
        const Runtime::ApplicationSettings settings = Velm::HubSettings(line);
        // Declared before the application, so that the lock outlives this function's reference to
        // it.
        const Velm::StorageLock lock(settings.storage_folder);
        const auto application = Runtime::Make<Runtime::Application>(settings);
        Velm::StartHub(*application);
        application->Run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "hub: %s\n", error.what());
        return 1;
    }
}
