#pragma once

#include "ads/PlayableAd/PlayableAdData.h"
#include "showroom/Room.h"
#include "showroom/game/AdLibraries.h"

namespace Showroom
{

/// The owner of the ads in the room `game`: it supplies the two native libraries, starts the ad manager, and
/// loads and shows the playable ad.
class Advertising
{
public:
    Advertising();
    ~Advertising();

    /// Call it once, when the first branch is open.
    void Start();
    void Update();
    /// A native ad has the screen to itself, so the game gets no touches meanwhile.
    bool CoversScreen() const { return libraries->ad->IsVisible(); }
    bool Obey(const Room::Words& command);

private:
    void LoadPlayableAd();
    void ShowPlayableAdWhenLoaded();

    const Runtime::Ref<AdLibraries> libraries;
    Runtime::Ref<Velm::Kivoro::PlayableAdData> loading_ad;
};

} // namespace Showroom
