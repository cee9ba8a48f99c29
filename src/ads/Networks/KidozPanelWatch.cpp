/*
 * Turns changes of the Kidoz panel into a single pause or resume of the scene's music.
 */
#include "ads/Networks/KidozPanelWatch.h"

#include "ads/Networks/StubNetworks.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/IAPShop/IAPList.h"

namespace Velm::Kivoro
{

void KidozPanelWatch::Update(const TemplatePlay& scene)
{
    const Runtime::Ref<GamePlay> window = GamePlay::instance.Lock();
    if (!window || window->is_quibbo || !IAPList::ads_enabled || KidozWrapper::IsExpanded() == was_expanded)
        return;
    // The test above passed, so the states differ and flipping matches them.
    was_expanded = !was_expanded;
    was_expanded ? scene.soundtracksList->Pause() : scene.soundtracksList->Resume();
}

} // namespace Velm::Kivoro
