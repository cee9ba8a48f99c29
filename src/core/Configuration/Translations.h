#pragma once

#include <string>
#include <vector>

namespace Velm
{

/// The texts that players and builders read, by key, from "translations.xml" of the application folder.
class Translations
{
public:
    static std::string Get(const std::string& key); // "_key_" for one that is missing
    /// The first one is the key, the others take the places of "%0s", "%1s" and so on.
    static std::string GetDynamic(const std::vector<std::string>& key_and_arguments);
    /// Another language; nothing changes when there are no texts in it.
    static void SetLang(const std::string& code);
    /// Reads the file, in English. The first text that is asked for does it.
    static void Init();
};

} // namespace Velm
