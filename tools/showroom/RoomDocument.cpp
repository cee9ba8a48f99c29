/*
 * Starts the remote configuration and the room in the first frame that finds `AppConfig`
 * initialised, then hands the room new touches and the frame time.
 */
#include "showroom/RoomDocument.h"

#include "core/Input/MultitouchInput.h"
#include "data/AppData/AppConfig.h"
#include "telemetry/AnalyticsData.h"
#include "telemetry/ConfigLoader.h"

namespace Showroom
{

using namespace Runtime;

RoomDocument::RoomDocument(const Ref<Room>& room)
    : Document(Symbol::Named("Velm.Document"))
    , room(room)
{
    AddAt(room, 1); // over the sky
    Velm::AnalyticsData::Init();
}

void RoomDocument::UpdateWindows(double dt)
{
    if (!is_open) {
        if (!Velm::Kivoro::AppConfig::initialized) // the address of the remote configuration needs it
            return;
        // Set before the two calls, so that an `Open` that throws is not run again in the next
        // frame.
        is_open = true;
        Velm::ConfigLoader::Init();
        room->Open();
    }
    Velm::MultitouchInput::OfferNewPoints(
        [&](const Ref<Velm::InputPoint>& touch) { Guard([&] { room->CheckTouch(touch); }); });
    Guard([&] { room->Update(dt); });
}

} // namespace Showroom
