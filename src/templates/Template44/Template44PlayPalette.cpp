/*
 * Makes a touched palette the shared active one and moves the selected look over to it.
 */
#include "templates/Template44/Template44PlayPalette.h"

#include "templates/Template44/SelectedLook.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template44PlayPalette::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    isMagic = settings->IsOn("magic");
    pixels = StillImage::Of(*this, "Template44PlayPalette.Init: ");
}

void Template44PlayPalette::SetTouch(const Ref<InputPoint>& point)
{
    PlayObj::SetTouch(point);
    // Hidden before the new one is shown, so tapping the active palette again still leaves it
    // selected.
    if (const auto before = activePalette.Lock())
        SelectedLook::Hide(*before, true);
    activePalette = this;
    SelectedLook::Show(*this);
}

void Template44PlayPalette::Update(double dt)
{
    PlayObj::Update(dt);
    if (!touch || touch->IsUp())
        state = STAT_ENABLED;
}

} // namespace Velm::Kivoro
