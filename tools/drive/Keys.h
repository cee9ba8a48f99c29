#pragma once

#include <cstdint>
#include <string>

namespace Drive
{

struct KeyStroke
{
    int code = 0; // 0 for no key
    uint32_t character = 0;
};

/// Finds a key by its name: "back", "enter", "left" and the like, a letter, a digit, or "f1" to "f12".
KeyStroke FindKey(const std::string& name);

} // namespace Drive
