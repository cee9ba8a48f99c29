#pragma once

#include "framework/GuiCoins/Flight.h"
#include "framework/ObjectKinds/PlayImage.h"

namespace Velm::Kivoro::TemplateBase::CustomStatusBar
{

/// A part of a status bar that has a picture for each of the bar's states, and moves when it is full or low.
class StatusImage : public PlayImage
{
public:
    explicit StatusImage(const Runtime::Symbol& art);

    void Init(const Runtime::Xml& xml = {}) override;
    void InitMovements() override;
    void SetImage(const Runtime::Ref<Resource>& resource) override; // none leaves the one that it has

    void NotEnough();
    void Full();
    void StopAnimations();

    /// An object's animation, started and paused so that it can be played; none when it has none.
    static Runtime::Ref<ObjectAnimation> Prepare(PlayObj& object, const char* keyword);
    /// An object that was given an image no longer shows what it was drawn with.
    static void HideOwnArt(PlayObj& object, const std::vector<Runtime::Ref<DisplayObject>>& art);

    Runtime::Ref<Resource> neutral_res;
    Runtime::Ref<Resource> full_res;
    Runtime::Ref<Resource> empty_res;

private:
    Runtime::Ref<ObjectAnimation> not_enough_animation;
    Runtime::Ref<ObjectAnimation> full_animation;
};

/// What a bar stands for; a small one flies to the bar with each gain.
class PlayIcon : public StatusImage, public Flight
{
public:
    enum // `used_as`
    {
        TYPE_ICON,
        TYPE_ANIM
    };
    static constexpr double max_icon_size = 36; // the longer side of one that flies

    explicit PlayIcon(const Runtime::Symbol& art = {});

    void SetStatusRelation(const std::string& id) { status_relation = id; }
    void StartFlyAnimation(int amount, Runtime::Point start, Runtime::Point end);
    void Update(double dt) override;

    int used_as = TYPE_ICON;
    std::string status_relation = "not_initialized"; // the bar that it flies to
    int amount = 0;                                  // that it brings
};

/// A bar's fill: its code animation is as far on as the bar is full.
class PlayIndicator : public StatusImage
{
public:
    explicit PlayIndicator(const Runtime::Symbol& art = {});

    void InitMovements() override;
    void FillTo(double share); // moves there
    void JumpTo(double share);

    Runtime::Ref<ObjectAnimation> animation; // may be none
};

} // namespace Velm::Kivoro::TemplateBase::CustomStatusBar
