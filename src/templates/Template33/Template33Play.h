#pragma once

#include "framework/CategoryPanel/CategoryScene.h"
#include "templates/Template33/Template33CardPlay.h"
#include "templates/Template33/Template33Item.h"

namespace Velm::Kivoro
{

/// Stickers: each tap on a card puts one more sticker on the picture, where it can be dragged about or into
/// the bin. The layout and what was bought are saved for each scene.
class Template33Play : public CategoryScene
{
public:
    explicit Template33Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void PrepareToDisappear() override;
    void KeepWork() override;

    const Runtime::Ref<Clip> trash_bin;
    const Runtime::Ref<Container> itemCont;              // holds the stickers
    std::vector<Runtime::Ref<Template33Item>> usedItems; // from the bottom to the top

private:
    void InitCategory(const Runtime::Xml& xml);
    bool PressCard(const Runtime::Ref<InputPoint>& touch);
    bool GrabSticker(const Runtime::Ref<InputPoint>& touch);

    void UiInteraction(double dt);
    void UpdateStickers(double dt);
    void AddItemToStage(double dt);
    void UseCard(const Runtime::Ref<Template33CardPlay>& card);
    void ChangeCategory(double dt);
    void Bought(PanelCard& card) override;
    void AddSticker(const Runtime::Ref<Template33Item>& sticker);

    std::string LayoutKey(const std::string& ending) const;
    void LoadUsedItems();
    void SaveUsedItems();

    /// False if the layout was never loaded, and once the photo or the end of the scene has saved it.
    bool saves_layout = false;
    const Runtime::Ref<VelmSound> trash_snd;
};

} // namespace Velm::Kivoro
