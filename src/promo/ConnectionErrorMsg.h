#pragma once

namespace Velm::Quibbo
{

/// Marks where the game list loses and regains its connection. The player is told by a toast, so it shows
/// nothing itself.
class ConnectionErrorMsg
{
public:
    static void Show() {}
    static void Close() {}
};

} // namespace Velm::Quibbo
