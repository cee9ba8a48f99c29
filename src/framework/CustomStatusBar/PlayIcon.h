#pragma once

#include "framework/GuiCoins/Flight.h"
#include "framework/ObjectKinds/PlayImage.h"

namespace Velm::Kivoro::TemplateBase::CustomStatusBar
{

/// A part of a status bar that has a picture for each of the bar's states, and is animated when the bar is
/// full or low.
class StatusImage : public PlayImage
{
public:
    explicit StatusImage(const Runtime::Symbol& art);

    void Init(const Runtime::Xml& xml = {}) override;
    void InitMovements() override;
    void SetImage(const Runtime::Ref<Resource>& resource) override; // null keeps the current image

    void NotEnough();
    void Full();
    void StopAnimations();

    /// Starts and pauses an object's animation, so that it is ready to play. Returns it, or null if there is
    /// none.
    static Runtime::Ref<ObjectAnimation> Prepare(PlayObj& object, const char* keyword);
    /// Removes the built-in `art` from an object that has been given an image.
    static void HideOwnArt(PlayObj& object, const std::vector<Runtime::Ref<DisplayObject>>& art);

    Runtime::Ref<Resource> neutral_res;
    Runtime::Ref<Resource> full_res;
    Runtime::Ref<Resource> empty_res;

private:
    Runtime::Ref<ObjectAnimation> not_enough_animation;
    Runtime::Ref<ObjectAnimation> full_animation;
};

/// The symbol of a status bar. A small copy flies to the bar whenever the bar gains.
class PlayIcon : public StatusImage, public Flight
{
public:
    enum // `used_as`
    {
        TYPE_ICON,
        TYPE_ANIM
    };
    static constexpr double max_icon_size = 36; // the longer side of a flying icon

    explicit PlayIcon(const Runtime::Symbol& art = {});

    void SetStatusRelation(const std::string& id) { status_relation = id; }
    void StartFlyAnimation(int amount, Runtime::Point start, Runtime::Point end);
    void Update(double dt) override;

    int used_as = TYPE_ICON;
    std::string status_relation = "not_initialized"; // the id of the bar that it flies to
    int amount = 0;                                  // what it adds to that bar
};

/// The fill of a status bar. The progress of its "code_ani" animation shows how full the bar is.
class PlayIndicator : public StatusImage
{
public:
    explicit PlayIndicator(const Runtime::Symbol& art = {});

    void InitMovements() override;
    void FillTo(double share); // animates to `share`, from 0 to 1
    void JumpTo(double share);

    Runtime::Ref<ObjectAnimation> animation; // may be null
};

} // namespace Velm::Kivoro::TemplateBase::CustomStatusBar
