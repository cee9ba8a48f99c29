/*
 * Builds the text of branch documents from small nested calls, so that a test shows just the
 * elements it is about. The results are plain strings that can be joined with + and passed on as
 * content. Nothing is escaped, so a name or value must not contain characters that have a meaning
 * in XML.
 */
#pragma once

#include "runtime/data/Xml.h"

#include <string>
#include <utility>
#include <vector>

/// Helpers that build fragments of branch documents.
namespace Markup
{

inline std::string Tag(const std::string& name, const std::string& content)
{
    return "<" + name + ">" + content + "</" + name + ">";
}

inline std::string Tag(const std::string& name, int number)
{
    return Tag(name, std::to_string(number));
}

inline std::string Item(const std::string& name, const std::string& value)
{
    return "<item name=\"" + name + "\" value=\"" + value + "\"/>";
}

// The text in more goes inside the setting, after the items, and has to be markup already, for
// instance from Item.
inline std::string Items(const std::string& keyword,
                         const std::vector<std::pair<std::string, std::string>>& items,
                         const std::string& more = "")
{
    std::string text = "<setting keyword=\"" + keyword + "\">";
    for (const auto& [name, value] : items)
        text += Item(name, value);
    return text + more + "</setting>";
}

// The short form for a setting with one item, which is called "value" unless a third argument
// names it otherwise.
inline std::string Setting(const std::string& keyword, const std::string& value,
                           const std::string& item = "value", const std::string& more_items = "")
{
    return Items(keyword, {{item, value}}, more_items);
}

inline std::string SettingsOf(const std::string& settings)
{
    return Tag("settings", settings);
}

inline std::string Objects(const std::vector<std::string>& contents)
{
    std::string text;
    for (const std::string& content : contents)
        text += Tag("object", content);
    return Tag("objects", text);
}

// Writes the template, the id and the next id even when they are 0, so these elements are never
// absent. Scene(0, 1, 2) is a start scene with the id 1 that leads to scene 2.
inline std::string Scene(int template_number, int id, int next = 0, const std::string& more = "")
{
    return Tag("template_data",
               Tag("template", template_number) + Tag("scene_id", id) + Tag("next_scene_id", next) + more);
}

} // namespace Markup
