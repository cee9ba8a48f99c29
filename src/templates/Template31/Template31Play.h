#pragma once

#include "framework/CategoryPanel/CategoryScene.h"
#include "templates/Template31/Template31CardPlay.h"

namespace Velm::Kivoro
{

/// Dress-up: the character wears at most one item of each category. Card 0 of a category takes its item off.
/// What is worn and what was bought is saved for each scene.
class Template31Play : public CategoryScene
{
public:
    explicit Template31Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void GenerateSmartObj() override;
    void PrepareToDisappear() override;
    void Stop() override;

    /// Returns the saved number of the card whose item the category wears, or 0.
    int GetUsedItem(int category) const;

    std::vector<Runtime::Ref<Template31PlayTarget>> targets; // what each category wears, or null

private:
    void InitCategory(const Runtime::Xml& xml);
    void InitItem(const Runtime::Xml& xml, bool is_first);
    bool PressCard(const Runtime::Ref<InputPoint>& touch);
    bool MayAct(const PanelCard& card) const;
    void UpdateItems(double dt);
    void UpdateCards(double dt);
    void Bought(PanelCard& card) override;
    void Pick(const Runtime::Ref<Template31CardPlay>& card, int position);
    void UpdateItemTarget(const Runtime::Ref<Template31PlayTarget>& item, int category);
    void ArrangeTargets();
    std::vector<Runtime::Ref<PlayObj>> ObjectsAndWornItems() const;
    std::string UsedItemKey(int category) const;
    void SaveUsedItem(int category, int position);

    Runtime::Ref<Template31CardPlay> last_item;      // the card that shows the selection mark
    Runtime::Ref<Template31CardPlay> item_in_action; // its item replaces the worn one in the next frame
    bool first_item = false; // each category's first item is free, and worn unless another one is
    int animation_timer = 0; // the frames of an item's flight
};

} // namespace Velm::Kivoro
