/*
 * Holds the table of named animations and answers questions about it: which names fit a given use,
 * and what kind and parameters a name stands for. Lookups go through `GetPreset`, which returns a
 * pointer into the constant table, and the other functions build on it. An entry either carries
 * its own parameters or is bare, in which case its name alone describes it and it yields no
 * values. `PresetAsSetting` turns an entry into a setting that can be edited.
 */
#include "animation/AnimationController/AnimationPresets.h"

#include "animation/AnimationController/AnimationController.h"
#include "animation/AnimationController/AnimationUtils.h"
#include "core/Configuration/Translations.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// Short names for the flags keep the table below readable. They are combined as bits: `A | D | R |
// W` is 1 + 2 + 32 + 64 = 99. The order of the table is also the order in which `GetKeywordsFor`
// lists the names.
constexpr int A = AnimationPresets::TYPE_APPEAR, D = AnimationPresets::TYPE_DISAPPEAR,
              I = AnimationPresets::TYPE_IDLE, K = AnimationPresets::TYPE_CLICK,
              N = AnimationPresets::TYPE_INTERACTIVE, R = AnimationPresets::TYPE_CORRECT_ACTION,
              W = AnimationPresets::TYPE_WRONG_ACTION;

/// Presets without parameters are described by their names, which `AnimationConverter` parses. It also
/// resolves the directions that begin with an underscore.
// clang-format off
const std::vector<std::pair<std::string, AnimationPresetData>> PRESETS = {
    {"fade_in", {A | D | K | N | R | W}},
    {"blob_in", {A | D | R | W,
        {{{"keyword", "scale"}, {"bounce", "1"}, {"scale", "0.3,0"}, {"invert", "0"}, {"speed", "3.0"}}}}},
    {"bounce_in", {A | D | R | W,
        {{{"keyword", "bounce"}, {"invert", "0"}, {"scale", "-0.99,-0.99"}, {"amount", "30"}, {"speed", "3.0"}}}}},
    {"elastic_in", {A | D | R | W,
        {{{"keyword", "bounce"}, {"amount", "20"}, {"scale", "-0.9999,-0.9999"}, {"invert", "0"}, {"speed", "2.5"}}}}},
    {"bounce_in_from_left", {A | D | R | W,
        {{{"keyword", "slide_float"}, {"invert", "1"}, {"direction", "_left"}, {"speed", "5.0"}}}}},
    {"bounce_in_from_right", {A | D | R | W,
        {{{"keyword", "slide_float"}, {"invert", "1"}, {"direction", "_right"}, {"speed", "5.0"}}}}},
    {"bounce_in_from_top", {A | D | R | W,
        {{{"keyword", "slide_float"}, {"invert", "1"}, {"direction", "_top"}, {"speed", "5.0"}}}}},
    {"bounce_in_from_bottom", {A | D | R | W,
        {{{"keyword", "slide_float"}, {"invert", "1"}, {"direction", "_bottom"}, {"speed", "5.0"}}}}},
    {"slide_in_from_left", {A | D | R | W}},
    {"slide_in_from_right", {A | D | R | W}},
    {"slide_in_from_bottom", {A | D | R | W}},
    {"slide_in_from_top", {A | D | R | W}},
    {"slide_in_from_mask", {A | D | I | R | W,
        {{{"keyword", "slide_masked"}, {"speed", "2.0"}, {"invert", "1"}, {"amount", "0"}, {"direction", "_object_bottom"}}}}},
    {"cup_start", {A,
        {{{"keyword", "slide_curved"}, {"speed", "8.0"}, {"invert", "0"}, {"bounce", "1"}, {"direction", "_object_top"}}}}},
    {"scale_in", {A | D | K | N | R | W, {{{"keyword", "scale"}, {"scale", "-0.9999,-0.9999"}, {"invert", "1"}}}}},
    {"blink", {I,
        {{{"keyword", "blink"}, {"invert", "0"}, {"speed", "6.0"}, {"timeout", "5"}, {"random_timeout", "1"}, {"bounce", "1"}, {"repeat", "0"}, {"start_timeout", "1"}}}}},
    {"blink_inverted", {I,
        {{{"keyword", "blink"}, {"invert", "1"}, {"speed", "6.0"}, {"timeout", "5"}, {"random_timeout", "1"}, {"bounce", "1"}, {"repeat", "0"}, {"start_timeout", "1"}}}}},
    {"pulsate", {A | D | I | R | W, {{{"keyword", "scale"}, {"repeat", "0"}, {"bounce", "1"}}}}},
    {"idle_swing_around", {I | K | R | W,
        {{{"keyword", "swing_around"}, {"amount", "3"}, {"speed", "2.0"}, {"bounce", "1"}, {"repeat", "0"}}}}},
    {"swing_around_axis_click", {K | R | W,
        {{{"keyword", "swing_around_axis"}, {"amount", "3"}, {"speed", "2.0"}, {"bounce", "1"}, {"repeat", "0"}}}}},
    {"shake_idle", {I | R | W}},
    {"idle_smoke", {I | R | W,
        {{{"keyword", "smoke"}, {"direction", "_object_top"}, {"repeat", "0"}, {"bounce", "0"}, {"speed", "1.5"}, {"scale", "1.5,1.3"}, {"amount", "100"}}}}},
    {"interact_eyes", {I | R | W, {{{"keyword", "interact_eyes"}, {"preset", "interact_eyes"}}}}},
    {"random_eyes", {I | R | W, {{{"keyword", "random_eyes"}, {"preset", "random_eyes"}, {"repeat", "0"}}}}},
    {"squeeze", {I | R | W}},
    {"rotate_counterclockwise", {I | R | W}},
    {"rotate_clockwise", {I | R | W}},
    {"random_fly_idle", {I | R | W, {{{"keyword", "random_fly"}, {"repeat", "0"}, {"scale", "3,3"}}}}},
    {"bounce_random", {I | R | W,
        {{{"keyword", "slide_curved"}, {"direction", "0,0"}, {"amount", "70"}, {"repeat", "0"}, {"random_timeout", "1"}, {"timeout", "3"}, {"speed", "6.0"}, {"start_timeout", "1"}}}}},
    {"fade_idle", {I | R | W, {{{"keyword", "fade"}, {"bounce", "1"}, {"repeat", "0"}}}}},
    {"idle_rotate_arround", {I | R | W,
        {{{"keyword", "rotate"}, {"direction", "_object_bottom"}, {"speed", "1"}, {"amount", "0"}, {"repeat", "0"}}}}},
    {"random_fly_idle_area", {I | R | W, {{{"keyword", "random_fly"}, {"repeat", "0"}, {"scale", "1,1"}}}}},
    {"slide_from_bottom_to_top", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "0,-1800.0"}, {"amount", "0"}, {"repeat", "0"}}}}},
    {"slide_from_top_to_bottom", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "0,1800.0"}, {"amount", "0"}, {"repeat", "0"}}}}},
    {"slide_from_right_to_left", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "-1800.0,0"}, {"amount", "0"}, {"repeat", "0"}}}}},
    {"slide_from_left_to_right", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "1800.0,0"}, {"amount", "0"}, {"repeat", "0"}}}}},
    {"slide_from_bottom_to_top_wavy", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "0,-1800.0"}, {"amount", "100"}, {"repeat", "0"}}}}},
    {"slide_from_top_to_bottom_wavy", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "0,1800.0"}, {"amount", "100"}, {"repeat", "0"}}}}},
    {"slide_from_right_to_left_wavy", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "-1800.0,0"}, {"amount", "100"}, {"repeat", "0"}}}}},
    {"slide_from_left_to_right_wavy", {I | R | W,
        {{{"keyword", "slide_scene"}, {"direction", "1800.0,0"}, {"amount", "100"}, {"repeat", "0"}}}}},
    {"idle_wave", {I | R | W}},
    {"do_nothing", {I}},
    {"slideCycle_click", {K, {{{"keyword", "slideCycle"}}}}},
    {"fade_out", {A | D | K | N | R | W}},
    {"elastic_out", {A | D | R | W, {{{"keyword", "bounce"}, {"amount", "20"}, {"scale", "-0.9999,-0.9999"}, {"invert", "1"}}}}},
    {"bounce_out", {A | D | K | R | W, {{{"keyword", "bounce"}, {"scale", "-0.9999,-0.9999"}, {"invert", "1"}}}}},
    {"slide_out_to_left", {A | D | K | N | R | W}},
    {"slide_out_to_right", {A | D | K | N | R | W}},
    {"slide_out_to_bottom", {A | D | K | N | R | W}},
    {"slide_out_to_top", {A | D | K | N | R | W}},
    {"slide_out_to_mask", {A | D | I,
        {{{"keyword", "slide_masked"}, {"speed", "2.0"}, {"invert", "0"}, {"amount", "0"}, {"direction", "_object_bottom"}}}}},
    {"pulsate_click", {K | N | R | W, {{{"keyword", "_pulsate"}}}}},
    {"rotate_clockwise_click", {K | N | R | W, {{{"keyword", "rotate"}, {"invert", "0"}, {"repeat", "1"}}}}},
    {"rotate_counterclockwise_click", {K | N | R | W, {{{"keyword", "rotate"}, {"invert", "1"}, {"repeat", "1"}}}}},
    {"hide_click", {A | D | K | N | R | W,
        {{{"keyword", "hide"}, {"speed", "1.0"}, {"invert", "0"}, {"amount", "100"}, {"repeat", "1"}}}}},
    {"show_click", {K | N | R | W,
        {{{"keyword", "hide"}, {"speed", "1.0"}, {"invert", "1"}, {"amount", "100"}, {"repeat", "1"}}}}},
    {"fill_up", {A | D | N | R | W}},
    {"empty_ani", {A | D | N | R | W}},
    {"change_frame", {K | N | R | W}},
    {"jump_click", {I | K | N | R | W}},
    {"random_frame", {A | D | K | N | R | W}},
    {"hide_on_collision", {D | K, {{{"keyword", "hide"}, {"speed", "1.0"}, {"invert", "0"}, {"repeat", "1"}}}}},
};
// clang-format on

/// The keys that a preset without parameters has, all without a value.
constexpr std::string_view BARE_KEYS[] = {"keyword", "speed",         "repeat",   "timeout",
                                          "amount",  "start_timeout", "invert",   "random_timeout",
                                          "scale",   "anchor",        "direction"};

} // namespace

// The constructor is not explicit, because the table builds its entries from plain braces. The
// data holds only views, so the text behind them must outlive the preset; the table uses literals.
// A default preset has type 0, which matches no use.
AnimationPresetData::AnimationPresetData(int type, std::optional<Data> data)
    : type(type)
    , data(std::move(data))
{
}

// A bare preset reports the number of bare keys, 11, rather than 0. `HasData` is therefore true
// for it as well, and is false only when a list was given but is empty.
size_t AnimationPresetData::DataLength() const
{
    return data ? data->size() : std::size(BARE_KEYS);
}

// For a bare preset this can be true while `GetValue` returns nothing: "fade_in" has the key
// "speed" but no speed. The key "bounce" is not among the bare keys, so there it is false. Ask
// `GetValue` when the value itself matters.
bool AnimationPresetData::KeyExists(std::string_view key) const
{
    return data ? GetValue(key).has_value()
                : std::find(std::begin(BARE_KEYS), std::end(BARE_KEYS), key) != std::end(BARE_KEYS);
}

// Searches the list from the front, so the first of two equal keys would win. A bare preset has no
// list and always gives `nullopt`, which is how `AnimationConverter` learns that it must parse the
// name. The result is a copy that the caller may keep.
std::optional<std::string> AnimationPresetData::GetValue(std::string_view key) const
{
    if (data)
        for (const auto& [name, value] : *data)
            if (name == key)
                return std::string(value);
    return {};
}

// Tests only whether there is text, so "0" gives true as well: `invert` is true for "blob_in",
// whose value is "0". A missing key gives false.
bool AnimationPresetData::GetBoolValue(std::string_view key) const
{
    return !GetValue(key).value_or("").empty();
}

// The -1 marks a missing value, so a caller cannot tell it from a stored -1. For example,
// "elastic_out" has no speed and gives -1, while "elastic_in" passes its text "2.5" on to be read
// as a number.
double AnimationPresetData::GetNumberValue(std::string_view key) const
{
    const auto value = GetValue(key);
    return value ? Numbers::LeadingReal(*value) : -1;
}

// Needs two parts separated by a comma, as in "0,-1800.0", and ignores further ones. A missing
// value gives no point, and neither does a direction such as "_left", which has a single part
// until `AnimationConverter` replaces it.
std::optional<Point> AnimationPresetData::GetPointValue(std::string_view key) const
{
    const std::vector<std::string> parts = Text::Split(GetValue(key).value_or(""), ",");
    if (parts.size() < 2)
        return {};
    return Point{Numbers::WholeReal(parts[0]), Numbers::WholeReal(parts[1])};
}

// Compares whole names, with case, one entry after another. The pointer refers to the table, so it
// stays valid while the program runs and must not be deleted. The table is filled during start-up,
// so initialisers of globals in other source files must not rely on it.
const AnimationPresetData* AnimationPresets::GetPreset(std::string_view name)
{
    for (const auto& [known, preset] : PRESETS)
        if (known == name)
            return &preset;
    return nullptr;
}

// An unknown name and a known preset without that value both give `nullopt`. Callers that need to
// tell them apart must use `PresetExists`.
std::optional<std::string> AnimationPresets::GetPresetValue(std::string_view name, std::string_view key)
{
    const AnimationPresetData* preset = GetPreset(name);
    return preset ? preset->GetValue(key) : std::nullopt;
}

// Since 0 shares no bit with any flag, `AllowedIn` refuses unknown names without a check of its
// own.
int AnimationPresets::GetType(std::string_view name)
{
    const AnimationPresetData* preset = GetPreset(name);
    return preset ? preset->type : 0;
}

std::vector<std::string> AnimationPresets::GetKeywordsFor(int types)
{
    std::vector<std::string> names;
    // One shared flag is enough. For `TYPE_CLICK`, 8, the entry "pulsate_click" has 8 + 16 + 32 +
    // 64 = 120, and 120 & 8 is not 0, so it is listed. "do_nothing" has only 4 and is left out.
    // With `types` 0 the list is empty.
    for (const auto& [name, preset] : PRESETS)
        if (preset.type & types)
            names.push_back(name);
    return names;
}

// Returns the presets in the same order as `GetKeywordsFor`, so equal indices in both lists belong
// together. None of the pointers is null, because the names come from the table itself.
std::vector<const AnimationPresetData*> AnimationPresets::GetPresetsFor(int types)
{
    std::vector<const AnimationPresetData*> found;
    for (const std::string& name : GetKeywordsFor(types))
        found.push_back(GetPreset(name));
    return found;
}

Ref<SettingData> AnimationPresets::PresetAsSetting(const std::string& name, const std::string& field)
{
    // The preset's name is stored even if it is bare or unknown, with an empty keyword.
    // `AnimationConverter::CheckAnimation` then falls back on that name, so "fade_in" can still be
    // converted later.
    Ref<SettingData> setting =
        AnimationUtils::NewSetting(field, GetPresetValue(name, "keyword").value_or(""), name);
    for (const std::string_view key : AnimationController::ANIMATION_PROPERTIES)
        if (const OptionalText value = GetPresetValue(name, key); AnimationUtils::ValueExists(value))
            setting->SetDefaultValue(key, value);
    // `AnimationUtils::PrepareNewSetting` replaces this title with that of the field.
    setting->title = Translations::Get(name);
    return setting;
}

} // namespace Velm::Kivoro
