/*
 * Extends a panel card so that it logs a picture that couldn't be added and also steps its target,
 * if it has one, in each frame.
 */
#include "templates/Template31/Template31CardPlay.h"

#include "core/Debugging/ErrorLog.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<Template31CardPlay> REGISTERED(Template31CardPlay::SYMBOL);
}

bool Template31CardPlay::AddImage(const Ref<Resource>& picture)
{
    if (PanelCard::AddImage(picture))
        return true;
    // The message tells a missing resource from one that the base class couldn't add.
    ErrorLog::Trace(picture ? "Template31CardPlay.AddImage _img is null"
                            : "Template31CardPlay.AddImage _res is null");
    return false;
}

void Template31CardPlay::Update(double dt)
{
    // The target is stepped first, so the card's own step finds it up to date.
    if (target)
        target->Update(dt);
    PanelCard::Update(dt);
}

} // namespace Velm::Kivoro
