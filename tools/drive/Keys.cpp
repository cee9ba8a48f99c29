/*
 * Translates the key names of a script into key codes and characters. FindKey tries the table
 * first, then a single letter or digit, then the function keys. Code 0 means that there is no such
 * key, which the script's check reports as an error. Table entries without a second value type no
 * character.
 */
#include "drive/Keys.h"

#include "runtime/base/Numbers.h"
#include "runtime/input/Input.h"

#include <map>

namespace Drive
{

using namespace Runtime;

namespace
{

const std::map<std::string, KeyStroke> KEYS = {{"back", {Key::BACK}},
                                               {"backspace", {Key::BACKSPACE, 8}},
                                               {"tab", {Key::TAB, 9}},
                                               {"enter", {Key::ENTER, 13}},
                                               {"space", {Key::SPACE, ' '}},
                                               {"delete", {Key::DELETE}},
                                               {"shift", {Key::SHIFT}},
                                               {"control", {Key::CONTROL}},
                                               {"alt", {Key::ALT}},
                                               {"left", {Key::LEFT}},
                                               {"up", {Key::UP}},
                                               {"right", {Key::RIGHT}},
                                               {"down", {Key::DOWN}}};

} // namespace

KeyStroke FindKey(const std::string& name)
{
    if (const auto found = KEYS.find(name); found != KEYS.end())
        return found->second;
    // "a" gives the code 65 of the capital and the character 97 as written. A lone "f" ends here
    // too, before the function keys.
    if (name.size() == 1 && std::isalnum(uint8_t(name[0])))
        return {std::toupper(uint8_t(name[0])), uint32_t(name[0])};
    // "f5" gives F1 + 4, while "f13" gives 0. An empty name may come this far, because name[0] is
    // then the null character.
    const double number = name[0] == 'f' ? Numbers::WholeReal(name.substr(1)) : 0;
    return {number >= 1 && number <= 12 ? Key::F1 + int(number) - 1 : 0};
}

} // namespace Drive
