/*
 * Holds a setting as parallel lists of names, values and defaults, in which a name has the same
 * index throughout. Lookups go through Find, and an edit that differs from the default sets
 * `changed_by_user`. IsWritten weighs that flag with the type and state to decide whether GetXML
 * gives any text. Frame changes read from XML break the pattern: their names stay empty, and each
 * value is a text of the form "list_item,scene,frame", which is split again when it is used.
 */
#include "data/TemplateSettings/SettingData.h"

#include "animation/VisualEffects/ParticleSystem.h"
#include "core/Storage/Data.h"
#include "data/AppData/TemplateData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/data/Xml.h"
#include "runtime/display/DisplayObject.h"

#include <algorithm>
#include <unordered_map>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

bool IsNone(const OptionalText& value)
{
    return !value || *value == "none";
}

/// An empty or missing text gives 0.
double AsNumber(const OptionalText& value)
{
    return Numbers::WholeReal(value.value_or(""));
}

std::string Attribute(std::string_view name, std::string_view value)
{
    return " " + std::string(name) + "=\"" + Text::EscapeXml(value) + "\"";
}

/// The three parts of a `change_frame` entry, empty where it has fewer.
std::vector<std::string> Parts(const OptionalText& entry)
{
    // Padding lets callers read parts 0 to 2 without a check: "4,2" gives "4", "2" and "".
    std::vector<std::string> parts = Text::Split(entry.value_or(""), ",");
    parts.resize(std::max<size_t>(parts.size(), 3));
    return parts;
}

} // namespace

SettingData::SettingData(std::string keyword, const Items& names_values, int group, int type,
                         const std::optional<Dependency>& dependency, const OptionalText& title,
                         const Value& editor_data, int setting_type)
    : keyword(std::move(keyword))
    , group(group)
    , type(type)
    , dependency(dependency)
    , title(title)
    , editor_data(editor_data)
    , setting_type(setting_type)
{
    names.reserve(names_values.size());
    values.reserve(names_values.size());
    for (const auto& [name, value] : names_values) {
        names.push_back(name);
        values.push_back(value);
    }
    // The initial values double as the defaults that the reset methods restore.
    default_values = values;
}

size_t SettingData::Find(std::string_view name) const
{
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? NOT_FOUND : size_t(found - names.begin());
}

bool SettingData::Has(std::string_view name) const
{
    return Find(name) != NOT_FOUND;
}

// Null can mean an unknown name or a known name whose value is null; Has tells them apart.
OptionalText SettingData::GetValue(std::string_view name) const
{
    const size_t at = Find(name);
    return at == NOT_FOUND ? std::nullopt : values[at];
}

// The fallback is for unknown names only. A known name with a null value gives an empty text.
std::string SettingData::GetValue(std::string_view name, std::string_view fallback) const
{
    const size_t at = Find(name);
    return at == NOT_FOUND ? std::string(fallback) : values[at].value_or("");
}

// An unknown name is ignored; AddValue is the way to add one.
void SettingData::SetValue(std::string_view name, const OptionalText& value)
{
    const size_t at = Find(name);
    if (at == NOT_FOUND)
        return;
    values[at] = value;
    // The flag is only ever raised here. Setting the default again doesn't clear it.
    if (value != default_values[at])
        changed_by_user = true;
}

void SettingData::AddValue(std::string_view name, const OptionalText& value, const OptionalText& fallback)
{
    if (Has(name))
        return SetValue(name, value);
    names.emplace_back(name);
    values.push_back(value);
    // Without a fallback the value becomes its own default.
    default_values.push_back(fallback ? fallback : value);
    if (value != fallback)
        changed_by_user = true;
}

OptionalText SettingData::GetDefault(std::string_view name) const
{
    const size_t at = Find(name);
    return at == NOT_FOUND ? std::nullopt : default_values[at];
}

void SettingData::SetDefaultValue(std::string_view name, const OptionalText& value)
{
    const size_t at = Find(name);
    // Changes the current value as well, and doesn't count as a change by the user.
    if (at != NOT_FOUND)
        values[at] = default_values[at] = value;
}

bool SettingData::IsDefault(std::string_view name) const
{
    const size_t at = Find(name);
    // Compares numbers, not texts, so a missing value equals "0". An unknown name is never at its
    // default.
    return at != NOT_FOUND && AsNumber(values[at]) == AsNumber(default_values[at]);
}

void SettingData::ResetValue(std::string_view name)
{
    const size_t at = Find(name);
    if (at != NOT_FOUND)
        values[at] = default_values[at];
}

void SettingData::ResetValues()
{
    values = default_values;
}

void SettingData::RemoveKey(std::string_view name)
{
    const size_t at = Find(name);
    if (at == NOT_FOUND)
        return;
    // All three lists must lose the same index, or later names would be paired with the wrong
    // values.
    names.erase(names.begin() + at);
    values.erase(values.begin() + at);
    default_values.erase(default_values.begin() + at);
}

// Takes over the other setting's description, not its names and values. A 0, a null or an absent
// value there means "not given" and leaves the present one alone; `setting_type` is copied
// regardless.
void SettingData::AppendFromSettingData(const SettingData& other)
{
    if (other.group != 0)
        group = other.group;
    if (other.type != 0)
        type = other.type;
    if (other.dependency)
        dependency = other.dependency;
    if (other.title)
        title = other.title;
    if (!other.editor_data.IsNone())
        editor_data = other.editor_data;
    setting_type = other.setting_type;
}

void SettingData::InitWithXML(const Xml& setting)
{
    // Set even if there are no items, in which case the values stay as they were.
    setting_state = SETTING_STATE_ADDED;
    const std::vector<Xml> items = setting.Children("item");
    if (items.empty())
        return;
    // Values read from a document count as changed even if they equal the defaults, so that they
    // are written again.
    changed_by_user = true;
    if (keyword == CHANGE_FRAME) {
        // Frame entries have no names. With the list empty, Find can't match a name to one of
        // them.
        names.clear();
        default_values.clear();
        values = FramesOf(items, "0");
        return;
    }
    // For a repeated name `emplace` keeps the first index, as Find does. The keys are views into
    // `names`, which must not change while the map is in use.
    std::unordered_map<std::string_view, size_t> places; // the index of the first item with each name
    for (size_t at = 0; at < names.size(); at++)
        places.emplace(names[at], at);
    // Items with names that this setting doesn't have are skipped.
    for (const Xml& item : items)
        if (const auto place = places.find(item.Attribute("name")); place != places.end())
            values[place->second] = item.Attribute("value");
}

// Joins the attributes in the order in which Parts splits them. An item with list_item 2 and scene
// 5 but no frame gives "2,5,0" if `missing` is "0".
std::vector<OptionalText> SettingData::FramesOf(const std::vector<Xml>& items, std::string_view missing)
{
    std::vector<OptionalText> entries;
    entries.reserve(items.size());
    for (const Xml& item : items)
        entries.push_back(item.Attribute("list_item", missing) + "," + item.Attribute("scene", missing) +
                          "," + item.Attribute("frame", missing));
    return entries;
}

// Not a mere query: it may clear the preset and raise `changed_by_user`, both of which affect the
// result or the text that GetXML builds.
bool SettingData::IsWritten()
{
    if (type == TYPE_SOUND && GetValue("sound_res", DEFAULT_SND_EMPTY) == DEFAULT_SND_EMPTY)
        return false;
    if ((type == TYPE_ANIMATION || type == TYPE_EFFECT) && IsNone(GetValue("keyword")))
        return false;
    // GetXML leaves out empty values, so a preset of "none" isn't written. SetValue does nothing
    // if the setting has no preset.
    if (type == TYPE_ANIMATION && IsNone(GetValue("preset")))
        SetValue("preset", "");

    // An added setting is written even if its values are the defaults, except when its single
    // value is empty.
    if (setting_state == SETTING_STATE_ADDED) {
        changed_by_user = true;
        if (values.size() == 1 && values[0] == "")
            return false;
    }
    // An optional setting that is still in its default state is left out even if its values have
    // changed.
    const bool is_optional =
        setting_type == SETTING_TYPE_OPTIONAL_SINGLE_USE || setting_type == SETTING_TYPE_OPTIONAL_MULTI_USE;
    return changed_by_user && setting_state != SETTING_STATE_DELETED &&
           !(is_optional && setting_state == SETTING_STATE_DEFAULT);
}

std::string SettingData::GetXML()
{
    if (!IsWritten())
        return "";
    std::string text = "<setting" + Attribute("keyword", keyword) + ">";
    // Entries read from XML have no names, so the keyword is null here, which differs from "none",
    // and they are written as frames.
    if (type == TYPE_CHANGE_FRAME_OLD && GetValue("keyword") != "none") {
        for (const OptionalText& entry : values) {
            const std::vector<std::string> parts = Parts(entry);
            text += "<item" + Attribute("list_item", parts[0]) + Attribute("scene", parts[1]) +
                    Attribute("frame", parts[2]) + "/>";
        }
    } else {
        // Empty values are left out, but a null value is written as the text "null".
        for (size_t i = 0; i < names.size(); i++)
            if (values[i] != "")
                text += "<item" + Attribute("name", names[i]) +
                        Attribute("value", values[i].value_or("null")) + "/>";
    }
    text += "<type>" + Numbers::ToText(type) + "</type>";
    if (setting_type == SETTING_TYPE_DUBLICATED_SETTING)
        text += "<setting_type>" + Numbers::ToText(setting_type) + "</setting_type>";
    return text + "</setting>";
}

// Uses the second and third part of each entry: "2,5,10" gives the scene decoded from "5" and
// frame 10. The list item is not returned.
std::vector<SettingData::ChangeFrame> SettingData::GetChangeFrameValues() const
{
    std::vector<ChangeFrame> frames;
    for (const OptionalText& entry : values) {
        const std::vector<std::string> parts = Parts(entry);
        frames.push_back(
            {TemplateData::DecodeSceneID(parts[1]), Numbers::ToInt(Numbers::WholeReal(parts[2]))});
    }
    return frames;
}

SettingData::Items SettingData::GetDefaultsForEffect(const std::string& effect, const DisplayObject* object,
                                                     const std::string& amount)
{
    const ParticlePreset* particles = ParticleSystem::GetPresetData(effect);
    // A preset velocity of (3, -2) gives the direction (30, -20). An effect without a preset gets
    // no direction.
    const Point direction = particles ? Point{particles->velocityX, particles->velocityY} * 10 : Point();
    // Without an object, the effect is centred on the default area and covers 200 by 200.
    Point anchor = {Data::default_width / 2.0, Data::default_height / 2.0};
    Point size = {200, 200};
    if (object) {
        // For an object the anchor is its own origin, and the bounds follow its size.
        anchor = {0, 0};
        size = {object->Width(), object->Height()};
        // An object that has no size yet would give an empty area. If just one side is 0, the size
        // is kept.
        if (size == Point{0, 0})
            size = {100, 100};
    }
    return {{"keyword", effect},
            {"img_res", "-1"},
            {"size", "10"},
            {"amount", amount},
            {"speed", "50"},
            {"anchor_x", Numbers::ToText(anchor.x)},
            {"anchor_y", Numbers::ToText(anchor.y)},
            {"bound_width", Numbers::ToText(size.x)},
            {"bound_height", Numbers::ToText(size.y)},
            {"direction_x", Numbers::ToText(direction.x)},
            {"direction_y", Numbers::ToText(direction.y)},
            {"randomise_color", "0"}};
}

Rect SettingData::GetActualBounds(const Rect& rect, const Matrix* matrix)
{
    // Without a matrix the rectangle is returned unchanged.
    return matrix ? matrix->Apply(rect) : rect;
}

} // namespace Velm::Kivoro
