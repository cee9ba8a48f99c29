/*
 * Keeps an armature's slots in step with its animations, and draws, measures and hit-tests them.
 * `Advance` runs the player, and if anything moved, `Place` mixes the pose and places first the
 * bones and then the slots. Shown nested armatures advance next, and only then are the player's
 * reports raised as signals or used to start other animations. Painting follows `order`, which
 * `SetOrder` rebuilds, while bounds and hits don't depend on it.
 */
#include "Armature.h"

#include "Skeleton.h"

#include "runtime/picture/Painter.h"

namespace Runtime
{

// Builds nested armatures recursively. The depth is counted separately for each branch, but
// `nesting.left` is a reference, so the whole tree draws on one budget.
Armature::Armature(const Ref<Skeleton>& skeleton, const ArmatureData& data, const Ref<Picture>& sheet,
                   Nesting nesting)
    : skeleton(skeleton)
    , data(data)
    , sheet(sheet)
    , pose(data)
    , bones(data)
    , is_moved(data.slots.size())
    , player(*this, data)
{
    constexpr int DEEPEST = 8;
    name = data.name;
    bones.Place(pose);
    SetOrder({});
    for (size_t i = 0; i < data.slots.size(); i++) {
        slots.emplace_back(new Slot(*this, int(i)));
        // The budget is tested last, so only displays that would really get an armature use it up.
        // Past either limit, `nested` stays null.
        for (Slot::Entry& entry : slots[i]->displays)
            if (entry.data->armature >= 0 && nesting.depth < DEEPEST && nesting.left-- > 0)
                entry.nested = Make<Armature>(skeleton, skeleton->Armatures()[size_t(entry.data->armature)],
                                              sheet, Nesting{nesting.depth + 1, nesting.left});
        // Comes after the entries are complete, so that a nested armature is there when its
        // display is chosen.
        slots[i]->SetDisplayIndex(data.slots[i].display);
    }
}

Slot* Armature::FindSlot(const std::string& name) const
{
    const auto found =
        std::find_if(slots.begin(), slots.end(), [&](const auto& slot) { return slot->Name() == name; });
    return found == slots.end() ? nullptr : found->get();
}

void Armature::SetSheet(const Ref<Picture>& picture, double scale)
{
    sheet = picture;
    // Includes nested armatures that are hidden now, since an animation may show them later.
    for (const std::unique_ptr<Slot>& slot : slots)
        for (const Slot::Entry& entry : slot->displays)
            if (entry.nested)
                entry.nested->SetSheet(picture, scale);
    // `exchange` stores the new scale before the slots are placed, and an unchanged scale skips
    // that work.
    if (std::exchange(sheet_scale, scale) != scale)
        for (const std::unique_ptr<Slot>& slot : slots)
            slot->Place(); // the corners of meshes count in the sheet's pixels
    SizeChanged();
}

void Armature::RedrawSlots()
{
    Place();
}

// Moving

void Armature::Advance(double seconds)
{
    // A listener may drop the last reference to this armature; this one keeps it alive until the
    // end.
    const Ref<Armature> held = this;
    // Nested armatures receive the scaled time and apply their own speed to it: 2 here and 0.5
    // there give normal speed.
    seconds *= player.Speed();
    if (player.Advance(seconds))
        Place();
    for (const std::unique_ptr<Slot>& slot : slots)
        if (const Ref<Armature> nested = slot->ShownArmature())
            nested->Advance(seconds);

    // Deliver the reports only after the pose is complete, since listeners may change anything.
    std::vector<AnimationPlayer::Report> reports;
    // The list is taken out first, because a listener may cause new reports while the loop runs.
    // Those wait for the next `Advance`.
    reports.swap(player.reports);
    for (const AnimationPlayer::Report& report : reports)
        Deliver(report);
    // Hands the emptied list back so that its memory is reused, unless new reports have arrived
    // meanwhile.
    reports.clear();
    if (player.reports.empty())
        player.reports.swap(reports);
    on_advanced();
}

void Armature::Deliver(const AnimationPlayer::Report& report)
{
    if (report.completed) {
        on_complete(report.completed->name);
        return;
    }
    // A report without `completed` must have an event, as it is dereferenced unchecked.
    const FrameEvent& event = *report.event;
    if (event.kind == FrameEvent::Kind::SOUND) {
        on_sound(event.name);
    } else if (event.kind == FrameEvent::Kind::NAMED) {
        on_event(event.name);
    } else if (event.slot < 0) {
        player.FadeIn(event.name);
    } else if (const Ref<Armature> nested = slots[size_t(event.slot)]->ShownArmature()) {
        nested->player.FadeIn(event.name);
    }
}

/// Updates the bones and slots to the animations' current pose.
void Armature::Place()
{
    // The pose has to be mixed before the bones are placed from it, and the size is reported once
    // all slots are in position.
    player.Mix(pose);
    bones.Place(pose);
    for (const std::unique_ptr<Slot>& slot : slots)
        slot->Place();
    SizeChanged();
}

// Affects only armatures shown at the moment. One that has no animation of this name carries on as
// before, since `FadeIn` ignores unknown names.
void Armature::FollowAnimation(const std::string& name)
{
    for (const std::unique_ptr<Slot>& slot : slots)
        if (const Ref<Armature> nested = slot->ShownArmature())
            if (const DisplayData* display = slot->Shown()->data; display && display->follows_animations)
                nested->player.FadeIn(name);
}

/// Moves some slots relative to the rest order. The others fill the remaining places.
void Armature::SetOrder(const std::vector<OrderTrack::Move>& moves)
{
    // With four slots, moving slot 3 by -2 puts it in place 1; slots 0, 1 and 2 fill the gaps in
    // turn, giving 0, 3, 1, 2.
    const int count = int(data.slots.size());
    order.assign(size_t(count), -1);
    std::fill(is_moved.begin(), is_moved.end(), false);
    for (const OrderTrack::Move& move : moves) {
        const int to = move.slot + move.by;
        // Skips moves that leave the range, target a taken place or repeat a slot, so the earliest
        // move wins.
        if (move.slot < 0 || move.slot >= count || to < 0 || to >= count || order[size_t(to)] >= 0 ||
            is_moved[size_t(move.slot)])
            continue;
        order[size_t(to)] = move.slot;
        is_moved[size_t(move.slot)] = true;
    }
    int next = 0;
    for (int& slot : order) {
        if (slot >= 0)
            continue;
        // Needs no bounds check: each accepted move uses exactly one place and one slot, so there
        // are as many unmoved slots as free places.
        while (is_moved[size_t(next)])
            next++;
        slot = next++;
    }
    LookChanged();
}

// Drawing. Slots draw their own pictures; nested armatures and objects set by code are children.

Rect Armature::ContentBounds() const
{
    return SlotsThrough({});
}

// A box around an already boxed shape grows when it is turned, so for a matrix that isn't upright
// the slots are measured directly through it. With a drawing of its own, the armature leaves the
// work to the base class.
Rect Armature::BoundsThrough(const Matrix& matrix) const
{
    // NOLINTNEXTLINE(bugprone-parent-virtual-call): the base class has the bounds cached
    return matrix.IsUpright() || HasDrawing() ? DisplayObject::BoundsThrough(matrix) : SlotsThrough(matrix);
}

Rect Armature::SlotsThrough(const Matrix& matrix) const
{
    Rect bounds;
    for (const std::unique_ptr<Slot>& slot : slots)
        bounds = bounds.Union(slot->BoundsThrough(matrix));
    for (const Ref<DisplayObject>& child : Children())
        bounds = bounds.Union((child->GetMatrix() * matrix).Apply(child->Bounds()));
    return bounds;
}

void Armature::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    // Painted from back to front, so the last slot in `order` lies on top. Nodes of slots are
    // children too, and the loop below leaves them out because they belong to their slot's place
    // in the order.
    for (const int slot : order)
        slots[size_t(slot)]->Paint(painter, matrix, colour);
    // Children that code has added directly, outside any slot, are drawn on top.
    for (const Ref<DisplayObject>& child : Children())
        if (std::none_of(slots.begin(), slots.end(), [&](const auto& slot) { return slot->node == child; }))
            child->PaintInParent(painter, matrix, colour);
}

bool Armature::ContentHits(Point point)
{
    return HitsSlot(point) || Container::ContentHits(point);
}

bool Armature::HitsSlot(Point point) const
{
    return std::any_of(slots.begin(), slots.end(), [point](const auto& slot) { return slot->Covers(point); });
}

DisplayObject* Armature::PickContent(Point own, bool whole)
{
    // A child that is hit takes precedence. Pictures of slots are not objects of their own, so a
    // hit on one picks the armature itself.
    DisplayObject* const picked = Container::PickContent(own, whole);
    return picked || !HitsSlot(own) ? picked : this;
}

} // namespace Runtime
