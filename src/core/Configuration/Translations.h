#pragma once

#include <string>
#include <vector>

namespace Velm
{

/// The texts that players and builders read, by key, from "translations.xml" of the application folder.
class Translations
{
public:
    static std::string Get(const std::string& key); // returns "_key_" if the key is missing
    /// The first entry is the key; the others replace "%0s", "%1s" and so on in its text.
    static std::string GetDynamic(const std::vector<std::string>& key_and_arguments);
    /// Switches the language. Does nothing if there are no texts in that language.
    static void SetLang(const std::string& code);
    /// Reads the file and selects English. The first lookup calls it automatically.
    static void Init();
};

} // namespace Velm
