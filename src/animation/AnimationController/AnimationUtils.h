#pragma once

#include "animation/Animations/AnimationKind.h"
#include "data/TemplateSettings/SettingData.h"

namespace Velm::Kivoro
{

/// Helpers that connect animation settings with the kinds of animation.
class AnimationUtils
{
public:
    /// Returns false if the text is missing, "", "null" or "none".
    static bool ValueExists(const OptionalText& text);

    static const AnimationKind* GetClass(std::string_view keyword) { return AnimationKind::Find(keyword); }
    /// Creates an uninitialised animation of that kind. Returns null for an unknown kind.
    static Runtime::Ref<ObjectAnimation> GetAnimObj(std::string_view keyword);
    static OptionalText GetDefaultValue(std::string_view keyword, std::string_view key);
    /// Returns the setting's value, or else its kind's default.
    static OptionalText GetAnimationValue(const SettingData& setting, std::string_view key);

    /// Writes the defaults of its kind into a setting: only the missing ones or, with `force`, all of them.
    static void SetDefaults(SettingData& setting, bool force = true);
    static void ClearAnimationData(SettingData& setting, std::initializer_list<std::string_view> keep = {});

    /// Describes one animation field of scene objects for the builder.
    struct FieldSetting
    {
        const char* field;
        const char* title; // a translation key
        int presets;       // the `AnimationPresets::Type` flags of the presets on offer
        int setting_type;
    };
    static const FieldSetting APPEAR, DISAPPEAR, IDLE, ON_HOLD, CLICK, TOUCH_START, TOUCH_END, INTERACTIVE,
        SELECTED, CORRECT_ACTION, WRONG_ACTION, RESET, SHOW, FAIL, HIDE;

    /// Creates an animation setting with that keyword and preset, and with all other items empty.
    static Runtime::Ref<SettingData> NewSetting(const std::string& field, const std::string& keyword,
                                                const std::string& preset);
    /// Creates the setting of a field for the builder. Without `editor_list` it offers that field's presets.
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
