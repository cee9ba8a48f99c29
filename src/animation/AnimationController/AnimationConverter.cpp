/*
 * Rewrites animation settings that name a preset or use a compound name, so that they hold a kind
 * and explicit parameters. `CheckAnimation` tells whether a setting needs this. `Convert` measures
 * the object, then tries to copy the preset's parameters, and parses the name only if that yields
 * no kind. Both ways read directions from `words`, one list shared by all calls, so a result
 * depends on the object measured last. Nothing locks that list, so calls must not overlap across
 * threads.
 */
#include "animation/AnimationController/AnimationConverter.h"

#include "animation/AnimationController/AnimationController.h"
#include "animation/AnimationController/AnimationPresets.h"
#include "animation/AnimationController/AnimationUtils.h"
#include "core/Input/TouchTransform.h"
#include "core/Storage/Data.h"
#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

/// A word that may follow an underscore in a compound name, and the parameter that it sets, if any.
struct Word
{
    std::string_view token;
    std::string_view parameter = {};
    // Owned text, unlike the two views above, because `SetDirection` replaces it at run time.
    std::string value = {};
};

// This must stay above `words`, which copies it during start-up. `ReadCompoundName` looks up one
// part at a time, so it never finds a token with a second underscore, such as "_object_top"; only
// a preset's direction reaches those.
const std::vector<Word> FIRST_WORDS = {
    {"_in", "invert", "1"},
    {"_out", "invert", "0"},
    {"_left", "direction", "-500.0,0"},
    {"_right", "direction", "1524.0,0"},
    {"_top", "direction", "0,-500.0"},
    {"_bottom", "direction", "0,-634."},
    {"_counterclockwise", "invert", "1"},
    {"_clockwise", "invert", "0"},
    {"_click", "repeat", "1"},
    {"_idle"},
    {"_inverted", "invert", "1"},
    {"_from"},
    {"_to"},
    {"_ani"},
    {"_up", "invert", "0"},
    {"_object_top", "direction", "0,-100.0"},
    {"_object_bottom", "direction", "0,100.0"},
    {"_area", "scale", "2,2"},
};

/// The directions in it are those of the object that was converted last.
std::vector<Word> words = FIRST_WORDS;

Word* FindWord(std::string_view token)
{
    const auto found =
        std::find_if(words.begin(), words.end(), [&](const Word& w) { return w.token == token; });
    return found == words.end() ? nullptr : &*found;
}

// The token must already be in `words`, since the entry found is written to directly.
void SetDirection(std::string_view token, double x, double y)
{
    FindWord(token)->value = Numbers::ToText(x) + "," + Numbers::ToText(y);
}

/// Older names of animations, on which compound names may be built.
struct OldName
{
    std::string_view name;
    std::string_view kind;
    std::vector<std::pair<std::string_view, std::string_view>> items;
};

// Several names can share a kind and differ only in parameters: "show" and "hide" both become
// "hide", with `invert` 1 and 0.
const std::vector<OldName> OLD_NAMES = {
    {"hide", "hide", {{"speed", "0.6"}, {"invert", "0"}}},
    {"show", "hide", {{"speed", "1.0"}, {"invert", "1"}}},
    {"slide", "slide_curved", {{"amount", "50"}, {"speed", "7"}}},
    {"empty", "fill", {{"invert", "1"}}},
    {"swing", "rotate", {{"amount", "3.0"}, {"bounce", "1"}}},
    {"swing_around", "rotate", {{"amount", "3.0"}, {"bounce", "1"}}},
    {"shake", "rotate", {{"amount", "0.2"}, {"bounce", "1"}, {"speed", "8.0"}, {"direction", "0.4,0.4"}}},
    {"wave", "wave", {{"direction", "0.0,50.0"}, {"amount", "10.0"}}},
    {"squeeze", "scale", {{"bounce", "1"}, {"scale", "0,-0.07"}}},
    {"fade", "fade", {{"amount", "100.0"}}},
};

const OldName* FindOldName(std::string_view name)
{
    const auto found = std::find_if(OLD_NAMES.begin(), OLD_NAMES.end(),
                                    [&](const OldName& old) { return old.name == name; });
    return found == OLD_NAMES.end() ? nullptr : &*found;
}

// An older name equal to its own kind, such as "wave" or "fade", does not count, because it needs
// no renaming. "slide" does count, since it stands for "slide_curved".
bool IsOldNameOrPreset(std::string_view name)
{
    const OldName* old = FindOldName(name);
    return (old && old->kind != name) || AnimationPresets::PresetExists(name);
}

/// Copies a preset's kind and parameters into the setting. Returns false if there are none, in which case the
/// preset's name has to be parsed instead.
bool ExpandPreset(const OptionalText& keyword, SettingData& setting)
{
    const OptionalText name = AnimationUtils::ValueExists(keyword) ? keyword : setting.GetValue("preset");
    const AnimationPresetData* preset =
        AnimationUtils::ValueExists(name) ? AnimationPresets::GetPreset(*name) : nullptr;
    if (!preset)
        return false;
    const OptionalText kind = preset->GetValue("keyword");
    if (!AnimationUtils::ValueExists(kind)) {
        // `Convert` reads this item next and parses it, so a preset such as "fade_in" must leave
        // its name here.
        setting.AddValue("keyword", name);
        return false;
    }
    setting.AddValue("keyword", kind);
    for (const std::string_view key : AnimationController::ANIMATION_PROPERTIES) {
        OptionalText value = preset->GetValue(key);
        if (!AnimationUtils::ValueExists(value))
            continue;
        // A preset may hold a token such as "_left", which is replaced by the current direction.
        // Plain numbers such as "0,1800.0" match no token and are copied as they are.
        if (const Word* word = key == "direction" ? FindWord(*value) : nullptr)
            value = word->value;
        setting.AddValue(key, value);
    }
    return true;
}

/// Reads a name such as "slide_in_from_left": a kind, or an older name of one, and words that set parameters.
void ReadCompoundName(const std::string& name, SettingData& setting)
{
    // "slide_in_from_left" gives the words in, from and left, and the base "slide". That base
    // becomes "slide_curved" with amount 50 and speed 7, then `invert` 1 and the left direction
    // are added.
    std::vector<const Word*> found;
    std::vector<std::string> others;
    for (const std::string& part : Text::Split(name, "_")) {
        if (const Word* word = FindWord("_" + part))
            found.push_back(word);
        else
            others.push_back(part);
    }
    const std::string base = Text::Join(others, "_");
    // A name made only of words has no kind to set, and a bare kind such as "rotate" is already
    // final. Both leave the setting unchanged.
    if (others.empty() || (found.empty() && !IsOldNameOrPreset(base)))
        return;

    const OldName* old = FindOldName(base);
    if (old)
        for (const auto& [key, value] : old->items)
            setting.AddValue(key, std::string(value));
    setting.AddValue("keyword", old ? std::string(old->kind) : base);
    // `setting.keyword` is the field that the setting belongs to, whereas the "keyword" item holds
    // the kind. The words are written after this, so "_click" still gets to write its own
    // `repeat`.
    if (setting.keyword == SettingDataList::IDLE_ANI)
        setting.AddValue("repeat", "0");
    for (const Word* word : found)
        if (!word->parameter.empty())
            setting.AddValue(word->parameter, word->value);
}

} // namespace

bool AnimationConverter::CheckAnimation(SettingData& setting)
{
    if (setting.type != SettingData::TYPE_ANIMATION && !SettingDataList::IsAnimation(setting.keyword))
        return false;
    const std::string preset = setting.GetValue("preset", "");
    const bool has_preset = AnimationUtils::ValueExists(preset);
    if (const OptionalText kind = AnimationPresets::GetPresetValue(preset, "keyword");
        AnimationUtils::ValueExists(kind))
        setting.SetValue("keyword", kind);

    std::string name = setting.GetValue("keyword", "");
    if (!AnimationUtils::ValueExists(name))
        name = preset;
    else if (has_preset && !AnimationPresets::PresetExists(name))
        return false; // already in the current format
    // These two names are both a preset and its kind, so the test above cannot tell that they are
    // done.
    if (!AnimationUtils::ValueExists(name) || (has_preset && (name == "interact_eyes" || name == "blink")))
        return false;
    // This matches the bare word anywhere in the name, not just between underscores, so "in" is
    // also found in "swing".
    return IsOldNameOrPreset(name) || std::any_of(words.begin(), words.end(), [&](const Word& word) {
               return name.find(word.token.substr(1)) != std::string::npos;
           });
}

void AnimationConverter::Convert(const Ref<AnimatedObject>& object, SettingData& setting)
{
    // This has to come before the expansion and parsing below, which read the directions. With a
    // null object, the values already in the list are used.
    if (object)
        CalculateValues(*object);
    // For a known kind this overwrites the parameters with defaults and sets the preset to "none",
    // so the preset is written only afterwards.
    AnimationUtils::SetDefaults(setting);
    OptionalText name = setting.GetValue("keyword");
    if (AnimationUtils::ValueExists(name))
        setting.AddValue("preset", name);
    else
        name = setting.GetValue("preset");
    if (ExpandPreset(name, setting))
        return;
    name = setting.GetValue("keyword");
    if (AnimationUtils::ValueExists(name))
        ReadCompoundName(*name, setting);
}

void AnimationConverter::CalculateValues(const AnimatedObject& object)
{
    constexpr double BEYOND = 100; // distance past the scene's edge, so that the object is out of sight
    const TouchTransform* place = object.Transform();
    const Point at = place ? Point{place->pos_x, place->pos_y} : object.Position();
    const double width = object.Width(), height = object.Height();
    // Subtracting the position makes the offset relative to where the object stands. For the top,
    // a height of 200 and a y of 300 give -100 - 300 - 100 = -500, which leads from 300 to -200.
    SetDirection("_left", -width / 2 - Data::editor_border / 2.0 - at.x - BEYOND, 0);
    SetDirection("_right", Data::default_width + Data::editor_border - at.x + BEYOND, 0);
    SetDirection("_top", 0, -height / 2 - at.y - BEYOND);
    SetDirection("_bottom", 0, Data::default_height);
    SetDirection("_object_top", 0, -height);
    SetDirection("_object_bottom", 0, height);
}

// Without this call, a later `Convert` with a null object would use the directions of the last
// object measured.
void AnimationConverter::ResetValues()
{
    words = FIRST_WORDS;
}

} // namespace Velm::Kivoro
