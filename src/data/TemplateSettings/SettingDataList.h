#pragma once

#include "data/TemplateSettings/SettingData.h"

#include <array>

namespace Velm::Kivoro
{

/// The settings of a branch, a scene or an object, in order. Several settings may have the same keyword. A
/// lookup then picks one of them with the seeded random generator (`XorRandom`), which is how an object gets
/// alternative sounds. Recorded play depends on the sequence of random numbers, so don't add, reorder or
/// cache lookups.
///
///     settings->GetInt("tap_through", "value", 0) > 0
///     for (const Ref<SettingData>& setting : *settings)
class SettingDataList : public Runtime::Object
{
public:
    // Keywords of animations
    static constexpr const char* APPEAR_ANI = "appear_ani";
    static constexpr const char* DISAPPEAR_ANI = "disappear_ani";
    static constexpr const char* IDLE_ANI = "idle_ani";
    static constexpr const char* ON_HOLD_ANI = "on_hold_ani";
    static constexpr const char* CLICK_ANI = "click_ani";
    static constexpr const char* TOUCH_START_ANI = "touch_start_ani";
    static constexpr const char* TOUCH_END_ANI = "touch_end_ani";
    static constexpr const char* INTERACTIVE_ANI = "interactive_ani";
    static constexpr const char* SELECTED_ANI = "selected_ani";
    static constexpr const char* CODE_ANI = "code_ani";
    static constexpr const char* CORRECT_ANI = "correct_ani";
    static constexpr const char* WRONG_ANI = "wrong_ani";
    static constexpr const char* BRUSHING_ANI = "brushing_ani";
    static constexpr const char* RESET_ANI = "reset_ani";
    static constexpr const char* SHOW_ANI = "show_ani";
    static constexpr const char* HIDE_ANI = "hide_ani";
    static constexpr const char* RESTART_ANI = "restart_ani";
    static constexpr const char* CUSTOM_DRAGON_BONES_ANI = "custom_dragon_bones_ani";
    static constexpr const char* CUSTOM_DRAGON_BONES_ANI_B = "custom_dragon_bones_ani_b";
    static constexpr const char* STATUS_EMPTY_ANI = "status_empty_ani";
    static constexpr const char* STATUS_FULL_ANI = "status_full_ani";
    static constexpr const char* STATUS_NOT_ENOUGH_ANI = "status_not_enough_ani";

    /// The keywords for which an `AnimationController` creates animations, in this order. The other keywords
    /// apply to skeletons only.
    static constexpr std::array<std::string_view, 19> ANI_LIST = {RESET_ANI,       ON_HOLD_ANI,
                                                                  TOUCH_START_ANI, TOUCH_END_ANI,
                                                                  APPEAR_ANI,      DISAPPEAR_ANI,
                                                                  IDLE_ANI,        CLICK_ANI,
                                                                  INTERACTIVE_ANI, CODE_ANI,
                                                                  SELECTED_ANI,    STATUS_EMPTY_ANI,
                                                                  STATUS_FULL_ANI, STATUS_NOT_ENOUGH_ANI,
                                                                  CORRECT_ANI,     WRONG_ANI,
                                                                  SHOW_ANI,        HIDE_ANI,
                                                                  RESTART_ANI};
    static bool IsAnimation(std::string_view keyword); // true for the keywords in `ANI_LIST`

    // Keywords of effects
    static constexpr const char* EFF_ON_CLICK = "visual_effect";
    static constexpr const char* EFF_ON_HOLD = "visual_effect_on_hold";
    static constexpr const char* EFF_ON_IDLE = "idle_visual_effect";
    static constexpr const char* EFF_ON_TOUCH_START = "touch_start_visual_effect";
    static constexpr const char* EFF_ON_TOUCH_END = "touch_end_visual_effect";

    /// Returns the setting with this keyword, or null. If there are several, the seeded random generator
    /// picks one.
    Runtime::Ref<SettingData> Get(std::string_view keyword) const;

    /// Returns an item of the setting that `Get` picks. The result is unset, or `fallback`, if the setting or
    /// the item is missing, the item has no value, or the setting is deleted or is optional and was never
    /// set.
    OptionalText GetValue(std::string_view keyword, std::string_view item) const;
    std::string GetValue(std::string_view keyword, std::string_view item, std::string_view fallback) const;
    /// Like `GetValue`, but returns the number at the start of the text, or 0 if the text doesn't start with
    /// one.
    int GetInt(std::string_view keyword, std::string_view item, int fallback) const;
    double GetReal(std::string_view keyword, std::string_view item, double fallback) const;
    /// Returns true if the setting's "value" is "1".
    bool IsOn(std::string_view keyword, bool fallback = false) const
    {
        return GetValue(keyword, "value", fallback ? "1" : "0") == "1";
    }

    /// Returns the item's value from every setting with this keyword, in list order; an entry is unset where
    /// a setting lacks the item. If there is no such setting the result holds only `fallback`, or is empty if
    /// `fallback` is unset or "". Uses no random numbers.
    std::vector<OptionalText> GetValuesArray(std::string_view keyword, std::string_view item,
                                             const OptionalText& fallback = {}) const;
    /// Reads "change_frame" or "change_frame_new": which frame an object shows after which scene has been
    /// started.
    std::vector<SettingData::ChangeFrame> GetChangeFrame(std::string_view keyword) const;
    /// Returns all settings with this keyword, in list order. Uses no random numbers.
    std::vector<Runtime::Ref<SettingData>> GetSettingDataVector(std::string_view keyword) const;

    /// Declares a setting. If the list has one with the same keyword, that one is updated instead (see
    /// `AppendFromSettingData`), unless `multi_add` is true.
    void Add(const Runtime::Ref<SettingData>& setting, bool multi_add = false);
    void RemoveSettingByKeyword(std::string_view keyword);
    /// Returns the first setting with this keyword, or null. Uses no random numbers.
    Runtime::Ref<SettingData> GetDependency(std::string_view keyword) const;

    /// Merges a `settings` element into the list. Each `setting` in it fills the first declared setting of
    /// its keyword that is still unchanged, and is also appended as a new setting.
    /// - `insert_new` false: nothing is appended. (If `reset` is false too, appending starts with the first
    ///   element that fills a declared setting.)
    /// - `reset`: settings that the element doesn't mention go back to their defaults first.
    /// - `game_options`: an element that has filled a declared setting is not appended.
    void InitWithXML(const Runtime::Xml& settings, bool insert_new = true, bool reset = false,
                     bool game_options = false);
    /// Appends every `setting` of the element that has this keyword.
    void InitSettingWithXML(const Runtime::Xml& settings, const std::string& keyword, int group);
    /// Updates the existing "change_frame" and "go_to_first_frame" settings from the element.
    void InitSettingFrame(const Runtime::Xml& settings);
    void ResetNotSavedSettings(const Runtime::Xml& settings);
    /// Marks all settings as saved by clearing their `new_setting`.
    void SetSettings();

    /// Returns the builder's label for the keyword, or "none".
    std::string GetRowTitle(std::string_view keyword) const;
    int GetRowSettingType(std::string_view keyword) const;

    /// Returns the list as a `settings` element. With `check_title`, settings without a title are left out.
    std::string GetXML(bool check_title = true);

    size_t Count() const { return rows.size(); }
    const Runtime::Ref<SettingData>& At(size_t place) const { return rows.at(place); }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }

private:
    /// Returns true if the list has several settings with this keyword and all are marked as duplicates, so
    /// that none is the original.
    bool IsFirstOfDuplicates(const SettingData& setting) const;

    std::vector<Runtime::Ref<SettingData>> rows;
};

} // namespace Velm::Kivoro
