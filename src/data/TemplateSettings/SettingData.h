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

/// A text that may be none, which is not the same as empty.
using OptionalText = std::optional<std::string>;

/// One keyword setting of a branch, a scene or an object: what it configures, and named items whose values
/// are texts.
///
///     auto sound = Make<SettingData>("click_sound", SettingData::Items{{"sound_res", "-1"}},
///                                    SettingData::GROUP_SOUND, SettingData::TYPE_SOUND);
class SettingData : public Runtime::Object
{
public:
    /// The panel of the builder that it belongs to.
    enum Group
    {
        GROUP_MAIN = 0,
        GROUP_SOUND = 1,
        GROUP_ANIMATION = 2,
        GROUP_EFFECT = 3,
        GROUP_OPTIONS = 5,
        GROUPS_TOTAL = 6
    };

    /// What the builder shows for it, and with that the items that it carries: a single `value` where nothing
    /// else is said.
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
        TYPE_BREAK = 12, // a line in the builder's panel, never written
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

    /// How often it may stand in a list. An optional one that was never set counts as absent.
    enum SettingType
    {
        SETTING_TYPE_DEFAULT_SINGLE_USE = 0,
        SETTING_TYPE_DEFAULT_MULTI_USE = 1,
        SETTING_TYPE_OPTIONAL_SINGLE_USE = 2,
        SETTING_TYPE_OPTIONAL_MULTI_USE = 3,
        SETTING_TYPE_DUBLICATED_SETTING = 4 // a further one of a keyword that is there already
    };

    enum SettingState
    {
        SETTING_STATE_DELETED = -1,
        SETTING_STATE_DEFAULT = 0, // as declared
        SETTING_STATE_ADDED = 1    // read from a document
    };

    static constexpr const char* CHANGE_FRAME = "change_frame"; // the keyword of type 15

    static constexpr const char* NUMBER_DISPLAY_TYPE_INT = "int";
    static constexpr const char* NUMBER_DISPLAY_TYPE_FLOAT = "float";

    /// Sounds to fall back on, for `ResourceUtils::GetSoundFromSetting`.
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

    /// The builder shows the setting only while an item of another one holds this value.
    struct Dependency
    {
        Runtime::Weak<SettingData> setting;
        std::string keyword;
        std::string value;
    };

    explicit SettingData(std::string keyword, const Items& names_values = {}, int group = 0, int type = 0,
                         const std::optional<Dependency>& dependency = {}, const OptionalText& title = {},
                         const Runtime::Value& editor_data = {}, int setting_type = 0);

    /// The value of the first item of that name; none when there is no such item or it has no value.
    OptionalText GetValue(std::string_view name) const;
    /// The same as a text: the fallback stands in for a missing item, "" for a missing value.
    std::string GetValue(std::string_view name, std::string_view fallback) const;
    bool Has(std::string_view name) const;

    void SetValue(std::string_view name, const OptionalText& value); // of an item that it has
    /// Adds the item when it isn't there yet. Its default is the given one, or else the value.
    void AddValue(std::string_view name, const OptionalText& value, const OptionalText& fallback = {});
    OptionalText GetDefault(std::string_view name) const;
    void SetDefaultValue(std::string_view name, const OptionalText& value); // and the value with it
    bool IsDefault(std::string_view name) const;                            // as numbers
    void ResetValue(std::string_view name);                                 // to its default
    void ResetValues();
    void RemoveKey(std::string_view name);

    /// Takes over what another one of this keyword declares, but none of its items.
    void AppendFromSettingData(const SettingData& other);

    /// Fills the items that it has from a `setting` element of its keyword.
    void InitWithXML(const Runtime::Xml& setting);
    /// As a `setting` element; "" when there is nothing to write.
    std::string GetXML();

    struct ChangeFrame
    {
        int scene_id;
        int frame;
    };
    std::vector<ChangeFrame> GetChangeFrameValues() const; // of a `change_frame` setting
    /// The values of one from its `item` elements.
    static std::vector<OptionalText> FramesOf(const std::vector<Runtime::Xml>& items,
                                              std::string_view missing);

    /// The items of an effect setting: an effect over the object, or in the middle of the screen.
    static Items GetDefaultsForEffect(const std::string& effect,
                                      const Runtime::DisplayObject* object = nullptr,
                                      const std::string& amount = "50");
    /// The upright rectangle around this one after the matrix.
    static Runtime::Rect GetActualBounds(const Runtime::Rect& rect, const Runtime::Matrix* matrix);

    const std::string keyword; // what it configures
    int group;
    int type;
    std::vector<std::string> names; // of the items; none for a `change_frame` setting
    std::vector<OptionalText> values;
    std::optional<Dependency> dependency;
    OptionalText title;         // the builder's label
    Runtime::Value editor_data; // the builder's lists and limits
    int setting_type;
    int setting_state = SETTING_STATE_DEFAULT;
    bool changed_by_user = false; // differs from its declaration
    bool new_setting = false;     // made in the builder and not saved yet

private:
    static constexpr size_t NOT_FOUND = size_t(-1);
    size_t Find(std::string_view name) const;
    bool IsWritten();

    std::vector<OptionalText> default_values;
};

} // namespace Velm::Kivoro
