#pragma once

#include "framework/BranchMap/MapScroll.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template57/Template57PlayCard.h"

namespace Velm::Kivoro
{

/// The magic scene: a wide picture on whose slots a random choice of its cards appears. It ends when all of
/// them have been touched, or when one leads to another scene.
class Template57Play : public TemplatePlay
{
public:
    using Cards = std::vector<Runtime::Ref<Template57PlayCard>>;

    explicit Template57Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void OpenSceneLink(const Runtime::Ref<PlayObj>& object) override;

    Cards cards; // those that are placed, in the order of placing

private:
    struct Slot
    {
        Runtime::Point place;
        Runtime::Point scale;
        Runtime::Ref<DisplayObject> placeholder; // holds the slot's depth among the scene's objects
        size_t z;                                // its number among the slots
    };

    void InitCard(const Runtime::Xml& xml);
    void InitSlot(const Runtime::Xml& xml);
    Cards FirstChoice();
    /// Puts random cards of the pool on random free slots until either runs out.
    void PlaceCards(Cards pool);
    void Place(const Runtime::Ref<Template57PlayCard>& card, const Slot& slot);
    /// Puts cards that have a price on the slots that are still free.
    void InsertNewClientIfNeeded();

    MapScroll scroll;
    Cards all_objs;
    std::vector<Slot> targets; // the free slots
    bool take_targets_scale = false;
    bool click_only_one = false;
};

} // namespace Velm::Kivoro
