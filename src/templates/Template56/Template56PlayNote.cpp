/*
 * Moves and scales a note by one progress value, anim_timeout, which keeps growing past 1 so that
 * the note flies on beyond its pad. Init must come before SetPoints, and the owner sets
 * anim_timeout between the two if the note is to start partway.
 */
#include "templates/Template56/Template56PlayNote.h"

#include "core/Storage/Data.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double PROGRESS_PER_SECOND = 0.15; // at speed 1
constexpr double FULL_SCALE_SETTING = 200;   // the "note_scale_at_beginning" that means scale 1
} // namespace

// The inverse of the pace in Update; the two must agree, or notes won't reach their pads on the
// beat.
double Template56PlayNote::FlightTime(double speed)
{
    return 1 / (PROGRESS_PER_SECOND * speed);
}

void Template56PlayNote::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Read before SetScale overwrites it.
    start_scale = {transf->scale_x, transf->scale_y};
    note_scale_at_beginning = settings->GetReal("note_scale_at_beginning", "value", 50) / FULL_SCALE_SETTING;
    transf->SetScale(note_scale_at_beginning, note_scale_at_beginning);
    click_through = true;
}

void Template56PlayNote::SetPoints(Point start, Point end, double notes_speed)
{
    start_point = start;
    end_point = end;
    speed = notes_speed;
    const Point place = PlaceOnTheWay();
    transf->SetPos(place.x, place.y);
}

void Template56PlayNote::Update(double dt)
{
    PlayObj::Update(dt);
    anim_timeout += PROGRESS_PER_SECOND * speed * dt;
    // Beyond 1 this extrapolates: from 0.25 to 1, a progress of 1.2 gives 1.15.
    transf->scale_x = std::lerp(note_scale_at_beginning, start_scale.x, anim_timeout);
    transf->scale_y = std::lerp(note_scale_at_beginning, start_scale.y, anim_timeout);
    const Point place = PlaceOnTheWay();
    transf->pos_x = place.x;
    transf->pos_y = place.y;
}

bool Template56PlayNote::HasPassedItsPad() const
{
    const Point beyond = PlaceOnTheWay() - end_point;
    // The progress is checked too because a note still far short of its pad is just as distant.
    return anim_timeout > 1 && (std::abs(beyond.x) > target_size.x || std::abs(beyond.y) > target_size.y);
}

/// The far edges are those of the device's pixels, which mostly lie well beyond the visible area.
bool Template56PlayNote::IsOffScreen() const
{
    return X() < -Width() || X() > Data::resolution_x + Width() || Y() < -Height() ||
           Y() > Data::resolution_y + Height();
}

} // namespace Velm::Kivoro
