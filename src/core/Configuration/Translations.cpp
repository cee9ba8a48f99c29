/*
 * Looks up texts by key in a map that holds one language at a time. Init loads the XML document,
 * and SetLang copies one language's entries from it into the map, which Get and GetDynamic then
 * read through Find. Find runs Init if no document is loaded; SetLang itself loads nothing and
 * works on the document that Init left.
 */
#include "core/Configuration/Translations.h"

#include "core/Loading/ApplicationFile.h"

#include "runtime/base/Text.h"

#include <unordered_map>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr const char* NO_KEY = "Translations.Get: param is null";

Xml document;
std::unordered_map<std::string, std::string> texts; // of the current language

// The pointer leads into `texts` and is valid only until Init or SetLang clears the map.
const std::string* Find(const std::string& key)
{
    if (!document)
        Translations::Init();
    const auto found = texts.find(key);
    return found == texts.end() ? nullptr : &found->second;
}

/// Returns the placeholder for a missing text.
std::string Missing(const std::string& key)
{
    return texts.empty() ? "Translations not initialized" : "_" + key + "_";
}

} // namespace

void Translations::Init()
{
    texts.clear();
    document = ReadApplicationFile("translations.xml");
    if (!document)
        document = Xml::New("translations"); // so that the file isn't read again at every lookup
    SetLang("en");
}

void Translations::SetLang(const std::string& code)
{
    Xml language;
    for (const Xml& translation : document.Children("translation"))
        if (translation.Attribute("lang") == code)
            language = translation;
    // Returning before the map is cleared keeps the previous language usable.
    if (!language)
        return;
    texts.clear();
    for (const Xml& entry : language.Children())
        texts[entry.Name()] = entry.Text();
}

std::string Translations::Get(const std::string& key)
{
    if (key.empty())
        return NO_KEY;
    const std::string* text = Find(key);
    return text ? *text : Missing(key);
}

std::string Translations::GetDynamic(const std::vector<std::string>& key_and_arguments)
{
    if (key_and_arguments.empty())
        return NO_KEY;
    const std::string* found = Find(key_and_arguments[0]);
    if (!found)
        return Missing(key_and_arguments[0]);
    std::string text = *found;
    // Placeholders count from zero while the arguments start at index 1, so entry 1 replaces
    // "%0s".
    for (size_t i = 1; i < key_and_arguments.size(); i++)
        text = Text::Replace(text, "%" + std::to_string(i - 1) + "s", key_and_arguments[i]);
    return text;
}

} // namespace Velm
