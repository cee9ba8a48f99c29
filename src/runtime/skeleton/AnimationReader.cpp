/*
 * Converts the markup of one animation at a time into an `AnimationData`, which it appends to the
 * armature. `Read` builds it in the member `animation`, passing each timeline whose name is known
 * to a reader for bones, slots, reaches, meshes, drawing order or frames. These readers walk their
 * frames with `ForFrames`, which turns durations into start times, and store numeric keys through
 * `AddTrack`. Colours, scales, weights and bends are stored as differences from the rest state.
 * Events and actions from all timelines gather in one list, which is sorted by time at the end.
 */
#include "AnimationReader.h"

#include "Fields.h"

#include "runtime/base/Numbers.h"

namespace Runtime
{

namespace
{

/// Calls `step` for each frame with the time at which it begins.
template <class Step>
void ForFrames(const Value& frames, const Step& step)
{
    // A negative duration counts as 0, so times never decrease, but two frames can share one:
    // durations 4, -2 and 3 give the times 0, 4 and 4.
    double time = 0;
    for (const Value& frame : frames.Items()) {
        step(frame, time);
        time += std::max(0.0, Fields::Real(frame, "duration", 1));
    }
}

// A `curve` list takes precedence over `tweenEasing`. The fallback has to be NaN, because 0 is a
// valid amount that goes to `Quadratic`, while a missing one gives the default ease.
KeyEase ReadEase(const Value& frame)
{
    const Value& curve = frame["curve"];
    if (curve.IsList()) {
        std::vector<double> pairs;
        for (const Value& number : curve.Items())
            pairs.push_back(Fields::Real(number));
        return KeyEase::Curve(std::move(pairs));
    }
    const double amount = Fields::Real(frame["tweenEasing"], Numbers::NONE);
    return std::isnan(amount) ? KeyEase() : KeyEase::Quadratic(amount);
}

/// Frees the memory that a finished track doesn't need. Most tracks have the same ease in all their keys.
void Compact(PoseTrack& track)
{
    std::vector<KeyEase>& eases = track.eases;
    // Only repeats at the end are dropped, so the eases A, B, B, B become A, B, while A, A, B
    // stays as it is. The list can therefore be shorter than the key times, and its last ease
    // stands for all later keys. One ease remains even if all are equal.
    while (eases.size() > 1 && eases.back() == eases[eases.size() - 2])
        eases.pop_back();
    eases.shrink_to_fit();
    track.keys.times.shrink_to_fit();
    track.values.shrink_to_fit();
}

/// Converts successive key angles to a continuous angle, following each key's direction of rotation.
class Turning
{
public:
    /// `next_turns` applies from this key to the next: 0 takes the shorter way, above 0 is clockwise, below 0
    /// is anticlockwise, and each step beyond 1 adds a full turn.
    double To(double angle, int next_turns)
    {
        // In degrees, going from 170 to -170 is a difference of -340. With 0 turns it becomes 20,
        // so the result is 190. With 1 turn it is also 20, with 2 turns 380, and with -1 it stays
        // -340, because it already runs anticlockwise.
        if (!is_first) {
            double way = angle - last;
            if (turns > 0)
                way += 2 * PI * (way < 0 ? turns : turns - 1);
            else if (turns < 0)
                way += 2 * PI * (way > 0 ? turns : turns + 1);
            else
                way = std::remainder(way, 2 * PI);
            turned += way;
        } else {
            // The first key has nothing to turn from, so its angle is kept as written, without
            // being brought into a range.
            turned = angle;
        }
        is_first = false;
        last = angle;
        // Stored only after the step above has used the previous key's value, since a key's turns
        // describe the way to the next key. The limit keeps a huge number in the document from
        // swamping the accumulated angle.
        turns = std::clamp(next_turns, -MOST, MOST);
        return turned;
    }

private:
    static constexpr int MOST = 100;
    bool is_first = true;
    double last = 0;   // the previous angle as written
    double turned = 0; // the accumulated angle
    int turns = 0;
};

// `emplace` keeps the first entry of a name, so when names are repeated, timelines go to the item
// with the lowest index.
template <class Items>
std::unordered_map<std::string, int> IndexNames(const Items& items)
{
    std::unordered_map<std::string, int> names;
    for (size_t i = 0; i < items.size(); i++)
        names.emplace(items[i].name, int(i));
    return names;
}

// Returns -1 for an unknown name; callers test for this before they use the result as an index.
int Find(const std::unordered_map<std::string, int>& names, const Value& markup, const char* key = "name")
{
    const auto found = names.find(Fields::Text(markup, key));
    return found == names.end() ? -1 : found->second;
}

// The type may be a word or a number. Anything else, including a missing type, takes the kind of
// the list in which the entry stands.
FrameEvent::Kind ReadKind(const Value& type, FrameEvent::Kind fallback)
{
    if (type == Value("sound") || type == Value(11))
        return FrameEvent::Kind::SOUND;
    if (type == Value("frame") || type == Value(10))
        return FrameEvent::Kind::NAMED;
    if (type == Value("play") || type == Value(0))
        return FrameEvent::Kind::PLAY;
    return fallback;
}

/// Reads the sounds and named events of a frame of the animation or, in version 4, of a bone.
EventFrame ReadReports(const Value& frame, double time)
{
    // Events of one frame keep this order: sounds first, then `event`, then `events`. Sorting by
    // time later doesn't change it.
    EventFrame read = {time, {}};
    ReadEvents(frame["sound"], FrameEvent::Kind::SOUND, read.events);
    ReadEvents(frame["event"], FrameEvent::Kind::NAMED, read.events);
    ReadEvents(frame["events"], FrameEvent::Kind::NAMED, read.events);
    return read;
}

} // namespace

void ReadEvents(const Value& markup, FrameEvent::Kind kind, std::vector<FrameEvent>& events)
{
    // A plain name yields one event of the given kind, and an empty name yields none.
    if (markup.IsText() && !markup.Text().empty())
        events.push_back({kind, markup.Text()});
    for (const Value& item : markup.Items()) {
        // The first form that fits decides. Both `gotoAndPlay` forms give a PLAY event whatever
        // `kind` is; only an entry with a `name` can state a type. Entries that fit no form are
        // skipped.
        if (item.IsList() && item[0] == Value("gotoAndPlay"))
            events.push_back({FrameEvent::Kind::PLAY, item[1].Text()});
        else if (item["gotoAndPlay"].IsText())
            events.push_back({FrameEvent::Kind::PLAY, item["gotoAndPlay"].Text()});
        else if (item["name"].IsText())
            events.push_back({ReadKind(item["type"], kind), item["name"].Text()});
    }
}

// The name indexes and the size of `moved` are fixed here, so all bones, slots, reaches and
// channels must exist by now. Later additions would not be found by name, and their channels would
// lie outside `moved`.
AnimationReader::AnimationReader(SkeletonSource& source, ArmatureData& armature, const std::string& skin,
                                 double frame_rate)
    : source(source)
    , armature(armature)
    , skin(skin)
    , frame_rate(frame_rate)
    , bones(IndexNames(armature.bones))
    , slots(IndexNames(armature.slots))
    , reaches(IndexNames(armature.reaches))
    , moved(armature.channels.size())
{
}

void AnimationReader::Read(const Value& markup)
{
    // The address of the markup marks the channels that this animation has used, which saves
    // clearing `moved` for each animation. Successive calls therefore need values at different
    // addresses; with a reused address, old marks would block new tracks.
    current = &markup;
    animation = {};
    animation.name = Fields::Text(markup, "name");
    animation.play_count = std::max(0, Fields::Whole(markup, "playTimes", 1));
    // At least one frame, so that no animation has a length of zero.
    animation.duration = std::max(1, Fields::Whole(markup, "duration", 1));
    animation.fade_time = std::max(0.0, Fields::Real(markup, "fadeInTime"));
    const double stretch = Fields::Real(markup, "scale", 1);
    // A scale stretches time, so it divides the rate: 24 frames per second with a scale of 2
    // become 12, and the animation takes twice as long. A scale of 0 or less is ignored.
    animation.frame_rate = stretch > 0 ? frame_rate / stretch : frame_rate;

    for (const Value& timeline : markup["bone"].Items())
        if (const int bone = Find(bones, timeline); bone >= 0)
            ReadBone(timeline, bone);
    for (const Value& timeline : markup["slot"].Items())
        if (const int slot = Find(slots, timeline); slot >= 0)
            ReadSlot(timeline, slot);
    for (const Value& timeline : markup["ik"].Items())
        if (const int reach = Find(reaches, timeline); reach >= 0)
            ReadReach(timeline, reach);
    for (const Value& timeline : markup["ffd"].Items())
        ReadMeshPush(timeline);
    ReadOrder(markup["zOrder"]);
    ReadFrames(markup["frame"]);
    // The readers append frames timeline by timeline, so the times are not in order yet. The sort
    // must be stable: at equal times, events of bones come first, then actions of slots, then the
    // frames of the animation itself.
    std::ranges::stable_sort(animation.frames, {}, &EventFrame::time);
    armature.animations.push_back(std::move(animation));
}

// The first timeline with frames claims the channel in `moved`; later ones for the same channel
// are ignored. An empty timeline claims nothing, so another may still supply the track.
template <class Write>
bool AnimationReader::AddTrack(const Value& timeline, const char* frames, int channel, const Write& write)
{
    if (timeline[frames].Items().empty() || moved[size_t(channel)] == current)
        return false;
    moved[size_t(channel)] = current;
    PoseTrack track;
    track.channel = channel;
    track.size = armature.channels[size_t(channel)].size;
    const double stretch = Fields::Real(timeline, "scale", 1);
    track.stretch = stretch > 0 ? stretch : 1;
    track.delay = Fields::Real(timeline, "offset");
    ForFrames(timeline[frames], [&](const Value& frame, double time) {
        source.Count(size_t(track.size));
        track.keys.times.push_back(float(time));
        track.eases.push_back(ReadEase(frame));
        // Each frame adds `size` zeros and `write` fills them in, so numbers that it leaves out
        // stay 0. With a size of 2, the third frame grows the list from 4 to 6 and writes from
        // index 4. The pointer is valid only during that call, since the next resize can move the
        // values.
        track.values.resize(track.values.size() + size_t(track.size));
        write(frame, track.values.data() + track.values.size() - track.size);
    });
    Compact(track);
    animation.tracks.push_back(std::move(track));
    return true;
}

/// Either each frame holds the whole transform, or there are separate lists for position, rotation and scale.
void AnimationReader::ReadBone(const Value& timeline, int bone)
{
    // One non-empty `frame` list decides for all three tracks. They then go through the same
    // frames and each picks its part of the transform; otherwise each has its own list with its
    // own times.
    const bool whole = !timeline["frame"].Items().empty();
    const auto of = [whole](const Value& frame) -> const Value& {
        return whole ? frame["transform"] : frame;
    };
    AddTrack(timeline, whole ? "frame" : "translateFrame", armature.PlaceOf(bone),
             [&](const Value& frame, float* key) {
                 key[0] = float(Fields::Real(of(frame), "x"));
                 key[1] = float(Fields::Real(of(frame), "y"));
             });
    // Declared outside the callback because they carry the angle from one frame to the next, which
    // also requires the frames to come in order.
    Turning rotation, skew;
    AddTrack(timeline, whole ? "frame" : "rotateFrame", armature.TurnOf(bone),
             [&](const Value& frame, float* key) {
                 const Placement placement = ReadPlacement(of(frame));
                 // The turns stand in the frame itself, not in its transform, in both formats.
                 // Skew has no such setting and always takes the shorter way.
                 const int turns = Fields::Whole(frame, whole ? "tweenRotate" : "clockwise");
                 key[0] = float(rotation.To(placement.rotation, turns));
                 key[1] = float(skew.To(placement.skew, 0));
             });
    AddTrack(timeline, whole ? "frame" : "scaleFrame", armature.ScaleOf(bone),
             [&](const Value& frame, float* key) {
                 // Stored as the difference from 1, so a scale of 1.5 becomes 0.5 and a missing
                 // scale becomes 0, which changes nothing.
                 key[0] = float(Fields::Real(of(frame), whole ? "scX" : "x", 1) - 1);
                 key[1] = float(Fields::Real(of(frame), whole ? "scY" : "y", 1) - 1);
             });
    ForFrames(timeline["frame"], [&](const Value& frame, double time) {
        if (EventFrame read = ReadReports(frame, time); !read.events.empty())
            animation.frames.push_back(std::move(read));
    });
}

void AnimationReader::ReadSlot(const Value& timeline, int slot)
{
    const bool whole = !timeline["frame"].Items().empty();
    const SlotData& data = armature.slots[size_t(slot)];
    AddTrack(timeline, whole ? "frame" : "colorFrame", armature.ColourOf(slot),
             [&](const Value& frame, float* key) {
                 // The colour is in `value` if that is a map, and otherwise in `color`.
                 const ColorTransform colour = ReadColour(frame[frame["value"].IsMap() ? "value" : "color"]);
                 const ColorTransform& rest = data.colour;
                 // Differences from the slot's own colour: if the slot rests at an alpha of 1, a
                 // key with 0.25 stores -0.75. The channel must have room for all eight numbers,
                 // in this order.
                 const double numbers[8] = {colour.red - rest.red,
                                            colour.green - rest.green,
                                            colour.blue - rest.blue,
                                            colour.alpha - rest.alpha,
                                            colour.red_offset - rest.red_offset,
                                            colour.green_offset - rest.green_offset,
                                            colour.blue_offset - rest.blue_offset,
                                            colour.alpha_offset - rest.alpha_offset};
                 std::copy_n(numbers, 8, key);
             });

    // Display indices can't be blended, so they go to a track of their own instead of through
    // `AddTrack`.
    const Value& frames = timeline[whole ? "frame" : "displayFrame"];
    DisplayTrack displays;
    displays.slot = slot;
    ForFrames(frames, [&](const Value& frame, double time) {
        displays.keys.times.push_back(float(time));
        displays.displays.push_back(
            Fields::Whole(frame, frame["value"].IsNumber() ? "value" : "displayIndex"));
        EventFrame actions = {time, {}};
        ReadEvents(frame["action"], FrameEvent::Kind::PLAY, actions.events);
        ReadEvents(frame["actions"], FrameEvent::Kind::PLAY, actions.events);
        // The slot number makes `Armature::Deliver` start the animation in the armature that this
        // slot shows, rather than in the one being read.
        for (FrameEvent& action : actions.events)
            action.slot = slot;
        if (!actions.events.empty())
            animation.frames.push_back(std::move(actions));
    });
    if (displays.keys.Count() > 0)
        animation.displays.push_back(std::move(displays));
}

void AnimationReader::ReadMeshPush(const Value& timeline)
{
    // A skin called "default" and one without a name count as the same, on either side of the
    // comparison.
    const auto plain = [](const std::string& name) { return name == "default" ? "" : name; };
    const int slot = Find(slots, timeline, "slot");
    if (slot < 0 || plain(Fields::Text(timeline, "skin")) != plain(skin))
        return;
    source.Count(armature.slots[size_t(slot)].displays.size());
    // Only the first mesh with this name in the slot takes the timeline.
    for (const DisplayData& display : armature.slots[size_t(slot)].displays) {
        if (display.mesh < 0 || display.name != Fields::Text(timeline, "name"))
            continue;
        const MeshData& mesh = armature.meshes[size_t(display.mesh)];
        // Only the linear part of the matrix is applied below. A push is a difference between two
        // points, so an offset in the matrix must not be added to it.
        const Matrix& turn = mesh.from_slot;
        AddTrack(timeline, "frame", mesh.channel, [&](const Value& frame, float* key) {
            // The list omits leading and trailing zeros, and may begin or end in the middle of a vertex.
            const std::vector<Value>& numbers = frame["vertices"].Items();
            // With an offset of 3 and the numbers 5 and 6, the second vertex is pushed by (0, 5),
            // the third by (6, 0) and the others not at all.
            const int first = Fields::Whole(frame, "offset"), size = 2 * int(mesh.corners.size());
            const auto at = [&](int i) {
                return i >= first && size_t(i - first) < numbers.size()
                           ? Fields::Real(numbers[size_t(i - first)])
                           : 0;
            };
            for (int i = 0; i < size; i += 2) {
                const double x = at(i), y = at(i + 1);
                key[i] = float(turn.a * x + turn.c * y);
                key[i + 1] = float(turn.b * x + turn.d * y);
            }
        });
        return;
    }
}

void AnimationReader::ReadReach(const Value& timeline, int reach)
{
    const ReachData& data = armature.reaches[size_t(reach)];
    // The weight is relative to rest: a resting weight of 1 and a key of 0.25 give -0.75.
    AddTrack(timeline, "frame", armature.WeightOf(reach), [&](const Value& frame, float* key) {
        *key = float(Fields::Real(frame, "weight", 1) - data.weight);
    });
    // 0 keeps the resting direction of the bend and -1 reverses it.
    const auto write_bend = [&](const Value& frame, float* key) {
        *key = Fields::Flag(frame, "bendPositive", true) == data.bends_clockwise ? 0 : -1;
    };
    // Weight and bend read the same frames, but a bend has just two states, so the frame's ease is
    // kept for the weight alone. `back()` is the bend's track only when `AddTrack` has returned
    // true.
    if (AddTrack(timeline, "frame", armature.BendOf(reach), write_bend))
        for (KeyEase& ease : animation.tracks.back().eases)
            ease = KeyEase();
}

void AnimationReader::ReadOrder(const Value& timeline)
{
    OrderTrack& order = animation.order;
    ForFrames(timeline["frame"], [&](const Value& frame, double time) {
        order.keys.times.push_back(float(time));
        // Every frame adds a list, even an empty one, so that moves and times stay parallel. An
        // empty list brings back the rest order.
        std::vector<OrderTrack::Move>& moves = order.moves.emplace_back();
        const std::vector<Value>& numbers = frame["zOrder"].Items();
        // The numbers are pairs of a slot and its shift, so 2, -1, 5, 1 moves slot 2 by -1 and
        // slot 5 by 1. An unpaired last number is dropped, and an unreadable slot becomes -1,
        // which `SetOrder` skips.
        for (size_t i = 0; i + 1 < numbers.size(); i += 2)
            moves.push_back({int(Fields::Real(numbers[i], -1)), int(Fields::Real(numbers[i + 1]))});
    });
}

void AnimationReader::ReadFrames(const Value& frames)
{
    ForFrames(frames, [&](const Value& frame, double time) {
        EventFrame read = ReadReports(frame, time);
        // Unlike in `ReadSlot`, no slot is set on these actions, so they play in the armature
        // itself.
        ReadEvents(frame["action"], FrameEvent::Kind::PLAY, read.events);
        ReadEvents(frame["actions"], FrameEvent::Kind::PLAY, read.events);
        if (!read.events.empty())
            animation.frames.push_back(std::move(read));
    });
}

} // namespace Runtime
