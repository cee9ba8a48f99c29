#pragma once

#include "framework/PhotoGallery/PhotoView.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template45/Decorating.h"
#include "templates/Template45/PlayCategories.h"

namespace Velm::Kivoro
{

/// The wardrobe: a picture with a panel of categories and items. In dress-up mode a category wears one item
/// at a time, at the place that its element gives. In decorate mode every tap or drag adds one more copy.
///
/// The scene reads the document and routes touches. `categories` is the panel, `placed` holds and saves the
/// items in the picture, and `decorating` runs the decorate mode.
class Template45Play : public TemplatePlay
{
public:
    // Values of the setting "scene_type"
    static constexpr const char* TYPE_DRESS_UP = "template_45_setting_dress_up_game";
    static constexpr const char* TYPE_DECORATE = "template_45_setting_decorate_game";
    // Values of the setting "touch_type_decorate_mode"
    static constexpr const char* TYPE_TOUCH_MAINTAIN = "template_45_setting_dec_maintain_layer_order";
    static constexpr const char* TYPE_TOUCH_TO_TOP = "template_45_setting_dec_bring_to_top";

    explicit Template45Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hand) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void RecordCompletion() override;
    void PrepareToDisappear() override;
    void GenerateSmartObj() override;
    void KeepWork() override;

    Runtime::Ref<Template45::PlayCategories> categories; // null if the document has none
    Template45::PlacedItems placed;
    Template45::Decorating decorating;
    PhotoView photo;
    const Runtime::Ref<PlayButton> btn_clear; // may be null

private:
    std::string ReadSceneType();
    void ReadExclusions();
    void InitItems(const Runtime::Xml& objects_xml, bool has_remove_cards);
    void InitSettings(bool shows_remove_btn);
    void AddFirstItems(size_t place_in_list);
    void RaiseButtons();

    bool OfferToButtons(const Runtime::Ref<InputPoint>& touch);
    void UpdateDressupMode();
    void CheckForRemovedItems();
    void CheckPhotoButton();
    void SavePlayerData();

    const Template45::ScrollArrows arrows;
    bool is_saved_for_good = false; // the photo or the end of the scene has saved it
};

} // namespace Velm::Kivoro
