/*
 * Carries cards with a tool. SetTouch and Update both lead to OnDrag, which lifts a card found by
 * GetCard if the tool is empty, or else releases the carried card once it finds a target. The tool
 * holds one card at a time and shares its touch and area with it. The last lifted card is
 * remembered until the finger lets go, so that it isn't lifted again right where it was dropped.
 */
#include "templates/Template20/Template20PlayTool.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "templates/Template20/Template20Play.h"

namespace Velm::Kivoro
{

using namespace Runtime;

Template20PlayTool::Template20PlayTool(Template20Play* scene, int tool_id)
    : PlayTool(Symbol::Named("Velm.Kivoro.Template20.Template20PlayTool"))
    , area(RequiredChild<Template20PlayArea>("area"))
    , scene(scene)
{
    type = ObjectTypes::TYPE_TOOL;
    subtype = ObjectSubType::TYPE_TOOL;
    SetToolIDs(scene->template_data->scene_id, tool_id);
}

void Template20PlayTool::Init(const Xml& xml)
{
    PlayTool::Init(xml);
    startPos = Point{transf->pos_x, transf->pos_y};
    snap_sound = AddSound("snap_sound");
    Add(area);
    area->InitWithXML(xml, {transf->scale_x, transf->scale_y}); // what is shown may still be appearing
}

void Template20PlayTool::SetTouch(const Ref<InputPoint>& point)
{
    PlayTool::SetTouch(point);
    if (picked_card)
        picked_card->touch = touch; // another finger has taken the tool over
    OnDrag();
}

void Template20PlayTool::Update(double dt)
{
    if (touch && touch->HasEnded()) { // a card that it carries lets go by itself
        picked_card = last_picked_card = nullptr;
        last_card_exit_point.reset();
    } else {
        OnDrag();
    }
    PlayTool::Update(dt);
}

void Template20PlayTool::OnDrag()
{
    // In decorate mode the tool works whatever state the scene is in.
    const Ref<Template20Play> game = scene.Lock();
    if (!touch || !game || !(game->decorate_mode || game->InEnabledState()))
        return;
    if (picked_card && !picked_card->touch) // it has snapped onto a target by itself
        picked_card = nullptr;
    if (picked_card) {
        if (const Ref<Template20PlayTarget> target = picked_card->GetTarget())
            ReleaseCard(target);
    } else if (const Ref<Template20PlayCard> card = GetCard(*game)) {
        Lift(card, *game);
    }
}

void Template20PlayTool::Lift(const Ref<Template20PlayCard>& card, const Template20Play& game)
{
    if (game.transform_on_click)
        card->OnClickTransform();
    if (snap_sound)
        snap_sound->Play();
    // Both are set before OnDragFocus, because ReleaseCard takes the card from `picked_card` if it
    // refuses. It then still counts as the last card, so it isn't tried again on the next update.
    picked_card = last_picked_card = card;
    last_card_exit_point.reset();
    if (!card->OnDragFocus(touch, area))
        ReleaseCard();
}

void Template20PlayTool::ReleaseCard(const Ref<Template20PlayTarget>& target)
{
    // The field is already empty when OnDragRelease runs.
    std::exchange(picked_card, nullptr)->OnDragRelease(target);
}

Ref<Template20PlayCard> Template20PlayTool::GetCard(const Template20Play& game)
{
    // The first match in list order wins. MovedFromLastCard is asked only about the last picked
    // card, which is why it can use `last_picked_card` without a null check.
    for (const auto& card : game.cards)
        if ((!card->assigned_target || game.decorate_mode) &&
            (card != last_picked_card || MovedFromLastCard()) && !card->IsLocked() && card->hand.IsShown() &&
            card->HitsBox(*area))
            return card;
    return nullptr;
}

bool Template20PlayTool::MovedFromLastCard()
{
    // This works in two steps over several calls: first the area must leave the card, which
    // records the exit point, then it must move more than CARD_REPICK_DISTANCE from there. After
    // an exit at x = 100, x = 175 is still too near and x = 176 is enough.
    if (!last_card_exit_point) {
        if (!last_picked_card->HitsBox(*area))
            last_card_exit_point = area->Global();
        return false;
    }
    if ((area->Global() - *last_card_exit_point).Length() <= CARD_REPICK_DISTANCE)
        return false;
    last_card_exit_point.reset();
    last_picked_card = nullptr;
    return true;
}

} // namespace Velm::Kivoro
