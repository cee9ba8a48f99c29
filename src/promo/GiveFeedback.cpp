#include "promo/GiveFeedback.h"

namespace Velm::Quibbo
{

const Runtime::ClipClass<GiveFeedback> REGISTERED("Velm.Quibbo.GiveFeedback");

GiveFeedback::GiveFeedback(const Runtime::Symbol& art)
    : Clip(art)
{
    Stop();
    SetVisible(false);
}

} // namespace Velm::Quibbo
