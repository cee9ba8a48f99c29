#pragma once

#include <string>

namespace Velm::Kivoro
{

/// A reminder that the device shows while the hub is closed.
struct Notification
{
    std::string Keyword; // its kind, which also decides when it is shown
    int Id = 0;
    std::string Title;
    std::string Message;
};

} // namespace Velm::Kivoro
