#pragma once

#include "data/AppData/TemplateData.h"

#include <array>
#include <unordered_map>

namespace Velm::Kivoro
{

class NotificationsController;
class PlayReward;
class PlayStatusBar;

/// One branch in memory: its header fields, its settings and its scenes. Reading a branch also sets global
/// state, in `Config` and elsewhere, which stays in force until the next branch is opened.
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

    /// Reads a branch document, or its `app_data` element. A document without scenes is an entry in a list of
    /// games: only its id, title and icon are read.
    void InitWithXML(const Runtime::Xml& xml);
    /// Replaces `settings` with the settings that every branch has, at their default values.
    void InitSettings();
    /// Copies the values of `settings` into the fields below and into `Config`.
    void ReadSettings();
    /// These two start an ad network ahead of the remote configuration, on the platforms that have ads.
    /// Chartboost needs the branch's credentials for that platform. The hub calls neither.
    void InitChartboost() const;
    void InitDravik() const;

    Runtime::Ref<TemplateData> GetTemplateById(int id) const; // null for an unknown id
    /// If the scene has a special role (start, end, shop and so on), stores it in the matching `template_`
    /// field. A start scene also sets the branch's own coin and the positions of the counters.
    void CheckTemplate(const Runtime::Ref<TemplateData>& scene);
    void CheckTemplates();
    /// Sets `template_main_map` to the first map on the chain of scenes that begins at the start scene.
    void SetMainMap();
    /// Returns the element of the first object, in any scene, that has a setting whose "value" is `id`. The
    /// result is absent if there is no such object.
    Runtime::Xml GetItemById(const std::string& id) const;

    /// Returns how many more rewards the player would unlock if the current experience were turned into
    /// levels.
    int GetRewardCountByExp() const;
    /// Fills `rewards` with everything that is locked by a level. Does nothing in a branch without levels.
    void GetLocksByLevel();
    void ResetLocksByLevel();
    /// Returns true if a scene other than `scene_id` has a reward with this picture.
    bool IsInRewards(int resource_id, int scene_id) const;

    /// Creates an empty scene and adds it to the branch. This and the following operations are for the
    /// builder.
    Runtime::Ref<TemplateData> CreateNewTemplate(int template_number = -1);
    void DeleteTemplate(Runtime::Ref<TemplateData> scene);
    /// Sets `used` on every scene that can be reached from a start scene.
    void FindUsedTemplates();
    /// Returns the branch's settings, buttons and id counters as XML.
    std::string GetXML();
    /// Sends the maker's server a request to build this game.
    void BuildApp() const;
    void ResetStatusBars();
    void LoadThumbnail();
    std::vector<std::string> GetNumberListValues() const;

    int id = 0;
    std::string title;
    int version;                         // version of the game data
    std::string build_version = "1.0.0"; // version of the game
    std::string bundle_id;               // the id for the current platform
    OptionalText bundle_id_android;
    std::string apple_id;
    std::string ga_id; // web analytics id; empty if this installation isn't tracked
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
    bool loaded = false; // true once a document with scenes has been read
    int last_local_scene_id = 0;
    int last_branch_id = 0;
    int production_state = PRODUCTION_STATE_OPEN;
    std::string account = ACCOUNT_KIVORO; // the publisher

    std::vector<Runtime::Ref<TemplateData>> templates; // the scenes, in document order
    /// The scenes by id. If two have the same id, the later one is used.
    std::unordered_map<int, Runtime::Ref<TemplateData>> templates_assoc;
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
    int level_up_score = 100; // experience needed for the first level
    OptionalText level_calc_type;
    int background_size = 2732; // width of the background art, in pixels of the image

    Runtime::Ref<TemplateData> template_start;
    Runtime::Ref<TemplateData> template_end;
    Runtime::Ref<TemplateData> template_about;
    Runtime::Ref<TemplateData> template_sticker_book;
    Runtime::Ref<TemplateData> template_rewards;
    /// If the document has no shop scene, this is an empty one that is not in `templates`.
    Runtime::Ref<TemplateData> template_shop;
    Runtime::Ref<TemplateData> template_main_map;

    /// What levels unlock. Unset until `GetLocksByLevel` has listed it.
    std::optional<std::vector<Runtime::Ref<PlayReward>>> rewards;
    Runtime::Ref<Resource> coin_res;                      // the branch's own coin image, or null
    std::vector<Runtime::Ref<PlayStatusBar>> status_bars; // used by the builder only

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
