#pragma once

#include "data/AppData/TemplateData.h"

#include <array>
#include <unordered_map>

namespace Velm::Kivoro
{

class NotificationsController;
class PlayReward;
class PlayStatusBar;

/// One branch in memory: what its document says of the game, its settings and its scenes. Reading one also
/// writes what the whole framework reads, in `Config` and elsewhere; that holds until the next branch opens.
///
///     Data::current_app = Make<AppData>(); // scenes look for it while they are read
///     Data::current_app->InitWithXML(document);
class AppData : public Runtime::Object
{
public:
    static constexpr std::array<const char*, 4> SETIING_BG_SIZE_TRANS = {
        "app_data_setting_bg_width_2728", "app_data_setting_bg_width_2732", "app_data_setting_bg_width_3160",
        "app_data_setting_bg_width_3600"};
    static constexpr std::array<int, 4> SETIING_BG_SIZE_VALUES = {2728, 2732, 3160, 3600};
    static constexpr const char* TYPE_LEVEL_EXPONENTIAL = "app_data_type_level_exponential";
    static constexpr const char* TYPE_LEVEL_LINEAR = "app_data_type_level_linear";
    static constexpr int PRODUCTION_STATE_OPEN = 1;
    static constexpr int PRODUCTION_STATE_LOCKED = 2;
    static constexpr const char* ACCOUNT_KIVORO = "kivoro";
    static constexpr const char* ACCOUNT_VELM = "tessaly_works";

    static constexpr const char* SETTING_MEMORY_OPTIMISATION = "memory_optimisation";
    static constexpr const char* SETTING_CUSTOM_UI_POSITION = "custom_ui_position";
    static constexpr const char* SETTING_HINTS = "hints_enabled";
    static constexpr const char* SETTING_COINS = "coins_enabled";
    static constexpr const char* SETTING_VISUAL_EFFECTS = "visual_effects_enable";
    static constexpr const char* SETTING_TRANSITION = "transition_enabled";
    static constexpr const char* SETTING_NAVIGATION_ARROWS = "navigation_arrows_enabled";
    static constexpr const char* SETTING_LEVEL_UP = "level_up_enabled";
    static constexpr const char* SETTING_LEVEL_UP_SCORE = "level_up_score";
    static constexpr const char* SETTING_BG_SIZE = "bg_size";
    static constexpr const char* SETTING_LEVEL_INCREMENT_TYPE = "level_increment_type";
    static constexpr const char* SETTING_NEXT_LEVEL_EXPONENTIAL = "next_level_score_exponential";
    static constexpr const char* SETTING_NEXT_LEVEL_LINEAR = "next_level_score_linear";
    static constexpr const char* SETTING_CUSTOM_STATUS_BAR = "enable_custom_status_bar";
    static constexpr const char* SETTING_SHOP_BUTTON = "enable_shop_button";
    static constexpr const char* SETTING_REUSE_OBJECTS = "reuse_objects_enabled";
    static constexpr const char* SETTING_STATUS_BARS_VISIBLE = "status_bars_visible";
    static constexpr const char* SETTING_UI_COLOR = "ui_color";

    AppData();
    void Reset();

    /// Reads the document or its `app_data` element. One without scenes is an entry of a list of games: only
    /// its id, title and icon are read.
    void InitWithXML(const Runtime::Xml& xml);
    void InitSettings(); // the declared ones
    void ReadSettings(); // into the fields below and into `Config`

    Runtime::Ref<TemplateData> GetTemplateById(int id) const;    // none for an unknown id
    void CheckTemplate(const Runtime::Ref<TemplateData>& scene); // keeps it when it is a special one
    void CheckTemplates();
    void SetMainMap();
    /// The first scene object whose settings hold this value; absent when there is none.
    Runtime::Xml GetItemById(const std::string& id) const;

    /// How many level rewards the player's experience reaches.
    int GetRewardCountByExp() const;
    void GetLocksByLevel(); // lists the rewards
    void ResetLocksByLevel();
    bool IsInRewards(int resource_id, int scene_id) const; // that of another scene

    /// For the builder
    Runtime::Ref<TemplateData> CreateNewTemplate(int template_number = -1);
    void DeleteTemplate(Runtime::Ref<TemplateData> scene);
    void FindUsedTemplates(); // marks those that can be reached from the start
    std::string GetXML();     // the settings and buttons
    void BuildApp() const;    // asks the maker's server to
    void ResetStatusBars();
    void LoadThumbnail();
    std::vector<std::string> GetNumberListValues() const;

    int id = 0;
    std::string title;
    int version;                         // of the game data
    std::string build_version = "1.0.0"; // of the game
    std::string bundle_id;               // on this platform
    OptionalText bundle_id_android;
    std::string apple_id;
    std::string ga_id; // web analytics; empty when this install isn't tracked
    OptionalText production_app_id;
    std::string flurry_id_ios;
    std::string flurry_id_android;
    std::string cb_android_app_id;
    std::string cb_android_app_signature;
    std::string cb_amazon_app_id;
    std::string cb_amazon_app_signature;
    std::string cb_ios_app_id;
    std::string cb_ios_app_signature;
    OptionalText icon_url;
    Runtime::Ref<ImageLoader> thumbnail;
    bool modified = true;
    bool loaded = false; // a whole document was read
    int last_local_scene_id = 0;
    int last_branch_id = 0;
    int production_state = PRODUCTION_STATE_OPEN;
    std::string account = ACCOUNT_KIVORO; // the publisher

    std::vector<Runtime::Ref<TemplateData>> templates; // the scenes, as the document has them
    std::unordered_map<int, Runtime::Ref<TemplateData>> templates_assoc; // by scene id; the last one counts
    Runtime::Ref<SettingDataList> settings;
    Runtime::Xml buttons_data;
    Runtime::Ref<NotificationsController> notifications_controller;

    bool coins_enabled = true;
    bool transition_enabled = true;
    bool navigation_arrows_enabled = false;
    bool visual_effects_enabled;
    bool reuse_objects = false;
    bool status_bars_visible_by_default = true;
    bool shop_button_visible = true;
    bool child_mode = false;
    int level_up_score = 100; // experience that the first level takes
    OptionalText level_calc_type;
    int background_size = 2732; // width of the background art in its own pixels

    Runtime::Ref<TemplateData> template_start;
    Runtime::Ref<TemplateData> template_end;
    Runtime::Ref<TemplateData> template_about;
    Runtime::Ref<TemplateData> template_sticker_book;
    Runtime::Ref<TemplateData> template_rewards;
    Runtime::Ref<TemplateData> template_shop; // outside the list when the document has none
    Runtime::Ref<TemplateData> template_main_map;

    std::optional<std::vector<Runtime::Ref<PlayReward>>> rewards; // by level; none before they are listed
    Runtime::Ref<Resource> coin_res;                              // the branch's own coin
    std::vector<Runtime::Ref<PlayStatusBar>> status_bars;         // the builder's

protected:
    ~AppData() override;

private:
    void ReadHeader(const Runtime::Xml& xml);
    void ReadNotifications(const Runtime::Xml& xml);
    void ReadScenes(const Runtime::Xml& xml);
    void AssignGAID(const std::string& text);
    void InitCustomUI(const TemplateData& start);
    void InitCustomCoin(const TemplateData& start);
    void SetShop();
    int NewLocalSceneId();
};

} // namespace Velm::Kivoro
