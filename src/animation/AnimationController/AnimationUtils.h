#pragma once

#include "animation/Animations/AnimationKind.h"
#include "data/TemplateSettings/SettingData.h"

namespace Velm::Kivoro
{

/// What joins animation settings to the kinds of animations.
class AnimationUtils
{
public:
    /// False for none and for the texts that stand for it: "", "null" and "none".
    static bool ValueExists(const OptionalText& text);

    static const AnimationKind* GetClass(std::string_view keyword) { return AnimationKind::Find(keyword); }
    /// A new animation of that kind, not yet initialised; none for an unknown one.
    static Runtime::Ref<ObjectAnimation> GetAnimObj(std::string_view keyword);
    static OptionalText GetDefaultValue(std::string_view keyword, std::string_view key);
    /// The setting's value, or its kind's default.
    static OptionalText GetAnimationValue(const SettingData& setting, std::string_view key);

    /// Fills a setting with its kind's own defaults: those that are missing or, with `force`, all of them.
    static void SetDefaults(SettingData& setting, bool force = true);
    static void ClearAnimationData(SettingData& setting, std::initializer_list<std::string_view> keep = {});

    /// One field of scene objects as the builder offers it.
    struct FieldSetting
    {
        const char* field;
        const char* title; // key of its text
        int presets;       // that may be picked for it
        int setting_type;
    };
    static const FieldSetting APPEAR, DISAPPEAR, IDLE, ON_HOLD, CLICK, TOUCH_START, TOUCH_END, INTERACTIVE,
        SELECTED, CORRECT_ACTION, WRONG_ACTION, RESET, SHOW, FAIL, HIDE;

    /// An animation setting with all its items; the others are empty.
    static Runtime::Ref<SettingData> NewSetting(const std::string& field, const std::string& keyword,
                                                const std::string& preset);
    /// Declares the setting of a field. Without a list it offers the presets of that field.
    static Runtime::Ref<SettingData> Prepare(const FieldSetting& field,
                                             const Runtime::Value& editor_list = {},
                                             const std::string& animation = "none",
                                             const std::string& preset = "none",
                                             std::optional<int> setting_type = {});
    static Runtime::Ref<SettingData>
    PrepareNewSetting(const std::string& field, const std::string& animation, const std::string& preset,
                      const OptionalText& title, const Runtime::Value& editor_list,
                      const std::optional<SettingData::Dependency>& dependency = {}, int setting_type = 0);
};

} // namespace Velm::Kivoro
