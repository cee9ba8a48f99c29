/*
 * Supplies the measurements, tests and setting readers that the runner scenes build on. Positions
 * are worked out along an Axis, so that one formula serves rows and columns, and the design size
 * comes from Data. The Road functions keep nothing between calls, while a Blink holds the progress
 * of its own flash. Functions with "Resting" in their name read the object's transform, so that
 * layout does not depend on a running animation.
 */
#include "framework/Runner/Road.h"

#include "core/Input/Input.h"
#include "core/Storage/Data.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double ROWS_TOP = 0.2 * Data::default_height;       // the strip above the rows stays free
constexpr double COLUMNS_WIDTH = 0.975 * Data::default_width; // from the left edge on
constexpr Point TOUCHING_PART = {0.8, 0.7};                   // of the width and the height
constexpr double MAX_RATE = 100000;
constexpr int BRIGHTEST = 5; // tenths

// How far beyond the screen a crossing object is removed, in its own sizes
constexpr double EXIT_RIGHT = 1.2;
constexpr double EXIT_VERTICAL = 1.3;

bool IsAnyKey(std::initializer_list<int> codes, int state)
{
    return std::ranges::any_of(codes, [&](int code) { return Input::GetKey(code) == state; });
}

} // namespace

double Axis::Length() const
{
    return is_x ? Data::default_width : Data::default_height;
}

double Axis::Border() const
{
    return is_x ? Data::border_x : Data::border_y;
}

Course Course::Of(double degrees)
{
    // For 90 the remainder is 90, which selects the y axis, and the side is 1, so the object goes
    // down. The angle is not normalised: 360 selects the x axis but goes left, unlike 0.
    return {{std::fmod(degrees, 180) == 0}, degrees == 0 || degrees == 90 ? 1 : -1};
}

// A flash climbs from 0 to 5 tenths in five steps, spends the sixth on turning round, and is dark
// again after five more. A new hit during the fall climbs again from the present brightness.
void Blink::Step(DisplayObject& object)
{
    if (!rising)
        tenths = std::max(tenths - 1, 0);
    else if (tenths < BRIGHTEST)
        tenths++;
    else
        rising = false;
    object.SetColour(ColorTransform::Brightness(tenths / 10.0));
}

double Road::GetLinePos(int lane, Axis across)
{
    // With a design size of 1000 by 1000, lane 1 of the rows is centred at 200 + 0.5 * 800 = 600,
    // and lane 0 of the columns at 975 / 6 = 162.5.
    const double middle = (lane + 0.5) / LINE_COUNT;
    return across.is_x ? middle * COLUMNS_WIDTH : ROWS_TOP + middle * (Data::default_height - ROWS_TOP);
}

// On a tie the lower lane wins, because the comparison is strict. A coordinate outside the road
// gives the nearest outer lane.
int Road::ClosestLane(double coordinate, Axis across)
{
    const auto distance = [&](int lane) { return std::abs(GetLinePos(lane, across) - coordinate); };
    int closest = 0;
    for (int lane = 1; lane < LINE_COUNT; lane++)
        if (distance(lane) < distance(closest))
            closest = lane;
    return closest;
}

bool Road::Touches(const PlayObj& player, const PlayObj& object)
{
    // Widths of 100 and 60 touch while the centres are less than 80 * 0.8 = 64 apart. Both axes
    // must pass.
    return player.hand.IsShown() && object.hand.IsShown() &&
           std::abs(player.X() - object.X()) < (player.Width() + object.Width()) / 2 * TOUCHING_PART.x &&
           std::abs(player.Y() - object.Y()) < (player.Height() + object.Height()) / 2 * TOUCHING_PART.y;
}

bool Road::IsHitBy(const PlayObj& object, const PlayObj& shot)
{
    return object.hand.IsShown() && std::abs(shot.X() - object.X()) < object.Width() / 2 &&
           std::abs(shot.Y() - object.Y()) < object.Height() / 2;
}

bool Road::HasCrossedScreen(const PlayObj& object, Axis axis, double speed)
{
    const double place = axis.Of(RestingPlace(object)), size = axis.SizeOf(object);
    if (axis.is_x)
        return speed > 0 ? place > Data::final_width + EXIT_RIGHT * size : place < -Data::border_x - size;
    // An object 100 high is removed above -130 on its way up. A speed of 0 is treated like a
    // negative one.
    return speed > 0 ? place > Data::default_height + EXIT_VERTICAL * size : place < -EXIT_VERTICAL * size;
}

bool Road::IsCorrect(const Xml& xml)
{
    return Numbers::Integer(xml.Child("correct").Text()) > 0;
}

int Road::ImageId(const PlayObj& object)
{
    return object.img_res ? object.img_res->id : 0;
}

Point Road::RestingPlace(const PlayObj& object)
{
    return {object.transf->pos_x, object.transf->pos_y};
}

Point Road::RestingSize(const PlayObj& object)
{
    const TouchTransform& rest = *object.transf;
    // The box is taken after scaling and turning: bounds of 100 by 40 at scale 2, turned by 90
    // degrees, give 80 by 200.
    const Rect box =
        Matrix().Scale(rest.scale_x, rest.scale_y).Rotate(ToRadians(rest.rotation)).Apply(object.Bounds());
    return {box.width, box.height};
}

double Road::ReadRate(const PlayObj& object, std::string_view keyword, double fallback)
{
    return std::clamp(object.settings->GetReal(keyword, "value", fallback), -MAX_RATE, MAX_RATE);
}

double Road::ReadHealth(const PlayObj& object)
{
    // Without the setting the text is "1", so a single shot is enough.
    return Numbers::LeadingReal(object.settings->GetValue("health", "value", "1"));
}

Ref<PlayObj> Road::MakePattern(const Xml& xml)
{
    auto pattern = Make<PlayObj>();
    pattern->Init(xml);
    pattern->StopSounds();
    return pattern;
}

void Road::PlayOnTop(const Ref<PlaySound>& sound)
{
    if (sound && sound->sound)
        sound->sound->Play();
}

bool Road::IsKeyPressed(std::initializer_list<int> codes)
{
    return IsAnyKey(codes, Input::STAT_CLICKING);
}

bool Road::IsKeyHeld(std::initializer_list<int> codes)
{
    return IsAnyKey(codes, Input::STAT_CLICKED);
}

} // namespace Velm::Kivoro
