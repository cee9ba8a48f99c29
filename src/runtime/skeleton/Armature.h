#pragma once

#include "AnimationPlayer.h"
#include "Bones.h"
#include "Slot.h"

#include "runtime/display/Container.h"
#include "runtime/picture/Picture.h"

namespace Runtime
{

class Skeleton;

/// A character or thing of bones and slots, drawn as it stands. `Skeleton::Build` makes it.
///
/// It moves while it is on the `SkeletonClock`. From inside that clock's advance it reports what its
/// animations pass; whoever hears it may start others, remove armatures or clear the clock.
class Armature : public Container
{
public:
    AnimationPlayer& Player() { return player; }
    const AnimationPlayer& Player() const { return player; }

    Slot* FindSlot(const std::string& name) const; // null when there is none
    const std::vector<std::unique_ptr<Slot>>& Slots() const { return slots; }

    /// Takes the pictures of all slots from another sheet with the same regions.
    void SetSheet(const Ref<Picture>& picture);
    const Ref<Picture>& Sheet() const { return sheet; }
    /// Places and draws every slot anew.
    void RedrawSlots();

    Signal<const std::string&> on_sound; // an animation has passed a sound of that name
    Signal<const std::string&> on_event; // or an event
    /// An animation with a play count has come to its end.
    Signal<const std::string&> on_complete;
    Signal<> on_advanced; // the last thing in each advance

    /// What the clock does in each beat.
    void Advance(double seconds);

protected:
    Rect ContentBounds() const override;
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override;
    bool ContentHits(Point point) override;
    Rect BoundsThrough(const Matrix& matrix) const override;
    DisplayObject* PickContent(Point own, bool whole) override;

private:
    friend class AnimationPlayer;
    friend class Skeleton;
    friend class Slot;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);

    /// Skeletons can nest armatures in circles, and in each other by the thousand.
    struct Nesting
    {
        int depth = 0;
        int& left;
    };
    Armature(const Ref<Skeleton>& skeleton, const ArmatureData& data, const Ref<Picture>& sheet,
             Nesting nesting);

    void Place();
    void FollowAnimation(const std::string& name);
    void SetOrder(const std::vector<OrderTrack::Move>& moves);
    void Deliver(const AnimationPlayer::Report& report);
    Rect SlotsThrough(const Matrix& matrix) const;
    bool HitsSlot(Point point) const;

    const Ref<Skeleton> skeleton; // owns the data
    const ArmatureData& data;
    Ref<Picture> sheet;
    Pose pose;
    Bones bones;
    std::vector<std::unique_ptr<Slot>> slots;
    std::vector<int> order;     // of drawing
    std::vector<bool> is_moved; // slots, while they are put in order
    AnimationPlayer player;
};

} // namespace Runtime
