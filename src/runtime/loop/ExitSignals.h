#pragma once

/// The signals with which a user, a terminal or the system asks a program to end. Nothing can be saved while
/// a signal is being handled, so it is only noted, and the main loop ends the program between two beats.
namespace Runtime::ExitSignals
{

/// From now on these signals are noted and no longer end the program. One that the program was started to
/// ignore, as by `nohup`, stays ignored.
void Hear();
bool HasCome();

} // namespace Runtime::ExitSignals
