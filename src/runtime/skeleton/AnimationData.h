#pragma once

#include "KeyEase.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace Runtime
{

/// Something that an animation does when it passes a frame.
struct FrameEvent
{
    enum class Kind
    {
        SOUND, // plays the sound of that name
        NAMED, // notifies the game's code
        PLAY   // starts the animation of that name
    };
    Kind kind = Kind::NAMED;
    std::string name;
    int slot = -1; // for `PLAY`: the slot whose nested armature plays it, or -1 for the armature itself
};

struct EventFrame
{
    double time = 0; // in frames, like all times here
    std::vector<FrameEvent> events;
};

/// The times of a timeline's keys. The first is 0.
struct KeyTimes
{
    std::vector<float> times;

    int Count() const { return int(times.size()); }
    /// Returns the index of the last key at or before `time`.
    int At(double time) const
    {
        const auto next = std::upper_bound(times.begin(), times.end(), float(time));
        return std::max(0, int(next - times.begin()) - 1);
    }
};

/// The keys for a group of numbers that are animated together: a bone's position, a slot's colour or a mesh's
/// vertices. The values are offsets from the rest pose.
struct PoseTrack
{
    int channel = 0; // index in `ArmatureData::channels`
    int size = 0;    // numbers in each key
    double stretch = 1;
    double delay = 0; // as a fraction of the animation's duration
    KeyTimes keys;
    std::vector<KeyEase> eases; // one for each key, but the last one also stands for all keys after it
    std::vector<float> values;

    const KeyEase& Ease(int index) const { return eases[std::min(size_t(index), eases.size() - 1)]; }
    const float* Key(int index) const { return values.data() + size_t(index) * size_t(size); }
};

/// The keys that choose which display a slot shows.
struct DisplayTrack
{
    int slot = 0;
    KeyTimes keys;
    std::vector<int> displays;
};

/// The keys that change the drawing order of the slots.
struct OrderTrack
{
    struct Move
    {
        int slot = 0;
        int by = 0; // places toward the front
    };
    KeyTimes keys;
    std::vector<std::vector<Move>> moves; // for each key, relative to the rest order
};

struct AnimationData
{
    std::string name;
    int play_count = 1;     // 0 loops forever
    double duration = 1;    // in frames
    double fade_time = 0;   // seconds
    double frame_rate = 24; // frames a second
    std::vector<EventFrame> frames;

    std::vector<PoseTrack> tracks;
    std::vector<DisplayTrack> displays;
    OrderTrack order;

    /// Returns the current frame after playing for `time` frames out of a total of `end`, counting all loops.
    double FrameAt(double time, double end) const
    {
        return time >= end ? duration : time - std::floor(time / duration) * duration;
    }
};

} // namespace Runtime
