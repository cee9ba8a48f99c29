/*
 * Builds the trail replay and the finger replay from recorded text; the stepping that both share
 * is in ReplayView.
 */
#include "telemetry/SceneTesting/ReplayViews.h"

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

constexpr int MOST_TOUCHES_OF_A_RUN = 5'000; // more means a broken record, and would stall the scene

} // namespace

LivePreview::LivePreview(std::string_view data)
    : ReplayView(TouchRecord::ReadAll(data), MAX_NUMBER_OF_TOUCHES)
{
}

PlayerPreview::PlayerPreview(const Value& record)
    : ReplayView(TouchRecord::ReadAll(record["touch_data"].Text(), MOST_TOUCHES_OF_A_RUN),
                 MOST_TOUCHES_OF_A_RUN)
{
}

void PlayerPreview::Update(double dt)
{
    // This comes before the base update, because a tap that starts there adds the scroll to its x.
    for (const Ref<PlayerPreviewPoint>& point : points)
        point->bg_x = bg_x;
    ReplayView::Update(dt);
}

void PlayerPreview::Hide()
{
    ReplayView::Hide();
    // While hidden the replay is not updated, so they would stay down.
    for (const Ref<PlayerPreviewPoint>& point : points)
        point->Lift();
}

} // namespace Velm::Kivoro::SceneTesting
