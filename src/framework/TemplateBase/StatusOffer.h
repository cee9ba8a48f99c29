#pragma once

#include "runtime/base/Ref.h"

namespace Velm::Kivoro
{

class PlayObj;
class PlayStatusBar;
class TemplatePlay;

/// Opens the "not enough" pop-up for an object that needs more of a status, and takes what the player chose
/// there into the scene.
class StatusOffer
{
public:
    explicit StatusOffer(TemplatePlay& scene);

    void ShowStatusNotEnoughPopup(const Runtime::Ref<PlayStatusBar>& bar,
                                  const Runtime::Ref<PlayObj>& object);
    void AddStatusAmount(); // pays what was won there
    void FollowLink();      // to the scene behind the pop-up's picture

private:
    TemplatePlay& scene;
};

} // namespace Velm::Kivoro
