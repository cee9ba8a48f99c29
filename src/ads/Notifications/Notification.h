#pragma once

#include <string>

namespace Velm::Kivoro
{

/// A reminder that the device shows while the hub is closed.
struct Notification
{
    std::string Keyword; // what it is about, and with that when it comes
    int Id = 0;
    std::string Title;
    std::string Message;
};

} // namespace Velm::Kivoro
