#pragma once

#include <cstdint>
#include <string>

/// Information about the device, and requests to its operating system.
namespace Runtime::Device
{

std::string PlatformCode();  // three letters, "and"
std::string Language();      // two letters, lower case
std::string SystemVersion(); // the system's name and version
std::string Model();
uint64_t MemoryUsed(); // bytes
uint64_t MemoryFree(); // bytes that the program has allocated but isn't using
double DotsPerInch();
std::string ProgramFolder(); // the folder of the executable

void KeepAwake(bool awake);
/// Opens a URL in the browser or the app store. Only http, https and app store URLs are accepted; returns
/// false for any other. The URL is passed as one argument, never through a shell. Under the simulated clock
/// it is only logged.
bool OpenAddress(const std::string& address);
/// From now on `OpenAddress` only logs its addresses, also under the real clock.
void OnlyLogAddresses();

} // namespace Runtime::Device
