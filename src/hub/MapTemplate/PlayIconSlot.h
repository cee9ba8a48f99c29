#pragma once

#include "hub/Common/PictureView.h"
#include "hub/MapTemplate/PlayIcon.h"
#include "hub/MapTemplate/PlayIconButton.h"

namespace Velm::Bumbleglen
{

/// One slot in the row of icons. The bottom centre of its picture stands on the hill, and it leans with the
/// slope. It shows a download badge while its branch is not on the device.
class PlayIconSlot : public Runtime::Container
{
public:
    explicit PlayIconSlot(int id);

    void SetIcon(const Runtime::Ref<PlayIcon>& icon);
    void MoveTo(double x);
    void UpdatePosition(double step) { MoveTo(X() + step); }

    /// If the tap hits the slot, requests that its branch be opened.
    bool CheckTouch(Runtime::Point point);
    void UpdateSlotStatus(); // shows or hides the badge
    void SetAsDownloaded();  // the badge bounces away
    void FailedToOpen();     // the badge stops pulsing
    void Update(double dt);

    const int id;
    Runtime::Ref<PlayIcon> icon;
    const Runtime::Ref<PlayIconButton> icon_download; // a child only while it is shown

private:
    const Runtime::Ref<PictureView> image = Runtime::Make<PictureView>();
    const Runtime::Ref<Kivoro::AnimationController> animator;
    const Runtime::Ref<Kivoro::ObjectAnimation> anim_click;
};

} // namespace Velm::Bumbleglen
