#pragma once

#include "framework/ObjectKinds/PlayTool.h"
#include "templates/Template20/Template20PlayCard.h"

namespace Velm::Kivoro
{

/// A tool such as tongs, a spoon or a magnet. It lifts the card under its area and releases it as soon as a
/// target is within reach.
class Template20PlayTool : public PlayTool
{
public:
    static constexpr double CARD_REPICK_DISTANCE = 75; // distance to move before it lifts the same card again

    Template20PlayTool(Template20Play* scene, int tool_id);

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    const Runtime::Ref<Template20PlayArea> area;
    Runtime::Ref<Template20PlayCard> picked_card;

private:
    void OnDrag();
    void Lift(const Runtime::Ref<Template20PlayCard>& card, const Template20Play& game);
    void ReleaseCard(const Runtime::Ref<Template20PlayTarget>& target = {});
    Runtime::Ref<Template20PlayCard> GetCard(const Template20Play& game);
    bool MovedFromLastCard();

    Runtime::Weak<Template20Play> scene;
    Runtime::Ref<PlaySound> snap_sound;
    Runtime::Ref<Template20PlayCard> last_picked_card;  // during the current drag
    std::optional<Runtime::Point> last_card_exit_point; // where the area has left that card
};

} // namespace Velm::Kivoro
