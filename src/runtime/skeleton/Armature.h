#pragma once

#include "AnimationPlayer.h"
#include "Bones.h"
#include "Slot.h"

#include "runtime/display/Container.h"
#include "runtime/picture/Picture.h"

namespace Runtime
{

class Skeleton;

/// A character or object made of bones and slots, drawn in its current pose. `Skeleton::Build` creates it.
///
/// It moves while it is on the `SkeletonClock`. Its signals are raised from inside that clock's `Advance`; a
/// listener may start other animations, remove armatures or clear the clock.
class Armature : public Container
{
public:
    AnimationPlayer& Player() { return player; }
    const AnimationPlayer& Player() const { return player; }

    Slot* FindSlot(const std::string& name) const; // null when there is none
    const std::vector<std::unique_ptr<Slot>>& Slots() const { return slots; }

    /// Takes the pictures of all slots from another sheet with the same regions.
    /// `scale` is its size relative to the atlas: 0.5 for a sheet that has been halved.
    void SetSheet(const Ref<Picture>& picture, double scale = 1);
    const Ref<Picture>& Sheet() const { return sheet; }
    /// Recomputes the position and appearance of every slot.
    void RedrawSlots();

    Signal<const std::string&> on_sound; // an animation has reached a sound with that name
    Signal<const std::string&> on_event; // an animation has reached an event with that name
    /// Raised when an animation with a finite play count has ended.
    Signal<const std::string&> on_complete;
    Signal<> on_advanced; // raised at the end of each `Advance`

    /// Advances the animations. The `SkeletonClock` calls it in each beat.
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

    /// Limits the nesting of armatures, since a document can nest them in cycles or by the thousand.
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
    double sheet_scale = 1;
    Pose pose;
    Bones bones;
    std::vector<std::unique_ptr<Slot>> slots;
    std::vector<int> order;     // the slots' drawing order
    std::vector<bool> is_moved; // scratch flags per slot for `SetOrder`
    AnimationPlayer player;
};

} // namespace Runtime
