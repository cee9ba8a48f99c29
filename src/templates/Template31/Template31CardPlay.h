#pragma once

#include "framework/CategoryPanel/PanelCard.h"
#include "templates/Template31/Template31PlayTarget.h"

namespace Velm::Kivoro
{

/// A card of the dress-up panel: a category, an item, or the empty card that takes a category's item off.
class Template31CardPlay : public PanelCard
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template31.Template31CardPlay";

    explicit Template31CardPlay(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL))
        : PanelCard(art)
    {
    }

    bool AddImage(const Runtime::Ref<Resource>& picture) override;
    void AddTarget(const Runtime::Ref<Template31PlayTarget>& item) { target = item; }
    /// Also updates its item.
    void Update(double dt) override;

    Runtime::Ref<Template31PlayTarget> target; // null on category cards and on the empty card
    int category_num = 0;
};

} // namespace Velm::Kivoro
