#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template30/Template30PlayCard.h"
#include "templates/Template30/Template30PlayTool.h"

namespace Velm::Kivoro
{

/// Carry objects to their places with a tool. The tool takes the object under its working point and drops it
/// as soon as its place is within reach. The scene is won when no object is left that has a free place, and
/// it can't be lost.
class Template30Play : public TemplatePlay
{
public:
    explicit Template30Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    void Update(double dt) override;

    std::vector<Runtime::Ref<Template30PlayCard>> cards;
    std::vector<Runtime::Ref<Template30PlayTarget>> targets;
    Runtime::Ref<Template30PlayTool> tool;
    Runtime::Point areaPos; // where the tool takes and holds an object, in the tool's coordinates

private:
    void ShuffleCards();
    void UpdateCards();
    void TryToPick(const Runtime::Ref<Template30PlayCard>& card, Runtime::Point point);
    void Carry(Template30PlayCard& card, Runtime::Point point);
    /// Returns true if the tool can still take the card to a free place, or if it is on its way there.
    bool CanBePlaced(const Template30PlayCard& card) const;
    void CountPlacement(const Runtime::Ref<Template30PlayCard>& card);
    /// With "picked_on_top", puts a card above the tool or just below it.
    void RearrangeObjects(const Runtime::Ref<PlayObj>& card, bool on_top);

    bool setting_picked_on_top = false;
};

} // namespace Velm::Kivoro
