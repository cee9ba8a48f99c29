#include "builder/Editor/SettingsDocument.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

namespace Velm::Builder
{

using namespace Runtime;
using namespace Kivoro;

namespace
{

/// Appends an empty row for an element. It is declared like the first row of its keyword, if there is one.
Ref<SettingData> AppendRow(SettingDataList& list, const Xml& element, const Ref<SettingData>& first)
{
    auto row = Make<SettingData>(element.Attribute("keyword"));
    list.Add(row, true); // before it has a group, which would reorder the list
    if (first) {
        row->AppendFromSettingData(*first);
        if (const Xml type = element.Child("type"))
            row->type = Numbers::Integer(type.Text());
        row->setting_type = SettingData::SETTING_TYPE_DUBLICATED_SETTING;
        return row;
    }
    row->title = row->keyword; // a row without a title is not written
    row->type = row->keyword == SettingData::CHANGE_FRAME ? SettingData::TYPE_CHANGE_FRAME_OLD
                                                          : Numbers::Integer(element.Child("type").Text());
    row->group = row->type == SettingData::TYPE_SOUND       ? SettingData::GROUP_SOUND
                 : row->type == SettingData::TYPE_EFFECT    ? SettingData::GROUP_EFFECT
                 : row->type == SettingData::TYPE_ANIMATION ? SettingData::GROUP_ANIMATION
                                                            : SettingData::GROUP_MAIN;
    row->setting_type = SettingData::SETTING_TYPE_OPTIONAL_MULTI_USE;
    return row;
}

} // namespace

void SettingsDocument::Read(SettingDataList& list, const Xml& settings, const OptionalText& only_keyword)
{
    std::map<std::string, size_t> rows_read;
    for (const Xml& element : settings.Children("setting")) {
        const std::string keyword = element.Attribute("keyword");
        if (only_keyword && keyword != *only_keyword)
            continue;
        const std::vector<Ref<SettingData>> rows = list.GetSettingDataVector(keyword);
        const size_t index = rows_read[keyword]++;
        Fill(index < rows.size() ? rows[index] : AppendRow(list, element, rows.empty() ? nullptr : rows[0]),
             element);
    }
}

void SettingsDocument::Fill(const Ref<SettingData>& setting, const Xml& element)
{
    setting->ResetValues(); // the object's subtype may have chosen an animation
    std::vector<std::string> missing = setting->names;
    if (setting->keyword != SettingData::CHANGE_FRAME) { // its items have no names
        for (const Xml& item : element.Children("item")) {
            setting->AddValue(item.Attribute("name"), item.Attribute("value"));
            std::erase(missing, item.Attribute("name"));
        }
    }
    setting->InitWithXML(element);
    left_out[setting.Get()] = {setting, missing};
}

/// An item with an empty value is not written, so those that stay out are emptied for the moment.
std::string SettingsDocument::Write(SettingDataList& list) const
{
    std::vector<std::pair<SettingData*, std::string>> emptied;
    for (const auto& [key, row] : left_out) {
        for (const std::string& item : row.items) {
            if (row.setting->GetValue(item) != row.setting->GetDefault(item))
                continue;
            row.setting->SetValue(item, "");
            emptied.emplace_back(row.setting.Get(), item);
        }
    }
    std::string text = list.GetXML();
    for (const auto& [setting, item] : emptied)
        setting->ResetValue(item);
    return text;
}

} // namespace Velm::Builder
