#pragma once

#include "Kept.h"
#include "core/QuietLog.h"
#include "core/SavedData.h"
#include "core/UI/Art.h"
#include "data/AppData/AppData.h"
#include "data/Resources/OpenBranch.h"

namespace Velm::Kivoro
{

/// A branch whose document a test writes, with an empty store.
///
///     Write(Scene(START, 10, 11) + Scene(MAP, 11, 0, "", Link(12)) + Scene(20, 12, 11));
struct WrittenBranch : QuietLog, Art, OpenBranch
{
    static constexpr int START = 0, ABOUT = 2, PROMO = 3, MAP = 25, DAILY_BONUS = 32, DOUBLE_COINS = 54;

    WrittenBranch()
    {
        Config::editor_mode = false;
        SavedData::InitGlobal();
        SavedData::Init("com.example.garden");
    }
    ~WrittenBranch()
    {
        SavedData::Reset();
        SavedData::so_global = nullptr;
        Data::current_app = nullptr;
    }

    static std::string Tag(const std::string& name, const std::string& content)
    {
        return "<" + name + ">" + content + "</" + name + ">";
    }
    static std::string Tag(const std::string& name, int number) { return Tag(name, std::to_string(number)); }
    static std::string Setting(const std::string& keyword, const std::string& value,
                               const std::string& item = "value", const std::string& more_items = "")
    {
        return "<setting keyword='" + keyword + "'>" + Item(item, value) + more_items + "</setting>";
    }
    static std::string Item(const std::string& name, const std::string& value)
    {
        return "<item name='" + name + "' value='" + value + "'/>";
    }
    static std::string Link(int scene_id, const std::string& more = "")
    {
        return Tag("object",
                   Tag("type", "gameplay_obj") + Tag("subtype", 12) + Tag("link_scene_id", scene_id) + more);
    }
    /// Files of the content folder, each named after its id.
    static std::string Resources(const std::vector<std::string>& files)
    {
        std::string list;
        for (const std::string& file : files)
            list += "<resource id='" + file.substr(0, file.find('.')) + "'>" + file + "</resource>";
        return Tag("resources", list);
    }
    static std::string Scene(int kind, int id, int next, const std::string& settings = "",
                             const std::string& objects = "", const std::string& more = "")
    {
        return Tag("template_data", Tag("template", kind) + Tag("scene_id", id) + Tag("next_scene_id", next) +
                                        Tag("settings", settings) + Tag("objects", objects) + more);
    }

    void Write(const std::string& scenes, const std::string& settings = "")
    {
        Data::current_app = app = Runtime::Make<AppData>();
        app->InitWithXML(
            Runtime::Xml::Read(Tag("app_data", Tag("id", 7) + Tag("settings", settings) + scenes)));
    }

    Kept<bool> editor_mode{Config::editor_mode}, levels{Config::level_up_enabled},
        level_pop_up{Config::level_screen_pop_up}, bars{Config::custom_status_bar_enabled};
    Kept<int> level_steps{Config::level_calc_type};
    Kept<double> level_step{Config::exp_increment};
    Runtime::Ref<AppData> app;
};

} // namespace Velm::Kivoro
