#pragma once

#include "telemetry/SceneTesting/PreviewView.h"
#include "telemetry/SceneTesting/TestPoint.h"

#include "runtime/base/Value.h"

namespace Velm::Kivoro::SceneTesting
{

/// Replays recorded touches in time. It shows each from its start until it has faded, and ends when none is
/// left.
template <class Kind>
class ReplayView : public PreviewView
{
public:
    void Update(double dt) override
    {
        time += dt;
        if (state != STAT_SHOWING)
            return;
        for (const Runtime::Ref<Kind>& point : points) {
            point->Update(time, dt);
            if (point->deactivated)
                point->RemoveFromParent();
            else if (point->activated && Count() < most_shown) {
                Add(point);
                point->activated = false;
            }
        }
        std::erase_if(points, [](const Runtime::Ref<Kind>& point) { return point->deactivated; });
        if (points.empty())
            EndPreview();
    }

    std::vector<Runtime::Ref<Kind>> points; // those that have not faded yet

protected:
    ReplayView(std::vector<TouchRecord> records, int most_shown)
        : most_shown(most_shown)
    {
        for (TouchRecord& record : records)
            points.push_back(Runtime::Make<Kind>(std::move(record)));
    }

private:
    const int most_shown; // further touches replay invisibly until there is room
    double time = 0;
};

/// Replays all touches of the recorded data at once, as drawings.
class LivePreview : public ReplayView<LivePreviewPoint>
{
public:
    static constexpr int MAX_NUMBER_OF_TOUCHES = 400;

    explicit LivePreview(std::string_view data);
};

/// Replays one run of a scene as fingers, which the scene takes like a player's own.
class PlayerPreview : public ReplayView<PlayerPreviewPoint>
{
public:
    explicit PlayerPreview(const Runtime::Value& record); // one record of a download

    void Update(double dt) override;
    /// Also lifts the fingers that are down.
    void Hide() override;

    double bg_x = 0; // how far the scene has scrolled
};

} // namespace Velm::Kivoro::SceneTesting
