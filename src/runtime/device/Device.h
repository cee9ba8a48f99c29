#pragma once

#include <cstdint>
#include <string>

/// Facts of the device and requests to its system.
namespace Runtime::Device
{

std::string PlatformCode();  // three letters, "and"
std::string Language();      // two letters, lower case
std::string SystemVersion(); // the system's name and version
std::string Model();
uint64_t MemoryUsed(); // bytes
uint64_t MemoryFree(); // of those that the program holds, for what it makes next
double DotsPerInch();
std::string ProgramFolder(); // where the running program lies

void KeepAwake(bool awake);
/// Opens an address in the browser or the store. Only http, https and the stores' own addresses are passed
/// on, as one argument and never through a shell; false for any other. Under the simulated clock it is only
/// logged.
bool OpenAddress(const std::string& address);
/// From now on `OpenAddress` only logs its addresses, also under the real clock.
void OnlyLogAddresses();

} // namespace Runtime::Device
