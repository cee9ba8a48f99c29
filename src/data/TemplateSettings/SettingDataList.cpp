/*
 * Keeps an ordered list of settings, merges `settings` elements into it, answers lookups by
 * keyword and writes the list back as XML. Declarations enter through `Add`; `InitWithXML` then
 * fills declared settings in place and appends new ones to `rows`, whose order decides which
 * setting is filled first and which duplicate is promoted on saving. Value lookups go through
 * `Get`, which draws a random number when a keyword occurs more than once, so appending a row can
 * change later draws. `changed_by_user` closes a setting to being filled by `InitWithXML`.
 * `new_setting` marks what `ResetNotSavedSettings` may drop, so `SetSettings` has to run once the
 * settings are saved.
 */
#include "data/TemplateSettings/SettingDataList.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "data/AppData/TemplateData.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// Both the result for a keyword without a real title and a stored text that `TitleOf` skips as not
// being one.
constexpr const char* NO_TITLE = "none";

// The index doubles as the sort key in `Add`: `reset_ani` gives 0 and `idle_ani` gives 6. A
// keyword that is not in the list gives `ANI_LIST.size()`, which is how `IsAnimation` recognises
// it.
size_t PlaceAmongAnimations(std::string_view keyword)
{
    const auto& list = SettingDataList::ANI_LIST;
    return std::find(list.begin(), list.end(), keyword) - list.begin();
}

// Supplies the group when the caller of `NewSetting` has none.
int GroupOfType(int type)
{
    switch (type) {
    case SettingData::TYPE_SOUND:
        return SettingData::GROUP_SOUND;
    case SettingData::TYPE_EFFECT:
        return SettingData::GROUP_EFFECT;
    case SettingData::TYPE_ANIMATION:
        return SettingData::GROUP_ANIMATION;
    case SettingData::TYPE_TEMPLATE:
    case SettingData::TYPE_COLOR_PICKER:
    case SettingData::TYPE_BREAK:
    case SettingData::TYPE_LIST_AND_TWO_NUMBERS:
        return SettingData::GROUP_OPTIONS;
    default:
        // Known types without a case of their own go to the main group, so type 1 gives 0, while a
        // number outside the enum, such as 99, gives 5. The upper bound is the last enumerator and
        // has to move when a type is added after it, or the new type lands among the options.
        return type >= SettingData::TYPE_CHECKBOX && type <= SettingData::TYPE_BLOCK_TOUCH_FOR_SETTINGS
                   ? SettingData::GROUP_MAIN
                   : SettingData::GROUP_OPTIONS;
    }
}

/// Returns true if lookups should treat this setting as missing.
bool CountsAsAbsent(const SettingData& setting)
{
    const bool is_optional = setting.setting_type == SettingData::SETTING_TYPE_OPTIONAL_SINGLE_USE ||
                             setting.setting_type == SettingData::SETTING_TYPE_OPTIONAL_MULTI_USE;
    return setting.setting_state == SettingData::SETTING_STATE_DELETED ||
           (is_optional && setting.setting_state == SettingData::SETTING_STATE_DEFAULT);
}

void ResetToDefaults(SettingData& setting)
{
    setting.ResetValue("value");
    if (setting.type == SettingData::TYPE_SOUND)
        for (const char* name : {"sound_res", "volume"})
            setting.ResetValue(name);
    // Just the item names are taken from the effect defaults. The value restored is the setting's
    // own default, not the one in this list.
    if (setting.type == SettingData::TYPE_EFFECT)
        for (const auto& [name, value] : SettingData::GetDefaultsForEffect(""))
            setting.ResetValue(name);
}

using Settings = std::vector<Ref<SettingData>>;

/// The first real title among the settings of one keyword.
std::string TitleOf(const Settings& settings)
{
    // A title that merely repeats the keyword is passed over like an unset one, so a later setting
    // of the same keyword can still supply the label.
    for (const Ref<SettingData>& setting : settings)
        if (setting->title && *setting->title != setting->keyword && *setting->title != NO_TITLE)
            return *setting->title;
    return NO_TITLE;
}

// A single-use type wins wherever it stands: types 1 and 2 give 2. If there is none, as with 1 and
// 1 or with an empty list, the result is 4, so a further setting of the keyword is marked as an
// additional one.
int SettingTypeOf(const Settings& settings)
{
    for (const Ref<SettingData>& setting : settings)
        if (setting->setting_type == SettingData::SETTING_TYPE_DEFAULT_SINGLE_USE ||
            setting->setting_type == SettingData::SETTING_TYPE_OPTIONAL_SINGLE_USE)
            return setting->setting_type;
    return SettingData::SETTING_TYPE_DUBLICATED_SETTING;
}

/// What the list declares for one keyword when a merge first meets it. It stays valid for the whole merge,
/// because the settings that the merge adds are already marked as changed and have no title of their own.
struct Declaration
{
    // Shares its objects with the list, so filling one of these updates the row itself. It has to
    // stay the first member, because the title and the type are initialised from it after the
    // constructor's argument has been moved away.
    Settings settings;
    size_t unchanged = 0; // index of the first setting that an element may still fill
    std::string title;
    int setting_type;

    explicit Declaration(Settings declared)
        : settings(std::move(declared))
        , title(TitleOf(settings))
        , setting_type(SettingTypeOf(settings))
    {
    }

    // Doesn't step past the setting it returns; the index moves on once that setting is marked as
    // changed. With the flags changed, unchanged, unchanged it returns the second, then the third
    // after the second has been filled, then null.
    Ref<SettingData> FirstUnchanged()
    {
        while (unchanged < settings.size() && settings[unchanged]->changed_by_user)
            unchanged++;
        return unchanged < settings.size() ? settings[unchanged] : nullptr;
    }
};

/// Creates a new setting from a `setting` element. An element without a type gives a plain setting.
Ref<SettingData> NewSetting(const Xml& element, const std::optional<int>& group, const std::string& title,
                            const Value& editor_data, int setting_type)
{
    // The items are declared from the element itself, because `InitWithXML` ignores items that the
    // setting doesn't have.
    SettingData::Items items;
    for (const Xml& item : element.Children("item"))
        items.emplace_back(item.Attribute("name"), item.Attribute("value"));

    const std::string keyword = element.Attribute("keyword");
    Ref<SettingData> setting;
    if (const Xml type_element = element.Child("type")) {
        const int type = Numbers::ToInt(Numbers::WholeReal(type_element.Text()));
        setting = Make<SettingData>(keyword, items, group.value_or(GroupOfType(type)), type, std::nullopt,
                                    title, editor_data, setting_type);
    } else {
        // The group, title, editor data and setting type passed in are not used here. The setting
        // gets the constructor's defaults, so its setting type is 0, which `InitWithXML` of the
        // list takes into account.
        setting = Make<SettingData>(keyword, items);
    }
    setting->InitWithXML(element);
    // Keeps a later merge from treating this setting as a declared one that is still to be filled.
    setting->changed_by_user = true;
    return setting;
}

/// Gives an effect the declared defaults of the items that its element leaves out.
void CompleteEffect(SettingData& setting, const Settings& declared)
{
    if (declared.empty() || declared.front()->type != SettingData::TYPE_EFFECT)
        return;
    // Takes the declared defaults and not the current values, since the declared setting may
    // already have been filled from an element. An item added this way gets that text as its own
    // default too.
    for (const std::string& name : declared.front()->names)
        if (!setting.Has(name))
            setting.AddValue(name, declared.front()->GetDefault(name));
}

Ref<SettingData> NewChangeFrame(const Xml& element)
{
    ErrorLog::Trace("SettingDataList.InitWithXML parsing change_frame setting", ErrorLog::BREADCRUMB);
    auto setting = Make<SettingData>(SettingData::CHANGE_FRAME, SettingData::Items{}, SettingData::GROUP_MAIN,
                                     SettingData::TYPE_CHANGE_FRAME_OLD);
    // Absent attributes become empty texts. The state stays at its default, but the setting type
    // is 0 and not an optional one, so lookups still count the setting as present.
    setting->values = SettingData::FramesOf(element.Children("item"), "");
    setting->changed_by_user = true;
    return setting;
}

} // namespace

bool SettingDataList::IsAnimation(std::string_view keyword)
{
    return PlaceAmongAnimations(keyword) < ANI_LIST.size();
}

std::vector<Ref<SettingData>> SettingDataList::GetSettingDataVector(std::string_view keyword) const
{
    std::vector<Ref<SettingData>> found;
    for (const Ref<SettingData>& setting : rows)
        if (setting->keyword == keyword)
            found.push_back(setting);
    return found;
}

Ref<SettingData> SettingDataList::GetDependency(std::string_view keyword) const
{
    const auto found = std::find_if(rows.begin(), rows.end(),
                                    [&](const auto& setting) { return setting->keyword == keyword; });
    return found == rows.end() ? nullptr : *found;
}

Ref<SettingData> SettingDataList::Get(std::string_view keyword) const
{
    const std::vector<Ref<SettingData>> found = GetSettingDataVector(keyword);
    // No random number is used for zero or one match. Adding a second setting of a keyword
    // therefore starts consuming numbers and shifts the draws that follow.
    if (found.size() < 2)
        return found.empty() ? nullptr : found[0];
    const int drawn = XorRandom::Range(0, double(found.size() - 1));
    ErrorLog::Trace("SettingDataList.Get() _value " + std::to_string(drawn) + " values_array.length " +
                        std::to_string(found.size()),
                    ErrorLog::BREADCRUMB);
    return found[drawn];
}

OptionalText SettingDataList::GetValue(std::string_view keyword, std::string_view item) const
{
    const Ref<SettingData> setting = Get(keyword);
    // The check comes after the draw, so a random number is used even if the setting picked counts
    // as absent. There is no second pick among the others.
    return setting && !CountsAsAbsent(*setting) ? setting->GetValue(item) : std::nullopt;
}

std::string SettingDataList::GetValue(std::string_view keyword, std::string_view item,
                                      std::string_view fallback) const
{
    OptionalText value = GetValue(keyword, item);
    return value ? std::move(*value) : std::string(fallback);
}

int SettingDataList::GetInt(std::string_view keyword, std::string_view item, int fallback) const
{
    const OptionalText value = GetValue(keyword, item);
    return value ? Numbers::Integer(*value) : fallback;
}

double SettingDataList::GetReal(std::string_view keyword, std::string_view item, double fallback) const
{
    const OptionalText value = GetValue(keyword, item);
    return value ? Numbers::Or(Numbers::LeadingReal(*value), 0) : fallback;
}

std::vector<OptionalText> SettingDataList::GetValuesArray(std::string_view keyword, std::string_view item,
                                                          const OptionalText& fallback) const
{
    // Unlike `GetValue`, this doesn't leave out deleted settings or optional ones that were never
    // set.
    std::vector<OptionalText> values;
    for (const Ref<SettingData>& setting : rows)
        if (setting->keyword == keyword)
            values.push_back(setting->GetValue(item));
    if (values.empty() && !fallback.value_or("").empty())
        values.push_back(fallback);
    return values;
}

// The two keywords store frames differently. "change_frame" keeps all its frames in one setting,
// so one is picked with `Get`, which may draw a random number; "change_frame_new" has one frame
// per setting, so all of them are read without a draw.
std::vector<SettingData::ChangeFrame> SettingDataList::GetChangeFrame(std::string_view keyword) const
{
    std::vector<SettingData::ChangeFrame> frames;
    if (keyword == SettingData::CHANGE_FRAME) {
        if (const Ref<SettingData> setting = Get(keyword))
            frames = setting->GetChangeFrameValues();
    } else if (keyword == "change_frame_new") {
        for (const Ref<SettingData>& setting : GetSettingDataVector(keyword))
            frames.push_back({TemplateData::DecodeSceneID(setting->GetValue("value", "")),
                              Numbers::ToInt(Numbers::WholeReal(setting->GetValue("amount", "")))});
    }
    return frames;
}

void SettingDataList::Add(const Ref<SettingData>& setting, bool multi_add)
{
    // An update of an existing declaration ends here, so the list is neither extended nor sorted
    // again.
    if (!multi_add)
        if (const Ref<SettingData> declared = GetDependency(setting->keyword))
            return declared->AppendFromSettingData(*setting);

    rows.push_back(setting);
    // An effect without a `keyword` item is marked as well, because an unset value differs from
    // "none". Once marked, it is no longer filled by a merge.
    if (setting->group == SettingData::GROUP_EFFECT && setting->GetValue("keyword") != "none")
        setting->changed_by_user = true;
    if (setting->group == SettingData::GROUP_ANIMATION) {
        // Moves the animations behind the other settings and sorts them by their place in
        // `ANI_LIST`. Adding `reset_ani` to `idle_ani`, `click_sound` gives `click_sound`,
        // `reset_ani`, `idle_ani`. Both steps are stable, so settings that share a keyword keep
        // their order, which `GetDependency` and the merge depend on.
        const auto first = std::stable_partition(
            rows.begin(), rows.end(), [](const auto& other) { return !IsAnimation(other->keyword); });
        std::stable_sort(first, rows.end(), [](const auto& a, const auto& b) {
            return PlaceAmongAnimations(a->keyword) < PlaceAmongAnimations(b->keyword);
        });
    }
}

// Removes all settings of the keyword, not just the first. The text behind `keyword` must outlive
// the removal, so don't pass a view of a setting's own keyword unless a reference to that setting
// is held.
void SettingDataList::RemoveSettingByKeyword(std::string_view keyword)
{
    std::erase_if(rows, [&](const auto& setting) { return setting->keyword == keyword; });
}

void SettingDataList::InitWithXML(const Xml& settings, bool insert_new, bool reset, bool game_options)
{
    // Runs before the check for an empty element, so an empty one still resets the list, and
    // before the index is built, so dropped settings are not in it.
    if (reset)
        ResetNotSavedSettings(settings);

    const std::vector<Xml> elements = settings.Children("setting");
    if (elements.empty())
        return;
    // Built once, before anything is appended, so an element can't fill a setting that an earlier
    // element of the same merge has added.
    std::unordered_map<std::string, Settings> by_keyword;
    for (const Ref<SettingData>& setting : rows)
        by_keyword[setting->keyword].push_back(setting);

    std::unordered_map<std::string, Declaration> declarations;
    Value editor_data; // of the last one that was filled
    for (const Xml& element : elements) {
        const std::string keyword = element.Attribute("keyword");
        // The keyword's settings are handed over when it is first met; later elements get the same
        // declaration, with its progress. If two are declared and three elements follow, the first
        // two each fill one and the third fills none. By default all three are also appended,
        // giving five rows; with `game_options`, and none read from a document before, only the
        // third is, giving three.
        Declaration& declaration =
            declarations.try_emplace(keyword, std::move(by_keyword[keyword])).first->second;

        if (const Ref<SettingData> declared = declaration.FirstUnchanged()) {
            // Has to be read before the element is applied, because it asks whether the setting
            // had been read from a document earlier.
            const bool is_enough =
                game_options && declared->setting_state != SettingData::SETTING_STATE_ADDED;
            declared->InitWithXML(element);
            editor_data = declared->editor_data;
            if (is_enough)
                continue;
            if (!reset)
                insert_new = true;
        }
        if (!insert_new)
            continue;
        rows.push_back(
            keyword == SettingData::CHANGE_FRAME
                ? NewChangeFrame(element)
                : NewSetting(element, {}, declaration.title, editor_data, declaration.setting_type));
        CompleteEffect(*rows.back(), declaration.settings);
        // Keeps the snapshot in step with what `SettingTypeOf` would give for the longer list.
        // After a new row of type 0, later elements of the keyword get 0 instead of 4.
        if (declaration.setting_type == SettingData::SETTING_TYPE_DUBLICATED_SETTING)
            declaration.setting_type = rows.back()->setting_type; // a plain one counts as the declared one
    }
}

// Fills nothing: even if a declared setting is unchanged, matching elements are appended as
// duplicates. The title is looked up once before that, and each new setting hands its editor data
// on to the next.
void SettingDataList::InitSettingWithXML(const Xml& settings, const std::string& keyword, int group)
{
    const std::string title = GetRowTitle(keyword);
    const std::vector<Ref<SettingData>> declared = GetSettingDataVector(keyword);
    Value editor_data = declared.empty() ? Value() : declared.back()->editor_data;
    for (const Xml& element : settings.Children("setting")) {
        if (element.Attribute("keyword") != keyword)
            continue;
        rows.push_back(
            NewSetting(element, group, title, editor_data, SettingData::SETTING_TYPE_DUBLICATED_SETTING));
        editor_data = rows.back()->editor_data;
    }
}

void SettingDataList::InitSettingFrame(const Xml& settings)
{
    for (const Xml& element : settings.Children("setting")) {
        const std::string keyword = element.Attribute("keyword");
        // Nothing is appended. If the keyword occurs in several elements, each is applied in turn
        // to all its settings, so the values of the last one prevail where they overlap.
        if (keyword == SettingData::CHANGE_FRAME || keyword == "go_to_first_frame")
            for (const Ref<SettingData>& setting : GetSettingDataVector(keyword))
                setting->InitWithXML(element);
    }
}

void SettingDataList::ResetNotSavedSettings(const Xml& settings)
{
    std::unordered_set<std::string> named;
    for (const Xml& element : settings.Children("setting"))
        named.insert(element.Attribute("keyword"));

    // Saved settings that the element names are left for the merge to fill. An unsaved duplicate
    // is dropped even if it is named; any other unsaved setting stays but returns to the default
    // state, in which an optional one counts as absent.
    for (const Ref<SettingData>& setting : rows) {
        if (!setting->new_setting) {
            if (!named.count(setting->keyword))
                ResetToDefaults(*setting);
        } else if (setting->setting_type == SettingData::SETTING_TYPE_DUBLICATED_SETTING) {
            setting->setting_state = SettingData::SETTING_STATE_DELETED;
        } else {
            setting->setting_state = SettingData::SETTING_STATE_DEFAULT;
        }
    }
    // Saved settings that are marked as deleted stay in the list, where `GetValue` treats them as
    // absent.
    std::erase_if(rows, [](const auto& setting) {
        return setting->new_setting && setting->setting_state == SettingData::SETTING_STATE_DELETED;
    });
}

// From here on `ResetNotSavedSettings` keeps these settings and at most restores their defaults.
void SettingDataList::SetSettings()
{
    for (const Ref<SettingData>& setting : rows)
        setting->new_setting = false;
}

std::string SettingDataList::GetRowTitle(std::string_view keyword) const
{
    return TitleOf(GetSettingDataVector(keyword));
}

int SettingDataList::GetRowSettingType(std::string_view keyword) const
{
    return SettingTypeOf(GetSettingDataVector(keyword));
}

std::string SettingDataList::GetXML(bool check_title)
{
    std::string text = "<settings>";
    for (const Ref<SettingData>& setting : rows) {
        // Only an unset title is left out; the text "none" counts as a title here.
        if (setting->type == SettingData::TYPE_BREAK || (check_title && !setting->title))
            continue;
        // Saving changes the list: if all settings of a keyword are duplicates, the first one
        // written becomes the original. Types 4, 4, 4 turn into 3, 4, 4, since the promoted one
        // makes the check fail for the rest. This comes before the setting's own `GetXML`, so that
        // it sees the new type.
        if (setting->setting_type == SettingData::SETTING_TYPE_DUBLICATED_SETTING &&
            IsFirstOfDuplicates(*setting))
            setting->setting_type = SettingData::SETTING_TYPE_OPTIONAL_MULTI_USE;
        text += setting->GetXML();
    }
    return text + "</settings>";
}

// Doesn't check that `setting` comes first. That holds because `GetXML` goes through the list in
// order and promotes at once. A lone duplicate gives a count of 1 and stays as it is.
bool SettingDataList::IsFirstOfDuplicates(const SettingData& setting) const
{
    int count = 0;
    for (const Ref<SettingData>& other : rows) {
        if (other->keyword != setting.keyword)
            continue;
        if (other->setting_type != SettingData::SETTING_TYPE_DUBLICATED_SETTING)
            return false;
        count++;
    }
    return count > 1;
}

} // namespace Velm::Kivoro
