#pragma once

#include "data/AppData/MechanicsData.h"
#include "data/TemplateSettings/SettingDataList.h"

#include "runtime/data/Xml.h"

#include <string>
#include <vector>

namespace Runtime
{
class Bitmap;
}

namespace Velm
{
class ImageLoader;
}

namespace Velm::Kivoro
{

class AppData;
class Resource;
class ResourceRelation;

/// One scene of a branch: which template plays it, its place in the chain of scenes, its settings and
/// resources, and the document's element that its objects are built from.
class TemplateData : public Runtime::Object
{
public:
    explicit TemplateData(const Runtime::Xml& template_data = {}, int template_number = -1);

    /// How settings name a scene: "[scene_id:17]", "0" for none. The older "(id:17)" is read too.
    static std::string EncodeSceneID(int id);
    static int DecodeSceneID(std::string_view text);
    /// The number under which a scene's state is saved: that of the scene it was copied from, or its own.
    static int GetSceneIdKey(int scene_id);

    // What kind of scene it is
    bool IsStart() const;
    bool IsEnd() const { return template_number == MechanicsData::END_ID; }
    bool IsAbout() const { return template_number == MechanicsData::ABOUT_ID; }
    bool IsPromo() const { return template_number == MechanicsData::PROMO_ID; }
    bool IsShop() const { return template_number == MechanicsData::SHOP_ID; }
    bool IsMoveAndErase() const { return template_number == MechanicsData::MOVE_AND_ERASE; }
    bool IsMap() const { return template_number == MechanicsData::MAP_ID; }
    bool IsDailybonus() const { return template_number == MechanicsData::DAILY_BONUS; }
    bool IsStickerBook() const { return template_number == MechanicsData::STICKER_BOOK_ID; }
    bool IsMovieTheater() const { return template_number == MechanicsData::MOVIE_THEATER; }
    bool IsMoveAndDraw() const { return template_number == MechanicsData::MOVE_AND_DRAW; }
    bool IsRewards() const { return template_number == MechanicsData::REWARDS; }
    bool IsPhotoGallery() const { return template_number == MechanicsData::PHOTO_GALLERY; }
    bool IsDoubleCoins() const { return template_number == MechanicsData::DOUBLE_COINS; }
    bool IsMainMap() const;
    bool IsRandomMap() const;        // draws
    bool AllowMoreAppsPanel() const; // draws

    bool HasData() const { return bool(data); }
    const Runtime::Xml& GetData() const { return data; }
    void SetData(const Runtime::Xml& element) { data = element; }

    void InitSettings(); // the declared ones, when there are none yet
    /// Reads the settings of the document again, at each start of the scene: those that it doesn't name go
    /// back to their defaults.
    void InitSettingsFromXML(bool reset_template = false);
    void SetTemplate(int number);

    void SetSceneID(int id); // names a scene without a title after it
    void SetSceneTitle(const std::string& text);
    std::string GetSceneTitle() const;
    void OverrideTitle(const std::string& text); // and the scene's number

    /// For the builder
    void AddResource(const Runtime::Ref<Resource>& resource);
    bool ReplaceResource(const Runtime::Ref<Resource>& resource, const Runtime::Ref<Resource>& by);
    int CountResourceUses(const Runtime::Ref<Resource>& resource) const;
    std::string GetDataString() const; // without what the builder keeps apart
    std::string GetTemplateSettings() const;
    void LoadThumbnail();
    Runtime::Ref<Runtime::Bitmap> GetThumbnail() const;
    struct SceneList
    {
        std::vector<std::string> titles;
        std::vector<std::string> keys;
        void SortByTitle(); // the first one stays first
    };
    static SceneList GetSceneList(bool show_map = false); // of the open branch, as the builder offers them
    static SceneList GetCategoryList();

    Runtime::Weak<AppData> app_data;
    int template_number; // its kind, see `MechanicsData`
    Runtime::Xml data;   // its `template_data` element
    bool saved = false;
    std::string title;
    int scene_id = 0; // negative when the document has none
    int local_scene_id = 0;
    int prev_scene_id = 0; // where the player came from
    int next_scene_id = 0; // 0 for none, as in every map
    int original_scene_id = 0;
    int transition = 1; // 0: opens without the fade
    Runtime::Ref<SettingDataList> settings;
    Runtime::Xml buttons_data; // absent when the scene has no buttons of its own
    std::vector<Runtime::Ref<ResourceRelation>> resource_relations;
    OptionalText modified_time;
    bool fake_start_scene = false; // a start scene has redirected to it
    bool branch_end = false;       // the last of a chain
    bool used = false;
    bool deleted = false;
    bool params_modified = false;
    bool data_modified = false;
    Runtime::Ref<ImageLoader> thumbnail;

protected:
    ~TemplateData() override;

private:
    void ReadResources();
    void ReadProperties();
};

} // namespace Velm::Kivoro
