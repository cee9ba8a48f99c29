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
        NAMED, // tells the game's code
        PLAY   // starts the animation of that name
    };
    Kind kind = Kind::NAMED;
    std::string name;
    int slot = -1; // `PLAY`: whose nested armature plays it, -1 for the armature itself
};

struct EventFrame
{
    double time = 0; // in frames, as all times here
    std::vector<FrameEvent> events;
};

/// When the keys of a timeline come, the first one at 0.
struct KeyTimes
{
    std::vector<float> times;

    int Count() const { return int(times.size()); }
    /// The last key that has come.
    int At(double time) const
    {
        const auto next = std::upper_bound(times.begin(), times.end(), float(time));
        return std::max(0, int(next - times.begin()) - 1);
    }
};

/// Keys for numbers that move together: a bone's place, a slot's colour, the corners of a mesh. They are
/// offsets from the rest pose.
struct PoseTrack
{
    int channel = 0; // of the pose
    int size = 0;    // numbers in each key
    double stretch = 1;
    double delay = 0; // as a share of the animation
    KeyTimes keys;
    std::vector<KeyEase> eases; // one for each key, but the last one also stands for all keys after it
    std::vector<float> values;

    const KeyEase& Ease(int index) const { return eases[std::min(size_t(index), eases.size() - 1)]; }
    const float* Key(int index) const { return values.data() + size_t(index) * size_t(size); }
};

/// Which display a slot shows.
struct DisplayTrack
{
    int slot = 0;
    KeyTimes keys;
    std::vector<int> displays;
};

/// In which order the slots are drawn.
struct OrderTrack
{
    struct Move
    {
        int slot = 0;
        int by = 0; // places toward the front
    };
    KeyTimes keys;
    std::vector<std::vector<Move>> moves; // from the order at rest
};

struct AnimationData
{
    std::string name;
    int play_count = 1;     // 0: plays without end
    double duration = 1;    // in frames
    double fade_time = 0;   // seconds
    double frame_rate = 24; // frames a second
    std::vector<EventFrame> frames;

    std::vector<PoseTrack> tracks;
    std::vector<DisplayTrack> displays;
    OrderTrack order;

    /// The frame on which it stands after playing for `time` frames of `end`.
    double FrameAt(double time, double end) const
    {
        return time >= end ? duration : time - std::floor(time / duration) * duration;
    }
};

} // namespace Runtime
