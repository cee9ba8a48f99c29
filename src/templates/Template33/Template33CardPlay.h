#pragma once

#include "framework/CategoryPanel/PanelCard.h"

namespace Velm::Kivoro
{

/// A card of the sticker panel: a category, or one kind of sticker with its price.
class Template33CardPlay : public PanelCard
{
public:
    static constexpr const char* SYMBOL = "Velm.Kivoro.Template33.Template33CardPlay";

    explicit Template33CardPlay(const Runtime::Symbol& art = Runtime::Symbol::Named(SYMBOL))
        : PanelCard(art)
    {
    }

    /// Keeps the sticker's element and reads its price and locks. The card itself takes nothing from it.
    void Init(const Runtime::Xml& xml = {}) override;
    /// Returns the card's element as the builder writes it.
    std::string GetXML() const;

    Runtime::Xml data;
    int price_coins = 0;
    bool locked_with_video = false;
    bool locked_with_coins = false; // has no effect: the price alone decides
};

} // namespace Velm::Kivoro
