/*
 * Slides a cloud picture to the left in an endless loop, starting beyond the right border. Update
 * writes the animator's offset, added to `start`, to the picture.
 */
#include "hub/MapMainTemplate/PlayMainMapCloud.h"

#include "core/Storage/Data.h"
#include "hub/AppData/MapValues.h"
#include "hub/Common/MapLook.h"
#include "hub/Resources/ResourceList.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{
constexpr double OVERRUN = 250; // how far it travels beyond the left border
}

PlayMainMapCloud::PlayMainMapCloud(const Value& entry)
    : animator(Make<Kivoro::AnimationController>())
{
    name = entry["name"].Text();
    Show(ResourceList::GetPicture(entry["res"].Text()), MIDDLE, {}, ReadReal(entry["scale"]));
    start = {Data::default_width + Width() + Data::border_x, ReadReal(entry["start_y"])};

    const auto drift = animator->SetAnimByKeyword("ANIM_IDLE", "slide_wavy");
    drift->speed = ReadReal(entry["speed"]);
    drift->repeat = 0;
    drift->amount = 25;
    // The start cancels out, so each crossing ends at x = -(2 * border_x + OVERRUN). With a border
    // of 100 that is -450.
    drift->direction = {-(start.x + 2 * Data::border_x + OVERRUN), 0};
    drift->Start(false);
    // The first crossing begins part of the way along, as the entry says.
    drift->progress.completed = ReadReal(entry["progress"]);
    Update(0);
}

void PlayMainMapCloud::Update(double dt)
{
    animator->Update(dt);
    TakePose(*this, *animator, start, 1);
}

} // namespace Velm::Bumbleglen
