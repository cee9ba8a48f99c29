/*
 * Moves an object in a straight line with a velocity derived from its angle and speed. After Init
 * the scene picks its starting place with one of the placing methods, then clamps it to just
 * beyond the border, and from there Update carries it on. Destroy switches it to the caught state,
 * in which it stands still while its last animations and sounds run out. Both ways end in
 * STAT_DELETED, the sign for the scene to drop it.
 */
#include "templates/Template37/Template37RoadObj.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/Data.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/TouchStartFeedback.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double SPEED_STEP = 10;                       // pixels a second
constexpr double HAND_TIME = 1.6, TOOL_HAND_TIME = 2.5; // seconds for which the hand follows an object
constexpr double RIGHT = 0, DOWN = 90, LEFT = 180, UP = 270;
constexpr const char* LAST_ANIMATIONS[] = {SettingDataList::DISAPPEAR_ANI, SettingDataList::TOUCH_START_ANI};

double Between(double from, double to)
{
    return from + XorRandom::Random() * (to - from);
}

} // namespace

void Template37RoadObj::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    MapClickEffectsToTouchStart(*this);
    correct = Numbers::Integer(xml.Child("correct").Text()) > 0;
    res_id = img_res ? img_res->id : 0;
    sound = AddSound("sound", correct ? SettingData::DEFAULT_SND_CORRECT : SettingData::DEFAULT_SND_WRONG);

    // The default speed of 10 becomes 100 pixels a second, and with the default angle of 180 vec
    // is about (-100, 0).
    const double speed = settings->GetInt("speed", "value", ROAD_OBJ_SPEED) * SPEED_STEP;
    angle = settings->GetReal("angle", "value", LEFT);
    // An angle that isn't finite leaves vec at zero, so the object stands still instead of getting
    // a NaN position.
    if (std::isfinite(ToRadians(angle)))
        vec = Point{std::cos(ToRadians(angle)), std::sin(ToRadians(angle))} * speed;
}

/// An object that is still growing into view counts with its full size.
Point Template37RoadObj::HalfSize() const
{
    const Point rest = look.GetCollisionBounds();
    return Point{std::max(Width(), std::abs(rest.x)), std::max(Height(), std::abs(rest.y))} * 0.5;
}

// Where it starts

void Template37RoadObj::StartBeyondBorder()
{
    const Point half = HalfSize();
    // The angles are compared exactly. One such as 45 matches no branch, and the object keeps the
    // position from its element.
    if (angle == RIGHT)
        transf->pos_x = Data::min_x_border - half.x;
    else if (angle == LEFT)
        transf->pos_x = Data::max_x_border + half.x;
    else if (angle == DOWN)
        transf->pos_y = Data::min_y_border - half.y;
    else if (angle == UP)
        transf->pos_y = Data::max_y_border + half.y;
}

void Template37RoadObj::StartAnywhere()
{
    const Point half = HalfSize();
    // Only the coordinate across the direction is drawn; the one along it stays as it was. The
    // range is narrowed by half the size: between borders at 0 and 600, an object 100 high gets a
    // y from 50 to 550. A slanted angle takes the second branch.
    if (angle == RIGHT || angle == LEFT)
        transf->pos_y = Between(Data::min_y_border + half.y, Data::max_y_border - half.y);
    else
        transf->pos_x = Between(Data::min_x_border + half.x, Data::max_x_border - half.x);
}

void Template37RoadObj::TakePathOf(const Template37RoadObj& other)
{
    depth_index = other.depth_index;
    transf->SetPos(other.transf->pos_x, other.transf->pos_y);
    // The angle is taken along with vec so that the two still agree. Image, correctness and sound
    // stay the object's own.
    angle = other.angle;
    vec = other.vec;
}

void Template37RoadObj::MoveObjectNearBorder()
{
    // With borders at 0 and 800 and a half width of 50, an x of 2000 becomes 850, and one between
    // -50 and 850 is left alone.
    const Point half = HalfSize();
    transf->pos_x = std::clamp(transf->pos_x, Data::min_x_border - half.x, Data::max_x_border + half.x);
    transf->pos_y = std::clamp(transf->pos_y, Data::min_y_border - half.y, Data::max_y_border + half.y);
    motion.ApplyAnimatorValues();
}

// On its way

int Template37RoadObj::TestTouch(const Ref<InputPoint>& point)
{
    // An object that has a touch refuses a second one, and with a tool in the scene it refuses all
    // fingers.
    return touch || tool_exists ? TOUCH_NO : PlayObj::TestTouch(point);
}

/// The hand follows it, so it points only at what is still on the screen when the hand has finished. What is
/// too fast for that must at least still come towards the middle.
bool Template37RoadObj::CanShowHint()
{
    const Point place = {transf->pos_x, transf->pos_y};
    const Point way = Point{Data::default_width / 2.0, Data::default_height / 2.0} - place;
    const double hand_time = tool_exists ? TOOL_HAND_TIME : HAND_TIME;
    // At 100 pixels a second and without a tool, this looks 160 pixels ahead. The sum is a dot
    // product, positive when the object is heading towards the middle of the screen.
    return SceneNeeds::IsOnScreen(place) &&
           (SceneNeeds::IsOnScreen(place + vec * hand_time) || way.x * vec.x + way.y * vec.y > 0);
}

bool Template37RoadObj::Covers(Point point) const
{
    return std::abs(point.x - X()) <= Width() / 2 && std::abs(point.y - Y()) <= Height() / 2;
}

void Template37RoadObj::Update(double dt)
{
    if (!is_caught) {
        transf->pos_x += vec.x * dt;
        transf->pos_y += vec.y * dt;
    } else if (!IsAnimating()) {
        SetVisible(false);
    }
    PlayObj::Update(dt);
    // A caught object has to be both hidden and silent, since deleting it earlier would cut its
    // sound short.
    if (is_caught ? !IsVisible() && !IsSounding() : HasLeftScreen())
        state = STAT_DELETED;
}

/// One that is on its way in has not left, even if an animation has made it smaller since it was placed.
bool Template37RoadObj::HasLeftScreen() const
{
    const auto has_left = [](double place, double velocity, double half, double min, double max) {
        // With a border at 0 and a half size of 50, a place of -60 has left at velocity -100 but
        // not at +100, when it is still coming in. Comparisons with NaN are false, so without the
        // first test such an object would stay forever.
        return !std::isfinite(place) || (place < min - half && velocity <= 0) ||
               (place > max + half && velocity >= 0);
    };
    const Point half = HalfSize();
    return has_left(transf->pos_x, vec.x, half.x, Data::min_x_border, Data::max_x_border) ||
           has_left(transf->pos_y, vec.y, half.y, Data::min_y_border, Data::max_y_border);
}

// Caught

void Template37RoadObj::Destroy()
{
    // is_caught stops the movement in Update and keeps the scene from catching the object twice.
    is_caught = click_through = used = true;
    if (sound)
        sound->Play();
    for (const char* keyword : LAST_ANIMATIONS)
        animator->StartByKeyword(keyword);
    // With nothing to animate it disappears at once, but Update still keeps it until its sounds
    // have finished.
    if (!IsAnimating())
        SetVisible(false);
}

bool Template37RoadObj::IsAnimating() const
{
    return std::ranges::any_of(LAST_ANIMATIONS, [&](const char* keyword) {
        return SceneEnding::IsWorthWaitingFor(animator->GetByKeyword(keyword));
    });
}

bool Template37RoadObj::IsSounding() const
{
    const auto is_playing = [](const Ref<PlaySound>& own) {
        return own && own->state == VelmSound::STAT_PLAYING;
    };
    return is_playing(sound) || is_playing(touch_start_sound);
}

} // namespace Velm::Kivoro
