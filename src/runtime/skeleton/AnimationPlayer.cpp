/*
 * Runs the animations of one armature, several at a time if their layers or groups allow it.
 * FadeIn starts one, moves those that give way to `spare` and keeps their mixed pose to fade from.
 * Advance then moves each running animation on, queues its events in `reports` and applies display
 * and order keys to the armature, while Mix separately blends the poses. `playing` is sorted from
 * the highest layer to the lowest, and `last` points to the entry started most recently.
 */
#include "AnimationPlayer.h"

#include "Armature.h"

#include <limits>

namespace Runtime
{

// One run of an animation. Objects are reused through `spare`, so Begin must reset whatever a
// former run left behind, except for `layer` and `group`, which FadeIn sets itself. A new field
// needs a reset in one of these places too.
struct AnimationPlayer::Playing
{
    explicit Playing(const ArmatureData& armature)
        : before(armature)
    {
    }

    const AnimationData* animation = nullptr;
    int layer = 0;
    std::string group;
    double time = 0; // in frames, over all loops
    double end = 0;
    bool stopped = false;
    double fade_time = 0, faded = 0; // seconds
    Pose before;                     // the pose that it fades in from
    double passed = 0;               // the frame up to which events have been reported
    std::vector<int> displays_shown; // the key last applied for each display track
    int order_shown = -1;

    void Begin(const AnimationData& started, int play_count, double fade);
    bool IsRunning() const { return !stopped && time < end; }
    double Frame() const { return animation->FrameAt(time, end); }
    void AddTo(Pose& pose, int on_layer) const;
};

void AnimationPlayer::Playing::Begin(const AnimationData& started, int play_count, double fade)
{
    animation = &started;
    time = 0;
    // Three plays of 10 frames end at 30. A count of 0 or less gives an end that is never reached,
    // so the animation loops until something replaces it.
    end = play_count > 0 ? play_count * started.duration : std::numeric_limits<double>::infinity();
    stopped = false;
    fade_time = fade;
    faded = 0;
    before.Clear();
    // Pass leaves out its lower bound, so starting at -1 lets an event on frame 0 be reported by
    // the first move.
    passed = -1;
    // No key has the index -1, so the first ShowKeys applies the current key of each track.
    displays_shown.assign(started.displays.size(), -1);
    order_shown = -1;
}

void AnimationPlayer::Playing::AddTo(Pose& pose, int on_layer) const
{
    // With a fade of 0.4 seconds of which 0.1 have passed, the animation counts 0.25 and the pose
    // before it 0.75. A fade time of 0 goes straight to 1 and is never a divisor.
    const double share = faded < fade_time ? faded / fade_time : 1;
    if (share < 1)
        pose.Add(before, on_layer, 1 - share);
    pose.Add(*animation, time, end, on_layer, share);
}

AnimationPlayer::AnimationPlayer(Armature& armature, const ArmatureData& data)
    : armature(armature)
    , data(data)
{
}

AnimationPlayer::~AnimationPlayer() = default;

const std::vector<std::string>& AnimationPlayer::Names() const
{
    return data.animation_names;
}

const AnimationData* AnimationPlayer::Find(const std::string& name) const
{
    const auto found = std::find(data.animation_names.begin(), data.animation_names.end(), name);
    // Names and animations are parallel lists, so the position of a name is also the index of its
    // animation.
    return found == data.animation_names.end()
               ? nullptr
               : &data.animations[size_t(found - data.animation_names.begin())];
}

const std::string& AnimationPlayer::DefaultName() const
{
    return data.default_animation;
}

// Starting and ending

bool AnimationPlayer::FadeIn(const std::string& name, double seconds, int play_count, int layer,
                             const std::string& group, Ends ends)
{
    const AnimationData* const animation = Find(name);
    if (!animation)
        return false;
    std::unique_ptr<Playing> started = NewPlaying();
    // OWN_COUNT and a negative fade time stand for the values stored with the animation.
    started->Begin(*animation, play_count == OWN_COUNT ? animation->play_count : play_count,
                   seconds >= 0 ? seconds : animation->fade_time);
    started->layer = layer;
    started->group = group;

    // Whatever `ends` says, an animation replaces its own earlier run on the same layer.
    const auto gives_way = [&](const Playing& old) {
        const bool same_layer = old.layer == layer, same_group = old.group == group;
        return ends == Ends::ALL || (ends == Ends::SAME_LAYER && same_layer) ||
               (ends == Ends::SAME_GROUP && same_group) ||
               (ends == Ends::SAME_LAYER_AND_GROUP && same_layer && same_group) ||
               (old.animation == animation && same_layer);
    };
    // NewPlaying may have taken an entry from `spare`, so the size is read only after it. Entries
    // from this index on are those that this call ends.
    const size_t first_ended = spare.size();
    for (std::unique_ptr<Playing>& old : playing) {
        if (!gives_way(*old))
            continue;
        // Freezes the old pose as it is now, including what is left of its own fade, so that a
        // fade can be interrupted without a jump. It goes on the new layer, even if the old one
        // was on another.
        old->AddTo(started->before, layer);
        spare.push_back(std::move(old));
    }
    // Moving the ended entries out has left null pointers, which Put and the other loops would
    // dereference.
    std::erase(playing, nullptr);
    started->before.TurnToward(*animation);
    Put(std::move(started));

    for (size_t i = first_ended; i < spare.size(); i++)
        ShowAtRest(*spare[i]->animation, *animation);
    // `started` has been moved from, so the new entry is reached through `last`, which Put has
    // set.
    ShowKeys(*last);
    armature.FollowAnimation(name);
    armature.Place();
    return true;
}

bool AnimationPlayer::Play(const std::string& name, int play_count)
{
    return FadeIn(name, 0, play_count, 0, "", Ends::ALL);
}

std::unique_ptr<AnimationPlayer::Playing> AnimationPlayer::NewPlaying()
{
    if (spare.empty())
        return std::make_unique<Playing>(data);
    std::unique_ptr<Playing> used = std::move(spare.back());
    spare.pop_back();
    return used;
}

void AnimationPlayer::Put(std::unique_ptr<Playing> started)
{
    last = started.get();
    // Finds the first entry on a lower layer, so a new one comes after those on its own layer:
    // with layers 2, 1, 0, a second 1 goes right before the 0.
    const auto below = std::find_if(playing.begin(), playing.end(),
                                    [&](const auto& other) { return other->layer < started->layer; });
    playing.insert(below, std::move(started));
}

AnimationPlayer::Playing* AnimationPlayer::FindPlaying(const std::string& name) const
{
    // An empty name means the animation started last, which also wins if several entries share the
    // name. Otherwise the search runs from the back, so the lowest layer comes first. The result
    // is null if nothing matches.
    if (name.empty() || (last && last->animation->name == name))
        return last;
    const auto found = std::find_if(playing.rbegin(), playing.rend(),
                                    [&](const auto& other) { return other->animation->name == name; });
    return found == playing.rend() ? nullptr : found->get();
}

void AnimationPlayer::Stop(const std::string& name)
{
    if (Playing* const found = FindPlaying(name))
        found->stopped = true;
}

void AnimationPlayer::Resume(const std::string& name)
{
    if (Playing* const found = FindPlaying(name))
        found->stopped = false;
}

bool AnimationPlayer::IsPlaying() const
{
    return last && last->IsRunning();
}

double AnimationPlayer::SecondsLeft() const
{
    // With 48 frames left at 24 frames a second and a speed of 2, this is 1 second. For an endless
    // animation it is infinite.
    return IsPlaying() ? (last->end - last->time) / (last->animation->frame_rate * speed) : 0;
}

const std::string& AnimationPlayer::LastName() const
{
    static const std::string NONE;
    return last ? last->animation->name : NONE;
}

void AnimationPlayer::SetSpeed(double factor)
{
    // A negative, infinite or NaN factor leaves the former speed in place.
    if (factor >= 0 && std::isfinite(factor))
        speed = factor;
}

// Playing

bool AnimationPlayer::Advance(double seconds)
{
    bool moved = false;
    for (size_t i = 0; i < playing.size(); i++) {
        Playing& now = *playing[i];
        // A fade goes on even if the animation is stopped or has ended, since such an entry stays
        // in `playing` and still adds to the pose.
        if (now.faded < now.fade_time) {
            now.faded += seconds;
            moved = true;
        }
        if (now.IsRunning()) {
            Move(now, seconds * now.animation->frame_rate);
            ShowKeys(now);
            moved = true;
        }
    }
    return moved;
}

void AnimationPlayer::Mix(Pose& pose) const
{
    pose.Clear();
    for (const std::unique_ptr<Playing>& now : playing)
        now->AddTo(pose, now->layer);
}

void AnimationPlayer::Move(Playing& moving, double frames)
{
    const AnimationData& animation = *moving.animation;
    moving.time = std::min(moving.time + frames, moving.end);
    const double frame = moving.Frame();
    // A shorter step wraps around at most once, which shows as a frame below `passed`. Going from
    // frame 28 to 3 of 30 reports the events after 28 up to 30, then those from 0 to 3.
    if (frames >= animation.duration) {
        Pass(animation, -1, animation.duration); // a long beat reports each event only once
    } else if (frame < moving.passed) {
        Pass(animation, moving.passed, animation.duration);
        Pass(animation, -1, frame);
    } else {
        Pass(animation, moving.passed, frame);
    }
    moving.passed = frame;
    // Reported once for each run, because Advance no longer moves an animation that has reached
    // its end. The null event marks this kind of report.
    if (moving.time >= moving.end)
        reports.push_back({nullptr, &animation});
}

void AnimationPlayer::Pass(const AnimationData& animation, double from, double to)
{
    for (const EventFrame& frame : animation.frames)
        if (from < frame.time && frame.time <= to)
            for (const FrameEvent& event : frame.events)
                reports.push_back({&event, nullptr});
}

/// Applies the display and order keys that have been reached. Between keys, code may change them.
void AnimationPlayer::ShowKeys(Playing& shown)
{
    const AnimationData& animation = *shown.animation;
    const double frame = shown.Frame();
    for (size_t i = 0; i < animation.displays.size(); i++) {
        const DisplayTrack& track = animation.displays[i];
        const int key = track.keys.At(frame);
        // Only a change of key counts. A track with a single key is therefore applied once and not
        // again on each loop, whereas one with more is applied again when it returns to its first
        // key.
        if (std::exchange(shown.displays_shown[i], key) != key)
            armature.Slots()[size_t(track.slot)]->SetDisplayIndex(track.displays[size_t(key)]);
    }
    // At returns 0 even without keys, which would then index an empty list of moves.
    if (animation.order.keys.Count() == 0)
        return;
    const int key = animation.order.keys.At(frame);
    if (std::exchange(shown.order_shown, key) != key)
        armature.SetOrder(animation.order.moves[size_t(key)]);
}

/// Resets the displays and the order that an ended animation has set, unless the new one sets them itself.
void AnimationPlayer::ShowAtRest(const AnimationData& ended, const AnimationData& now)
{
    // Marks the slots that the new animation has display tracks for. Those are left to ShowKeys,
    // so they do not switch to the rest display in between.
    chosen.assign(data.slots.size(), false);
    for (const DisplayTrack& track : now.displays)
        chosen[size_t(track.slot)] = true;
    for (const DisplayTrack& track : ended.displays)
        if (const size_t slot = size_t(track.slot); !chosen[slot])
            armature.Slots()[slot]->SetDisplayIndex(data.slots[slot].display);
    // Moves are relative to the rest order, so an empty list restores it.
    if (ended.order.keys.Count() > 0 && now.order.keys.Count() == 0)
        armature.SetOrder({});
}

} // namespace Runtime
