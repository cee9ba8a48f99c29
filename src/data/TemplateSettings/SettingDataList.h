#pragma once

#include "data/TemplateSettings/SettingData.h"

#include <array>

namespace Velm::Kivoro
{

/// The keyword settings of a branch, a scene or an object, in order. Several may share a keyword: each lookup
/// then draws one of them from `XorRandom`, which is how an object gets alternative sounds. So look up as
/// often and in the order that the games rely on, and keep no answer in place of a second lookup.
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

    /// Those that an `AnimationController` makes animations for, in this order. The others belong to
    /// skeletons.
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
    static bool IsAnimation(std::string_view keyword); // in `ANI_LIST`

    // Keywords of effects
    static constexpr const char* EFF_ON_CLICK = "visual_effect";
    static constexpr const char* EFF_ON_HOLD = "visual_effect_on_hold";
    static constexpr const char* EFF_ON_IDLE = "idle_visual_effect";
    static constexpr const char* EFF_ON_TOUCH_START = "touch_start_visual_effect";
    static constexpr const char* EFF_ON_TOUCH_END = "touch_end_visual_effect";

    /// One setting of the keyword, drawn when there are several; none when there is none.
    Runtime::Ref<SettingData> Get(std::string_view keyword) const;

    /// An item of the setting that `Get` gives. It is missing, and the fallback is read, when the setting or
    /// the item is missing or has no value, and when the setting is deleted or optional and never set.
    OptionalText GetValue(std::string_view keyword, std::string_view item) const;
    std::string GetValue(std::string_view keyword, std::string_view item, std::string_view fallback) const;
    /// The same as a number: the one that the text begins with, 0 for a text that begins with none.
    int GetInt(std::string_view keyword, std::string_view item, int fallback) const;
    double GetReal(std::string_view keyword, std::string_view item, double fallback) const;
    /// A switch: its "value" is "1".
    bool IsOn(std::string_view keyword, bool fallback = false) const
    {
        return GetValue(keyword, "value", fallback ? "1" : "0") == "1";
    }

    /// The item's value in every setting of the keyword, in list order, none where one lacks it. Without such
    /// a setting the fallback alone; empty when that is none or "".
    std::vector<OptionalText> GetValuesArray(std::string_view keyword, std::string_view item,
                                             const OptionalText& fallback = {}) const;
    /// For "change_frame" and "change_frame_new": which frame an object shows once which scene is completed.
    std::vector<SettingData::ChangeFrame> GetChangeFrame(std::string_view keyword) const;
    std::vector<Runtime::Ref<SettingData>> GetSettingDataVector(std::string_view keyword) const;

    /// Declares a setting. One of its keyword that is there already takes over the declaration, unless
    /// `multi_add` is set.
    void Add(const Runtime::Ref<SettingData>& setting, bool multi_add = false);
    void RemoveSettingByKeyword(std::string_view keyword);
    Runtime::Ref<SettingData> GetDependency(std::string_view keyword) const; // the first of that keyword

    /// Merges a `settings` element. Each `setting` in it fills the first declared one of its keyword that is
    /// still unchanged, and is also added as one of its own.
    /// - `insert_new` off: none is added, unless `reset` is off too and a declared one was filled
    /// - `reset`: what the element doesn't name goes back to its defaults first
    /// - `game_options`: one that has filled a declared setting is not added
    void InitWithXML(const Runtime::Xml& settings, bool insert_new = true, bool reset = false,
                     bool game_options = false);
    /// Adds each `setting` of one keyword.
    void InitSettingWithXML(const Runtime::Xml& settings, const std::string& keyword, int group);
    /// Reads what the element says of "change_frame" and "go_to_first_frame" into the settings there.
    void InitSettingFrame(const Runtime::Xml& settings);
    void ResetNotSavedSettings(const Runtime::Xml& settings);
    void SetSettings(); // the new ones are saved now

    std::string GetRowTitle(std::string_view keyword) const; // "none" when there is none
    int GetRowSettingType(std::string_view keyword) const;

    /// As a `settings` element, without the settings that have no title unless `check_title` is off.
    std::string GetXML(bool check_title = true);

    size_t Count() const { return rows.size(); }
    const Runtime::Ref<SettingData>& At(size_t place) const { return rows.at(place); }
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }

private:
    /// All of its keyword are further ones, and it is not the only one: there is none to stand before them.
    bool IsFirstOfDuplicates(const SettingData& setting) const;

    std::vector<Runtime::Ref<SettingData>> rows;
};

} // namespace Velm::Kivoro
