/*
 * Shows one icon at a time and turns a tap on it into a request to open its branch. IconRow reuses
 * the slot for other icons, so SetIcon replaces all that belonged to the previous one. The badge's
 * state comes from BranchManager, and its later changes arrive through SetAsDownloaded and
 * FailedToOpen.
 */
#include "hub/MapTemplate/PlayIconSlot.h"

#include "hub/AppData/BranchManager.h"
#include "hub/Common/MapLook.h"
#include "hub/Resources/SoundManager.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

constexpr Hill HILL = {.height = 200, .lift = 0, .pixels_per_degree = 30};
constexpr double BADGE_X = 150;

} // namespace

PlayIconSlot::PlayIconSlot(int id)
    : id(id)
    , icon_download(Symbol::Named("Velm.Bumbleglen.IconDownload").New<PlayIconButton>())
    , animator(Make<Kivoro::AnimationController>())
    , anim_click(animator->SetAnimByKeyword("ANIM_CLICK_UNLOCKED", "_pulsate"))
{
    anim_click->speed = 1.4;
    anim_click->amount = 4;
    Add(image);
    icon_download->SetPosition(BADGE_X, -icon_download->Height() / 2);
}

// The icon must not be null. It has to be set before the slot is touched or its status is updated,
// as both read the keyword.
void PlayIconSlot::SetIcon(const Ref<PlayIcon>& new_icon)
{
    icon = new_icon;
    name = icon->keyword;
    image->Show(icon->picture, PictureView::FOOT);
    icon_download->AnimPulseIdleStop(); // the pulse belonged to the previous icon
    UpdateSlotStatus();
}

void PlayIconSlot::MoveTo(double x)
{
    HILL.Stand(*this, x);
}

bool PlayIconSlot::CheckTouch(Point point)
{
    if (!HitsBox(point))
        return false;
    SoundManager::PlayEffect("pop1");
    anim_click->Start(false);
    // The pulse starts before the request, so that a result reported during the call can still end
    // it.
    if (!BranchManager::IsDownloaded(icon->keyword))
        icon_download->AnimPulseIdle();
    BranchManager::OpenBranch(icon->keyword);
    return true;
}

void PlayIconSlot::UpdateSlotStatus()
{
    // The badge is taken off and restored to full size first, since it may have shrunk away for an
    // earlier icon. It comes back only if the current branch is not downloaded.
    icon_download->RemoveFromParent();
    icon_download->AnimOutReset();
    if (!BranchManager::IsDownloaded(icon->keyword))
        Add(icon_download);
}

void PlayIconSlot::SetAsDownloaded()
{
    icon_download->AnimPulseIdleStop();
    // The badge remains a child after it has shrunk, until UpdateSlotStatus removes it.
    icon_download->AnimOut();
}

void PlayIconSlot::FailedToOpen()
{
    icon_download->AnimPulseIdleStop();
}

void PlayIconSlot::Update(double dt)
{
    animator->Update(dt);
    TakeAlphaAndScale(*this, *animator);
    icon_download->Update(dt);
}

} // namespace Velm::Bumbleglen
