/*
 * Links animation settings to the kinds that define their defaults, and builds the settings that
 * the builder shows for each animation field. The first half reads, fills and clears the
 * parameters of an existing setting by looking up the kind that its "keyword" item names. The
 * second half goes from a field's description through `Prepare` to `PrepareNewSetting`, which
 * starts from a preset or from an empty setting. `ValueExists` decides throughout what counts as a
 * real choice.
 */
#include "animation/AnimationController/AnimationUtils.h"

#include "animation/AnimationController/AnimationController.h"
#include "animation/AnimationController/AnimationPresets.h"
#include "core/Configuration/Translations.h"
#include "core/Debugging/ErrorLog.h"
#include "data/TemplateSettings/SettingDataList.h"

using namespace Runtime;

namespace Velm::Kivoro
{

// Settings store "no choice" in several ways, which are treated alike here. The comparison is
// exact, so "0" counts as a value.
bool AnimationUtils::ValueExists(const OptionalText& text)
{
    return text && !text->empty() && text != "null" && text != "none";
}

Ref<ObjectAnimation> AnimationUtils::GetAnimObj(std::string_view keyword)
{
    const AnimationKind* kind = GetClass(keyword);
    return kind ? kind->New() : nullptr;
}

// Unlike `GetAnimObj`, this logs a warning for an unknown kind before it returns nothing.
OptionalText AnimationUtils::GetDefaultValue(std::string_view keyword, std::string_view key)
{
    if (const AnimationKind* kind = GetClass(keyword))
        return std::string(kind->GetDefault(key));
    ErrorLog::Trace("AnimationUtils.GetDefaultValue: error getting <" + std::string(keyword) + "> animation.",
                    ErrorLog::WARNING);
    return {};
}

OptionalText AnimationUtils::GetAnimationValue(const SettingData& setting, std::string_view key)
{
    const OptionalText value = setting.GetValue(key);
    const OptionalText keyword = setting.GetValue("keyword");
    // A usable value wins over the default. Without a keyword there is no kind to ask, so the
    // value is returned as it is, even if it is missing or "none".
    return ValueExists(value) || !keyword ? value : GetDefaultValue(*keyword, key);
}

void AnimationUtils::SetDefaults(SettingData& setting, bool force)
{
    // An unknown kind leaves the setting untouched, including its preset, even with `force`.
    // `AnimationConverter::Convert` relies on this when only a preset is named.
    const AnimationKind* kind = GetClass(setting.GetValue("keyword", ""));
    if (!kind)
        return;
    for (const auto& [name, value] : kind->defaults)
        if (force || !setting.GetValue(name))
            setting.AddValue(name, std::string(value));
    // The parameters are now the plain defaults of the kind and no longer those of a preset.
    if (force)
        setting.AddValue("preset", "none");
}

// Removes the items named in `ANIMATION_PROPERTIES`, except those in `keep`. Other items are not
// touched, and names in `keep` that are not in that list have no effect.
void AnimationUtils::ClearAnimationData(SettingData& setting, std::initializer_list<std::string_view> keep)
{
    for (const std::string_view name : AnimationController::ANIMATION_PROPERTIES)
        if (std::find(keep.begin(), keep.end(), name) == keep.end())
            setting.RemoveKey(name);
}

// For the builder

namespace
{

constexpr int EVERY_OBJECT = SettingData::SETTING_TYPE_DEFAULT_SINGLE_USE;
constexpr int ON_REQUEST = SettingData::SETTING_TYPE_OPTIONAL_SINGLE_USE;

} // namespace

// clang-format off
using List = SettingDataList;
using Presets = AnimationPresets;
// The values follow the member order of `FieldSetting`. Some fields borrow the presets of another
// use: `ON_HOLD` and `SELECTED` offer the idle ones, both touch fields the click ones, and `RESET`
// the disappear ones.
const AnimationUtils::FieldSetting
    AnimationUtils::APPEAR         = {List::APPEAR_ANI,      "start_animation",          Presets::TYPE_APPEAR,         EVERY_OBJECT},
    AnimationUtils::DISAPPEAR      = {List::DISAPPEAR_ANI,   "end_animation",            Presets::TYPE_DISAPPEAR,      EVERY_OBJECT},
    AnimationUtils::IDLE           = {List::IDLE_ANI,        "idle_animation",           Presets::TYPE_IDLE,           EVERY_OBJECT},
    AnimationUtils::ON_HOLD        = {List::ON_HOLD_ANI,     "on_hold_animation",        Presets::TYPE_IDLE,           EVERY_OBJECT},
    AnimationUtils::CLICK          = {List::CLICK_ANI,       "click_animation",          Presets::TYPE_CLICK,          EVERY_OBJECT},
    AnimationUtils::TOUCH_START    = {List::TOUCH_START_ANI, "touch_start_animation",    Presets::TYPE_CLICK,          EVERY_OBJECT},
    AnimationUtils::TOUCH_END      = {List::TOUCH_END_ANI,   "touch_end_animation",      Presets::TYPE_CLICK,          EVERY_OBJECT},
    AnimationUtils::INTERACTIVE    = {List::INTERACTIVE_ANI, "interactive_animation",    Presets::TYPE_INTERACTIVE,    EVERY_OBJECT},
    AnimationUtils::SELECTED       = {List::SELECTED_ANI,    "selected_animation",       Presets::TYPE_IDLE,           EVERY_OBJECT},
    AnimationUtils::CORRECT_ACTION = {List::CORRECT_ANI,     "correct_action_animation", Presets::TYPE_CORRECT_ACTION, EVERY_OBJECT},
    AnimationUtils::WRONG_ACTION   = {List::WRONG_ANI,       "wrong_action_animation",   Presets::TYPE_WRONG_ACTION,   EVERY_OBJECT},
    AnimationUtils::RESET          = {List::RESET_ANI,       "reset_animation",          Presets::TYPE_DISAPPEAR,      EVERY_OBJECT},
    AnimationUtils::SHOW           = {List::SHOW_ANI,        "show_animation",           Presets::TYPE_APPEAR,         ON_REQUEST},
    AnimationUtils::FAIL           = {List::RESTART_ANI,     "restart_animation",        Presets::TYPE_APPEAR,         ON_REQUEST},
    AnimationUtils::HIDE           = {List::HIDE_ANI,        "hide_animation",           Presets::TYPE_DISAPPEAR,      ON_REQUEST};
// clang-format on

Ref<SettingData> AnimationUtils::NewSetting(const std::string& field, const std::string& keyword,
                                            const std::string& preset)
{
    SettingData::Items items = {{"keyword", keyword}, {"preset", preset}};
    // The items exist from the start but are empty, so `GetAnimationValue` falls back on the
    // default of the kind until a value is set.
    for (const char* name : {"speed", "scale", "amount", "repeat", "timeout", "direction", "anchor", "offset",
                             "random_timeout", "invert", "bounce", "start_timeout"})
        items.emplace_back(name, "");
    return Make<SettingData>(field, items, SettingData::GROUP_ANIMATION, SettingData::TYPE_ANIMATION);
}

Ref<SettingData> AnimationUtils::Prepare(const FieldSetting& field, const Value& editor_list,
                                         const std::string& animation, const std::string& preset,
                                         std::optional<int> setting_type)
{
    Value list = editor_list;
    if (list.IsNone()) {
        // A new list is made before names are added, so that they do not end up in the caller's
        // value. For `CLICK` it receives the names of the presets that have `TYPE_CLICK`.
        list = Value::NewList();
        for (const std::string& name : AnimationPresets::GetKeywordsFor(field.presets))
            list.Items().push_back(name);
    }
    return PrepareNewSetting(field.field, animation, preset, Translations::Get(field.title), list, {},
                             setting_type.value_or(field.setting_type));
}

// A preset supplies the keyword and parameters. Without one, the setting starts empty with
// `animation` as its keyword, which may be "none".
Ref<SettingData> AnimationUtils::PrepareNewSetting(const std::string& field, const std::string& animation,
                                                   const std::string& preset, const OptionalText& title,
                                                   const Value& editor_list,
                                                   const std::optional<SettingData::Dependency>& dependency,
                                                   int setting_type)
{
    const bool has_preset = ValueExists(preset);
    Ref<SettingData> setting =
        has_preset ? AnimationPresets::PresetAsSetting(preset, field) : NewSetting(field, animation, "none");
    // If both are given, the animation replaces only the preset's keyword, and the preset's
    // parameters stay. This must follow the creation above, which writes the keyword first.
    if (has_preset && ValueExists(animation))
        setting->SetValue("keyword", animation);
    // Set after the creation, because `PresetAsSetting` has already put the preset's own title
    // here.
    setting->title = title;
    setting->editor_data = editor_list;
    setting->dependency = dependency;
    setting->setting_type = setting_type;
    return setting;
}

} // namespace Velm::Kivoro
