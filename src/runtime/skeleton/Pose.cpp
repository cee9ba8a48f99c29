/*
 * Blends animation keys into one flat array, in which each channel owns a range. FindKeys turns a
 * time into two keys and the way between them, Take shares out the channel's weight, and Add sums
 * the values already multiplied by that weight. Take closes a layer as soon as another layer
 * number arrives, so the calls for one layer must follow each other.
 */
#include "Pose.h"

namespace Runtime
{

namespace
{

/// A track's position between two of its keys.
struct Between
{
    const float* from;
    const float* to;
    float way;
};

Between FindKeys(const PoseTrack& track, const AnimationData& animation, double time, double end)
{
    if (track.stretch != 1 || track.delay != 0)
        time = std::max(0.0, time / track.stretch + track.delay * animation.duration);
    // With a duration of 24 and an end of 72, the last loop begins at 48. From there on the last
    // key holds.
    const bool goes_on = time < end - animation.duration;
    const double frame = animation.FrameAt(time, end);
    const int key = track.keys.At(frame);
    const bool is_last = key + 1 == track.keys.Count();
    const KeyEase& ease = track.Ease(key);
    const float* const from = track.Key(key);
    if (ease.Holds() || (is_last && !goes_on))
        return {from, from, 0};
    const double begin = track.keys.times[size_t(key)];
    const double next = is_last ? animation.duration : double(track.keys.times[size_t(key) + 1]);
    // A last key at the very end of the animation leaves no span to divide by.
    if (!(next > begin))
        return {from, from, 0};
    const double way = ease.At(std::clamp((frame - begin) / (next - begin), 0.0, 1.0));
    return {from, track.Key(is_last ? 0 : key + 1), float(way)};
}

} // namespace

Pose::Pose(const ArmatureData& armature)
    : armature(armature)
    , numbers(armature.channels.empty()
                  ? 0
                  : size_t(armature.channels.back().first + armature.channels.back().size))
    , taken(armature.channels.size())
{
}

void Pose::Clear()
{
    std::fill(numbers.begin(), numbers.end(), 0.0f);
    std::fill(taken.begin(), taken.end(), Taken());
}

float Pose::Take(int channel, int layer, double share)
{
    Taken& channel_taken = taken[size_t(channel)];
    if (channel_taken.layer != layer) {
        // Shares within a layer may add up to more than 1, and the cap keeps `left` from turning
        // negative. After a layer has used 0.25, a share of 1 in the next one gets 0.75.
        channel_taken.left *= 1 - std::min(channel_taken.by_layer, 1.0f);
        channel_taken.layer = layer;
        channel_taken.by_layer = 0;
    }
    channel_taken.by_layer += float(share);
    return float(share) * channel_taken.left;
}

void Pose::Add(const AnimationData& animation, double time, double end, int layer, double share)
{
    if (share <= 0)
        return;
    for (const PoseTrack& track : animation.tracks) {
        const float part = Take(track.channel, layer, share);
        const Between keys = FindKeys(track, animation, time, end);
        float* const to = numbers.data() + armature.channels[size_t(track.channel)].first;
        for (int i = 0; i < track.size; i++)
            to[i] += part * (keys.from[i] + (keys.to[i] - keys.from[i]) * keys.way);
    }
}

void Pose::Add(const Pose& other, int layer, double share)
{
    for (size_t i = 0; i < taken.size(); i++) {
        const double moved = other.taken[i].by_layer;
        if (moved <= 0)
            continue;
        // The other pose's numbers already contain `moved`, so it is divided out again. With
        // `moved` 0.5, a share of 0.4 and nothing used above, Take records 0.2, but the numbers
        // are multiplied by 0.4.
        const float part = Take(int(i), layer, share * moved) / float(moved);
        const ArmatureData::Channel& channel = armature.channels[i];
        for (int j = channel.first; j < channel.first + channel.size; j++)
            numbers[size_t(j)] += part * other.numbers[size_t(j)];
    }
}

void Pose::TurnToward(const AnimationData& animation)
{
    const auto turn = [this](int channel, float to) {
        float& angle = numbers[size_t(armature.channels[size_t(channel)].first)];
        const float moved = taken[size_t(channel)].by_layer;
        // The sum holds the angle times its weight, so whole turns are weighted too. At weight 0.5
        // a sum of 3 means 6 radians. Toward 0 that is one turn less, which leaves about -0.14 in
        // the sum.
        if (moved > 0)
            angle += float(2 * PI) * moved * std::round((to - angle / moved) / float(2 * PI));
    };
    for (size_t i = 0; i < armature.bones.size(); i++)
        turn(armature.TurnOf(int(i)), 0);
    for (const PoseTrack& track : animation.tracks)
        if (track.channel < armature.ColourOf(0) && track.channel % 3 == 1)
            turn(track.channel, track.Key(0)[0]);
}

} // namespace Runtime
