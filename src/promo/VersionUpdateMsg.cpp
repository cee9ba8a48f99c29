#include "promo/VersionUpdateMsg.h"

namespace Velm::Quibbo
{

const Runtime::ClipClass<VersionUpdateMsg> REGISTERED("Velm.Quibbo.VersionUpdateMsg");

VersionUpdateMsg::VersionUpdateMsg(const Runtime::Symbol& art)
    : Clip(art)
{
    Stop();
    SetVisible(false);
}

} // namespace Velm::Quibbo
