#pragma once

#include "data/AppData/TemplateData.h"

namespace Velm::Kivoro
{

/// Ads that are played: a few scenes of another game in place of the branch's own. The hub has none.
class PlayableAdController
{
public:
    static inline bool playing = false;
    static Runtime::Ref<TemplateData> ProcessSequence() { return nullptr; } // the ad's next scene
    static void Update() {}                                                 // every frame
};

} // namespace Velm::Kivoro
