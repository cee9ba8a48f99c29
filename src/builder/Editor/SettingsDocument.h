#pragma once

#include "data/TemplateSettings/SettingDataList.h"

#include <map>

namespace Velm::Builder
{

/// Reads a `settings` element into a builder object's declared settings and writes them back, so that loading
/// and saving changes nothing for the player:
///
/// - The first element of a keyword fills the declared setting, and each further one becomes one more row.
/// - Keywords and items that the object doesn't declare are kept. They belong to its kind of scene.
/// - An item that an element leaves out shows its declared default, and stays out until it is changed. The
///   player has defaults of its own, which may differ.
class SettingsDocument
{
public:
    /// Reads every `setting` of the element, or only those of one keyword.
    void Read(Kivoro::SettingDataList& list, const Runtime::Xml& settings,
              const Kivoro::OptionalText& only_keyword = {});
    std::string Write(Kivoro::SettingDataList& list) const;

private:
    struct LeftOut
    {
        Runtime::Ref<Kivoro::SettingData> setting; // held, so that no other setting gets its address
        std::vector<std::string> items;
    };

    void Fill(const Runtime::Ref<Kivoro::SettingData>& setting, const Runtime::Xml& element);

    std::map<const Kivoro::SettingData*, LeftOut> left_out;
};

} // namespace Velm::Builder
