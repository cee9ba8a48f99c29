#include "promo/PromoVideoPlayer.h"

namespace Velm::Quibbo
{

const Runtime::ClipClass<PromoVideoPlayer> REGISTERED("Velm.Quibbo.PromoVideoPlayer");

PromoVideoPlayer::PromoVideoPlayer(const Runtime::Symbol& art)
    : Clip(art)
{
    Stop();
    SetVisible(false);
}

} // namespace Velm::Quibbo
