/*
 * Moves a strip sideways under a fixed mask to show progress. Init hands both parts to the bar's
 * container and measures the mask, and updateProgress turns a percentage into the strip's position
 * from these measurements.
 */
#include "framework/ObjectKinds/PlayProgressBar.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<PlayProgressBar> REGISTERED(PlayProgressBar::SYMBOL);
}

PlayProgressBar::PlayProgressBar(const Symbol& art)
    : PlayObj(art)
    , bar_progress(RequiredChild("bar_progress"))
    , bar_mask(RequiredChild("bar_mask"))
    , bar_bg(RequiredChild("bar_bg"))
{
}

void PlayProgressBar::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    bar_progress->RemoveFromParent();
    bar_mask->RemoveFromParent();
    bar_progress->SetMask(bar_mask);
    MovePartsToContainer();

    if (const Xml area = xml.Child("progress_area")) {
        const auto number = [&](const char* name) { return Numbers::LeadingReal(area.Child(name).Text()); };
        const Point corner = {number("pos_x"), number("pos_y")};
        bar_mask->SetScale(number("scale_x"), number("scale_y"));
        bar_progress->SetScale(number("scale_x"), number("scale_y"));
        const double height = bar_mask->ScaleY() > 0 ? bar_mask->Height() : -bar_mask->Height();
        bar_mask->SetPosition(corner.x, corner.y - height);
        // The strip starts one full width to the left of the corner, so nothing of it shows under
        // the mask at 0 percent.
        bar_progress->SetPosition(corner.x - bar_progress->Width(), corner.y);
    }
    // Measured after the area's scale is applied. A mask 400 wide gives 4 pixels per percent, so
    // 25 percent moves the strip by 100.
    percent_offset = bar_mask->Width() / 100;
    bar_start_pos = bar_progress->Position();
}

void PlayProgressBar::MovePartsToContainer()
{
    if (const Ref<Container> container = Parent()) {
        container->Add(bar_mask);
        container->Add(bar_progress);
    }
}

void PlayProgressBar::SetImage(const Ref<Resource>& resource)
{
    PlayObj::SetImage(resource);
    if (image_obj)
        bar_bg->RemoveFromParent();
}

void PlayProgressBar::Update(double dt)
{
    PlayObj::Update(dt);
    if (const Ref<Container> container = Parent())
        container->Add(this);
    // The bar has just been moved to the front, so its parts must follow, the mask first and then
    // the strip, or the bar would cover them.
    MovePartsToContainer();
}

void PlayProgressBar::updateProgress(double percent)
{
    // A value that isn't a number counts as 0, and the limits keep the strip from sliding past the
    // mask.
    bar_progress->SetX(bar_start_pos.x + std::clamp(Numbers::Or(percent, 0), 0.0, 100.0) * percent_offset);
}

} // namespace Velm::Kivoro
