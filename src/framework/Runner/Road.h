#pragma once

#include "framework/Object/PlayObj.h"

#include <algorithm>
#include <initializer_list>

namespace Velm::Kivoro
{

/// One of the screen's two axes, so that the same code serves rows and columns.
struct Axis
{
    double Of(Runtime::Point point) const { return is_x ? point.x : point.y; }
    double& Of(TouchTransform& transform) const { return is_x ? transform.pos_x : transform.pos_y; }
    double SizeOf(const Runtime::DisplayObject& object) const
    {
        return is_x ? object.Width() : object.Height();
    }
    /// Returns the point with these coordinates on this axis and on the other one.
    Runtime::Point At(double along, double across) const
    {
        return is_x ? Runtime::Point{along, across} : Runtime::Point{across, along};
    }
    Axis Other() const { return {!is_x}; }
    double Length() const; // of the design area
    double Border() const; // what the screen shows beyond each end of that

    bool is_x;
};
inline constexpr Axis AXIS_X = {true}, AXIS_Y = {false};

/// The direction in which an object with an "angle" setting crosses the screen.
struct Course
{
    /// 0 degrees is to the right and 90 is down. Other multiples of 180 go left, and all other angles go up.
    static Course Of(double degrees);

    Axis axis = AXIS_X;
    int side = -1; // 1 is right or down, -1 is left or up
};

/// The white flash of an object that has been shot but is not yet destroyed.
struct Blink
{
    /// Advances the flash by one frame and tints the object.
    void Step(Runtime::DisplayObject& object);

    bool rising = false; // set it to start a flash
    int tenths = 0;      // the brightness
};

/// The geometry and the small rules that all runner scenes share.
namespace Road
{

constexpr int LINE_COUNT = 3;
constexpr double SHOT_SPEED = 1000; // units a second
constexpr double SPEED_UNIT = 10;   // units a second, where a "speed" setting counts in tens

/// Returns the centre of a lane. `across` is the axis on which the lanes lie side by side: y for rows.
double GetLinePos(int lane, Axis across);
/// Returns the lane whose centre is nearest to a coordinate on that axis.
int ClosestLane(double coordinate, Axis across);

/// Returns true if the two objects overlap and can be seen. Their boxes are shrunk a little, so that a near
/// miss is a miss.
bool Touches(const PlayObj& player, const PlayObj& object);
/// Returns true if the centre of the shot is inside the box of the object, which must be in sight.
bool IsHitBy(const PlayObj& object, const PlayObj& shot);

/// Returns true if an object that crosses the screen along `axis` is well beyond the edge that its `speed`
/// takes it to. The other edge doesn't count, because a small or growing object starts beyond that margin.
bool HasCrossedScreen(const PlayObj& object, Axis axis, double speed);

/// Forgets a player of whom no part could be seen when the scene started.
template <class Part>
void ForgetHiddenPlayer(std::vector<Runtime::Ref<Part>>& parts, Runtime::Ref<Part>& player)
{
    if (std::ranges::all_of(parts, [](const auto& part) { return part->hidden_object; })) {
        parts.clear();
        player = nullptr;
    }
}

/// Returns true if the element's `correct` marks a good object.
bool IsCorrect(const Runtime::Xml& xml);
/// Returns the id of the object's image, or 0.
int ImageId(const PlayObj& object);
/// These return the object's position and the size of its box without its animations. An appear animation may
/// begin with the object far away, or shrunk to nothing.
Runtime::Point RestingPlace(const PlayObj& object);
Runtime::Point RestingSize(const PlayObj& object);
/// Reads a setting that is a speed or a rate, limited to what the scenes can compute with.
double ReadRate(const PlayObj& object, std::string_view keyword, double fallback);
/// Reads "health". A text that is no number gives NaN, and such an object can't be shot down.
double ReadHealth(const PlayObj& object);

/// Builds an object that is never shown, only copied, and stops the sounds that it has started.
Runtime::Ref<PlayObj> MakePattern(const Runtime::Xml& xml);
/// Plays the sound at full volume on a channel of its own, beside any earlier instance. It may be null.
void PlayOnTop(const Runtime::Ref<PlaySound>& sound);

/// Returns true if one of the keys went down, or repeated, in this frame.
bool IsKeyPressed(std::initializer_list<int> codes);
/// Returns true if one of the keys has been down since an earlier frame.
bool IsKeyHeld(std::initializer_list<int> codes);

/// Drops the deleted objects from the list. If a document keeps objects from ever leaving the screen, it also
/// deletes the oldest one of an overfull road.
template <class T>
void Sweep(std::vector<Runtime::Ref<T>>& objects)
{
    constexpr size_t MAX_OBJECTS = 300;
    if (objects.size() > MAX_OBJECTS)
        objects.front()->state = PlayObj::STAT_DELETED;
    std::erase_if(objects, [](const auto& object) { return object->state == PlayObj::STAT_DELETED; });
}

} // namespace Road

} // namespace Velm::Kivoro
