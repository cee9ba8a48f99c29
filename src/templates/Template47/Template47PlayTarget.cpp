/*
 * Decides whether a card belongs to a target and whether it lies near enough. The two questions
 * are separate, so a caller that wants a valid drop has to ask both.
 */
#include "templates/Template47/Template47PlayTarget.h"

#include "templates/Template47/Template47PlayCard.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

Template47PlayTarget::Template47PlayTarget()
    : PlayTarget(Symbol::Named("Velm.Kivoro.Template47.Template47PlayTarget"))
{
}

void Template47PlayTarget::Init(const Xml& xml)
{
    PlayTarget::Init(xml);
    // Scales the picture here and the reach in Reaches, so both grow together.
    indicator_size = settings->GetReal("indicator_size", "value", 1);
    transf->SetScale(indicator_size, indicator_size);
    object_id = settings->GetValue("obj_id", "value");
    status_bar_id = settings->GetValue("status_bar_increase", "value", "0");
    status_amount = settings->GetInt("status_bar_increase", "amount", 10);
    animator->Init(settings);
    SetVisible(!settings->IsOn("hide_target"));
}

bool Template47PlayTarget::IsTargetOf(const Ref<PlayObj>& object)
{
    // Links replace the image test entirely: a linked card with a matching image is still refused
    // by other targets.
    const auto card = object.As<Template47PlayCard>();
    if (card && !card->target_links.empty())
        return std::ranges::any_of(card->target_links, [&](const auto& link) { return link.Get() == this; });
    return object && HasImageOf(*object);
}

bool Template47PlayTarget::Reaches(const PlayObj& card) const
{
    // Half the diameter is the radius: 80 at size 1, 160 at size 2. A card exactly on the edge is
    // out.
    return (card.Position() - Position()).Length() < MAX_SNAP_DISTANCE * indicator_size / 2;
}

} // namespace Velm::Kivoro
