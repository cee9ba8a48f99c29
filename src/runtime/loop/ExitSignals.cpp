#include "runtime/loop/ExitSignals.h"

#include <csignal>
#include <initializer_list>

namespace Runtime::ExitSignals
{

namespace
{

volatile std::sig_atomic_t has_come = 0;

} // namespace

void Hear()
{
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        if (std::signal(signal, [](int) { has_come = 1; }) == SIG_IGN)
            std::signal(signal, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN); // the terminal that closes may also be reading the log
}

bool HasCome()
{
    return has_come;
}

} // namespace Runtime::ExitSignals
