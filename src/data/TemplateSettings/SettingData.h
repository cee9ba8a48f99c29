#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/base/Ref.h"
#include "runtime/base/Value.h"

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Runtime
{
class DisplayObject;
class Xml;
} // namespace Runtime

namespace Velm::Kivoro
{

/// A text that may be unset, which is not the same as empty.
using OptionalText = std::optional<std::string>;

/// One setting of a branch, a scene or an object. It has a keyword, which says what it configures, and named
/// items whose values are texts.
///
///     auto sound = Make<SettingData>("click_sound", SettingData::Items{{"sound_res", "-1"}},
///                                    SettingData::GROUP_SOUND, SettingData::TYPE_SOUND);
class SettingData : public Runtime::Object
{
public:
    /// The builder's panel in which the setting is shown.
    enum Group
    {
        GROUP_MAIN = 0,
        GROUP_SOUND = 1,
        GROUP_ANIMATION = 2,
        GROUP_EFFECT = 3,
        GROUP_OPTIONS = 5,
        GROUPS_TOTAL = 6
    };

    /// Which control the builder shows for the setting. This also determines its items, which are listed
    /// beside each type; the default is a single item named `value`.
    enum Type
    {
        TYPE_CHECKBOX = 0, // "1" or "0"
        TYPE_NUMBER = 1,
        TYPE_IMAGE = 2,
        TYPE_SOUND = 3,     // sound_res, volume, end_check
        TYPE_EFFECT = 4,    // see `GetDefaultsForEffect`
        TYPE_ANIMATION = 5, // keyword, preset, speed, scale, amount, repeat, timeout, direction, anchor, ...
        TYPE_LIST = 6,
        TYPE_COLOR = 7,
        TYPE_TEXT = 8,
        TYPE_TEMPLATE = 9, // id
        TYPE_COLOR_PICKER = 10,
        TYPE_ANGLE = 11,
        TYPE_BREAK = 12, // a separator in the builder's panel, never saved
        TYPE_ALIGN = 13, // alignment
        TYPE_NUMBER_LIST = 14,
        TYPE_CHANGE_FRAME_OLD = 15, // no names; each value is "list item,scene,frame"
        TYPE_OBJECT_LIST = 16,
        TYPE_SWF_ANIM_LIST = 17,            // value, second_value
        TYPE_ACTION_ON_SCENE_COMPLETE = 18, // value, second_value
        TYPE_LIST_AND_NUMBER = 19,          // value, amount
        TYPE_LIST_AND_IMAGE = 20,           // value, second_value
        TYPE_CHANGE_FRAME = 21,             // value (a scene), amount (a frame)
        TYPE_LIST_AND_TEXTFIELD = 22,       // value, text_value
        TYPE_TRIPLE_LIST = 23,              // value_1 to value_3
        TYPE_DOUBLE_LIST_WITH_DESCRIPTION = 24,
        TYPE_LIST_WITH_IMAGE_AND_SLIDER = 25, // value_1 to value_3
        TYPE_MULTI_SELECT_LIST = 26,
        TYPE_SHOW_OR_HIDE_ON_STAT = 27, // action, status_id, value
        TYPE_AREA_CONTROLLER = 28,
        TYPE_DOUBLE_LIST_REPLACE_CATEGORY = 29, // value, second_value
        TYPE_LIST_AND_TIME = 30,                // value, amount
        TYPE_LIST_AND_TWO_NUMBERS = 31,         // status, value, coins
        TYPE_SHOW_OR_HIDE_ON_STAT_EQ = 32,      // action, status_id, value
        TYPE_SCENE_AND_ANIMATIONS_LIST = 33,    // value, second_value
        TYPE_PLAY_HIDE_ANI_FOR_OBJ = 34,        // value, second_value
        TYPE_OJECT_AND_BASIC_LIST = 35,         // value, second_value
        TYPE_ON_STAT_EQ_RESTART = 36,
        TYPE_LIST_WITH_IMAGE_AND_TWO_SLIDERS = 37, // value_1 to value_4
        TYPE_BLOCK_TOUCH_FOR_SETTINGS = 38         // value, second_value
    };

    /// Whether a list may hold the setting once or several times. An optional setting that was never set
    /// counts as absent.
    enum SettingType
    {
        SETTING_TYPE_DEFAULT_SINGLE_USE = 0,
        SETTING_TYPE_DEFAULT_MULTI_USE = 1,
        SETTING_TYPE_OPTIONAL_SINGLE_USE = 2,
        SETTING_TYPE_OPTIONAL_MULTI_USE = 3,
        SETTING_TYPE_DUBLICATED_SETTING = 4 // an additional setting for a keyword that the list has already
    };

    enum SettingState
    {
        SETTING_STATE_DELETED = -1,
        SETTING_STATE_DEFAULT = 0, // still has its declared values
        SETTING_STATE_ADDED = 1    // read from a document
    };

    static constexpr const char* CHANGE_FRAME = "change_frame"; // the keyword of type 15

    static constexpr const char* NUMBER_DISPLAY_TYPE_INT = "int";
    static constexpr const char* NUMBER_DISPLAY_TYPE_FLOAT = "float";

    /// Default sounds, for `ResourceUtils::GetSoundFromSetting`.
    static constexpr const char* DEFAULT_SND_EMPTY = "-1";
    static constexpr const char* DEFAULT_SND_CORRECT = "140";
    static constexpr const char* DEFAULT_SND_WRONG = "141";
    static constexpr const char* DEFAULT_SND_CLICK = "142";
    static constexpr const char* DEFAULT_SND_ERASE = "143";
    static constexpr const char* DEFAULT_SND_FLIP = "144";
    static constexpr const char* DEFAULT_SND_SWIPE = "145";
    static constexpr const char* DEFAULT_SND_SHOOT = "147";
    static constexpr const char* DEFAULT_SND_SNAP = "148";
    static constexpr const char* DEFAULT_SND_JUMP = "149";
    static constexpr const char* DEFAULT_SND_COLLECT = "150";
    static constexpr const char* DEFAULT_SND_PLACE = "151";
    static constexpr const char* DEFAULT_SND_HIT = "152";
    static constexpr const char* DEFAULT_SND_UNLOCK = "153";
    static constexpr const char* DEFAULT_SND_CHEER = "158";
    static constexpr int DEFAULT_SND_COUNT = 158;

    using Items = std::vector<std::pair<std::string, OptionalText>>;

    /// The builder shows a setting only while the item `keyword` of this other `setting` has this `value`.
    struct Dependency
    {
        Runtime::Weak<SettingData> setting;
        std::string keyword;
        std::string value;
    };

    explicit SettingData(std::string keyword, const Items& names_values = {}, int group = 0, int type = 0,
                         const std::optional<Dependency>& dependency = {}, const OptionalText& title = {},
                         const Runtime::Value& editor_data = {}, int setting_type = 0);

    /// Returns the value of the first item with that name. The result is unset if the item is missing or has
    /// no value.
    OptionalText GetValue(std::string_view name) const;
    /// Like the above, but returns `fallback` for a missing item and "" for an item without a value.
    std::string GetValue(std::string_view name, std::string_view fallback) const;
    bool Has(std::string_view name) const;

    /// Sets the value of an existing item. An unknown name is ignored.
    void SetValue(std::string_view name, const OptionalText& value);
    /// Sets an item, and adds it if it is missing. The default of a new item is `fallback`, or else `value`.
    void AddValue(std::string_view name, const OptionalText& value, const OptionalText& fallback = {});
    OptionalText GetDefault(std::string_view name) const;
    /// Sets both the item's default and its current value.
    void SetDefaultValue(std::string_view name, const OptionalText& value);
    bool IsDefault(std::string_view name) const; // compares as numbers
    void ResetValue(std::string_view name);      // restores the item's default
    void ResetValues();
    void RemoveKey(std::string_view name);

    /// Copies the group, type, dependency, title and editor data of another declaration of this keyword. The
    /// items stay as they are.
    void AppendFromSettingData(const SettingData& other);

    /// Reads the values of the existing items from a `setting` element. Items that were not declared are
    /// ignored.
    void InitWithXML(const Runtime::Xml& setting);
    /// Returns the setting as a `setting` element, or "" if there is nothing to save.
    std::string GetXML();

    struct ChangeFrame
    {
        int scene_id;
        int frame;
    };
    std::vector<ChangeFrame> GetChangeFrameValues() const; // for a `change_frame` setting
    /// Converts the `item` elements of a `change_frame` setting to its values. `missing` stands in for absent
    /// attributes.
    static std::vector<OptionalText> FramesOf(const std::vector<Runtime::Xml>& items,
                                              std::string_view missing);

    /// Returns the default items of an effect setting. The effect covers `object`, or is in the middle of the
    /// screen if `object` is null.
    static Items GetDefaultsForEffect(const std::string& effect,
                                      const Runtime::DisplayObject* object = nullptr,
                                      const std::string& amount = "50");
    /// Returns the axis-aligned bounding box of `rect` after `matrix`, which may be null, has been applied.
    static Runtime::Rect GetActualBounds(const Runtime::Rect& rect, const Runtime::Matrix* matrix);

    const std::string keyword; // what it configures
    int group;
    int type;
    std::vector<std::string> names; // the items' names; empty for a `change_frame` setting
    std::vector<OptionalText> values;
    std::optional<Dependency> dependency;
    OptionalText title;         // the builder's label
    Runtime::Value editor_data; // the builder's lists and limits
    int setting_type;
    int setting_state = SETTING_STATE_DEFAULT;
    bool changed_by_user = false; // it has been changed since it was declared
    bool new_setting = false;     // made in the builder and not saved yet

private:
    static constexpr size_t NOT_FOUND = size_t(-1);
    size_t Find(std::string_view name) const;
    bool IsWritten();

    std::vector<OptionalText> default_values;
};

} // namespace Velm::Kivoro
