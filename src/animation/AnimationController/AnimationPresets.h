#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Velm::Kivoro
{

class SettingData;

/// One predefined animation: where it may be used, its kind, and some parameters in the text form of
/// settings.
class AnimationPresetData
{
public:
    using Data = std::vector<std::pair<std::string_view, std::string_view>>;

    /// Without `data`, the preset's name describes the animation, and every parameter exists but has no
    /// value.
    AnimationPresetData(int type = 0, std::optional<Data> data = {});

    size_t DataLength() const;
    bool HasData() const { return DataLength() > 0; }
    bool KeyExists(std::string_view key) const;
    std::optional<std::string> GetValue(std::string_view key) const; // `nullopt` if it has no value
    bool GetBoolValue(std::string_view key) const;                   // any text counts as true
    double GetNumberValue(std::string_view key) const;               // -1 if it has no value
    std::optional<Runtime::Point> GetPointValue(std::string_view key) const;

    int type;

private:
    std::optional<Data> data;
};

/// The animations that authors pick by name.
class AnimationPresets
{
public:
    enum Type // bit flags for where a preset may be used
    {
        TYPE_APPEAR = 1,
        TYPE_DISAPPEAR = 2,
        TYPE_IDLE = 4,
        TYPE_CLICK = 8,
        TYPE_INTERACTIVE = 16,
        TYPE_CORRECT_ACTION = 32,
        TYPE_WRONG_ACTION = 64
    };

    static const AnimationPresetData* GetPreset(std::string_view name); // null for an unknown name
    static bool PresetExists(std::string_view name) { return GetPreset(name); }
    static std::optional<std::string> GetPresetValue(std::string_view name, std::string_view key);
    static int GetType(std::string_view name); // 0 for an unknown name
    static bool AllowedIn(std::string_view name, int types) { return GetType(name) & types; }
    static std::vector<std::string> GetKeywordsFor(int types);
    static std::vector<const AnimationPresetData*> GetPresetsFor(int types);
    /// Creates an animation setting for `field` from a preset, as the builder does.
    static Runtime::Ref<SettingData> PresetAsSetting(const std::string& name, const std::string& field);
};

} // namespace Velm::Kivoro
