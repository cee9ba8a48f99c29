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

/// The description of one scene of a branch: which template plays it, its place in the chain of scenes, its
/// settings and resources, and the XML element that its objects are built from.
class TemplateData : public Runtime::Object
{
public:
    explicit TemplateData(const Runtime::Xml& template_data = {}, int template_number = -1);

    /// Settings refer to a scene as "[scene_id:17]", or "0" for no scene. `DecodeSceneID` also reads the
    /// older form "(id:17)", and returns 0 for any other text.
    static std::string EncodeSceneID(int id);
    static int DecodeSceneID(std::string_view text);
    /// Returns the id under which a scene's state is saved: the id of the scene that it was copied from, or
    /// else its own.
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
    bool IsRandomMap() const;        // may use the seeded random generator
    bool AllowMoreAppsPanel() const; // may use the seeded random generator

    bool HasData() const { return bool(data); }
    const Runtime::Xml& GetData() const { return data; }
    void SetData(const Runtime::Xml& element) { data = element; }

    /// Creates `settings` with the defaults that every scene has, unless it exists already.
    void InitSettings();
    /// Reads the scene's settings from the document again; called each time the scene starts. Settings that
    /// the document doesn't mention go back to their defaults.
    void InitSettingsFromXML(bool reset_template = false);
    void SetTemplate(int number);

    /// Sets the id. A scene without a title gets one, such as "Scene 17".
    void SetSceneID(int id);
    void SetSceneTitle(const std::string& text);
    std::string GetSceneTitle() const;
    /// Sets the title to `text` followed by the scene's local number.
    void OverrideTitle(const std::string& text);

    /// Counts one more use of a resource by this scene. This and the following operations are for the
    /// builder.
    void AddResource(const Runtime::Ref<Resource>& resource);
    bool ReplaceResource(const Runtime::Ref<Resource>& resource, const Runtime::Ref<Resource>& by);
    int CountResourceUses(const Runtime::Ref<Resource>& resource) const;
    /// Returns the scene's XML without the elements that the builder stores separately, such as its ids.
    std::string GetDataString() const;
    std::string GetTemplateSettings() const;
    void LoadThumbnail();
    Runtime::Ref<Runtime::Bitmap> GetThumbnail() const;
    struct SceneList
    {
        std::vector<std::string> titles;
        std::vector<std::string> keys;
        void SortByTitle(); // the first entry stays first
    };
    /// Lists the scenes of the open branch for the builder's menus.
    static SceneList GetSceneList(bool show_map = false);
    static SceneList GetCategoryList();

    Runtime::Weak<AppData> app_data;
    int template_number; // the kind of scene, see `MechanicsData`
    Runtime::Xml data;   // its `template_data` element
    bool saved = false;
    std::string title;
    int scene_id = 0; // negative if the document gives no id
    int local_scene_id = 0;
    int prev_scene_id = 0; // the scene that leads to this one
    int next_scene_id = 0; // 0 if there is no next scene; always 0 in a map
    int original_scene_id = 0;
    int transition = 1; // 0: no fade when the scene is left
    Runtime::Ref<SettingDataList> settings;
    Runtime::Xml buttons_data; // absent when the scene has no buttons of its own
    std::vector<Runtime::Ref<ResourceRelation>> resource_relations;
    OptionalText modified_time;
    bool fake_start_scene = false; // a start scene has redirected here, so it counts as one
    bool branch_end = false;       // it is the last scene of a chain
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
